import { Injectable } from '@angular/core';
import mime from 'mime';
import { findFileGroup, isFileGroup } from './file-types';

/** Types that the library does not know, or takes for something rarer. */
const TYPES: Readonly<Record<string, string>> = {
  py: 'text/x-python',
  sqlite: 'application/vnd.sqlite3',
  tgz: 'application/gzip',
};
/** Elements of a page show them in every browser. */
const EMBEDDED =
  /^(application\/pdf|text\/plain|image\/(avif|bmp|gif|jpeg|png|svg\+xml|webp)|(audio|video)\/(aac|flac|mp4|mpeg|ogg|wav|webm|x-flac|x-m4v))$/;

/**
 * What the names of files tell about them. Extensions have no dot and are empty when there is none.
 *
 * The table of all types takes 11 kB: what belongs to the first load reaches this file by `import()`.
 */
@Injectable({ providedIn: 'root' })
export class CoreMimetypeUtilsProvider {
  /** In lower case. */
  getFileExtension(fileName: string): string {
    return /[^/\\]\.([a-z\d]{1,10})$/i.exec(fileName)?.[1].toLowerCase() ?? '';
  }

  /** "image", "audio", "video" or another group; nothing for an unknown extension. */
  getExtensionType(extension: string): string | undefined {
    const [main] = this.getMimeType(extension)?.split('/') ?? [];
    return findFileGroup(extension.toLowerCase()) ?? (main && isFileGroup(main) ? main : undefined);
  }

  getMimeType(extension: string): string | undefined {
    const known = extension.toLowerCase();
    return TYPES[known] ?? mime.getType(known) ?? undefined;
  }

  /** All extensions of files of this type. */
  getExtensions(mimetype: string): readonly string[] {
    const own = Object.keys(TYPES).filter((extension) => TYPES[extension] === mimetype);
    return [...(mime.getAllExtensions(mimetype) ?? []), ...own];
  }

  /** Whether a page can show such a file inside itself. */
  canBeEmbedded(extension: string): boolean {
    return EMBEDDED.test(this.getMimeType(extension) ?? '');
  }

  /** The address of the picture for files of this type. */
  getFileIcon(fileName: string): string {
    return `assets/img/files/${this.getExtensionType(this.getFileExtension(fileName)) ?? 'unknown'}.png`;
  }
}
