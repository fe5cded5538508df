/*
 * Builds the workshop records from the plans. For each plan it adds a lesson to the school and
 * stores the merged settings, then the criteria, the submissions and the assessments with their
 * answers, in this order because later steps use the ids of earlier ones. Grades are worked out
 * from the answers, and the reviewers are graded last. One records object is passed through the
 * steps and filled on the way.
 */
import mime from 'mime';
import { moduleContext } from '../../../files';
import type { Module } from '../../../records/courses';
import type { School } from '../../../seed/courses';
import { type Answer, storeAnswers } from '../form';
import { gradeOfAnswers, gradeReviewers } from '../grading';
import { makeAssessment } from '../phases';
import {
  ASSESSMENT,
  ATTACHED,
  RETURNED,
  type StoredWorkshop,
  type StoredWorkshopAssessment,
  type StoredWorkshopCriterion,
  type WorkshopRecords,
  nextId,
} from '../records';
import { BOOK_WORKSHOPS } from './books';
import type { AnswerPlan, AssessmentPlan, WorkPlan, WorkshopPlan } from './plan';
import { POND_WORKSHOPS } from './pond';
import { STOOL } from './stool';
import { STORM } from './storm';

const DAY = 24 * 60 * 60;
const SETTINGS: Omit<StoredWorkshop['settings'], 'phase'> = {
  instructauthors: '',
  instructreviewers: '',
  conclusion: '',
  grade: 20,
  gradinggrade: 5,
  maxbytes: 2 * 1024 * 1024,
  nattachments: 0,
  submissionfiletypes: '',
  strategy: 'accumulative',
  overallfeedbackmode: 1,
  overallfeedbackfiles: 0,
  overallfeedbackmaxbytes: 0,
};

export function seedWorkshops(school: School): WorkshopRecords {
  const records: WorkshopRecords = {
    workshops: [],
    workshopCriteria: [],
    workshopSubmissions: [],
    workshopAssessments: [],
    workshopAnswers: [],
  };
  // Ids are handed out in this order, so moving a plan changes the ids of what comes after it.
  [...POND_WORKSHOPS, ...BOOK_WORKSHOPS, STORM, STOOL].forEach((plan) => addWorkshop(school, records, plan));
  return records;
}

function addWorkshop(school: School, records: WorkshopRecords, plan: WorkshopPlan): void {
  // What remains in own ends up in the settings, so anything that is no setting has to be named
  // here.
  const { section, name, about, groupmode, criteria = [], work = [], assessed = [], ...own } = plan;
  const module = school.addLesson(school.findSection(section), { type: 'workshop', name, about, groupmode });
  const { instance } = module;
  const settings = { ...SETTINGS, ...own };
  records.workshops.push({ instance, settings });
  const asked = criteria.map((criterion) => {
    // The criterion's own values win over the defaults: a planned weight of 2 stays 2, and one
    // with only points keeps the empty answers.
    const added = { id: nextId(records.workshopCriteria), instance, weight: 1, answers: [], ...criterion };
    records.workshopCriteria.push(added);
    return added;
  });
  const ids = new Map(work.map((done) => [done.by, addWork(school, records, module, done)]));
  const assessments = assessed.map(({ answers, ...assessment }) => {
    // Matches by position; an answer beyond the last criterion would pass undefined to readAnswer,
    // which then throws.
    const given = answers?.map((answer, index) => readAnswer(asked[index], answer)) ?? [];
    // Without answers the grade given in the plan counts, and if that is missing too, the
    // assessment stays open.
    const grade = answers ? gradeOfAnswers(settings, asked, given) : assessment.grade;
    const added = addAssessment(school, records, module, ids, { ...assessment, grade });
    storeAnswers(records, added.id, given);
    return added;
  });
  // Applies to phases 40 and 50, and has to wait until all assessments of the workshop are made,
  // since it takes them together.
  if (settings.phase > ASSESSMENT) {
    gradeReviewers(settings, assessments);
  }
}

function readAnswer({ id: criterionid }: StoredWorkshopCriterion, answer: AnswerPlan): Answer {
  // A bare string is a comment without a value; [1] is the value 1 with an empty comment.
  const [value, comment = ''] = typeof answer === 'string' ? [undefined, answer] : answer;
  return { criterionid, value, comment };
}

/** Gives its id. */
function addWork(school: School, { workshopSubmissions }: WorkshopRecords, module: Module, work: WorkPlan): number {
  const { by: userid, daysAgo, title, text, files, published = false, gradeover, feedback } = work;
  const id = nextId(workshopSubmissions);
  workshopSubmissions.push({
    id,
    instance: module.instance,
    userid,
    title,
    text,
    timemodified: school.now - daysAgo * DAY,
    published,
    gradeover,
    gradeoverby: feedback?.by ?? 0,
    feedbackauthor: feedback?.text ?? '',
  });
  addFiles(school, module, ATTACHED, id, files);
  return id;
}

function addAssessment(
  school: School,
  { workshopAssessments }: WorkshopRecords,
  module: Module,
  submissions: ReadonlyMap<number, number>,
  { of: author, by: reviewerid, daysAgo = 1, files, ...said }: Omit<AssessmentPlan, 'answers'>,
): StoredWorkshopAssessment {
  const id = nextId(workshopAssessments);
  const submissionid = submissions.get(author)!;
  // An ungraded assessment gets 0, which also goes into assessed and there means that the reviewer
  // has not written it yet.
  const timemodified = said.grade === undefined ? 0 : school.now - daysAgo * DAY;
  const assessment = makeAssessment({ id, submissionid, reviewerid, timemodified, assessed: timemodified, ...said });
  workshopAssessments.push(assessment);
  addFiles(school, module, RETURNED, id, files);
  return assessment;
}

function addFiles(
  school: School,
  { id }: Module,
  { component, area }: typeof ATTACHED,
  itemid: number,
  files = {},
): void {
  for (const [filename, file] of Object.entries<string>(files)) {
    // Submissions and assessments are numbered separately, so submission 1 and assessment 1 share
    // an item id; the area keeps their files apart.
    school.files.add(moduleContext(id), component, area, filename, mime.getType(filename)!, file, itemid);
  }
}
