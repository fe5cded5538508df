/*
 * Brings the feedback activity to the site: its functions, tasks, dates, news for teachers, and
 * redirects for old page addresses. Most functions first get an `OpenFeedback` for the caller,
 * which carries the form, its module and the visitor, and then decide by role what to show.
 * Reading what others answered goes through `openReports`, which lets only teachers pass, and
 * through `tellable`, which holds back anonymous responses while they are few. Filling in a form
 * is left to `takePage`.
 */
import type { FeedbackAnswers, FeedbackAttempt } from '@contract/feedback';
import { z } from 'zod';
import { listsActivities } from '../../activities';
import { openActivity, recordView, roleIn } from '../../course-access';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { type UserCall, id } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import { analyse, printAnswer, questionsOf, tellable } from './analysis';
import { isEmpty } from './form';
import type { FeedbackRecords, FeedbackResponse } from './records';
import { type OpenFeedback, findBegun, hasSubmitted, isOpen, openFeedback, responsesOf, takePage } from './responses';
import { seedFeedbacks } from './seed';

/**
 * Group 0 stands for everybody, and pages count from 0.
 */
const group = { feedbackid: id, groupid: id, page: id, perpage: id };
/**
 * Answers by the id of their item: a text, a number, or a list for several choices. Whether they
 * suit the item is not decided here.
 */
const answers: z.ZodType<FeedbackAnswers> = z.record(z.string(), z.union([z.string(), z.number(), z.array(id)]));

export const feedbackFeature: KeepingFeature<FeedbackRecords> = {
  functions: {
    mod_feedback_get_feedbacks_by_courses: listsActivities('feedback', 'feedbacks', (activity, { site }) => {
      const { timeopen, timeclose, page_after_submit } = site.records.feedbacks.find(
        ({ instance }) => instance === activity.id,
      )!;
      return { timeopen, timeclose, page_after_submit };
    }),

    mod_feedback_get_access: {
      params: { feedbackid: id },
      answer({ feedbackid }, call) {
        const open = openFeedback(call, feedbackid);
        const { items, isanonymous, isRepeated } = open.feedback;
        const cancomplete = roleIn(call, open.module.courseid) === 'student';
        // Handing in takes a learner, an open form with items, and no earlier response unless the
        // form may be repeated.
        return {
          canviewanalysis: maySeeAnalysis(open),
          canviewreports: isTeacher(open),
          canedititems: isTeacher(open),
          cancomplete,
          cansubmit: cancomplete && isOpen(open) && items.length > 0 && (isRepeated || !hasSubmitted(open)),
          isempty: !items.length,
          isopen: isOpen(open),
          isanonymous,
        };
      },
    },

    mod_feedback_get_items: {
      params: { feedbackid: id },
      answer: ({ feedbackid }, call) => ({ items: openFeedback(call, feedbackid).feedback.items }),
    },

    mod_feedback_get_current_values: {
      params: { feedbackid: id },
      answer({ feedbackid }, call) {
        // Someone who has not begun gets empty objects, not an error, and so starts with a blank
        // form.
        const { answers: values = {}, versions = {} } = findBegun(openFeedback(call, feedbackid)) ?? {};
        return { values, versions };
      },
    },

    mod_feedback_get_resume_page: {
      params: { feedbackid: id },
      answer: ({ feedbackid }, call) => ({ goPage: findBegun(openFeedback(call, feedbackid))?.page ?? 0 }),
    },

    mod_feedback_submit_page: {
      params: { feedbackid: id, page: id, responses: answers, goPrevious: z.boolean(), known: id.optional() },
      answer: ({ feedbackid, page, responses, goPrevious, known }, call) =>
        takePage(openFeedback(call, feedbackid), page, responses, goPrevious, known),
    },

    mod_feedback_get_analysis: {
      params: { feedbackid: id, groupid: id.optional() },
      answer({ feedbackid, groupid }, call) {
        const open = openFeedback(call, feedbackid);
        const { items } = open.feedback;
        const responses = responsesOf(open, groupid);
        // The number of responses is told to whoever may open the form, and includes anonymous
        // ones that `analyse` still holds back.
        const counts = { completedCount: responses.length, itemsCount: questionsOf(items).length };
        return maySeeAnalysis(open) ? { ...counts, ...analyse(items, responses) } : counts;
      },
    },

    mod_feedback_get_attempts: {
      params: group,
      answer({ feedbackid, groupid, page, perpage }, call) {
        const open = openReports(call, feedbackid);
        // Held-back responses leave before the split, so they are missing from the totals as well.
        // `toReversed` makes a copy; the list it is called on keeps its order.
        const responses = tellable(responsesOf(open, groupid)).toReversed();
        const named = responses.filter(({ userid }) => userid);
        const anonymous = responses.filter(({ userid }) => !userid);
        // The same page number cuts both lists. With 45 named and 25 anonymous responses at 20 a
        // page, page 1 shows 20 and 5, and page 2 shows 5 and none.
        const take = (all: readonly FeedbackResponse[]) =>
          all.slice(page * perpage, (page + 1) * perpage).map((response) => describe(open, response));
        return {
          attempts: take(named),
          totalattempts: named.length,
          anonattempts: take(anonymous),
          totalanonattempts: anonymous.length,
        };
      },
    },

    mod_feedback_get_attempt: {
      params: { feedbackid: id, attemptid: id },
      answer({ feedbackid, attemptid }, call) {
        const open = openReports(call, feedbackid);
        // Filtered like the list, so that a held-back response cannot be read by its id either. It
        // is answered like one that does not exist.
        const response = tellable(responsesOf(open)).find((other) => other.id === attemptid);
        return response ? describe(open, response) : refuse('notfound', 'There is no such response.');
      },
    },

    mod_feedback_get_non_respondents: {
      params: group,
      answer({ feedbackid, groupid, page, perpage }, call) {
        const open = openReports(call, feedbackid);
        // A list of those who are missing would tell by elimination who has answered.
        if (open.feedback.isanonymous) {
          refuse('nopermission', 'Nobody sees who answers this form.');
        }
        const { enrolments, groups } = call.site.records;
        // Stays undefined for a group that does not exist, and the filter below then finds nobody
        // rather than everybody.
        const members = groups.find((other) => other.id === groupid)?.userids;
        const missing = enrolments
          .filter(({ courseid, role }) => courseid === open.module.courseid && role === 'student')
          .filter(({ userid }) => (!groupid || members?.includes(userid)) && !hasSubmitted(open, userid));
        // Names are looked up just for the page that is shown, while the total counts all who are
        // missing.
        const users = missing.slice(page * perpage, (page + 1) * perpage).map(({ userid }) => {
          return { userid, ...nameOf(open, userid), started: findBegun(open, userid) !== undefined };
        });
        return { users, total: missing.length };
      },
    },

    mod_feedback_log_view: {
      params: { feedbackid: id, formViewed: z.boolean() },
      answer(args, call) {
        recordView(call, openActivity(call, 'feedback', args.feedbackid), 'mod_feedback_log_view', args);
        return { status: true };
      },
    },
  },

  files: { 'mod_feedback/item': learners },

  tasks: {
    feedback(call, { instance }) {
      const open = openFeedback(call, instance);
      const { timeclose } = open.feedback;
      // A form that never closes has no date to be done by, and so makes no task.
      return timeclose ? { time: timeclose, isDone: hasSubmitted(open), action: 'Answer the questions' } : undefined;
    },
  },

  dates: {
    feedback(site, { instance }) {
      const { timeopen, timeclose } = site.records.feedbacks.find((feedback) => feedback.instance === instance)!;
      return [
        { type: 'open', time: timeopen },
        { type: 'close', time: timeclose },
      ];
    },
  },

  changes: {
    /** Learners know what they have answered themselves. */
    feedback(visitor, { instance }, since) {
      const open = openFeedback(visitor, instance);
      // Strictly later than `since`, so a response of that very second is not reported.
      return isTeacher(open) && responsesOf(open).some(({ time }) => time > since) ? ['responses'] : [];
    },
  },

  /** The pages of a form, of what came out and of who answered are one page here. */
  addPages(app) {
    // One route for five addresses; the id is carried over to the page that replaces them.
    app.get('/mod/feedback/:page{(complete|print|analysis|show_entries|show_nonrespondents)\\.php}', (context) =>
      context.redirect(`/mod/feedback/view.php?id=${Number(context.req.query('id'))}`),
    );
  },

  seed: seedFeedbacks,
};

