/*
 * Stores a teacher's grade for one learner or a whole team, and opens a further attempt if asked.
 * saveGrade runs its checks first; each of them throws through refuse, so a refused request
 * changes nothing. Only then does it write the grades and, last, the new attempt. Dates serve as
 * versions: those who send the date they last saw are refused if the work or grade has changed
 * since.
 */
import type { AssignmentFunctions } from '@contract/assignment';
import type { UnixSeconds } from '@contract/common';
import { roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { newsOfGrade, notify } from '../../notify';
import { nextVersion, refuseUnseen } from '../../versions';
import { findGrade, findTeam, lastChangeOf, lastChangeOfTeam } from './feedback';
import type { OpenAssignment, StoredGrade, StoredSubmission } from './records';
import { isBlind } from './participants';
import { attemptsOf, isReleased, isTeacher } from './rights';

type Given = Omit<AssignmentFunctions['mod_assign_save_grade']['args'], 'assignmentid'>;

/**
 * As maxattempts, this lifts the limit.
 */
const UNLIMITED = -1;

export function saveGrade(assignment: OpenAssignment, given: Given): void {
  const { userid, addattempt, applytoall, known } = given;
  requireGrader(assignment, userid);
  const isForTeam = applytoall && assignment.teamsubmission;
  const learners = isForTeam ? findTeam(assignment, userid) : [userid];
  // Every learner concerned is checked before the first grade is written, or a refusal could leave
  // a team half graded.
  learners.forEach((learner) => refuseNewer(assignment, learner, known));
  checkGrade(assignment, given);
  if (addattempt) {
    requireFurtherAttempt(assignment, userid);
  }
  // One date for the whole team, worked out before any grade is stored and based on the latest
  // change among all members, even if just one is graded.
  const gradeddate = nextVersion(assignment.visitor, lastChangeOfTeam(assignment, userid));
  learners.forEach((learner) => grade(assignment, learner, given, gradeddate));
  // Has to follow the grading: a grade goes to the latest attempt, which would otherwise be the
  // new, empty one.
  if (addattempt) {
    reopen(assignment, userid);
  }
}

/** Says whose grade it is: the teacher may have opened that of somebody else in the team. */
function refuseNewer(assignment: OpenAssignment, userid: number, known?: UnixSeconds): void {
  const { site } = assignment.visitor;
  // With hidden names, the error must not give away who it is about.
  const name = isBlind(assignment) ? 'a hidden learner' : site.personOf(site.account(userid)!).fullname;
  const error = `The work or the grade of ${name} was changed meanwhile.`;
  refuseUnseen(assignment.visitor, lastChangeOf(assignment, userid), known, error);
}

function requireGrader({ visitor, module, gradeInfo }: OpenAssignment, userid: number): void {
  const account = visitor.site.account(userid);
  // Asked first, so that others get no answer about who is in the course.
  if (!isTeacher({ visitor, module })) {
    refuse('nopermission', 'Only teachers give grades.');
  }
  if (!account || roleIn({ site: visitor.site, account }, module.courseid) !== 'student') {
    refuse('notfound', 'This learner is not in the course any more.');
  }
  if (gradeInfo.method !== 'simple') {
    refuse('invalidvalue', 'This assignment has a grading form of its own. Please grade it in a browser.');
  }
}

function checkGrade({ gradeInfo }: OpenAssignment, { grade, outcomes }: Given): void {
  const { grade: highest, scale, outcomes: known } = gradeInfo;
  // With a highest grade of 20, 20 passes and 20.5 does not. A missing grade fails here too, but
  // the next line lets it through, as a comment may be saved alone.
  const isPossible = scale.length ? scale.some(({ value }) => value === grade) : grade! >= 0 && grade! <= highest;
  if (grade !== undefined && !isPossible) {
    refuse('invalidvalue', `The grade has to be on the scale, from 0 to ${highest}.`);
  }
  for (const [itemNumber, value] of Object.entries(outcomes)) {
    const outcome = known.find((own) => own.itemNumber === Number(itemNumber));
    // 0 means that nothing was chosen and is accepted, but only for an outcome that exists.
    if (!outcome || (value && !outcome.options.some((option) => option.value === value))) {
      refuse('invalidvalue', 'There is no such outcome.');
    }
  }
}

function requireFurtherAttempt(assignment: OpenAssignment, userid: number): void {
  const { attemptreopenmethod, maxattempts } = assignment;
  const last = attemptsOf(assignment, userid).at(-1);
  // With a limit of 3, attempt 2 leaves one more and attempt 3 none.
  const isLeft = maxattempts === UNLIMITED || (last?.attemptnumber ?? 0) < maxattempts;
  if (attemptreopenmethod !== 'manual' || !last || last.status === 'reopened' || !isLeft) {
    refuse('invalidvalue', 'There is no further attempt.');
  }
}

/** What `plugindata` lacks stays as it is. */
function grade(assignment: OpenAssignment, userid: number, given: Given, gradeddate: UnixSeconds): void {
  const { grade, outcomes, plugindata } = given;
  const { instance, markingworkflow, visitor } = assignment;
  const { site, account } = visitor;
  const { assignmentGrades } = site.records;
  const attemptnumber = attemptsOf(assignment, userid).at(-1)?.attemptnumber ?? 1;
  const before = findGrade(assignment, userid, attemptnumber);
  // The order of the spread matters. Values above it are defaults for a first grade, and before
  // keeps its id, state and texts; those below replace the old ones, so leaving out the grade
  // removes it. The 0 in Math.max makes the first id 1.
  const after: StoredGrade = {
    id: Math.max(0, ...assignmentGrades.map(({ id }) => id)) + 1,
    instance,
    userid,
    attemptnumber,
    comment: '',
    workflowstate: markingworkflow ? 'inreview' : undefined,
    ...before,
    grader: account.id,
    grade,
    outcomes: Object.fromEntries(Object.entries(outcomes).filter(([, value]) => value)),
    gradeddate,
  };
  // An empty text is not missing, so a teacher can clear the comment.
  after.comment = plugindata.assignfeedbackcomments_editor?.text ?? after.comment;
  site.records.assignmentGrades = [...assignmentGrades.filter((other) => other !== before), after];
  // A new comment on an unchanged 12 sends no news, nor does a grade that is not released.
  if (grade !== undefined && grade !== before?.grade && isReleased(after)) {
    tellGrade(assignment, userid);
  }
}

function tellGrade({ module, visitor: { site } }: OpenAssignment, userid: number): void {
  const { id, name, courseid } = module;
  notify(site, newsOfGrade(site, { courseid, name, url: `${site.address}/mod/assign/view.php?id=${id}`, userid }));
}

function reopen(assignment: OpenAssignment, userid: number): void {
  const { visitor } = assignment;
  const { assignmentSubmissions } = visitor.site.records;
  // requireFurtherAttempt has made sure that there is one.
  const last = attemptsOf(assignment, userid).at(-1)!;
  // Owner and group are copied from the last attempt. Texts and submitters are new objects, so
  // that writing to them leaves the old attempt alone. The date builds on lastChangeOf, which by
  // now includes the grade just stored.
  const next: StoredSubmission = {
    ...last,
    id: Math.max(...assignmentSubmissions.map(({ id }) => id)) + 1,
    attemptnumber: last.attemptnumber + 1,
    status: 'reopened',
    timemodified: nextVersion(visitor, lastChangeOf(assignment, userid)),
    texts: {},
    submitters: [],
  };
  assignmentSubmissions.push(next);
}
