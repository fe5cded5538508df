/*
 * Answers the calls that the app makes about quizzes, and supplies their grades, file rule and
 * seed to the site. A call first opens its quiz, attempt or review; calls that change an attempt
 * then check that it is still running, apart from one late hand-in, before they touch it. Grades
 * are not stored here: gradeOf and the review work them out from the marks of the attempts at each
 * call. What is shown depends on the review settings, which reviewOf lifts for previews.
 */
import type { Quiz, QuizAccess } from '@contract/quiz';
import { z } from 'zod';
import { listsActivities, logsViews } from '../../activities';
import { recordView, openActivity } from '../../course-access';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { type UserCall, id, text } from '../../functions/define';
import type { Module } from '../../records/courses';
import { newsOfGrade, notify } from '../../notify';
import type { GivenGrade } from '../../records/grades';
import type { SiteState } from '../../state';
import type { KeepingFeature } from '../feature';
import {
  type OpenAttempt,
  attemptsOf,
  checkGoggles,
  checkPassword,
  describeAttempt,
  endTime,
  findQuiz,
  finish,
  hindrancesOf,
  isTeacher,
  marksOf,
  maxMarks,
  openAttempt,
  openQuiz,
  openReview,
  requireRunning,
  startAttempt,
  takeAnswers,
} from './attempts';
import { describeQuestion, numberOf, questionsOf, statusOf } from './questions';
import { reviewOf } from './review-settings';
import type { StoredAttempt, StoredQuiz } from './records';
import { seedQuizzes } from './seed';

/**
 * Keys other than these two are let through if they are text, so a plug-in can send its own answer
 * along with the password.
 */
const preflightData = z
  .object({ quizpassword: text.optional(), confirmdatasaved: z.literal(1).optional() })
  .catchall(text);
/**
 * Checks only that names and values are text; whether a name belongs to the attempt is not decided
 * here.
 */
const answers = z.record(text, text);

