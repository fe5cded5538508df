import type { Signal } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type {
  Database,
  DatabaseContent,
  DatabaseCriterion,
  DatabaseEntry,
  DatabaseField,
  DatabaseValue,
} from '@contract/database';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

/** As the site has it, or as it waits on the device. */
export interface AddonModDataContent extends Omit<DatabaseContent, 'files'> {
  readonly files?: readonly CoreFileEntry[];
}

/** An entry with its contents by the ids of their fields. */
export interface AddonModDataEntry extends Omit<DatabaseEntry, 'contents'> {
  readonly contents: ReadonlyMap<number, AddonModDataContent>;
  /** Its deletion waits on the device. */
  readonly deleted?: boolean;
}

/** What one control of the form holds: a value as the site takes it, or files. */
export interface AddonModDataValue extends Omit<DatabaseValue, 'value'> {
  readonly value?: DatabaseValue['value'];
  readonly files?: CoreRowFiles;
}

/** What the user did to an entry. */
export interface AddonModDataOfflineAction {
  readonly dataid: number;
  /** Of an entry that the site does not have: minus the time of its creation in milliseconds. */
  readonly entryid: number;
  readonly groupid: number;
  readonly courseid: number;
  readonly cmid: number;
  /** Of the database. */
  readonly name: string;
  readonly action: 'add' | 'edit' | 'delete';
  /** Nothing where the entry is only to be deleted, or is to stay after all. */
  readonly fields: readonly AddonModDataValue[] | null;
  /** The values as people read them, as HTML. The previous app did not keep them. */
  readonly words: string | null;
  /** The time of the last change that the user had seen. */
  readonly known: number;
}

/** An entry has changed. */
export interface AddonModDataEntryChangedData {
  readonly dataId: number;
  readonly entryId: number;
  readonly deleted?: boolean;
}

/** The site has a new entry, which had the other id on this device. */
export interface AddonModDataEntrySentData {
  readonly entryId: number;
  readonly offlineEntryId: number;
}

/** Where a template shows: an entry among others or by itself, or a form. */
export type AddonModDataMode = 'list' | 'show' | 'search' | 'edit';

/** What shows in place of the pictures that a style sheet names, by their addresses. */
export type AddonModDataStylePictures = ReadonlyMap<string, string>;

/** The style sheet that a teacher wrote. Its pictures may come later. */
export interface AddonModDataStyles {
  readonly css: string;
  readonly pictures: Promise<AddonModDataStylePictures>;
}

/** A filled template of a database, and what the components in it show. */
export interface AddonModDataTemplateData {
  /** HTML of the site, with the marks of `markPlace` where components belong. */
  readonly template: string;
  /** For what the template shows. */
  readonly styles?: AddonModDataStyles;
  readonly mode: AddonModDataMode;
  readonly data: Database;
  readonly fields: ReadonlyMap<number, DatabaseField>;
  /** Those that the template shows, by their ids. */
  readonly entries?: ReadonlyMap<number, AddonModDataEntry>;
  readonly gotoEntry?: (entryId: number) => unknown;
  readonly form?: FormGroup;
  /** What is searched for now, by the names of the controls. */
  readonly search?: Readonly<Record<string, unknown>>;
  /** What the site says of what was typed, by the ids of the fields. */
  readonly errors?: Signal<ReadonlyMap<number, string>>;
}

/** What an entry offers, by the names that templates have for it. */
export type AddonModDataEntryActions = Readonly<Record<string, boolean>>;

/** How the list of entries is chosen and put in order. */
export interface AddonModDataSearchState {
  /** "0" time added, "-1" first and "-2" last name of the author, "-3" approval, "-4" time of the last change, or a field's id. */
  readonly sortBy: string;
  readonly sortDirection: 'ASC' | 'DESC';
  /** From 0. */
  readonly page: number;
  readonly text: string;
  readonly searching: boolean;
  readonly searchingAdvanced: boolean;
  readonly advanced: readonly DatabaseCriterion[];
}

/** The neighbours of an entry; none at the ends of the list. */
export interface AddonModDataPageInfo {
  readonly previousId?: number;
  readonly nextId?: number;
}
