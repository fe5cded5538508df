/*
 * Reads grades and turns them into feedback for the assignment page and into items for the
 * gradebook. Both draw on gradesOf, whose order by attempt lets the last entry count as the
 * latest. Learners get the latest released grade of whatever attempt, while teachers get the one
 * that belongs to the current attempt. The functions about changes and teams serve saving, where a
 * grade must not replace something newer.
 */
import type { AssignmentFeedback, AssignmentPlugin } from '@contract/assignment';
import type { UnixSeconds } from '@contract/common';
import { escapeHtml } from '../../escape-html';
import type { Module } from '../../records/courses';
import type { SiteState } from '../../state';
import type { GradedItem } from '../feature';
import { filesOf } from './files';
import { ANNOTATED, type OpenAssignment, RETURNED, type StoredGrade, type StoredSubmission } from './records';
import { attemptsOf, isReleased, isTeacher, membersOf, readAssignment, teamOf } from './rights';

const HTML = 1;
/**
 * Stands in for a missing grade. It has no grade property, which is how describeGrade and
 * hasOtherGrades tell it from a grade of 0. The object is shared, so it must not be changed.
 */
const NOTHING_GIVEN: StoredGrade = {
  id: 0,
  instance: 0,
  userid: 0,
  attemptnumber: 1,
  grader: 0,
  comment: '',
  gradeddate: 0,
};

/** Learners see the latest that was released. Teachers see what they work on, also before there is anything. */
export function describeFeedback(assignment: OpenAssignment, userid: number): AssignmentFeedback | undefined {
  const { instance, markingworkflow, visitor } = assignment;
  if (isTeacher(assignment)) {
    // After a reopening this finds nothing, so the teacher starts with an empty form although the
    // previous attempt was graded.
    const given = findGrade(assignment, userid, attemptsOf(assignment, userid).at(-1)?.attemptnumber);
    return {
      ...describeGrade(assignment, given ?? NOTHING_GIVEN),
      teamchanged: lastChangeOfTeam(assignment, userid),
      teamdiffers: hasOtherGrades(assignment, userid),
    };
  }
  const all = gradesOf(visitor.site, instance, userid);
  // An older attempt can supply this: if attempt 2 was released with 11 and attempt 3 has no grade
  // yet, the learner still sees 11.
  const released = all.findLast(isReleased);
  if (released) {
    return describeGrade(assignment, released);
  }
  return markingworkflow ? { ...describeGrade(assignment, NOTHING_GIVEN), workflowstate: stateOf(all) } : undefined;
}

/**
 * The default also applies when undefined is passed, as callers do for a learner without attempts.
 * Such a learner can have a grade, and it is kept under attempt 1.
 */
export function findGrade(
  { instance, visitor }: Pick<OpenAssignment, 'instance' | 'visitor'>,
  userid: number,
  attemptnumber = 1,
): StoredGrade | undefined {
  return gradesOf(visitor.site, instance, userid).find((given) => given.attemptnumber === attemptnumber);
}

/** When the latest attempt was changed, or its grade. */
export function lastChangeOf(assignment: OpenAssignment, userid: number): UnixSeconds {
  const { attemptnumber, timemodified = 0 } = attemptsOf(assignment, userid).at(-1) ?? {};
  // Work changed at 100 and graded at 150 gives 150; with neither, the result is 0.
  return Math.max(timemodified, findGrade(assignment, userid, attemptnumber)?.gradeddate ?? 0);
}

/** The same for all who hand in together. */
export function lastChangeOfTeam(assignment: OpenAssignment, userid: number): UnixSeconds {
  // findTeam includes at least the user, so Math.max has a value to work on and cannot return
  // -Infinity.
  return Math.max(...findTeam(assignment, userid).map((member) => lastChangeOf(assignment, member)));
}

/** The user, and all who hand in with them. */
export function findTeam(assignment: OpenAssignment, userid: number): number[] {
  const members = assignment.teamsubmission ? membersOf(assignment, teamOf(assignment, userid)) : [];
  // The user is usually among the members too, and the set removes the repetition.
  return [...new Set([userid, ...members])];
}

function hasOtherGrades(assignment: OpenAssignment, userid: number): boolean {
  const { attemptnumber } = attemptsOf(assignment, userid).at(-1) ?? {};
  const given = findTeam(assignment, userid).map((member) => {
    // All members are compared under the attempt number of the user who was asked for. Missing
    // outcomes count the same as empty ones.
    const { grade, outcomes = {}, comment } = findGrade(assignment, member, attemptnumber) ?? NOTHING_GIVEN;
    // An undefined grade becomes null in the text. A member with 9 and one without a grade give
    // [9,{},""] and [null,{},""], two different entries in the set.
    return JSON.stringify([grade, outcomes, comment]);
  });
  return new Set(given).size > 1;
}

