import { Injectable, inject } from '@angular/core';
import type { Book } from '@contract/book';
import type { SiteFile } from '@contract/common';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import { CoreContentTexts } from '@core/course/content/content-texts.service';
import { CoreError } from '@core/services/error';
import type { CoreSite } from '@core/sites/site';

export interface AddonModBookChapterFiles {
  /** Its text. */
  index?: SiteFile;
  /** Addresses of its other files, by the paths that the text has for them. */
  readonly paths: Map<string, string>;
}

/** By the id of the chapter. */
export type AddonModBookContentsMap = ReadonlyMap<string, AddonModBookChapterFiles>;

const ROOT_CACHE_KEY = 'qvaModBook:';
const INDEX = 'index.html';

/** Books on the site, and the files of their chapters. */
@Injectable({ providedIn: 'root' })
export class AddonModBookProvider extends CoreCourseContentProvider<Book> {
  static readonly COMPONENT = 'AddonModBook';

  private readonly texts = inject(CoreContentTexts);

  constructor() {
    super(AddonModBookProvider.COMPONENT, 'mod_book_get_books_by_courses');
  }

  /** Only the record of a book knows its chapters. */
  override isPluginEnabled(): boolean {
    return super.isPluginEnabled() && this.isRecordAvailable();
  }

  /** The files of each chapter lie in a folder whose name is the chapter's id. */
  getContentsMap(contents: readonly SiteFile[] = []): AddonModBookContentsMap {
    const chapters = new Map<string, AddonModBookChapterFiles>();
    for (const file of contents) {
      const [, id, folder] = /^\/(\d+)\/(.*)$/.exec(file.filepath) ?? [];
      if (id) {
        const chapter: AddonModBookChapterFiles = chapters.get(id) ?? { paths: new Map() };
        chapters.set(id, chapter);
        if (!folder && file.filename === INDEX) {
          chapter.index = file;
        } else {
          chapter.paths.set(folder + file.filename, file.fileurl);
        }
      }
    }
    return chapters;
  }

  /** The HTML of the chapter. */
  async getChapterContent(contents: AddonModBookContentsMap, chapterId: string, moduleId: number): Promise<string> {
    const { index, paths } = contents.get(chapterId) ?? {};
    if (!index || !paths) {
      throw new CoreError('local', '', 'notfound');
    }
    return this.texts.read(index, paths, AddonModBookProvider.COMPONENT, moduleId);
  }

  protected override getCacheKey(courseId: number): string {
    return `${ROOT_CACHE_KEY}book:${courseId}`;
  }

  protected sendView(site: CoreSite, bookid: number, chapter?: string): Promise<unknown> {
    return site.write('mod_book_log_view', { bookid, chapterid: chapter ? Number(chapter) : undefined });
  }
}
