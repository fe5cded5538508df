import type { Activity, Done, PlainText, SiteFile, UnixSeconds } from './common';

/** Its templates name a field as "[[name]]" and an action as "##name##". */
export interface Database extends Omit<Activity, 'course'> {
  courseid: number;
  timeavailablefrom: UnixSeconds;
  timeavailableto: UnixSeconds;
  /** Whether entries need approval. */
  approval: boolean;
  manageapproved: boolean;
  comments: boolean;
  csstemplate: string;
  listtemplateheader: string;
  listtemplate: string;
  listtemplatefooter: string;
  singletemplate: string;
  addtemplate: string;
  asearchtemplate: string;
}

export interface DatabaseAccess {
  timeavailable: boolean;
  canaddentry: boolean;
  canmanageentries: boolean;
  /** Above 0 the user sees only entries of their own. */
  entrieslefttoview: number;
  entrieslefttoadd: number;
}

export interface DatabaseField {
  id: number;
  name: PlainText;
  type: string;
  required: boolean;
  options?: PlainText[];
  maxSizeBytes?: number;
  width?: number;
  height?: number;
}

export interface DatabaseContent {
  fieldid: number;
  /** HTML, with "<br>" between several choices. Of a link the plain address, of a date Unix seconds. */
  content: string;
  files?: SiteFile[];
  alttext?: string;
  north?: number;
  east?: number;
}

export interface DatabaseEntry {
  id: number;
  dataid: number;
  groupid: number;
  userid: number;
  fullname: PlainText;
  userpictureurl: string;
  timecreated: UnixSeconds;
  timemodified: UnixSeconds;
  approved: boolean;
  canmanageentry: boolean;
  contents: DatabaseContent[];
}

export interface DatabaseValue {
  fieldid: number;
  /** Which of the field's controls the value comes from. */
  part: '' | '0' | '1' | 'alttext';
  /** Several choices are a list, a date is Unix seconds, files are a draft area. */
  value: string | number | string[];
}

export interface DatabaseFieldNotification {
  fieldname: string;
  notification: string;
}

/** What entries are searched by. */
export interface DatabaseCriterion {
  /** That of the form control, such as "f_12" or "f_12_allreq", or "firstname" and "lastname" of the author. */
  name: string;
  /** JSON. */
  value: string;
}

/** Where and in what order to look. */
interface DatabaseList {
  databaseid: number;
  groupid: number;
  /** "0" to "-4", or a field's id. */
  sortBy: string;
  sortDirection: 'ASC' | 'DESC';
  page: number;
  perpage: number;
}

export interface DatabaseEntries {
  entries: DatabaseEntry[];
  totalcount: number;
}

export interface DatabaseFunctions {
  mod_data_get_databases_by_courses: { args: { courseids: number[] }; answer: { databases: Database[] } };
  mod_data_get_access: { args: { databaseid: number; groupid?: number }; answer: DatabaseAccess };
  /** In the order of the form. */
  mod_data_get_fields: { args: { databaseid: number }; answer: { fields: DatabaseField[] } };
  mod_data_get_entries: { args: DatabaseList; answer: DatabaseEntries };
  /** By `text` or by `advanced`. */
  mod_data_search_entries: {
    args: DatabaseList & { text?: string; advanced?: DatabaseCriterion[] };
    answer: DatabaseEntries;
  };
  mod_data_get_entry: { args: { entryid: number }; answer: DatabaseEntry };
  /**
   * Without an id nothing was added, and the notifications say why: the same thing may come again with other words. A value
   * for a field that is gone is refused, so that nothing written gets lost.
   */
  mod_data_add_entry: {
    args: { databaseid: number; groupid: number; contents: DatabaseValue[] };
    answer: { newentryid?: number; fieldnotifications?: DatabaseFieldNotification[] };
  };
  mod_data_update_entry: {
    args: { entryid: number; contents: DatabaseValue[]; known?: UnixSeconds };
    answer: { updated?: boolean; timemodified?: UnixSeconds; fieldnotifications?: DatabaseFieldNotification[] };
  };
  mod_data_mark_entry_approved: { args: { entryid: number; approve: boolean }; answer: Done };
  mod_data_delete_entry: { args: { entryid: number; known?: UnixSeconds }; answer: Done };
  mod_data_log_view: { args: { databaseid: number }; answer: Done };
}