export const quizFeature: KeepingFeature<{ quizzes: StoredQuiz[]; quizAttempts: StoredAttempt[] }> = {
  functions: {
    mod_quiz_get_quizzes_by_courses: listsActivities('quiz', 'quizzes', ({ id }, { site }) =>
      describeQuiz(findQuiz(site, id)),
    ),

    mod_quiz_get_access: {
      params: { quizid: id, attemptid: id.optional() },
      answer: ({ quizid, attemptid }, call) => describeAccess(call, openQuiz(call, quizid), attemptid),
    },

    mod_quiz_get_attempts: {
      params: { quizid: id },
      answer({ quizid }, call) {
        const quiz = openQuiz(call, quizid);
        return { attempts: attemptsOf(call.site, quiz, call.account.id).map((own) => describeAttempt(quiz, own)) };
      },
    },

    mod_quiz_get_review_options: {
      params: { quizid: id },
      answer({ quizid }, call) {
        const quiz = openQuiz(call, quizid);
        const { marks, attempt, overallfeedback } = reviewOf(quiz, isTeacher(call, quiz));
        return { someoptions: { marks, attempt, overallfeedback } };
      },
    },

    mod_quiz_get_best_grade: {
      params: { quizid: id },
      answer({ quizid }, call) {
        const quiz = openQuiz(call, quizid);
        // Taken straight from the settings, not through reviewOf, so a teacher gets no wider view
        // here than a learner.
        const { marks, overallfeedback } = quiz.settings.review;
        const grade = gradeOf(call.site, quiz, call.account.id);
        // Grade and feedback are held back separately: the feedback can appear while the grade
        // itself stays hidden.
        return {
          grade: marks === 2 ? grade : undefined,
          gradeOverridden: false,
          overallFeedback: overallfeedback && grade !== undefined ? feedbackFor(quiz, grade) : undefined,
        };
      },
    },

    mod_quiz_get_grade_feedback: {
      params: { quizid: id, grade: z.number() },
      // The grade comes from the caller and is on the scale of the quiz, not a sum of marks; it is
      // not compared with any attempt.
      answer({ quizid, grade }, call) {
        const quiz = openQuiz(call, quizid);
        const { overallfeedback } = reviewOf(quiz, isTeacher(call, quiz));
        return { feedback: overallfeedback ? feedbackFor(quiz, grade) : '' };
      },
    },

    mod_quiz_start_attempt: {
      params: { quizid: id, preflightData },
      answer({ quizid, preflightData: given }, call) {
        const quiz = openQuiz(call, quizid);
        // Both checks stand before startAttempt, so one that throws ends the call with no attempt
        // begun.
        checkPassword(quiz, given);
        checkGoggles(quiz, given);
        return { attempt: describeAttempt(quiz, startAttempt(call, quiz)) };
      },
    },

    mod_quiz_get_attempt_page: {
      params: { attemptid: id, page: id, preflightData },
      answer({ attemptid, page, preflightData: given }, call) {
        const open = openAttempt(call, attemptid, given);
        const { quiz, attempt } = open;
        requireRunning(call, open);
        // From page 2, a sequential quiz opens page 2 again or page 3, but neither 1 nor 4. Other
        // quizzes only need the page to exist.
        const isOutOfSequence = page < attempt.currentpage || page > attempt.currentpage + 1;
        if (!quiz.pages[page] || (quiz.settings.isSequential && isOutOfSequence)) {
          refuse('invalidvalue', 'This page cannot be opened now.');
        }
        // Set after the check, because the next call measures its page against this one. In a
        // sequential quiz, opening page 3 closes page 2 for good.
        attempt.currentpage = page;
        return {
          attempt: describeAttempt(quiz, attempt),
          questions: questionsOf(quiz)
            .filter((question) => question.page === page)
            .map(({ slot }) => describeQuestion(quiz, attempt, slot)),
          nextPage: page + 1 < quiz.pages.length ? page + 1 : -1,
        };
      },
    },

    mod_quiz_get_attempt_summary: {
      params: { attemptid: id, preflightData },
      answer({ attemptid, preflightData: given }, call) {
        // The attempt need not be running here, unlike for its pages: requireRunning is not
        // called.
        const { quiz, attempt } = openAttempt(call, attemptid, given);
        return {
          questions: questionsOf(quiz).map(({ slot, page }) => ({
            slot,
            page,
            number: numberOf(quiz, slot),
            ...statusOf(quiz, attempt, slot),
          })),
        };
      },
    },

    mod_quiz_save_answers: {
      params: { attemptid: id, answers, preflightData },
      answer({ attemptid, answers: given, preflightData: preflight }, call) {
        const open = openAttempt(call, attemptid, preflight);
        requireRunning(call, open);
        return { sequences: takeAnswers(open, given) };
      },
    },

    mod_quiz_submit_answers: {
      params: { attemptid: id, answers, finish: z.boolean(), timeup: z.boolean(), preflightData },
      answer({ attemptid, answers: given, preflightData: preflight, ...wishes }, call) {
        const open = openAttempt(call, attemptid, preflight);
        const { quiz, attempt } = open;
        // An overdue attempt may still be handed in, but only without new answers. A single answer
        // in the call sends it through requireRunning like the others.
        const isHandedInLate = wishes.finish && attempt.state === 'overdue' && !Object.keys(given).length;
        if (!isHandedInLate) {
          requireRunning(call, open, wishes.timeup);
        }
        // Answers are taken before the attempt is finished, so that they count in the grade that
        // tellGrade looks at next.
        const sequences = takeAnswers(open, given);
        // If both wishes are set, finish wins; endTime is left to calls that only report that the
        // time is up.
        if (wishes.finish) {
          finish(call.site, attempt);
          tellGrade(call, open);
        } else if (wishes.timeup) {
          endTime(quiz, call.site, attempt);
        }
        return { state: attempt.state, sequences };
      },
    },

    mod_quiz_get_attempt_review: {
      params: { attemptid: id, page: z.int().min(-1) },
      answer({ attemptid, page }, call) {
        const { quiz, attempt } = openReview(call, attemptid);
        // Goes by the attempt, not by the caller: a teacher who opens the attempt of a learner
        // gets what the settings show.
        const { marks, overallfeedback } = reviewOf(quiz, attempt.preview);
        const points = marksOf(quiz, attempt);
        // With 6 of 8 points and a top grade of 10 this is 7.5. Undefined stays undefined, and 0
        // stays 0 without a division.
        const grade = points && (points / maxMarks(quiz)) * quiz.settings.grade;
        const feedback = overallfeedback && grade !== undefined ? feedbackFor(quiz, grade) : '';
        return {
          attempt: describeAttempt(quiz, attempt),
          grade: marks === 2 ? grade : undefined,
          additionaldata: feedback ? [{ title: 'Feedback', content: feedback }] : [],
          questions: questionsOf(quiz)
            .filter((question) => page === -1 || question.page === page)
            .map(({ slot }) => describeQuestion(quiz, attempt, slot)),
        };
      },
    },

    mod_quiz_log_view: logsViews('quiz', 'quizid'),

    mod_quiz_log_summary_view: {
      params: { attemptid: id, preflightData },
      answer({ attemptid, preflightData: given }, call) {
        // Opening the attempt comes first, so a call that is refused there leaves no view in the
        // log.
        const { quiz } = openAttempt(call, attemptid, given);
        recordView(call, openActivity(call, 'quiz', quiz.id), 'mod_quiz_log_summary_view', { attemptid });
        return { status: true };
      },
    },

    mod_quiz_log_review_view: {
      params: { attemptid: id },
      answer({ attemptid }, call) {
        const { quiz } = openReview(call, attemptid);
        recordView(call, openActivity(call, 'quiz', quiz.id), 'mod_quiz_log_review_view', { attemptid });
        return { status: true };
      },
    },
  },

  grades: {
    quiz(site: SiteState, { instance, name }: Module) {
      const quiz = findQuiz(site, instance);
      // While marks are hidden from learners, the grade is missing here as well, so the grade list
      // does not give it away.
      const read = (userid: number): GivenGrade | undefined => {
        const grade = quiz.settings.review.marks === 2 ? gradeOf(site, quiz, userid) : undefined;
        return grade === undefined ? undefined : { grade };
      };
      // A quiz in which nothing can be scored has no grade item at all.
      return maxMarks(quiz) ? [{ itemNumber: 0, name, max: quiz.settings.grade, gradeOf: read }] : [];
    },
  },

  files: { 'mod_quiz/question': learners },

  seed: seedQuizzes,
};

