/*
 * Reports how far a learner is with a course, and lets learners declare themselves done where the
 * course allows it. A rule for each course names the activities to complete and whether the
 * learner's own word is asked for, too. The report turns that rule into a list of criteria, each
 * with a time of completion or 0, and derives the state from how many have a time. Marking a
 * course complete only stores the learner's word, which the next report counts as one criterion
 * among the others.
 */
import type { CompletionCriterion, CompletionReport } from '@contract/completion-report';
import type { UnixSeconds } from '@contract/common';
import { enterCourse, roleIn } from '../course-access';
import { escapeHtml } from '../escape-html';
import { refuse } from '../failure';
import { type UserCall, id } from '../functions/define';
import type { Module } from '../records/courses';
import type { KeepingFeature } from './feature';

interface CompletionRule {
  courseid: number;
  /**
   * With 2, one completed criterion finishes the course; otherwise all of them are needed.
   */
  aggregation: CompletionReport['aggregation'];
  /** Ids of the modules that learners have to complete. */
  moduleids: number[];
  /** Whether learners say themselves that they are done. */
  self: boolean;
}

/**
 * At most one per learner and course, as a second attempt is refused before it is stored.
 */
interface SelfCompletion {
  courseid: number;
  userid: number;
  time: UnixSeconds;
}

/** Names of courses. Their learners complete the activities that the course keeps track of. */
const PLANS: readonly (readonly [course: string, plan: Pick<CompletionRule, 'aggregation' | 'self'>])[] = [
  ['Biology: Life in the pond', { aggregation: 1, self: false }],
  ['English: Reading club', { aggregation: 1, self: true }],
];

export const courseCompletionFeature: KeepingFeature<{
  completionRules: CompletionRule[];
  selfCompletions: SelfCompletion[];
}> = {
  functions: {
    core_completion_get_report: {
      params: { courseid: id, userid: id },
      answer({ courseid, userid }, call) {
        enterCourse(call, courseid);
        // Everybody may see their own report; that of another person takes the role of teacher in
        // this very course.
        if (userid !== call.account.id && roleIn(call, courseid) !== 'teacher') {
          refuse('nopermission', 'Only teachers may see that of others.');
        }
        const rule = findRule(call, courseid);
        const completions = describeCriteria(call, rule, userid);
        const done = completions.filter(({ timecompleted }) => timecompleted).length;
        // The check on done keeps a course without criteria from counting as complete, as 0 of 0
        // would otherwise be equal. With aggregation 1, two activities done and the learner's own
        // word still missing make 2 of 3, so the state is inprogress.
        const isComplete = done > 0 && (rule.aggregation === 2 || done === completions.length);
        // A teacher who reads a learner's report must not be offered the button, since marking
        // always applies to the caller.
        const isLearner = userid === call.account.id && roleIn(call, courseid) === 'student';
        return {
          state: isComplete ? 'completed' : done ? 'inprogress' : 'notyetstarted',
          aggregation: rule.aggregation,
          completions,
          canselfcomplete: rule.self && isLearner && !selfCompletionOf(call, courseid, userid),
        };
      },
    },

    core_completion_mark_course_complete: {
      params: { courseid: id },
      answer({ courseid }, call) {
        enterCourse(call, courseid);
        const { site, account } = call;
        // The same conditions as for canselfcomplete, checked again because the function can be
        // called without looking at the report.
        if (!findRule(call, courseid).self || roleIn(call, courseid) !== 'student') {
          refuse('nopermission', 'You cannot complete this course yourself.');
        }
        // Keeps the time of the first declaration and prevents a second record.
        if (selfCompletionOf(call, courseid, account.id)) {
          refuse('finished', 'You have completed this course already.');
        }
        site.records.selfCompletions.push({ courseid, userid: account.id, time: site.now() });
        return { status: true };
      },
    },
  },

  seed({ records: { courses, modules } }) {
    const completionRules = PLANS.map(([course, plan]) => {
      const courseid = courses.find(({ fullname }) => fullname === course)!.id;
      // Chosen once, at seeding: activities that are hidden or not tracked are left out, and later
      // changes to a module do not alter the rule.
      const tracked = modules.filter((module) => module.courseid === courseid && module.tracking && module.visible);
      return { courseid, ...plan, moduleids: tracked.map((module) => module.id) };
    });
    return { completionRules, selfCompletions: [] };
  },
};

function findRule({ site }: UserCall, courseid: number): CompletionRule {
  const rule = site.records.completionRules.find((other) => other.courseid === courseid);
  // A course without a rule is refused, not reported as incomplete.
  return rule ?? refuse('notfound', 'This course does not keep track of its completion.');
}

function selfCompletionOf({ site }: UserCall, courseid: number, userid: number): SelfCompletion | undefined {
  return site.records.selfCompletions.find((own) => own.courseid === courseid && own.userid === userid);
}

function describeCriteria(call: UserCall, rule: CompletionRule, userid: number): CompletionCriterion[] {
  const { modules, completions } = call.site.records;
  // An id whose module no longer exists is dropped, so it cannot hold up the completion of the
  // course.
  const activities = rule.moduleids
    .flatMap((moduleid) => modules.find((module) => module.id === moduleid) ?? [])
    .map((module) => {
      // A learner without a record, or with a state other than 1 or 2, gets the time 0, which
      // counts as not done.
      const own = completions.find((other) => other.moduleid === module.id && other.userid === userid);
      // 3: the learner has failed.
      const time = own && (own.state === 1 || own.state === 2) ? own.time : 0;
      return describe('Activities', linkTo(call, module), requirementOf(module), time);
    });
  // Stays 0 until the learner has declared the course done; it is used only if the rule asks for
  // their word.
  const time = selfCompletionOf(call, rule.courseid, userid)?.time ?? 0;
  return rule.self
    ? [...activities, describe('Your own word', 'Say that you are done', 'Complete the course yourself', time)]
    : activities;
}

function linkTo({ site }: UserCall, { id, modname, name }: Module): string {
  // The criterion is HTML, so the name is escaped to be shown as text and not read as markup.
  return `<a href="${site.address}/mod/${modname}/view.php?id=${id}">${escapeHtml(name)}</a>`;
}

function requirementOf({ tracking }: Module): string {
  // Untracked modules were left out at seeding, so any value other than 1 is taken to mean that
  // the activity sets conditions of its own.
  return tracking === 1 ? 'Mark it as done' : 'Do what it asks';
}

function describe(title: string, criteria: string, requirement: string, time: UnixSeconds): CompletionCriterion {
  // The time alone decides both texts, so they cannot disagree with timecompleted.
  const status = time ? 'Yes' : 'No';
  return {
    title,
    details: { criteria, requirement, status: time ? 'Done' : 'Not done yet' },
    status,
    timecompleted: time,
  };
}
