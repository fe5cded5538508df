/*
 * Opens an assignment for a visitor and answers who takes part, who belongs to which team, which
 * attempts are whose, and what a user may do now. The opened object joins the stored record and
 * its settings with the visitor and module, and the other functions take what they need from it.
 * Team membership decides whose attempts are found, and the latest attempt then helps to decide
 * the rights. The require functions turn such answers into refusals, so they have to run before
 * anything is written.
 */
import type { AssignmentAttempt } from '@contract/assignment';
import { type Visitor, openActivity, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import type { CourseGroup, Module } from '../../records/courses';
import type { OpenAssignment, StoredGrade, StoredSubmission } from './records';

export function openAssignment(visitor: Visitor, instance: number): OpenAssignment {
  return readAssignment(visitor, openActivity(visitor, 'assign', instance));
}

/** For whoever has been let in. */
export function readAssignment(visitor: Visitor, module: Module): OpenAssignment {
  const { assignments } = visitor.site.records;
  // The settings move up to the top level of a new object. That is a snapshot: later changes to
  // the stored settings do not show in it.
  const { settings, ...assignment } = assignments.find(({ instance }) => instance === module.instance)!;
  return { ...assignment, ...settings, visitor, module };
}

export function isTeacher({ visitor, module }: Pick<OpenAssignment, 'visitor' | 'module'>): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

/** Learners see no other grade. */
export function isReleased({ workflowstate = 'released' }: StoredGrade): boolean {
  // A grade without a state belongs to an assignment without a workflow, and counts as released at
  // once.
  return workflowstate === 'released';
}

export function groupsOf({ visitor, module }: OpenAssignment, userid: number): CourseGroup[] {
  return visitor.site.records.groups.filter(
    ({ courseid, userids }) => courseid === module.courseid && userids.includes(userid),
  );
}

/** The group that hands in together with the user. 0: whoever is in no group, or in several. */
export function teamOf(assignment: OpenAssignment, userid: number): number {
  const groups = groupsOf(assignment, userid);
  // Without team submission this is 0 for everybody. With it, groups [4] give 4, but [] and [4, 7]
  // both give 0.
  return assignment.teamsubmission && groups.length === 1 ? groups[0].id : 0;
}

export function membersOf(assignment: OpenAssignment, groupid: number): number[] {
  // Asking for 0 gives all learners who are in no group or in several.
  return learnersOf(assignment).filter((userid) => teamOf(assignment, userid) === groupid);
}

export function learnersOf({ module, visitor }: OpenAssignment): number[] {
  return visitor.site.records.enrolments
    .filter(({ courseid, role, userid }) => {
      const isLearner = courseid === module.courseid && role === 'student';
      // Enrolments outlive a deleted account, so those learners are dropped here.
      return isLearner && !visitor.site.account(userid)?.deleted;
    })
    .map(({ userid }) => userid);
}

export function requireTeacher(assignment: OpenAssignment): void {
  if (!isTeacher(assignment)) {
    refuse('nopermission', 'Only teachers see who takes part.');
  }
}

/** All attempts of the user, or of the user's team, the oldest first. */
export function attemptsOf(assignment: OpenAssignment, userid: number): StoredSubmission[] {
  const { instance, teamsubmission, visitor } = assignment;
  const groupid = teamOf(assignment, userid);
  // filter makes a new array, so sorting leaves the records in their order. Callers rely on the
  // sort when they take the last element as the current attempt.
  return visitor.site.records.assignmentSubmissions
    .filter((own) => own.instance === instance)
    .filter((own) => (teamsubmission ? !own.userid && own.groupid === groupid : own.userid === userid))
    .sort((one, other) => one.attemptnumber - other.attemptnumber);
}

export function rightsOf(
  assignment: OpenAssignment,
  userid: number,
): Pick<AssignmentAttempt, 'canedit' | 'caneditowner' | 'cansubmit' | 'extensionduedate' | 'locked'> {
  const { instance, submissiondrafts, visitor } = assignment;
  const { extensionduedate = 0, locked = false } =
    visitor.site.records.assignmentExceptions.find((own) => own.instance === instance && own.userid === userid) ?? {};
  const submission = attemptsOf(assignment, userid).at(-1);
  const mayWrite = !locked && isOpen(assignment, extensionduedate) && mayJoin(assignment, userid);
  const isHandedIn = submission?.status === 'submitted' || submission?.submitters.includes(userid);
  // With drafts, handing in ends the editing, for each member separately. Without drafts, work
  // that is handed in can still be changed while the assignment is open.
  const caneditowner = mayWrite && !(submissiondrafts && isHandedIn);
  // Teachers read it, too.
  const isOwner = userid === visitor.account.id;
  // A teacher who looks at a learner gets canedit false, but caneditowner still tells whether the
  // learner could write.
  return {
    caneditowner,
    canedit: isOwner && caneditowner,
    cansubmit: isOwner && mayWrite && submissiondrafts && submission?.status === 'draft' && !isHandedIn,
    extensionduedate,
    locked,
  };
}

/** Refuses with the reason when the user may not write now. */
export function requireWritable(assignment: OpenAssignment, userid: number): void {
  const { canedit, locked } = rightsOf(assignment, userid);
  // Comes first, because a lock also makes canedit false and would end up with the vaguer reason.
  if (locked) {
    refuse('locked', 'Your teacher has locked this assignment for you.');
  }
  if (!canedit) {
    refuse('notopen', 'This assignment takes no changes at the moment.');
  }
}

export function requireStatement({ submissionstatement }: OpenAssignment, isAccepted: boolean): void {
  // An assignment without a statement asks for nothing, whatever was sent.
  if (submissionstatement && !isAccepted) {
    refuse('invalidvalue', 'Please accept the statement first.');
  }
}

function isOpen({ allowsubmissionsfrom, cutoffdate, visitor }: OpenAssignment, extension: number): boolean {
  const now = visitor.site.now();
  // The due date closes nothing, only the cut-off does, and 0 means there is none. With cut-off
  // 1000 and extension 1200, work is taken at 1100 but no longer at 1200.
  return now >= allowsubmissionsfrom && (!cutoffdate || now < Math.max(cutoffdate, extension));
}

function mayJoin(assignment: OpenAssignment, userid: number): boolean {
  const needsTeam = assignment.teamsubmission && assignment.preventsubmissionnotingroup;
  // Teachers are not among the learners, so they can never write a submission.
  return learnersOf(assignment).includes(userid) && (!needsTeam || teamOf(assignment, userid) > 0);
}
