import type { PlainText } from '@contract/common';
import type { Sco, ScormElements } from '@contract/scorm';
import type { AddonModScormTrack } from './runtime-model';

/** What is stored of each part, by its id. */
export type AddonModScormSnapshot = Readonly<Record<number, ScormElements>>;

/** What the parts of an attempt begin with, by their ids. */
export type AddonModScormUserData = Readonly<
  Record<number, { readonly defaultdata: ScormElements; readonly userdata: ScormElements }>
>;

export interface AddonModScormOfflineAttempt {
  readonly scormid: number;
  readonly userid: number;
  readonly attempt: number;
  readonly courseid: number;
  /** Of the package. */
  readonly name: string;
  /** Whether it began on this device, so that the site may have another one of that number. */
  readonly isnew: boolean;
  /** The whole attempt as it is here. */
  readonly snapshot: AddonModScormSnapshot;
  /** What the site had of it when it was opened here. */
  readonly known?: AddonModScormSnapshot | null;
  readonly timecreated: number;
  readonly timemodified: number;
  /** What was just saved. It lies in a table of its own then, unless the device has no room for it. */
  readonly saved?: readonly AddonModScormSavedPart[];
}

export interface AddonModScormSavedPart {
  readonly scoid: number;
  readonly tracks: readonly AddonModScormTrack[];
}

export interface AddonModScormAttempt {
  readonly number: number;
  /** -1: cannot be calculated. */
  readonly grade: number;
  readonly incomplete: boolean;
}

export interface AddonModScormAttemptCount {
  readonly online: readonly AddonModScormAttempt[];
  /** Those that this device knows better than the site, or did until a moment ago. */
  readonly offline: readonly (AddonModScormAttempt & {
    readonly isSent: boolean;
    /** It stays until its user sends it again. */
    readonly isRefused: boolean;
    readonly snapshot: AddonModScormSnapshot;
  })[];
  /** Counts for the course. -1: cannot be calculated. */
  readonly grade: number;
}

export interface AddonModScormTocEntry {
  readonly id: number;
  readonly title: PlainText;
  /** How deep it lies, from 0. */
  readonly level: number;
  /** The address of its page inside the package. */
  readonly launch?: string;
  /** Whether what has to come first is done. */
  readonly prereq: boolean;
  readonly isvisible: boolean;
  readonly type: Sco['type'];
  readonly status: string;
  readonly isSuspended: boolean;
}
