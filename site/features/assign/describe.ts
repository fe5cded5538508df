import type {
  AssignmentAttempt,
  AssignmentFeedback,
  AssignmentPlugin,
  AssignmentSubmission,
} from '@contract/assignment';
import type { SiteFile } from '@contract/common';
import { fileRecord, moduleContext } from '../../files';
import type { StoredFile } from '../../records/files';
import { type OpenAssignment, RETURNED, type StoredGrade, type StoredSubmission, SUBMITTED } from './records';
import { attemptsOf, groupsOf, membersOf, rightsOf, teamOf } from './rights';

const HTML = 1;

export function describeAttempt(assignment: OpenAssignment, userid: number): AssignmentAttempt {
  const { teamsubmission, everymembersubmits } = assignment;
  const last = attemptsOf(assignment, userid).at(-1);
  const submission = describeSubmission(assignment, userid, last);
  const groupid = teamOf(assignment, userid);
  const groups = groupsOf(assignment, userid);
  const members = teamsubmission && everymembersubmits ? membersOf(assignment, groupid) : [];
  const { canedit, ...rights } = rightsOf(assignment, userid);
  return {
    ...(teamsubmission ? { teamsubmission: submission } : { submission }),
    submissiongroup: groupid,
    submissiongroupname: groups.find(({ id }) => id === groupid)?.name,
    usergroups: groups.map(({ id, name, courseid }) => ({ id, name, courseid })),
    submissiongroupmemberswhoneedtosubmit: members.filter((id) => !last?.submitters.includes(id)),
    caneditowner: canedit,
    canedit,
    ...rights,
  };
}

/** An empty one when there is none yet. */
export function describeSubmission(
  assignment: OpenAssignment,
  userid: number,
  submission?: StoredSubmission,
): AssignmentSubmission {
  const attemptnumber = submission?.attemptnumber ?? 1;
  return {
    id: submission?.id ?? 0,
    userid: submission?.userid ?? (assignment.teamsubmission ? 0 : userid),
    groupid: submission?.groupid ?? teamOf(assignment, userid),
    status: submission?.status ?? 'new',
    gradingstatus: findGrade(assignment, userid, attemptnumber) ? 'graded' : 'notgraded',
    timemodified: submission?.timemodified ?? 0,
    attemptnumber,
    plugins: assignment.parts.map(([type, name]) => describePart(assignment, type, name, submission)),
  };
}

/** Nothing while the last attempt has none. */
export function describeFeedback(assignment: OpenAssignment, userid: number): AssignmentFeedback | undefined {
  const attempts = attemptsOf(assignment, userid).map(({ attemptnumber }) => attemptnumber);
  const given = [1, ...attempts].reverse().flatMap((attempt) => findGrade(assignment, userid, attempt) ?? []);
  return given.length ? describeGrade(assignment, given[0]) : undefined;
}

export function findGrade(
  { instance, visitor }: Pick<OpenAssignment, 'instance' | 'visitor'>,
  userid: number,
  attemptnumber: number,
): StoredGrade | undefined {
  return visitor.site.records.assignmentGrades.find(
    (given) => given.instance === instance && given.userid === userid && given.attemptnumber === attemptnumber,
  );
}

/** The files of one submission, or of one grade. */
export function filesOf(
  { module, visitor }: Pick<OpenAssignment, 'module' | 'visitor'>,
  place: Pick<StoredFile, 'component' | 'area'>,
  itemid?: number,
): SiteFile[] {
  return visitor.site.records.files
    .filter((file) => file.contextid === moduleContext(module.id) && file.itemid === itemid)
    .filter((file) => file.component === place.component && file.area === place.area)
    .map((file) => fileRecord(visitor.site, file));
}

function describePart(
  assignment: OpenAssignment,
  type: string,
  name: string,
  submission?: StoredSubmission,
): AssignmentPlugin {
  const place = type === 'file' ? SUBMITTED : { component: `assignsubmission_${type}`, area: 'submission_files' };
  const files = submission ? filesOf(assignment, place, submission.id) : [];
  const text = submission?.texts[type] ?? '';
  return {
    type,
    name,
    fileareas: type === 'file' || files.length ? [{ area: place.area, files }] : [],
    editorfields: type === 'onlinetext' || text ? [{ name: type, text, format: HTML }] : [],
  };
}

function describeGrade(assignment: OpenAssignment, given: StoredGrade): AssignmentFeedback {
  const { grade, grader, comment, gradeddate, id } = given;
  const { grade: highest, scale } = assignment.gradeInfo;
  const label = scale.find(({ value }) => value === grade)?.label ?? `${grade} / ${highest}`;
  const files = filesOf(assignment, RETURNED, id);
  return {
    grade: { grader, grade },
    gradefordisplay: grade === undefined ? '' : label,
    gradeddate,
    plugins: [
      {
        type: 'comments',
        name: 'Feedback',
        fileareas: [],
        editorfields: [{ name: 'comments', text: comment, format: HTML }],
      },
      { type: 'file', name: 'Files from your teacher', fileareas: [{ area: RETURNED.area, files }], editorfields: [] },
    ],
  };
}
