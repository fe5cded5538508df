import type { UnixSeconds } from '@contract/common';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

export interface StoredWiki {
  /** Of the activity. */
  instance: number;
  /** Whether each learner writes a wiki of their own; else all of the course or of a group write one together. */
  isPersonal: boolean;
  firstpagetitle: string;
}

/** Made with its first page. */
export interface StoredSubwiki {
  id: number;
  /** Of the wiki. */
  instance: number;
  /** 0: of no group. */
  groupid: number;
  /** 0: of no learner alone. */
  userid: number;
}

export interface StoredVersion {
  /** HTML as it was written, with "[[Title]]" for a link to another page. */
  content: string;
  userid: number;
  time: UnixSeconds;
}

export interface StoredWikiPage {
  id: number;
  subwikiid: number;
  title: string;
  /** The oldest first. */
  versions: StoredVersion[];
}

/** Somebody writes here until then. */
export interface WikiLock {
  pageid: number;
  /** Empty for the whole page. */
  section: string;
  userid: number;
  until: UnixSeconds;
}

export interface WikiRecords {
  wikis: StoredWiki[];
  subwikis: StoredSubwiki[];
  wikiPages: StoredWikiPage[];
  wikiLocks: WikiLock[];
}

/** A wiki as one user meets it. */
export interface OpenWiki extends StoredWiki {
  readonly visitor: Visitor;
  readonly module: Module;
}
