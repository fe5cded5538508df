/*
 * Serves the chapters of books, and seeds them from BOOKS. The list of books carries id, title and
 * level of its chapters, while their text and pictures are files in the area 'chapter'. The two
 * meet in the chapter id: seed uses it as the item of each file, and contents puts it in front of
 * the path as a folder.
 */
import type { BookChapter } from '@contract/book';
import { listsActivities, logsViews } from '../activities';
import { learners } from '../file-access';
import { fileRecord, moduleContext } from '../files';
import { id } from '../functions/define';
import { BOOKS } from '../seed/books';
import { drawCover } from '../seed/pictures';
import type { KeepingFeature } from './feature';

interface StoredChapter extends BookChapter {
  /** Of the book. */
  instance: number;
}

export const bookFeature: KeepingFeature<{ bookChapters: StoredChapter[] }> = {
  functions: {
    mod_book_get_books_by_courses: listsActivities('book', 'books', ({ id }, { site }) => ({
      chapters: site.records.bookChapters
        .filter(({ instance }) => instance === id)
        .map(({ id, title, level }) => ({ id, title, level })),
    })),
    mod_book_log_view: { ...logsViews('book', 'bookid'), params: { bookid: id, chapterid: id.optional() } },
  },
  files: { 'mod_book/chapter': learners },
  contents: {
    /** Each chapter is a folder. */
    book: (site, module) =>
      site.records.files
        .filter(({ contextid, area }) => contextid === moduleContext(module.id) && area === 'chapter')
        .map((file) => ({ ...fileRecord(site, file), filepath: `/${file.itemid}${file.filepath}` })),
  },
  seed(school) {
    const bookChapters: StoredChapter[] = [];
    for (const [name, chapters] of Object.entries(BOOKS)) {
      const module = school.findLesson(name);
      for (const { title, level = 0, text, picture } of chapters) {
        // Counts on through all books, so a chapter id is unique in the school and not only in its
        // book. The push below has to happen once per chapter, or the next id would repeat.
        const id = bookChapters.length + 1;
        const add = (path: string, type: string, content: string) =>
          school.files.add(moduleContext(module.id), 'mod_book', 'chapter', path, type, content, id);
        bookChapters.push({ instance: module.instance, id, title, level });
        // Chapter 3 gets its own index.html with item 3, which contents lists under the folder /3.
        // The same name in another chapter does not collide, as its item differs.
        add('index.html', 'text/html', `<h2>${title}</h2>${text}`);
        if (picture) {
          add('pictures/chapter.svg', 'image/svg+xml', drawCover(picture, '#d9e2ec'));
        }
      }
    }
    return { bookChapters };
  },
};