/** Whether the work has a grade that the user may see, and that is not older. A comment alone is none. */
export function isGraded(assignment: OpenAssignment, userid: number, submission?: StoredSubmission): boolean {
  const given = findGrade(assignment, userid, submission?.attemptnumber);
  const isSeen = given !== undefined && (isTeacher(assignment) || isReleased(given));
  // Comparing with undefined lets a grade of 0 count. Work changed at 200 after a grade at 150 is
  // ungraded again; without a submission the limit is 0.
  return isSeen && given.grade !== undefined && given.gradeddate >= (submission?.timemodified ?? 0);
}

/** The grade itself, and the outcomes that can be given with it. */
export function gradedItemsOf(site: SiteState, module: Module): GradedItem[] {
  const { settings, instance } = site.records.assignments.find((own) => own.instance === module.instance)!;
  const { grade: highest, scale, outcomes } = settings.gradeInfo;
  const releasedTo = (userid: number) => gradesOf(site, instance, userid).findLast(isReleased);
  const lastGivenTo = (userid: number) => {
    // Read with the learner as the visitor, whoever asks for the items. The account has to exist.
    const assignment = readAssignment({ site, account: site.account(userid)! }, module);
    return findGrade(assignment, userid, attemptsOf(assignment, userid).at(-1)?.attemptnumber);
  };
  const read = (given: StoredGrade | undefined, itemNumber: number) => {
    // Item 0 is the grade itself, and other numbers pick an outcome. The comment travels only with
    // item 0, and only if there is a grade.
    const grade = itemNumber ? given?.outcomes?.[itemNumber] : given?.grade;
    return grade === undefined ? undefined : { grade, ...(!itemNumber && { feedback: given?.comment }) };
  };
  // Grades are looked up when one of the two functions is called: gradeOf gives what was released,
  // givenTo what was last given, released or not.
  const describe = (itemNumber: number, name: string, max: GradedItem['max']): GradedItem => ({
    itemNumber,
    name,
    max,
    gradeOf: (userid) => read(releasedTo(userid), itemNumber),
    givenTo: (userid) => read(lastGivenTo(userid), itemNumber),
  });
  // A scale replaces the highest number by its labels. Outcomes without an item number are left
  // out, since 0 is taken by the grade.
  return [
    describe(0, module.name, scale.length ? scale.map(({ label }) => label) : highest),
    ...outcomes.flatMap(({ itemNumber, name, options }) =>
      itemNumber
        ? [
            describe(
              itemNumber,
              name,
              options.map(({ label }) => label),
            ),
          ]
        : [],
    ),
  ];
}

/** Earlier attempts first. */
function gradesOf({ records }: SiteState, instance: number, userid: number): StoredGrade[] {
  // filter makes a new array, so sorting does not reorder the stored records.
  return records.assignmentGrades
    .filter((given) => given.instance === instance && given.userid === userid)
    .sort((one, other) => one.attemptnumber - other.attemptnumber);
}

function stateOf(given: readonly StoredGrade[]): AssignmentFeedback['workflowstate'] {
  return given.at(-1)?.workflowstate ?? 'notmarked';
}

function describeGrade(assignment: OpenAssignment, given: StoredGrade): AssignmentFeedback {
  const { grade, grader, comment, texts = {}, gradeddate, details, workflowstate = 'notmarked' } = given;
  const { grade: highest, scale, outcomes } = assignment.gradeInfo;
  // Each numbered outcome is present in the answer, with 0 where nothing was chosen.
  const chosen = outcomes.flatMap(({ itemNumber: id }) => (id ? [[id, given.outcomes?.[id] ?? 0] as const] : []));
  // Gives the label from the scale, or something like 13 / 20. Without a grade this text is
  // meaningless and is replaced by an empty one below. It is escaped because the result is markup.
  const label = escapeHtml(scale.find(({ value }) => value === grade)?.label ?? `${grade} / ${highest}`);
  return {
    grade: { grader, grade, outcomes: Object.fromEntries(chosen) },
    gradefordisplay: grade === undefined ? '' : label,
    gradeddate,
    advancedgrade: details,
    plugins: [
      {
        type: 'comments',
        name: 'Feedback',
        fileareas: [],
        editorfields: [{ name: 'comments', text: comment, format: HTML }],
      },
      describeFiles(assignment, given, 'editpdf', 'Work with notes', ANNOTATED),
      describeFiles(assignment, given, 'file', 'Files from the teacher', RETURNED),
      ...assignment.feedbackparts.map(([type, name]) => ({
        type,
        name,
        fileareas: [],
        editorfields: [{ name: type, text: texts[type] ?? '', format: HTML }],
      })),
    ],
    ...(assignment.markingworkflow && { workflowstate }),
  };
}

function describeFiles(
  assignment: OpenAssignment,
  { id }: StoredGrade,
  type: string,
  name: string,
  place: typeof RETURNED,
): AssignmentPlugin {
  return { type, name, fileareas: [{ area: place.area, files: filesOf(assignment, place, id) }], editorfields: [] };
}
