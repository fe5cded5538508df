import type { Activity, Done, PlainText } from './common';

/** Its text is "index.html" among the chapter's files. */
export interface BookChapter {
  id: number;
  title: PlainText;
  level: number;
}

export interface Book extends Activity {
  /** In reading order. */
  chapters: BookChapter[];
}

export interface BookFunctions {
  mod_book_get_books_by_courses: { args: { courseids: number[] }; answer: { books: Book[] } };
  mod_book_log_view: { args: { bookid: number; chapterid?: number }; answer: Done };
}
