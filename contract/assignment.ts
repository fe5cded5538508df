import type { Activity, Done, Group, Person, PlainText, SiteFile, UnixSeconds } from './common';

/** One value of a submission or feedback plug-in, such as "maxfilesubmissions" or "wordlimit". */
export interface AssignmentConfig {
  kind: 'submission' | 'feedback';
  type: string;
  name: string;
  value: string;
}

export interface AssignmentGradeInfo {
  /** "simple" or an advanced grading method. */
  method: string;
  /** The highest one. */
  grade: number;
  scale: { value: number; label: string }[];
  outcomes: { name: string; itemNumber?: number; options: { value: number; label: string }[] }[];
}

export interface Assignment extends Omit<Activity, 'coursemodule'> {
  /** The course-module id. */
  cmid: number;
  introattachments: SiteFile[];
  teamsubmission: boolean;
  submissiondrafts: boolean;
  blindmarking: boolean;
  revealidentities: boolean;
  preventsubmissionnotingroup: boolean;
  allowsubmissionsfrom: UnixSeconds;
  duedate: UnixSeconds;
  cutoffdate: UnixSeconds;
  /** -1: no limit. */
  maxattempts: number;
  attemptreopenmethod: 'none' | 'manual' | 'auto';
  submissionstatement?: string;
  configs: AssignmentConfig[];
  gradeInfo: AssignmentGradeInfo;
}

export interface AssignmentPlugin {
  type: string;
  name: PlainText;
  fileareas: { area: string; files: SiteFile[] }[];
  editorfields: { name: string; text: string; format: number }[];
}

export interface AssignmentSubmission {
  /** 0: none yet. */
  id: number;
  userid: number;
  groupid: number;
  status: 'new' | 'draft' | 'submitted' | 'reopened';
  gradingstatus: 'graded' | 'notgraded';
  timemodified: UnixSeconds;
  /** From 1. */
  attemptnumber: number;
  plugins: AssignmentPlugin[];
}

/** While identities are hidden only `id` and `blindid` come. */
export interface AssignmentParticipant extends Pick<Person, 'id'>, Partial<Omit<Person, 'id'>> {
  blindid?: number;
  groups?: Group[];
}

export interface AssignmentAttempt {
  submission?: AssignmentSubmission;
  teamsubmission?: AssignmentSubmission;
  submissiongroup: number;
  submissiongroupname?: PlainText;
  usergroups: Group[];
  /** Ids of the members who still have to submit. */
  submissiongroupmemberswhoneedtosubmit: number[];
  extensionduedate: UnixSeconds;
  locked: boolean;
  caneditowner?: boolean;
  canedit: boolean;
  cansubmit: boolean;
}

export interface AssignmentFeedback {
  /** The outcomes are values by item number, 0 for none. A site without them tells them in the gradebook only. */
  grade: { grader: number; grade?: number; outcomes?: Record<number, number> };
  gradefordisplay: string;
  gradeddate: UnixSeconds;
  /** For teachers: when the work or a grade of anybody in the team was changed last. */
  teamchanged?: UnixSeconds;
  /** For teachers: whether others in the team have another grade or comment. */
  teamdiffers?: boolean;
  advancedgrade?: string;
  plugins: AssignmentPlugin[];
  workflowstate?: 'notmarked' | 'inreview' | 'released';
}

/** For teachers. */
export interface AssignmentGradingSummary {
  participantcount: number;
  submissiondraftscount: number;
  submissionssubmittedcount: number;
  submissionsneedgradingcount: number;
  submissionsenabled: boolean;
  warnofungroupedusers: boolean;
}

export interface AssignmentStatus {
  lastattempt?: AssignmentAttempt;
  previousattempts: AssignmentSubmission[];
  feedback?: AssignmentFeedback;
  gradingsummary?: AssignmentGradingSummary;
}

export interface EditorText {
  text: string;
  format: number;
}

/** What is written in a submission, by the type of the plug-in. */
export interface AssignmentTexts {
  onlinetext_editor?: EditorText;
  [part: `${string}_editor`]: EditorText | undefined;
}

/** A plug-in without a key stays as it is. */
export interface AssignmentSubmissionData extends AssignmentTexts {
  /** Draft area. */
  files_filemanager?: number;
}

export interface AssignmentFeedbackData {
  assignfeedbackcomments_editor?: EditorText;
}

export interface AssignmentFunctions {
  mod_assign_get_assignments_by_courses: { args: { courseids: number[] }; answer: { assignments: Assignment[] } };
  mod_assign_get_submissions: {
    args: { assignmentid: number };
    answer: { canviewsubmissions: boolean; submissions: AssignmentSubmission[] };
  };
  mod_assign_get_participants: {
    args: { assignmentid: number };
    answer: { participants: AssignmentParticipant[] };
  };
  mod_assign_get_user_mappings: {
    args: { assignmentid: number };
    answer: { mappings: { blindid: number; userid: number }[] };
  };
  mod_assign_get_submission_status: { args: { assignmentid: number; userid?: number }; answer: AssignmentStatus };
  /** Without drafts the save also submits. */
  mod_assign_save_submission: {
    args: {
      assignmentid: number;
      plugindata: AssignmentSubmissionData;
      submissionstatement: boolean;
      known?: UnixSeconds;
    };
    answer: { status: AssignmentSubmission['status']; timemodified: UnixSeconds };
  };
  mod_assign_submit_submission: {
    args: { assignmentid: number; submissionstatement: boolean; known?: UnixSeconds };
    answer: Done & { timemodified: UnixSeconds };
  };
  mod_assign_save_grade: {
    args: {
      assignmentid: number;
      userid: number;
      /** Missing: no grade. */
      grade?: number;
      addattempt: boolean;
      applytoall: boolean;
      /** Values by item number. */
      outcomes: Record<number, number>;
      plugindata: AssignmentFeedbackData;
      /** The latest of the submission's `timemodified`, `gradeddate` and `teamchanged`. The answer has the new one. */
      known?: UnixSeconds;
    };
    answer: Done & { timemodified: UnixSeconds };
  };
  mod_assign_log_view: { args: { assignmentid: number }; answer: Done };
}
