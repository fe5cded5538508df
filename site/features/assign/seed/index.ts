/*
 * Turns the plans of the lesson lists into stored assignments, submissions, grades and files of a
 * school. seedAssignments hands one records object down, and addAssignment and addWork push into
 * it. For each plan the module comes first, since its instance ties the assignment, the
 * submissions and the grades together; settings, attachments and work follow. Ids of submissions
 * and grades are list lengths plus one, so the order of the plans decides them.
 */
import type { AssignmentConfig } from '@contract/assignment';
import mime from 'mime';
import { moduleContext } from '../../../files';
import type { Module } from '../../../records/courses';
import type { School } from '../../../seed/courses';
import { frogSound } from '../../../seed/recordings';
import {
  ANNOTATED,
  ATTACHED,
  type AssignmentRecords,
  RECORDED,
  RETURNED,
  type StoredAssignment,
  type StoredSubmission,
  SUBMITTED,
} from '../records';
import { BOX } from './box';
import { LESSONS } from './lessons';
import { COMMENTS, FILES, type Plan, TEXT, type Work } from './plan';
import { WEATHER_LESSONS } from './weather';

const DAY = 24 * 60 * 60;
/**
 * The spread in addAssignment is shallow, so assignments without a gradeInfo of their own share
 * this one object.
 */
const SETTINGS: Omit<StoredAssignment['settings'], 'configs'> = {
  teamsubmission: false,
  submissiondrafts: false,
  blindmarking: false,
  revealidentities: false,
  preventsubmissionnotingroup: false,
  allowsubmissionsfrom: 0,
  duedate: 0,
  cutoffdate: 0,
  maxattempts: 1,
  attemptreopenmethod: 'none',
  gradeInfo: { method: 'simple', grade: 20, scale: [], outcomes: [] },
};
/**
 * Keys are "type.name", and values are strings even for numbers; submit.ts converts them when it
 * checks a text or saves files.
 */
const LIMITS = {
  'file.maxfilesubmissions': '3',
  'file.maxsubmissionsizebytes': String(5 * 1024 * 1024),
  'file.filetypeslist': '',
  'onlinetext.wordlimitenabled': '0',
  'onlinetext.wordlimit': '0',
};

export function seedAssignments(school: School): AssignmentRecords {
  const records: AssignmentRecords = {
    assignments: [],
    assignmentSubmissions: [],
    assignmentGrades: [],
    assignmentExceptions: [],
  };
  [...LESSONS, ...WEATHER_LESSONS, BOX].forEach((plan) => addAssignment(school, records, plan));
  return records;
}

function addAssignment(school: School, records: AssignmentRecords, plan: Plan): void {
  // What these three steps take out has a place of its own, and whatever is left ends up in
  // settings. A new field of Plan that is no setting has to be taken out here too.
  const { section, name, about, attached = {}, limits = {}, work = [], ...own } = plan;
  const { parts = [TEXT, FILES, COMMENTS], feedbackparts = [], ...handling } = own;
  const { everymembersubmits = false, markingworkflow = false, ...settings } = handling;
  const module = section
    ? school.addLesson(school.findSection(section), { type: 'assign', name, about })
    : school.findLesson(name);
  // 0 or nothing stays 0 instead of becoming today, while -4 gives the moment four days before
  // now.
  const date = (days = 0) => days && school.now + days * DAY;
  const dates = { duedate: date(settings.duedate), cutoffdate: date(settings.cutoffdate) };
  const configs = Object.entries({ ...LIMITS, ...limits }).map(([key, value]): AssignmentConfig => {
    const [type, setting] = key.split('.');
    return { kind: 'submission', type, name: setting, value };
  });
  // The dates have to come after the settings of the plan, where duedate and cutoffdate are still
  // numbers of days.
  records.assignments.push({
    instance: module.instance,
    parts,
    feedbackparts,
    everymembersubmits,
    markingworkflow,
    settings: { ...SETTINGS, ...settings, ...dates, configs },
  });
  addFiles(school, module, ATTACHED, attached);
  work.forEach((done) => addWork(school, records, module, done));
}

function addWork(school: School, records: AssignmentRecords, module: Module, work: Work): void {
  const { by, status, attempt = 1, daysAgo, texts = {}, files = {}, recorded, graded } = work;
  const team = school.records.groups.find(({ name }) => name === by);
  const userid = typeof by === 'number' ? by : 0;
  // Unless the plan names submitters, submitted work counts for the whole team or the one learner,
  // and other work for nobody. An empty list in the plan counts as named.
  const submission: StoredSubmission = {
    id: records.assignmentSubmissions.length + 1,
    instance: module.instance,
    userid,
    groupid: team?.id ?? 0,
    attemptnumber: attempt,
    status,
    timemodified: school.now - daysAgo * DAY,
    texts,
    submitters: work.submitters ?? (status === 'submitted' ? (team?.userids ?? [userid]) : []),
  };
  records.assignmentSubmissions.push(submission);
  addFiles(school, module, SUBMITTED, files, submission.id);
  if (recorded) {
    addFiles(school, module, RECORDED, { 'Minute four.wav': frogSound() }, submission.id);
  }
  if (graded) {
    // A grade without its own daysAgo falls one day after the work: 5 days ago becomes 4. It is
    // renamed because a second daysAgo in this block would hide the one that the default needs.
    const { files: returned = {}, annotated = {}, by: grader, daysAgo: since = daysAgo - 1, ...given } = graded;
    const id = records.assignmentGrades.length + 1;
    const gradeddate = school.now - since * DAY;
    const { instance, attemptnumber } = submission;
    records.assignmentGrades.push({ id, instance, userid, attemptnumber, grader, gradeddate, ...given });
    // From here on the item is the grade, not the submission, so the id must be the one just
    // stored with the grade.
    addFiles(school, module, RETURNED, returned, id);
    addFiles(school, module, ANNOTATED, annotated, id);
  }
}

function addFiles(
  { files: all }: School,
  { id }: Module,
  { component, area }: typeof ATTACHED,
  files: NonNullable<Work['files']>,
  itemid?: number,
): void {
  for (const [name, content] of Object.entries(files)) {
    // The type comes from the ending of the name, so a name in a plan needs an ending that mime
    // knows.
    all.add(moduleContext(id), component, area, name, mime.getType(name)!, content, itemid);
  }
}
