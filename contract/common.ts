/** Whole seconds since 1970; 0 means none. */
export type UnixSeconds = number;
export type ZeroOne = 0 | 1;
export type NoArgs = Record<string, never>;

/** Without markup, such as a name: "a<b" reads "a<b". The compiler keeps it from whatever takes `Markup`. */
export type PlainText = string & { readonly isMarkup?: false };
export type Markup = string & { readonly isMarkup?: true };

export interface Done {
  status: true;
}

export interface SiteWarning {
  item: string;
  message: string;
}

export interface SiteFile {
  filename: string;
  /** "/" for the top folder. */
  filepath: string;
  /**
   * Answers with the file, or with a status from 400 on and, if the site says why, a `SiteError`. Only the status tells them
   * apart: users write files, also such as read like an error of the site.
   */
  fileurl: string;
  filesize: number;
  timemodified: UnixSeconds;
  mimetype: string;
}

/** The answer to an upload. */
export interface UploadAnswer {
  /** The draft area, which a later call names. */
  itemid: number;
  files: SiteFile[];
}

export interface Person {
  id: number;
  fullname: PlainText;
  profileimageurl: string;
}

export interface Group {
  id: number;
  name: PlainText;
  courseid: number;
}

export interface Activity {
  id: number;
  coursemodule: number;
  course: number;
  name: PlainText;
  intro: string;
  introfiles: SiteFile[];
}

/** What an error answer says of the call. Only "refused" speaks of the data itself. */
export type SiteErrorKind = 'refused' | 'session' | 'policy' | 'maintenance' | 'notoffered';

/** Why the site refuses the data or the right. */
export type RefusalCode =
  | 'nopermission'
  | 'notfound'
  /** Missing or not allowed. */
  | 'invalidvalue'
  /** Too early, too late or the wrong phase. */
  | 'notopen'
  /** Another user holds it. */
  | 'locked'
  | 'exists'
  /** Changed meanwhile. */
  | 'changed'
  | 'alreadydone'
  | 'full'
  /** Size, type or number. */
  | 'filerefused'
  | 'quotaexceeded'
  | 'finished'
  | 'timeover'
  | 'invalidpassword'
  | 'invalidkey'
  | 'userdeleted';

export interface SiteError {
  /** For the user, shown as it stands. */
  error: string;
  /** A `RefusalCode` when the kind is "refused". */
  errorcode: string;
  kind: SiteErrorKind;
  /** 1: the site says that it is not to be had at all. */
  available?: 1;
}

export interface SiteCall {
  function: string;
  args: Record<string, unknown>;
  /** The site does each `callid` of a user once, and answers the same again. */
  callid?: string;
}
