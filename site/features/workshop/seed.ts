/*
 * Turns the workshop plans into stored records. Each plan becomes a lesson of the school and a
 * stored workshop; then its submissions are added, and last the assessments, which need the
 * submission ids. Attached files go into the files of the school.
 */
import mime from 'mime';
import { moduleContext } from '../../files';
import type { Module } from '../../records/courses';
import type { School } from '../../seed/courses';
import { makeAssessment } from './phases';
import { ATTACHED, type StoredWorkshop, type WorkshopRecords } from './records';
import { WORKSHOPS, type WorkPlan, type WorkshopPlan } from './workshops';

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
  const records: WorkshopRecords = { workshops: [], workshopSubmissions: [], workshopAssessments: [] };
  WORKSHOPS.forEach((plan) => addWorkshop(school, records, plan));
  return records;
}

function addWorkshop(school: School, records: WorkshopRecords, plan: WorkshopPlan): void {
  // What is left in settings, such as the phase, overrides the defaults; whatever is not a setting
  // has to be taken out here by name.
  const { section, name, about, groupmode, work = [], assessed = [], ...settings } = plan;
  const module = school.addLesson(school.findSection(section), { type: 'workshop', name, about, groupmode });
  records.workshops.push({ instance: module.instance, settings: { ...SETTINGS, ...settings } });
  // Maps each author to a submission id, so a plan should list an author once: a second entry
  // would replace the first in the map.
  const ids = new Map(work.map((done) => [done.by, addWork(school, records, module, done)]));
  for (const { of: author, by: reviewerid, daysAgo = 1, ...own } of assessed) {
    const { workshopAssessments } = records;
    // An ungraded assessment keeps 0; a graded one without daysAgo is dated 86400 seconds before
    // school.now.
    const timemodified = own.grade === undefined ? 0 : school.now - daysAgo * DAY;
    const id = workshopAssessments.length + 1;
    workshopAssessments.push(makeAssessment({ id, submissionid: ids.get(author)!, reviewerid, timemodified, ...own }));
  }
}

/** Gives its id. */
function addWork(school: School, { workshopSubmissions }: WorkshopRecords, module: Module, work: WorkPlan): number {
  const { by: userid, daysAgo, title, text, files = {}, published = false, gradeover, feedback } = work;
  // Stays unique as long as records are only appended: the first gets 1, the next 2.
  const id = workshopSubmissions.length + 1;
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
  for (const [filename, file] of Object.entries(files)) {
    const { component, area } = ATTACHED;
    school.files.add(moduleContext(module.id), component, area, filename, mime.getType(filename)!, file, id);
  }
  return id;
}