function describeQuiz(
  quiz: StoredQuiz,
): Omit<Quiz, 'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles'> {
  // Settings are picked by name and not spread, so that the password and the rules stay out of the
  // list.
  const { timelimit, grade, decimalpoints, autosaveperiod } = quiz.settings;
  const { preferredbehaviour, isSequential, grademethod, allowoffline } = quiz.settings;
  return {
    timelimit,
    grade,
    decimalpoints,
    autosaveperiod,
    preferredbehaviour,
    isSequential,
    grademethod,
    allowoffline,
    sumgrades: maxMarks(quiz),
    hasquestions: questionsOf(quiz).length ? 1 : 0,
  };
}

/** What a teacher reads first has no grade yet. */
function tellGrade({ site, account }: UserCall, { quiz, attempt }: OpenAttempt): void {
  const { id: cmid, name, courseid } = site.records.modules.find(({ instance }) => instance === quiz.id)!;
  if (!attempt.preview && quiz.settings.review.marks === 2 && marksOf(quiz, attempt) !== undefined) {
    // The link needs the id of the module in the course, which is not the id of the quiz.
    const url = `${site.address}/mod/quiz/view.php?id=${cmid}`;
    notify(site, newsOfGrade(site, { courseid, name, url, userid: account.id }));
  }
}

function describeAccess(call: UserCall, quiz: StoredQuiz, attemptid?: number): QuizAccess {
  const { password, timelimit, maxattempts, ownrule, goggles, allowoffline } = quiz.settings;
  const preview = isTeacher(call, quiz);
  // A rule that is not set leaves 0, false or an empty string, which the filter for accessRules
  // drops: maxattempts 0 gives no line.
  const rules = [
    maxattempts && `Attempts allowed: ${maxattempts}`,
    timelimit && `You have ${describeTime(timelimit)}, counted from the start.`,
    password && 'You need the password of the quiz. Your teacher tells it in class.',
    ownrule && 'Only on the computers of the library.',
    goggles && 'Only with your goggles on.',
  ];
  // Without an attempt the learner is about to start one. Going on with an attempt asks for the
  // password again, but not for the time limit or the goggles.
  const isNew = attemptid === undefined;
  const asks = [password && 'password', isNew && timelimit && 'timelimit', isNew && goggles && 'quizaccess_goggles'];
  // Names each rule that holds, asked for or not; ownrule puts in its own text as the name.
  const own = [
    password && 'password',
    timelimit && 'timelimit',
    allowoffline && 'offlineattempts',
    ownrule,
    goggles && 'quizaccess_goggles',
  ];
  return {
    canattempt: !preview,
    canpreview: preview,
    canreview: reviewOf(quiz, preview).attempt,
    accessRules: rules.filter((rule) => typeof rule === 'string' && rule !== '') as string[],
    preventMessages: isNew ? hindrancesOf(call, quiz) : [],
    rulenames: own.filter((name): name is string => Boolean(name)),
    preflightrules: asks.filter((name): name is string => Boolean(name)),
    questiontypes: [...new Set(questionsOf(quiz).map(({ plan }) => plan.type))],
  };
}

function describeTime(seconds: number): string {
  // 90 gives "90 seconds", 60 "1 minute" and 3600 "60 minutes".
  return seconds % 60 ? `${seconds} seconds` : `${seconds / 60} ${seconds === 60 ? 'minute' : 'minutes'}`;
}

/** What the learner has for the whole quiz, by its grading method. */
function gradeOf(site: SiteState, quiz: StoredQuiz, userid: number): number | undefined {
  // Attempts without a mark fall out through the empty list, while a mark of 0 stays and counts.
  const marks = attemptsOf(site, quiz, userid)
    .filter(({ preview }) => !preview)
    .flatMap((attempt) => marksOf(quiz, attempt) ?? []);
  // Needed before the calculation: the highest of no marks would be minus infinity, and the
  // average 0 divided by 0.
  if (!marks.length) {
    return undefined;
  }
  // First and last follow the order of attemptsOf and skip attempts without a mark. Marks of 4, 8
  // and 6 out of 10, with a top grade of 100, give 80 for highest, 60 for average, 40 for first
  // and 60 for last.
  const counted = {
    highest: Math.max(...marks),
    average: marks.reduce((sum, value) => sum + value, 0) / marks.length,
    first: marks[0],
    last: marks.at(-1)!,
  }[quiz.settings.grademethod];
  return (counted / maxMarks(quiz)) * quiz.settings.grade;
}

function feedbackFor({ settings: { feedback, grade: max } }: StoredQuiz, grade: number): string {
  // The first limit that is reached wins, so the list must fall. With limits 0.8 and 0.5, a grade
  // of 7 out of 10 gets the second text, and 4 gets none.
  return feedback.find(([from]) => grade / max >= from)?.[1] ?? '';
}
