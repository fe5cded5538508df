/*
 * Lets learners hand in, change and withdraw their own work in a workshop. Adding starts from an
 * opened workshop, while changing and deleting go through openOwn, which finds the submission and
 * checks owner and phase. Adding and changing then share write, which checks the content, takes
 * over the draft files and stamps a new version. Refusals come before the records change, so a
 * refused call leaves the stored submission as it was.
 */
import type { UnixSeconds } from '@contract/common';
import type { Visitor } from '../../course-access';
import { refuse } from '../../failure';
import { moduleContext, userContext } from '../../files';
import { liesIn, saveDraft } from '../../uploads';
import { nextVersion, refuseUnseen } from '../../versions';
import { ATTACHED, type OpenWorkshop, type StoredWorkshopSubmission, lastChangeOf, nextId } from './records';
import { accessOf, assessmentsIn, openSubmission, ownSubmission } from './rights';

interface Written {
  readonly title: string;
  readonly content: string;
  readonly attachmentsid?: number;
}

export function addSubmission(workshop: OpenWorkshop, written: Written): StoredWorkshopSubmission {
  const { instance, visitor } = workshop;
  requireOpen(workshop);
  if (ownSubmission(workshop)) {
    refuse('exists', 'You have handed in something already.');
  }
  const { workshopSubmissions } = visitor.site.records;
  const submission: StoredWorkshopSubmission = {
    id: nextId(workshopSubmissions),
    instance,
    userid: visitor.account.id,
    title: '',
    text: '',
    timemodified: 0,
    published: false,
    gradeoverby: 0,
    feedbackauthor: '',
  };
  // Written before it is stored: if the title, the text or the files are refused, no empty
  // submission stays behind to block the next attempt.
  write(workshop, submission, written);
  workshopSubmissions.push(submission);
  return submission;
}

export function updateSubmission(
  visitor: Visitor,
  submissionid: number,
  written: Written,
  known?: UnixSeconds,
): StoredWorkshopSubmission {
  const [workshop, submission] = openOwn(visitor, submissionid);
  // A caller who passes the version last seen is refused if the work has changed since.
  refuseUnseen(visitor, submission.timemodified, known);
  write(workshop, submission, written);
  return submission;
}

export function deleteSubmission(visitor: Visitor, submissionid: number, known?: UnixSeconds): void {
  const [workshop, submission] = openOwn(visitor, submissionid);
  refuseUnseen(visitor, submission.timemodified, known);
  if (assessmentsIn(workshop).some((assessment) => assessment.submissionid === submissionid)) {
    refuse('exists', 'Others assess this submission already, so it has to stay.');
  }
  const { records } = visitor.site;
  const place = placeOf(workshop, submission);
  // The files go by place, which is worked out from the submission's id. Both lists are replaced,
  // not changed in place, so an array fetched earlier still holds the old entries.
  records.files = records.files.filter((file) => !liesIn(file, place));
  records.workshopSubmissions = records.workshopSubmissions.filter((other) => other !== submission);
}

function openOwn(visitor: Visitor, submissionid: number): ReturnType<typeof openSubmission> {
  const [workshop, submission] = openSubmission(visitor, submissionid);
  // Being able to open a submission is not enough: a teacher can see it, and is stopped here.
  if (submission.userid !== visitor.account.id) {
    refuse('nopermission', 'You may change your own work only.');
  }
  requireOpen(workshop);
  return [workshop, submission];
}

function requireOpen(workshop: OpenWorkshop): void {
  if (!accessOf(workshop).modifyingsubmissionallowed) {
    refuse('notopen', 'This workshop takes no submissions at the moment.');
  }
}

/** Without a draft area the files stay as they are. */
function write(
  workshop: OpenWorkshop,
  submission: StoredWorkshopSubmission,
  { title, content, attachmentsid }: Written,
): void {
  const { visitor, nattachments, maxbytes, submissionfiletypes } = workshop;
  const { site, account } = visitor;
  const place = placeOf(workshop, submission);
  const draft = { contextid: userContext(account.id), component: 'user', area: 'draft', itemid: attachmentsid };
  // With a draft area only the draft counts, so an empty draft and an empty text are refused even
  // if files were stored before.
  const hasFiles = site.records.files.some((file) => liesIn(file, attachmentsid === undefined ? place : draft));
  if (!title.trim() || (!content.trim() && !hasFiles)) {
    refuse('invalidvalue', 'A submission needs a title, and a text or a file.');
  }
  if (attachmentsid !== undefined) {
    // Splitting an empty string would give one empty type, hence the empty list.
    const types = submissionfiletypes ? submissionfiletypes.split(',') : [];
    saveDraft(site, account, attachmentsid, place, { files: nattachments, bytes: maxbytes, types });
  }
  // Comes after saveDraft, so refused files leave title, text and version untouched.
  Object.assign(submission, { title, text: content, timemodified: nextVersion(visitor, lastChangeOf(submission)) });
}

function placeOf({ module }: OpenWorkshop, { id: itemid }: StoredWorkshopSubmission) {
  return { contextid: moduleContext(module.id), ...ATTACHED, itemid };
}
