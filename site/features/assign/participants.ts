import type { AssignmentGradingSummary, AssignmentParticipant, AssignmentSubmission } from '@contract/assignment';
import type { Group, Person } from '@contract/common';
import { describeSubmission } from './describe';
import { findGrade } from './feedback';
import type { OpenAssignment } from './records';
import { attemptsOf, groupsOf, learnersOf, teamOf } from './rights';

/** Larger than any id, and a prime: no two learners get the same number, and no order shows. */
const NUMBERS = 9973;

/** The number under which a hidden learner appears, another one in each assignment. */
export function blindIdOf({ instance }: Pick<OpenAssignment, 'instance'>, userid: number): number {
  return ((userid * 7919 + instance * 4507) % NUMBERS) + 1;
}

export function isBlind({ blindmarking, revealidentities }: OpenAssignment): boolean {
  return blindmarking && !revealidentities;
}

/** In an order that tells nothing of hidden learners. */
export function describeParticipants(assignment: OpenAssignment): AssignmentParticipant[] {
  const learners = learnersOf(assignment);
  return isBlind(assignment)
    ? learners
        .map((userid) => ({ id: userid, blindid: blindIdOf(assignment, userid) }))
        .sort((one, other) => one.blindid - other.blindid)
    : learners
        .map((userid) => describeParticipant(assignment, userid))
        .sort((one, other) => one.fullname.localeCompare(other.fullname));
}

function describeParticipant(assignment: OpenAssignment, userid: number): Person & { groups: Group[] } {
  const { site } = assignment.visitor;
  const groups = groupsOf(assignment, userid).map(({ id, name, courseid }) => ({ id, name, courseid }));
  return { ...site.personOf(site.account(userid)!), groups };
}

/**
 * The last one of each learner, and an empty one of whoever has a grade without it. That of a team comes for each of its
 * members, who have grades of their own.
 */
export function lastSubmissions(assignment: OpenAssignment): AssignmentSubmission[] {
  return learnersOf(assignment).flatMap((userid) => {
    const last = attemptsOf(assignment, userid).at(-1);
    const isKnown = last !== undefined || findGrade(assignment, userid) !== undefined;
    return isKnown ? { ...describeSubmission(assignment, userid, last), userid } : [];
  });
}

/** Where teams hand in, teams are counted. */
export function summarise(assignment: OpenAssignment): AssignmentGradingSummary {
  const { teamsubmission, preventsubmissionnotingroup, parts } = assignment;
  const learners = learnersOf(assignment);
  const isAlone = (userid: number) => teamsubmission && preventsubmissionnotingroup && !teamOf(assignment, userid);
  const unitOf = (userid: number) => (teamsubmission ? teamOf(assignment, userid) : userid);
  const count = (userids: readonly number[]) => new Set(userids.map(unitOf)).size;
  const submissions = lastSubmissions(assignment);
  const countWhere = (holds: (submission: AssignmentSubmission) => boolean) =>
    count(submissions.filter(holds).map(({ userid }) => userid));
  return {
    participantcount: count(learners.filter((userid) => !isAlone(userid))),
    submissiondraftscount: countWhere(({ status }) => status === 'draft'),
    submissionssubmittedcount: countWhere(({ status }) => status === 'submitted'),
    submissionsneedgradingcount: countWhere(
      ({ status, gradingstatus }) => status === 'submitted' && gradingstatus === 'notgraded',
    ),
    submissionsenabled: parts.length > 0,
    warnofungroupedusers: learners.some(isAlone),
  };
}
