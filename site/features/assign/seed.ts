/*
 * Turns a list of plans into the assignment records and files of a new school. A plan either adds
 * a lesson to a section or finds one that a course has already, and then brings its settings,
 * attachments and finished work. Submissions and grades take their ids from the length of the
 * lists they join, and their files are filed under those ids. The school's courses and groups must
 * exist before this runs, since sections, lessons and groups are looked up by name.
 */
import type { AssignmentConfig } from '@contract/assignment';
import mime from 'mime';
import { moduleContext } from '../../files';
import type { Module } from '../../records/courses';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import type { School } from '../../seed/courses';
import { drawPdf } from '../../seed/pdf';
import { frogSound } from '../../seed/recordings';
import {
  ATTACHED,
  type AssignmentRecords,
  RECORDED,
  RETURNED,
  type StoredAssignment,
  type StoredSubmission,
  SUBMITTED,
} from './records';

/**
 * One attempt, with its grade if it has one. Times are counted back from the school's present, so
 * the data never looks old.
 */
interface Work {
  /** Of one learner, or of the group with that name. */
  by: number | string;
  status: 'draft' | 'submitted' | 'reopened';
  /**
   * Missing: the first. A later attempt needs its own entry with a higher number, as attempts are
   * sorted by it.
   */
  attempt?: number;
  daysAgo: number;
  texts?: Readonly<Record<string, string>>;
  /**
   * Content by file name. The extension matters, because the type of the file is derived from it.
   */
  files?: Readonly<Record<string, string | Uint8Array<ArrayBuffer>>>;
  /** For the plug-in that no app knows. */
  recorded?: boolean;
  /**
   * Missing: the learner, if the work is submitted, and otherwise nobody. Give it for a team whose
   * members hand in one by one.
   */
  submitters?: number[];
  /**
   * Here by is the teacher, and files are what comes back with the feedback. Without a grade,
   * there is only the comment.
   */
  graded?: { by: number; grade?: number; comment: string; files?: Readonly<Record<string, string>> };
}

/**
 * Settings stand beside the other fields instead of in an object of their own, and whatever is
 * missing takes a default. addAssignment sorts them apart, so a new field that is not a setting
 * has to be taken out there, too.
 */
interface Plan extends Partial<Omit<StoredAssignment, 'instance' | 'settings'> & StoredAssignment['settings']> {
  /** Missing: a course has it already. */
  section?: string;
  /**
   * Also the key by which an existing lesson is found when there is no section, so it has to match
   * that lesson's name.
   */
  name: string;
  about?: string;
  attached?: Readonly<Record<string, string>>;
  /** Settings of the parts: "file.maxfilesubmissions". */
  limits?: Readonly<Record<string, string>>;
  work?: readonly Work[];
}

/**
 * In seconds, like the dates of the records: 86400.
 */
const DAY = 24 * 60 * 60;
/**
 * The type comes first, and is also the key under which a submission keeps its text.
 */
const TEXT = ['onlinetext', 'Your text'] as const;
const FILES = ['file', 'Your files'] as const;
const COMMENTS = ['comments', 'Comments'] as const;
const RECORDING = ['soundrecording', 'Your recording'] as const;
const STATEMENT = '<p>This is my own work. Where I used the words of others, I say whose they are.</p>';
/**
 * Defaults for what a plan leaves out. The configs are missing because addAssignment builds them
 * from the limits.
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
 * Keys are the type of the part and the name of the setting, joined by a dot. All values are
 * strings, numbers too: the size becomes "5242880".
 */
const LIMITS = {
  'file.maxfilesubmissions': '3',
  'file.maxsubmissionsizebytes': String(5 * 1024 * 1024),
  'file.filetypeslist': '',
  'onlinetext.wordlimitenabled': '0',
  'onlinetext.wordlimit': '0',
};

