/*
 * Saves the text and files of a learner or a team, and hands work in. saveSubmission checks first,
 * then stores files, texts and a new version as a draft, and goes straight on to handIn if the
 * assignment keeps no drafts. submitDraft hands in what was saved before. Both take the last
 * attempt as the current one and let refuseUnknown compare it with the version that the sender
 * knows. handIn then decides whether the work is complete or still waits for members of the team.
 */
import type { AssignmentFunctions, AssignmentTexts } from '@contract/assignment';
import { refuse } from '../../failure';
import { moduleContext, userContext } from '../../files';
import { liesIn, saveDraft } from '../../uploads';
import { nextVersion, refuseUnseen } from '../../versions';
import { lastChangeOfTeam } from './feedback';
import { type OpenAssignment, type StoredSubmission, SUBMITTED } from './records';
import { attemptsOf, membersOf, requireStatement, requireWritable, rightsOf, teamOf } from './rights';

type Saved = Omit<AssignmentFunctions['mod_assign_save_submission']['args'], 'assignmentid'>;

/**
 * checkLength turns these tags into spaces, so that the last word of one block and the first of
 * the next do not grow together. The \b keeps a tag like pre from passing for p.
 */
const BLOCK_ENDS = /<\/?(?:p|div|br|li|ul|ol|h\d|tr|td|th)\b[^>]*>/g;

export function saveSubmission(
  assignment: OpenAssignment,
  { plugindata: data, submissionstatement, known }: Saved,
): StoredSubmission {
  const { submissiondrafts, visitor } = assignment;
  const userid = visitor.account.id;
  requireWritable(assignment, userid);
  // A new submission is not in the records yet. It is added only after the checks, so a refused
  // save leaves no empty record behind.
  const submission = attemptsOf(assignment, userid).at(-1) ?? makeSubmission(assignment, userid);
  refuseUnknown(assignment, submission, known);
  // Without drafts this save is also the handing in, so the statement is due now. With drafts,
  // submitDraft asks for it.
  if (!submissiondrafts) {
    requireStatement(assignment, submissionstatement);
  }
  checkLength(assignment, data.onlinetext_editor?.text);
  // A part that was not sent keeps its old text, while one that was sent empty is emptied.
  const texts = { ...submission.texts, ...readTexts(assignment, data) };
  // The check looks at the texts as they will be, not as they are stored, so a save cannot empty
  // the last part unnoticed.
  if (!hasContent(assignment, { ...submission, texts }, data.files_filemanager)) {
    refuse('invalidvalue', 'There is nothing in it yet. Please write something, or add a file.');
  }
  if (data.files_filemanager !== undefined) {
    // Files go before the record changes: if saveDraft throws, texts, status and version are still
    // the old ones.
    saveFiles(assignment, submission.id, data.files_filemanager);
  }
  const { assignmentSubmissions } = visitor.site.records;
  if (!assignmentSubmissions.includes(submission)) {
    assignmentSubmissions.push(submission);
  }
  const timemodified = nextVersion(visitor, lastChangeOfTeam(assignment, userid));
  Object.assign(submission, { texts, status: 'draft', timemodified });
  return submissiondrafts ? submission : handIn(assignment, submission);
}

export function submitDraft(
  assignment: OpenAssignment,
  { submissionstatement, known }: Omit<Saved, 'plugindata'>,
): StoredSubmission {
  const userid = assignment.visitor.account.id;
  const submission = attemptsOf(assignment, userid).at(-1);
  // Without any attempt the status is undefined, which is refused here too. In a team a draft can
  // wait for others, so a member who has already handed it in is stopped while the rest can go on.
  if (submission?.status !== 'draft' || submission.submitters.includes(userid)) {
    refuse('finished', 'There is no draft that could be handed in.');
  }
  if (!rightsOf(assignment, userid).cansubmit) {
    refuse('notopen', 'This assignment cannot be handed in at the moment.');
  }
  refuseUnknown(assignment, submission, known);
  requireStatement(assignment, submissionstatement);
  submission.timemodified = nextVersion(assignment.visitor, lastChangeOfTeam(assignment, userid));
  return handIn(assignment, submission);
}

/** Who was moved to another team has not seen what that one has, though it may be older than the work of the first one. */
function refuseUnknown({ visitor }: OpenAssignment, { timemodified }: StoredSubmission, known?: number): void {
  refuseUnseen(visitor, timemodified, known);
  // With known at 200 and the work of the new team at 150, the sender has seen something else, and
  // the save is refused. A new submission has 0 and passes, as there is nothing to overwrite.
  if (timemodified && known !== undefined && known > timemodified) {
    refuse('changed', 'Your team has other work by now.');
  }
}

