import type { Activity, Done, PlainText, ZeroOne } from './common';

export interface Scorm extends Activity {
  version: string;
  packageurl: string;
  packagesize: number;
  popup: boolean;
  width: number;
  height: number;
  auto: ZeroOne;
  autocommit: boolean;
  displayattemptstatus: boolean;
  displaycoursestructure: boolean;
  /** 0: no limit. */
  maxattempt: number;
  lastattemptlock: boolean;
  hidebrowse: boolean;
  forcenewattempt: boolean;
  grademethod: 'highest' | 'average' | 'sum' | 'scoes';
  /** Not open yet, or closed. */
  warningMessage?: string;
}

export interface ScormAttempt {
  number: number;
  /** -1: none. */
  grade: number;
  incomplete: boolean;
}

export interface Sco {
  id: number;
  identifier: string;
  parent: string;
  organization: string;
  title: PlainText;
  launch?: string;
  isvisible: boolean;
  prerequisites?: string;
  type: 'sco' | 'asset';
}

/** Values by element of the run-time data model. */
export type ScormElements = Record<string, string>;

export interface ScoUserData {
  scoid: number;
  defaultdata: ScormElements;
  userdata: ScormElements;
}

export interface ScormFunctions {
  mod_scorm_get_scorms_by_courses: { args: { courseids: number[] }; answer: { scorms: Scorm[] } };
  mod_scorm_get_attempts: { args: { scormid: number }; answer: { attempts: ScormAttempt[]; grade: number } };
  /** In the order of the package. */
  mod_scorm_get_scos: {
    args: { scormid: number };
    answer: { organizations: { identifier: string; title: PlainText }[]; scos: Sco[] };
  };
  /** An attempt that was not begun has what every new one begins with. */
  mod_scorm_get_user_data: { args: { scormid: number; attempt: number }; answer: { scos: ScoUserData[] } };
  mod_scorm_save_tracks: {
    args: { scoid: number; attempt: number; tracks: { element: string; value: string }[] };
    answer: Done;
  };
  mod_scorm_log_view: { args: { scormid: number }; answer: Done };
}
