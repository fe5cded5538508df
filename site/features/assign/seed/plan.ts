import type { StoredAssignment, StoredGrade } from '../records';

export interface Work {
  /** Of one learner, or of the group with that name. */
  by: number | string;
  status: 'draft' | 'submitted' | 'reopened';
  attempt?: number;
  daysAgo: number;
  texts?: Readonly<Record<string, string>>;
  files?: Readonly<Record<string, string | Uint8Array<ArrayBuffer>>>;
  /** For the plug-in that no app knows. */
  recorded?: boolean;
  submitters?: number[];
  graded?: Pick<StoredGrade, 'grade' | 'comment' | 'texts' | 'outcomes' | 'details' | 'workflowstate'> & {
    by: number;
    files?: Readonly<Record<string, string>>;
    /** The learner's own files, with notes. */
    annotated?: Readonly<Record<string, string>>;
    /** Missing: the day after the work came. */
    daysAgo?: number;
  };
}

export interface Plan extends Partial<Omit<StoredAssignment, 'instance' | 'settings'> & StoredAssignment['settings']> {
  /** Missing: a course has it already. */
  section?: string;
  name: string;
  about?: string;
  attached?: Readonly<Record<string, string>>;
  /** Settings of the parts: "file.maxfilesubmissions". */
  limits?: Readonly<Record<string, string>>;
  work?: readonly Work[];
}

export const TEXT = ['onlinetext', 'Text'] as const;
export const FILES = ['file', 'Files'] as const;
export const COMMENTS = ['comments', 'Comments'] as const;
export const RECORDING = ['soundrecording', 'Recording'] as const;
