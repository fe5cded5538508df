import type { Activity, Done, PlainText } from './common';

export interface Wiki extends Activity {
  firstpagetitle: string;
}

export interface Subwiki {
  /** 0: not made yet. */
  id: number;
  wikiid: number;
  groupid: number;
  userid: number;
  canedit: boolean;
}

export interface WikiPageEntry {
  id: number;
  title: PlainText;
  firstpage: boolean;
}

export interface WikiPage {
  id: number;
  wikiid: number;
  subwikiid: number;
  groupid: number;
  userid: number;
  title: PlainText;
  content: string;
  caneditpage: boolean;
}

/** A page, or one section of it by the name that the link in its heading has. */
interface EditedPart {
  pageid: number;
  section?: string;
}

export interface WikiFunctions {
  mod_wiki_get_wikis_by_courses: { args: { courseids: number[] }; answer: { wikis: Wiki[] } };
  mod_wiki_get_subwikis: { args: { wikiid: number }; answer: { subwikis: Subwiki[] } };
  mod_wiki_get_pages: {
    args: { wikiid: number; groupid: number; userid: number };
    answer: { pages: WikiPageEntry[] };
  };
  mod_wiki_get_page: { args: { pageid: number }; answer: WikiPage };
  /** Locks the part for five minutes. */
  mod_wiki_start_page_edit: { args: EditedPart; answer: { content: string; version: number } };
  /** Keeps the lock for five minutes more. */
  mod_wiki_update_page_lock: { args: EditedPart; answer: Done };
  mod_wiki_update_page: { args: EditedPart & { content: string; version: number }; answer: { version: number } };
  /** In a subwiki, or in the one of that wiki, group and user. */
  mod_wiki_add_page: {
    args: {
      title: string;
      content: string;
      subwikiid?: number;
      wikiid?: number;
      groupid?: number;
      userid?: number;
    };
    answer: { pageid: number };
  };
  mod_wiki_log_view: { args: { wikiid: number }; answer: Done };
  mod_wiki_log_page_view: { args: { pageid: number }; answer: Done };
}
