/*
 * Builds the answer about a learner's work out of the stored records, without changing them.
 * describeAttempt picks the latest attempt and adds the groups and rights; describeSubmission
 * fills in the work itself and asks describePart for each part of the assignment, which collects
 * its text and files.
 */
import type { AssignmentAttempt, AssignmentPlugin, AssignmentSubmission } from '@contract/assignment';
import { isGraded } from './feedback';
import { filesOf } from './files';
import { type OpenAssignment, type StoredSubmission, SUBMITTED } from './records';
import { attemptsOf, groupsOf, membersOf, rightsOf, teamOf } from './rights';

const HTML = 1;

export function describeAttempt(assignment: OpenAssignment, userid: number): AssignmentAttempt {
  const { teamsubmission, everymembersubmits } = assignment;
  // Undefined before the first attempt; describeSubmission then supplies the empty one.
  const last = attemptsOf(assignment, userid).at(-1);
  const submission = describeSubmission(assignment, userid, last);
  const groupid = teamOf(assignment, userid);
  const groups = groupsOf(assignment, userid);
  // With members 3 and 4 and submitters [4], the answer names [3]. Without any attempt all members
  // are still missing. If one member may hand in for the team, the list stays empty.
  const members = teamsubmission && everymembersubmits ? membersOf(assignment, groupid) : [];
  return {
    ...(teamsubmission ? { teamsubmission: submission } : { submission }),
    submissiongroup: groupid,
    submissiongroupname: groups.find(({ id }) => id === groupid)?.name,
    usergroups: groups.map(({ id, name, courseid }) => ({ id, name, courseid })),
    submissiongroupmemberswhoneedtosubmit: members.filter((id) => !last?.submitters.includes(id)),
    ...rightsOf(assignment, userid),
  };
}

/** An empty one when there is none yet. */
export function describeSubmission(
  assignment: OpenAssignment,
  userid: number,
  submission?: StoredSubmission,
): AssignmentSubmission {
  // Attempts count from 1, also in the empty submission.
  const attemptnumber = submission?.attemptnumber ?? 1;
  return {
    id: submission?.id ?? 0,
    userid: submission?.userid ?? (assignment.teamsubmission ? 0 : userid),
    groupid: submission?.groupid ?? teamOf(assignment, userid),
    status: submission?.status ?? 'new',
    gradingstatus: isGraded(assignment, userid, submission) ? 'graded' : 'notgraded',
    timemodified: submission?.timemodified ?? 0,
    attemptnumber,
    plugins: assignment.parts.map(([type, name]) => describePart(assignment, type, name, submission)),
  };
}

function describePart(
  assignment: OpenAssignment,
  type: string,
  name: string,
  submission?: StoredSubmission,
): AssignmentPlugin {
  // Parts other than files get a component made from their type: onlinetext becomes
  // assignsubmission_onlinetext.
  const place = type === 'file' ? SUBMITTED : { component: `assignsubmission_${type}`, area: 'submission_files' };
  const files = submission ? filesOf(assignment, place, submission.id) : [];
  const text = submission?.texts[type] ?? '';
  // The file part keeps its area and the online text its field even when empty. Other types show
  // these only if they hold something.
  return {
    type,
    name,
    fileareas: type === 'file' || files.length ? [{ area: place.area, files }] : [],
    editorfields: type === 'onlinetext' || text ? [{ name: type, text, format: HTML }] : [],
  };
}
