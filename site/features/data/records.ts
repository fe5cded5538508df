import type { UnixSeconds } from '@contract/common';
import type { Database, DatabaseContent, DatabaseField } from '@contract/database';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

export type DatabaseSettings = Omit<
  Database,
  'id' | 'coursemodule' | 'courseid' | 'name' | 'intro' | 'introfiles' | 'manageapproved'
>;

export interface StoredDatabase {
  /** Of the activity. */
  instance: number;
  settings: DatabaseSettings;
  /** How many entries learners owe before they see those of others, and in all. */
  requiredtoview: number;
  requiredtoadd: number;
  fields: DatabaseField[];
}

/** The value of a field, whose files have the id as theirs. */
export interface StoredContent extends Pick<DatabaseContent, 'fieldid' | 'alttext' | 'north' | 'east'> {
  id: number;
  /** As it was typed; several choices stand on lines of their own. Of a text area it is HTML. */
  value: string;
}

export interface StoredEntry {
  id: number;
  /** Of the database. */
  instance: number;
  /** 0 for everybody. */
  groupid: number;
  userid: number;
  timecreated: UnixSeconds;
  timemodified: UnixSeconds;
  approved: boolean;
  /** When a teacher decided about that last. */
  timeapproved?: UnixSeconds;
  contents: StoredContent[];
}

export interface DataRecords {
  databases: StoredDatabase[];
  databaseEntries: StoredEntry[];
}

/** A database as one user meets it. */
export interface OpenDatabase extends StoredDatabase {
  readonly visitor: Visitor;
  readonly module: Module;
}
