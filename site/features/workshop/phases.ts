/*
 * Describes the phases of a workshop with the tasks of the current visitor, and moves a workshop
 * from one phase to another. Phase codes tie it together: tasks are looked up by them, and
 * comparing them tells what is past or still ahead. Changes go to the shared site records, not to
 * the settings in the opened workshop. Entering the assessment phase creates the empty
 * assessments, and the later phases grade the reviewers.
 */
import type { WorkshopPhase, WorkshopTask } from '@contract/workshop';
import { gradeReviewers, isAssessed } from './grading';
import {
  ASSESSMENT,
  CLOSED,
  EVALUATION,
  type OpenWorkshop,
  SETUP,
  SUBMISSION,
  type StoredWorkshopAssessment,
  nextId,
} from './records';
import { accessOf, allocatedTo, assessmentsIn, isTeacher, ownSubmission, submissionsTo } from './rights';

export const SWITCH_PAGE = '/mod/workshop/switchphase.php';
export const ALLOCATION_PAGE = '/mod/workshop/allocation.php';

const TITLES: readonly (readonly [code: number, title: string])[] = [
  [SETUP, 'Getting ready'],
  [SUBMISSION, 'Handing in'],
  [ASSESSMENT, 'Assessing each other'],
  [EVALUATION, 'Working out the grades'],
  [CLOSED, 'Closed'],
];
/** How many submissions each learner assesses. */
const SHARE = 2;

type Tasks = Readonly<Record<number, readonly WorkshopTask[]>>;

export function phasesOf(workshop: OpenWorkshop): WorkshopPhase[] {
  // Teachers and learners get different tasks; a visitor who is neither gets the phases with no
  // tasks.
  const tasks = isTeacher(workshop) ? tasksOfTeacher(workshop) : accessOf(workshop).canSubmit ? tasksOf(workshop) : {};
  const { module, phase, visitor } = workshop;
  const switchTo = `${visitor.site.address}${SWITCH_PAGE}?id=${module.id}&phase=`;
  // A phase without an entry, such as evaluation for teachers, gets an empty list. Spreading false
  // adds nothing, so the current phase, and every phase for a learner, has no switchUrl key at
  // all.
  return TITLES.map(([code, title]) => ({
    code,
    title,
    tasks: [...(tasks[code] ?? [])],
    ...(isTeacher(workshop) && code !== phase && { switchUrl: switchTo + code }),
  }));
}

export function titleOf({ phase }: OpenWorkshop): string {
  // Relies on the phase being one of the listed codes; with another one find gives undefined and
  // this line throws.
  return TITLES.find(([code]) => code === phase)![1];
}

/** Nobody can assess without something to assess. */
export function switchPhase(workshop: OpenWorkshop, phase: number): void {
  const { visitor, module } = workshop;
  const { settings } = visitor.site.records.workshops.find(({ instance }) => instance === workshop.instance)!;
  settings.phase = phase;
  module.timemodified = visitor.site.now();
  // Going back to an earlier phase deletes no assessments; allocatedTo just hides them until the
  // assessment phase returns, and entering that again adds only the missing pairs.
  if (phase === ASSESSMENT) {
    allocate(workshop);
  } else if (phase > ASSESSMENT) {
    gradeReviewers(workshop, assessmentsIn(workshop));
  }
}

/** Everybody gets the work of those who come next in the list. */
export function allocate(workshop: OpenWorkshop): void {
  const submissions = submissionsTo(workshop);
  const { workshopAssessments } = workshop.visitor.site.records;
  submissions.forEach(({ userid: reviewerid }, index) => {
    // Starts behind the reviewer's own place and wraps around. With submissions by A, B, C and D,
    // A gets B and C, and D gets A and B. With two submissions each author gets one, with a single
    // one nobody gets any. Learners who handed in nothing are not in the list and get nothing to
    // assess.
    const next = [...submissions.slice(index + 1), ...submissions.slice(0, index)].slice(0, SHARE);
    for (const { id: submissionid } of next) {
      // Existing pairs keep what was written in them when this runs again. Pairs that a longer
      // list no longer yields stay too, so a reviewer can end up with more than SHARE.
      const isThere = workshopAssessments.some(
        (assessment) => assessment.submissionid === submissionid && assessment.reviewerid === reviewerid,
      );
      if (!isThere) {
        workshopAssessments.push(makeAssessment({ id: nextId(workshopAssessments), submissionid, reviewerid }));
      }
    }
  });
}

