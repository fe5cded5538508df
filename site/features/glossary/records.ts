import type { UnixSeconds } from '@contract/common';
import type { Glossary, GlossaryEntryOptions } from '@contract/glossary';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

export interface StoredGlossary extends Pick<Glossary, 'displayformat' | 'browsemodes' | 'usedynalink'> {
  /** Of the activity. */
  instance: number;
  /** Only teachers write in it. */
  isClosed: boolean;
  /** A teacher has to approve what learners add, before others see it. */
  needsApproval: boolean;
}

export interface StoredCategory {
  id: number;
  /** Of the glossary. */
  instance: number;
  name: string;
}

export interface StoredEntry extends GlossaryEntryOptions {
  id: number;
  /** Of the glossary. */
  instance: number;
  userid: number;
  concept: string;
  definition: string;
  timecreated: UnixSeconds;
  timemodified: UnixSeconds;
  approved: 0 | 1;
}

export interface GlossaryRecords {
  glossaries: StoredGlossary[];
  glossaryCategories: StoredCategory[];
  glossaryEntries: StoredEntry[];
}

/** A glossary as one user meets it. */
export interface OpenGlossary extends StoredGlossary {
  readonly visitor: Visitor;
  readonly module: Module;
}