/** The work of a team is complete with its last member, where each of them has to hand it in. */
function handIn(assignment: OpenAssignment, submission: StoredSubmission): StoredSubmission {
  const { teamsubmission, everymembersubmits, visitor } = assignment;
  // Makes a new list instead of pushing, because a seeded submission may hold the very array of
  // its team or plan. The Set keeps a member who hands in again from counting twice.
  const submitters = [...new Set([...submission.submitters, visitor.account.id])];
  // Where one member is enough the list is empty, and every() on an empty list is true. With
  // members 4 and 7, the work stays a draft after 4 and is submitted after 7.
  const members = teamsubmission && everymembersubmits ? membersOf(assignment, submission.groupid) : [];
  const isComplete = members.every((userid) => submitters.includes(userid));
  const status = isComplete ? 'submitted' : 'draft';
  return Object.assign(submission, { submitters, status });
}

function makeSubmission(assignment: OpenAssignment, userid: number): StoredSubmission {
  const { instance, teamsubmission, visitor } = assignment;
  // The id is one above the highest, or 1 if there are none. Work of a team belongs to userid 0,
  // and attemptsOf has to find it again by its group.
  return {
    id: Math.max(0, ...visitor.site.records.assignmentSubmissions.map(({ id }) => id)) + 1,
    instance,
    userid: teamsubmission ? 0 : userid,
    groupid: teamOf(assignment, userid),
    attemptnumber: 1,
    status: 'new',
    timemodified: 0,
    texts: {},
    submitters: [],
  };
}

/** What was sent, by the type of its part. */
function readTexts({ parts }: OpenAssignment, data: AssignmentTexts): StoredSubmission['texts'] {
  // The type 'onlinetext' reads onlinetext_editor. Only parts of this assignment are asked for, so
  // text sent for another part is dropped.
  const written = parts.map(([type]) => [type, data[`${type}_editor` as const]?.text] as const);
  return Object.fromEntries(written.filter((part): part is [string, string] => part[1] !== undefined));
}

function hasContent({ module, visitor }: OpenAssignment, { id, texts }: StoredSubmission, draft?: number): boolean {
  // A draft area that was sent stands for the files to come, so it is searched instead of the
  // files already handed in. Without one, the stored files still count as content.
  const place =
    draft === undefined ? { ...SUBMITTED, itemid: id } : { component: 'user', area: 'draft', itemid: draft };
  const contextid = draft === undefined ? moduleContext(module.id) : userContext(visitor.account.id);
  return (
    Object.values(texts).some((text) => text) ||
    visitor.site.records.files.some((file) => liesIn(file, { contextid, ...place }))
  );
}

function saveFiles(assignment: OpenAssignment, itemid: number, draft: number): void {
  const { module, visitor } = assignment;
  const types = findSetting(assignment, 'file', 'filetypeslist');
  // An empty list of types has to stay empty, since split would make one empty name out of it.
  const limits = {
    files: Number(findSetting(assignment, 'file', 'maxfilesubmissions')),
    bytes: Number(findSetting(assignment, 'file', 'maxsubmissionsizebytes')),
    types: types ? types.split(',') : [],
  };
  const place = { contextid: moduleContext(module.id), ...SUBMITTED, itemid };
  saveDraft(visitor.site, visitor.account, draft, place, limits);
}

function checkLength(assignment: OpenAssignment, text = ''): void {
  const limit = Number(findSetting(assignment, 'onlinetext', 'wordlimit'));
  const isLimited = findSetting(assignment, 'onlinetext', 'wordlimitenabled') === '1';
  // Block tags must go first, as the second step removes every tag without leaving a space. Two
  // paragraphs "Dear Mum" and "It is wet" give 5 words, and a word that is half bold stays one.
  // With a limit of 150, the 150th word passes and the 151st is refused.
  const words =
    text
      .replace(BLOCK_ENDS, ' ')
      .replace(/<[^<>]*>/g, '')
      .replaceAll('&nbsp;', ' ')
      .match(/\S+/g) ?? [];
  if (isLimited && words.length > limit) {
    refuse('invalidvalue', `Your text has ${words.length} words. At most ${limit} are allowed.`);
  }
}

/**
 * A missing setting gives an empty string, which Number turns into 0 and the comparison with '1'
 * into "off".
 */
function findSetting({ configs }: OpenAssignment, type: string, name: string): string {
  return configs.find((own) => own.kind === 'submission' && own.type === type && own.name === name)?.value ?? '';
}