/** Dates are days from now. */
const PLANS: readonly Plan[] = [
  {
    name: 'Draw a food web',
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 2,
        texts: { onlinetext: '<p>My web begins with the algae, because everything else does.</p>' },
        files: {
          'Food web of our pond.pdf': drawPdf('Food web of our pond', 'Algae - water flea - stickleback - heron'),
        },
      },
    ],
  },
  { name: 'How high is the tower?', parts: [FILES], duedate: 3, submissionstatement: STATEMENT },
  {
    section: 'Summer: the crowded pond',
    name: 'A letter from the pond',
    about: `<p>You are a dragonfly larva. Write home to your family: what do you eat, who wants to eat you, and what will
      you do when you grow up?</p><p>Add a drawing or a photo, if you like.</p>`,
    attached: {
      'How to begin a letter.pdf': drawPdf('How to begin a letter', 'Say where you are.', 'Say what you can see.'),
    },
    submissiondrafts: true,
    submissionstatement: STATEMENT,
    duedate: 5,
    cutoffdate: 12,
    limits: { 'onlinetext.wordlimitenabled': '1', 'onlinetext.wordlimit': '150', 'file.maxfilesubmissions': '2' },
    work: [{ by: SAMIR, status: 'draft', daysAgo: 1, texts: { onlinetext: '<p>Dear Mum, it is wet here.</p>' } }],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'A map of our bank',
    about: '<p>One map for each group. Mark every plant that is taller than you.</p>',
    teamsubmission: true,
    preventsubmissionnotingroup: true,
    everymembersubmits: true,
    submissiondrafts: true,
    duedate: 9,
    work: [
      {
        by: 'North bank',
        status: 'draft',
        daysAgo: 1,
        texts: { onlinetext: '<p>Reeds: 14. Willow: 1. Chloe: 1.</p>' },
        files: { 'North bank.pdf': drawPdf('North bank', 'Scale: one step is one centimetre.') },
        submitters: [CHLOE],
      },
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Why do frogs sing?',
    about: '<p>Answer in five sentences, and name your source.</p>',
    parts: [TEXT, FILES],
    maxattempts: 3,
    attemptreopenmethod: 'manual',
    duedate: 4,
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 6,
        texts: { onlinetext: '<p>Because they are happy. Nobody sings like that when it is not.</p>' },
        files: { 'Frog.pdf': drawPdf('A frog, singing') },
        graded: { by: MARTA, comment: '<p>I like the thought! Now find out who is listening, and try again.</p>' },
      },
      { by: LENA, status: 'reopened', attempt: 2, daysAgo: 5 },
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Ten minutes of silence',
    about: '<p>Sit at the pond for ten minutes. Record one of them, and write down what you heard.</p>',
    parts: [TEXT, RECORDING],
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 3,
        texts: { onlinetext: '<p>Two coots, one plane, my stomach.</p>', soundrecording: '<p>Minute four.</p>' },
        recorded: true,
      },
    ],
  },
  {
    section: 'This month',
    name: 'A page that stayed with you',
    about: '<p>Copy out half a page by hand, take a photo, and say why you chose it.</p>',
    duedate: -4,
    gradeInfo: {
      method: 'simple',
      grade: 3,
      scale: ['Not yet', 'Good', 'Wonderful'].map((label, index) => ({ value: index + 1, label })),
      outcomes: [],
    },
    work: [
      {
        by: LENA,
        status: 'submitted',
        daysAgo: 5,
        texts: {
          onlinetext: '<p>The one where the lighthouse keeper counts the steps, and there is one too many.</p>',
        },
        graded: {
          by: MARTA,
          grade: 3,
          comment: '<p>You made me count my own stairs. Thank you, Lena.</p>',
          files: { 'More lighthouses.pdf': drawPdf('More lighthouses', 'Four books with a light in them') },
        },
      },
    ],
  },
  {
    section: 'Twelve knots',
    name: 'A proof, unsigned',
    about: '<p>Prove that the rope gives a right angle. I read your proofs without your names.</p>',
    parts: [TEXT],
    blindmarking: true,
    duedate: 8,
    work: [{ by: SAMIR, status: 'submitted', daysAgo: 1, texts: { onlinetext: '<p>9 + 16 = 25.</p>' } }],
  },
];

