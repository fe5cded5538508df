/*
 * Turns a site's list of accepted files into types to check against and lines to show people.
 * `read` splits the text, `readEntry` places each entry, with `describeGroup` for whole groups,
 * and `read` merges the results. `accepts` then works on the `mimetypes` of that result and
 * `fitName` on its `info`. Throughout, empty lists mean that any file is allowed.
 */
import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type CoreFileGroup, extensionsOfGroup, isFileGroup } from '@core/services/file-types';
import { CoreMimetypeUtilsProvider } from '@core/services/mimetype-utils.service';
import type { CoreFileTypes } from './fileuploader.records';

/** Groups that are a family of MIME types, too, with more members than people know. */
const FAMILIES: readonly string[] = ['audio', 'image', 'video'];

const ANY_TYPE: CoreFileTypes = { mimetypes: [], info: [] };

/** Reads the lists in which a site says what files a form takes. */
@Injectable({ providedIn: 'root' })
export class CoreAcceptedTypes {
  private readonly lang = inject(CoreLangProvider);
  private readonly mimetypeUtils = inject(CoreMimetypeUtilsProvider);

  /** The list holds extensions, MIME types and groups. With a word that only the site knows, only the site can refuse. */
  read(list = ''): CoreFileTypes {
    // Lower case comes first, so that ".PDF" and ".pdf" become one entry. The split of an empty
    // text gives one empty entry, which is dropped like "*", so both end in empty lists.
    const entries = [...new Set(list.toLowerCase().split(/[\s,;]+/))].filter((entry) => entry && entry !== '*');
    const types = entries.map((entry) => this.readEntry(entry));
    if (types.some(({ mimetypes }) => !mimetypes.length)) {
      return ANY_TYPE;
    }
    const info = types.flatMap((type) => type.info);
    // Entries without a name are single types. They share one last line: ".pdf,archive,text/csv"
    // shows the archives, then ".pdf .csv".
    const single = info.filter(({ name }) => !name).map(({ extlist }) => extlist);
    return {
      mimetypes: [...new Set(types.flatMap(({ mimetypes }) => mimetypes))],
      info: [...info.filter(({ name }) => name), ...(single.length ? [{ extlist: single.join(' ') }] : [])],
    };
  }

  accepts(mimetypes: readonly string[], fileName: string): boolean {
    const extension = this.mimetypeUtils.getFileExtension(fileName);
    const type = this.mimetypeUtils.getMimeType(extension) ?? '';
    return (
      !mimetypes.length ||
      mimetypes.some(
        (accepted) =>
          accepted === type ||
          accepted === `.${extension}` ||
          (accepted.endsWith('/*') && type.startsWith(accepted.slice(0, -1))) ||
          this.mimetypeUtils.getExtensions(accepted).includes(extension),
      )
    );
  }

  /** Sites go by the ending: where they list ".jpg", they refuse a "photo.jpeg". */
  fitName(types: CoreFileTypes, fileName: string): string {
    const ending = `.${this.mimetypeUtils.getFileExtension(fileName)}`;
    const listed = listEndings(types);
    const type = this.mimetypeUtils.getMimeType(ending.slice(1));
    // Without the check of `type`, two endings of unknown type would count as the same, undefined
    // being equal to undefined.
    const same = listed.find((other) => type && this.mimetypeUtils.getMimeType(other.slice(1)) === type);
    // The first listed ending of the same type wins: with ".jpeg .png", "photo.jpg" loses its last
    // 4 characters and becomes "photo.jpeg".
    return same && !listed.includes(ending) ? fileName.slice(0, -ending.length) + same : fileName;
  }

  private readEntry(entry: string): CoreFileTypes {
    const group = entry.replace(/\/\*$/, '');
    if (isFileGroup(group)) {
      return this.describeGroup(group);
    }
    if (entry.includes('/')) {
      const extensions = this.mimetypeUtils.getExtensions(entry);
      return { mimetypes: [entry], info: [{ extlist: withDots(extensions) || entry }] };
    }
    const extension = entry.replace(/^\*?\./, '');
    // An ending without a known type stands for itself when it was written with a dot, as in
    // ".unheardof". A bare unknown word may mean anything, so it gives `ANY_TYPE`, which lifts the
    // limit in `read`.
    const type = this.mimetypeUtils.getMimeType(extension) ?? (entry === extension ? undefined : `.${extension}`);
    return type ? { mimetypes: [type], info: [{ extlist: `.${extension}` }] } : ANY_TYPE;
  }

  private describeGroup(group: CoreFileGroup): CoreFileTypes {
    const extensions = extensionsOfGroup(group);
    const types = extensions.map((extension) => this.mimetypeUtils.getMimeType(extension) ?? `.${extension}`);
    return {
      mimetypes: FAMILIES.includes(group) ? [`${group}/*`] : types,
      info: [{ name: this.lang.instant(`assets.mimetypes.group:${group}`), extlist: withDots(extensions) }],
    };
  }
}

/** With their dots, as people see them. */
export function listEndings({ info }: CoreFileTypes): string[] {
  // Relies on the single spaces with which `withDots` and `read` join.
  return info.flatMap(({ extlist }) => extlist.split(' '));
}

function withDots(extensions: readonly string[]): string {
  return extensions.map((extension) => `.${extension}`).join(' ');
}
