import type { SiteArgs } from '@contract/functions';
import type { PlainText, UnixSeconds } from '@contract/common';

/** Who may read a note: its author, the teachers of the course, or those of the whole site. */
export type AddonNotesPublishState = SiteArgs<'core_note_add_note'>['publishstate'];

/** A note as it was typed. */
export interface AddonNotesOfflineNote {
  /** Whom it is about. */
  readonly userid: number;
  readonly courseid: number;
  readonly publishstate: AddonNotesPublishState;
  readonly content: string;
  readonly format: number;
  /** In milliseconds. It tells the notes about a person apart. */
  readonly created: number;
  readonly lastmodified: UnixSeconds;
}

export interface AddonNotesNote {
  /** Whom it is about. */
  readonly userid: number;
  readonly courseid: number;
  /** HTML. */
  readonly content: string;
  readonly lastmodified: UnixSeconds;
  /** It waits on this device. */
  readonly offline?: boolean;
  readonly userfullname?: PlainText;
  readonly userprofileimageurl?: string;
}

export type AddonNotesCourseNotes = Readonly<Record<`${AddonNotesPublishState}notes`, readonly AddonNotesNote[]>>;
