import type { FormGroup } from '@angular/forms';
import type { Database, DatabaseContent, DatabaseCriterion, DatabaseEntry, DatabaseField } from '@contract/database';

/** An entry with its contents by the ids of their fields. */
export interface AddonModDataEntry extends Omit<DatabaseEntry, 'contents'> {
  readonly contents: ReadonlyMap<number, DatabaseContent>;
}

/** Where a template shows: an entry among others or by itself, or a form. */
export type AddonModDataMode = 'list' | 'show' | 'search';

/** A filled template of a database, and what the components in it show. */
export interface AddonModDataTemplateData {
  /** HTML of the site, with the marks of `markPlace` where components belong. */
  readonly template: string;
  /** Style sheet for what the template shows. */
  readonly css?: string;
  readonly mode: AddonModDataMode;
  readonly data: Database;
  readonly fields: ReadonlyMap<number, DatabaseField>;
  /** Those that the template shows, by their ids. */
  readonly entries?: ReadonlyMap<number, AddonModDataEntry>;
  readonly gotoEntry?: (entryId: number) => unknown;
  readonly form?: FormGroup;
  /** What is searched for now, by the names of the controls. */
  readonly search?: Readonly<Record<string, unknown>>;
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