function isTeacher({ visitor, module }: OpenFeedback): boolean {
  return roleIn(visitor, module.courseid) === 'teacher';
}

/**
 * Learners need both: a published analysis and a response of their own. Teachers need neither.
 */
function maySeeAnalysis(open: OpenFeedback): boolean {
  return isTeacher(open) || (open.feedback.isPublished && hasSubmitted(open));
}

/**
 * Functions that read other people's responses open the form through this, so that none of them
 * has to check the role itself.
 */
function openReports(call: UserCall, feedbackid: number): OpenFeedback {
  const open = openFeedback(call, feedbackid);
  return isTeacher(open) ? open : refuse('nopermission', 'Only teachers read what others have answered.');
}

function describe(open: OpenFeedback, response: FeedbackResponse): FeedbackAttempt {
  const { id: attemptid, time, number, userid } = response;
  // Questions without an answer are left out, and the security question is already gone from
  // `questionsOf`.
  const given = questionsOf(open.feedback.items).filter((item) => !isEmpty(response.answers[item.id]));
  // An anonymous response has no `userid`, so the last spread adds nothing and the attempt carries
  // no name.
  return {
    id: attemptid,
    courseid: open.module.courseid,
    timemodified: time,
    number,
    responses: given.map((item) => ({ id: item.id, printval: printAnswer(item, response.answers) })),
    ...(userid && { userid, ...nameOf(open, userid) }),
  };
}

function nameOf({ visitor: { site } }: OpenFeedback, userid: number) {
  // Expects an account for the id: a response or an enrolment whose account is gone would break
  // here.
  const { fullname, profileimageurl } = site.personOf(site.records.accounts.find((account) => account.id === userid)!);
  return { fullname, profileimageurl };
}