export function seedAssignments(school: School): AssignmentRecords {
  const records: AssignmentRecords = {
    assignments: [],
    assignmentSubmissions: [],
    assignmentGrades: [],
    assignmentExceptions: [],
  };
  // All plans write into the same records, which is what keeps the ids distinct across
  // assignments.
  PLANS.forEach((plan) => addAssignment(school, records, plan));
  return records;
}

function addAssignment(school: School, records: AssignmentRecords, plan: Plan): void {
  const { section, name, about, attached = {}, limits = {}, work = [], ...own } = plan;
  // What is left after both steps is taken for settings and stored as such.
  const { parts = [TEXT, FILES, COMMENTS], everymembersubmits = false, markingworkflow = false, ...settings } = own;
  const module = section
    ? school.addLesson(school.findSection(section), { type: 'assign', name, about })
    : school.findLesson(name);
  // 0 has to stay 0, as it means that there is no date; adding it to the present would make the
  // assignment due now. 3 becomes now + 259200, and -4 becomes now - 345600, a date that has
  // passed.
  const date = (days = 0) => days && school.now + days * DAY;
  const dates = { duedate: date(settings.duedate), cutoffdate: date(settings.cutoffdate) };
  // A plan's limits replace the defaults key by key, so naming one leaves the others as they are.
  const configs = Object.entries({ ...LIMITS, ...limits }).map(([key, value]): AssignmentConfig => {
    // "onlinetext.wordlimit" gives the type "onlinetext" and the setting "wordlimit". Anything
    // after a second dot would be lost.
    const [type, setting] = key.split('.');
    return { kind: 'submission', type, name: setting, value };
  });
  records.assignments.push({
    instance: module.instance,
    parts,
    everymembersubmits,
    markingworkflow,
    settings: { ...SETTINGS, ...settings, ...dates, configs },
  });
  addFiles(school, module, ATTACHED, attached);
  // In the order of the plan, which also decides the ids.
  work.forEach((done) => addWork(school, records, module, done));
}

function addWork(school: School, records: AssignmentRecords, module: Module, work: Work): void {
  const { by, status, attempt = 1, daysAgo, texts = {}, files = {}, recorded, graded } = work;
  // A number equals no name, so the work of a learner finds no group and gets groupid 0. A
  // misspelt group name ends up with 0 as well, and without an error, so the work would go to
  // those who are in no group.
  const team = school.records.groups.find(({ name }) => name === by);
  // 0 marks the work of a team, and attemptsOf looks for exactly that.
  const userid = typeof by === 'number' ? by : 0;
  const submission: StoredSubmission = {
    id: records.assignmentSubmissions.length + 1,
    instance: module.instance,
    userid,
    groupid: team?.id ?? 0,
    attemptnumber: attempt,
    status,
    timemodified: school.now - daysAgo * DAY,
    texts,
    submitters: work.submitters ?? (status === 'submitted' ? [userid] : []),
  };
  records.assignmentSubmissions.push(submission);
  // The id of the submission keeps the files of different learners and attempts apart within the
  // one area.
  addFiles(school, module, SUBMITTED, files, submission.id);
  if (recorded) {
    addFiles(school, module, RECORDED, { 'Minute four.wav': frogSound() }, submission.id);
  }
  if (graded) {
    // by is taken already by whoever did the work, so the teacher is renamed to grader, which is
    // also the name in the record. The files are taken out because they do not belong in it.
    const { files: returned = {}, by: grader, ...given } = graded;
    const id = records.assignmentGrades.length + 1;
    // Graded one day after the work was handed in: work from 6 days ago has a grade from 5 days
    // ago. Use a daysAgo of at least 1, or the grade lies in the future.
    const gradeddate = school.now - (daysAgo - 1) * DAY;
    const { instance, attemptnumber } = submission;
    records.assignmentGrades.push({ id, instance, userid, attemptnumber, grader, gradeddate, ...given });
    // Filed under the id of the grade, not that of the submission. The two are counted separately
    // and soon differ.
    addFiles(school, module, RETURNED, returned, id);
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
    // getType gives null for an extension it does not know, and the assertion hides that from the
    // compiler only. Without an itemid, as for attachments, the file belongs to the assignment as
    // a whole.
    all.add(moduleContext(id), component, area, name, mime.getType(name)!, content, itemid);
  }
}