export function makeAssessment(
  own: Pick<StoredWorkshopAssessment, 'id' | 'submissionid' | 'reviewerid'> & Partial<StoredWorkshopAssessment>,
): StoredWorkshopAssessment {
  const nothing = { feedbackauthor: '', feedbackreviewer: '', timemodified: 0, assessed: 0 };
  return { weight: 1, gradinggradeoverby: 0, ...nothing, ...own };
}

function tasksOf(workshop: OpenWorkshop): Tasks {
  // Empty before the assessment phase, hence the check of the length below: 0 of 0 would otherwise
  // count as completed.
  const allocated = allocatedTo(workshop, workshop.visitor.account.id);
  const done = allocated.filter(isAssessed).length;
  return {
    [SUBMISSION]: [
      {
        code: 'submit',
        title: 'Hand in your work',
        completed: stateOf(workshop, SUBMISSION, ownSubmission(workshop) !== undefined),
      },
    ],
    [ASSESSMENT]: [
      {
        code: 'assess',
        title: 'Assess the work of others',
        details: allocated.length ? `<p>${done} of ${allocated.length} done</p>` : '',
        completed: stateOf(workshop, ASSESSMENT, allocated.length > 0 && done === allocated.length),
      },
    ],
    [EVALUATION]: [
      {
        code: 'wait',
        title: 'Lean back',
        details: '<p>Your teacher looks at all assessments and works out the grades.</p>',
        completed: 'info',
      },
    ],
  };
}

function tasksOfTeacher(workshop: OpenWorkshop): Tasks {
  const { visitor, module, instructauthors, instructreviewers, conclusion } = workshop;
  const assessments = assessmentsIn(workshop);
  const count = submissionsTo(workshop).length;
  return {
    [SETUP]: [
      { code: 'intro', title: 'Say what the workshop is about', completed: module.description ? '1' : '' },
      { code: 'instructauthors', title: 'Tell the authors what to do', completed: instructauthors ? '1' : '' },
    ],
    [SUBMISSION]: [
      {
        code: 'instructreviewers',
        title: 'Tell the reviewers what to look for',
        completed: stateOf(workshop, SUBMISSION, instructreviewers !== ''),
      },
      {
        code: 'allocate',
        title: 'Decide who assesses whom',
        details: `<p>Submissions: ${count}, assessments to make: ${assessments.length}</p>`,
        completed: stateOf(workshop, SUBMISSION, assessments.length > 0),
        link: `${visitor.site.address}${ALLOCATION_PAGE}?id=${module.id}`,
      },
    ],
    [ASSESSMENT]: [
      {
        code: 'assessments',
        title: 'Watch the assessments come in',
        details: `<p>${assessments.filter(isAssessed).length} of ${assessments.length} done</p>`,
        completed: 'info',
      },
    ],
    [CLOSED]: [
      { code: 'conclusion', title: 'Write a conclusion', completed: stateOf(workshop, CLOSED, conclusion !== '') },
    ],
  };
}

/** What can still be done has no state. */
function stateOf({ phase }: OpenWorkshop, due: number, isDone: boolean): WorkshopTask['completed'] {
  // With due 20, an open task gives null in phase 10 or 20 and '' from phase 30 on; a finished one
  // gives '1' in any phase.
  return isDone ? '1' : phase > due ? '' : null;
}
