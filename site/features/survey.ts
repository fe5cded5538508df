/*
 * Runs surveys from the plans to the results: seeding turns each plan into a flat list of
 * questions, learners submit one set of answers, and the results page counts them. askedFor holds
 * it together, as it derives the names of the expected answers from the questions; seeding,
 * checking, grading and the results all rely on its names, and seeding on its order too. Surveys
 * and answers live in the records of the site, and a learner's set is stored once, after it has
 * passed checkAnswers.
 */
import type { SurveyAnswer, SurveyQuestion } from '@contract/survey';
import { html } from 'hono/html';
import { z } from 'zod';
import { listsActivities, logsViews } from '../activities';
import { type Visitor, openActivity, roleIn } from '../course-access';
import { refuse } from '../failure';
import { id, text } from '../functions/define';
import type { Markup } from '../pages/layout';
import type { Module } from '../records/courses';
import type { School } from '../seed/courses';
import { CHLOE, LENA, MARTA, SAMIR } from '../seed/course-plans';
import type { KeepingFeature } from './feature';

interface SurveyRecords {
  surveys: { id: number; questions: SurveyQuestion[] }[];
  surveyAnswers: { id: number; surveyid: number; userid: number; answers: SurveyAnswer[] }[];
}

/** What the statements of a category are rated by: 1 what was found, 2 what would be preferred, 3 both. */
type Ratings = 1 | 2 | 3;

/**
 * One scale serves all statements of a category. Its steps are separated by commas, and an answer
 * is the number of a step, counted from 1.
 */
interface Category {
  heading: string;
  intro: string;
  ratings: Ratings;
  scale: string;
  statements: readonly string[];
}

/**
 * The key question is also what tells this from a category when a plan is read.
 */
interface SingleQuestion {
  question: string;
  /** Missing: it is answered in words. */
  options?: string;
  optional?: true;
}

interface SurveyPlan {
  section: string;
  name: string;
  about: string;
  parts: readonly (Category | SingleQuestion)[];
  /** By user, in the order in which they are asked. */
  answered: Readonly<Record<number, readonly string[]>>;
}

/**
 * A comma separates two steps, so the label of a step cannot contain one.
 */
const HOW_OFTEN = 'Almost never,Seldom,Sometimes,Often,Almost always';
const HOW_TRUE = 'Not at all,A little,Mostly,Completely';

const SURVEYS: readonly SurveyPlan[] = [
  {
    section: 'Summer: the crowded pond',
    name: 'How we learn at the pond',
    about: '<p>Ten minutes for a better second half of the year. There are no wrong answers.</p>',
    parts: [
      {
        heading: 'Out at the water',
        intro: 'Think of the last three Thursdays.',
        ratings: 1,
        scale: HOW_OFTEN,
        statements: [
          'I know what to look for before we go out.',
          'There is enough time to draw what I see.',
          'I can explain to a friend why we measure the temperature of the water at the same place each week.',
        ],
      },
      {
        heading: 'Working together',
        intro: 'For each sentence: how you would like it to be, and how it is.',
        ratings: 3,
        scale: HOW_OFTEN,
        statements: ['we decide together who does what.', 'others ask me what I think.'],
      },
      { question: 'Which part of the pond do you know best?', options: 'The reeds,The footbridge,The deep end' },
      { question: 'What should we do more often?', optional: true },
    ],
    answered: {
      [SAMIR]: ['4', '2', '3', '5', '3', '4', '4', '2', 'Catch more newts. And put them back.'],
      [CHLOE]: ['3', '3', '2', '4', '4', '5', '2', '1'],
    },
  },
  {
    section: 'This month',
    name: 'How would you like to read?',
    about: '<p>So that the next months suit all of us.</p>',
    parts: [
      {
        heading: 'Our meetings',
        intro: 'How should they be?',
        ratings: 2,
        scale: HOW_TRUE,
        statements: ['We read a page aloud before we talk.', 'Everybody brings a question.'],
      },
      { question: 'How long may a book be?', options: 'Up to 150 pages,Up to 300 pages,As long as it likes' },
      { question: 'A book that we should not miss' },
    ],
    answered: { [MARTA]: ['3', '4', '2', 'The one with the lighthouse.'] },
  },
  {
    section: 'Twelve knots',
    name: 'The rope lesson: how was it?',
    about: '<p>Two sentences to rate. Thank you!</p>',
    parts: [
      {
        heading: 'The lesson',
        intro: 'How true is it for you?',
        ratings: 1,
        scale: HOW_TRUE,
        statements: ['I could lay a right angle with the rope again.', 'I understood why it works.'],
      },
    ],
    answered: { [LENA]: ['4', '3'], [SAMIR]: ['4', '1'] },
  },
];

export const surveyFeature: KeepingFeature<SurveyRecords> = {
  functions: {
    mod_survey_get_surveys_by_courses: listsActivities('survey', 'surveys', ({ id }, call) => ({
      surveydone: hasAnswered(call, id),
    })),
    mod_survey_get_questions: {
      params: { surveyid: id },
      answer({ surveyid }, call) {
        // Called for its check alone; the module that it returns is not needed.
        openActivity(call, 'survey', surveyid);
        return { questions: questionsOf(call, surveyid) };
      },
    },
    mod_survey_submit_answers: {
      params: { surveyid: id, answers: z.array(z.strictObject({ name: text, value: text })) },
      answer({ surveyid, answers }, call) {
        openActivity(call, 'survey', surveyid);
        // Comes before the check of the answers, so a second try is told that it is too late,
        // whatever it contains.
        if (hasAnswered(call, surveyid)) {
          refuse('exists', 'You have answered this survey already.');
        }
        checkAnswers(questionsOf(call, surveyid), answers);
        const { surveyAnswers } = call.site.records;
        // The id follows from the length, which keeps it unique as long as no entry is removed.
        surveyAnswers.push({ id: surveyAnswers.length + 1, surveyid, userid: call.account.id, answers });
        return { status: true };
      },
    },
    mod_survey_log_view: logsViews('survey', 'surveyid'),
  },

  pages: { survey: showResults },

  grades: {
    survey: (site, { instance, name }) => {
      const find = (userid: number) =>
        site.records.surveyAnswers.find((given) => given.surveyid === instance && given.userid === userid);
      // A question that need not be answered is worth a point, too.
      const max = askedFor(site.records.surveys.find(({ id }) => id === instance)!.questions).size;
      const gradeOf = (userid: number) => {
        const given = find(userid);
        // Without answers this is undefined, so there is no grade rather than a 0. Otherwise each
        // answer counts as a point, whatever it says: 8 answers to the pond survey give 8 of 9.
        return given && { grade: given.answers.length };
      };
      return [{ itemNumber: 0, name, max, gradeOf }];
    },
  },

  seed(school) {
    const records: SurveyRecords = { surveys: [], surveyAnswers: [] };
    SURVEYS.forEach((plan) => addSurvey(school, records, plan));
    return records;
  },
};

/**
 * Adds the lesson, then its questions, then the answers. The order is needed: the lesson gives the
 * id of the survey, and the names of the answers can be told only when all questions are there.
 */
function addSurvey(school: School, { surveys, surveyAnswers }: SurveyRecords, plan: SurveyPlan): void {
  const { name, about, section, parts } = plan;
  const place = school.records.sections.find((other) => other.name === section)!;
  const { instance: surveyid } = school.addLesson(place, { type: 'survey', name, about, tracking: 2 });
  const questions: SurveyQuestion[] = [];
  // The list is stored while it is still empty and filled below; both names mean the same array.
  surveys.push({ id: surveyid, questions });
  // Returns the stored object itself, so that a category can still be changed after it was added.
  const add = (question: Partial<SurveyQuestion>) => {
    const blank = { parent: 0, type: 0, text: '', intro: '', multi: '', options: '', required: true };
    // The survey has been pushed already, so the first one numbers its questions from 100 and the
    // second from 200. Up to 100 questions fit before the numbers of two surveys would meet.
    const added = { ...blank, ...question, id: surveys.length * 100 + questions.length };
    questions.push(added);
    return added;
  };
  for (const part of parts) {
    if ('question' in part) {
      const { question, options = '', optional } = part;
      // Type 1 is answered with the number of an option, type 0 in words.
      add({ text: question, type: options ? 1 : 0, options, required: !optional });
    } else {
      const { heading, ratings, scale: options, intro, statements } = part;
      // The category goes in before its statements, which need its id as their parent. Its type
      // holds the ratings, which askedFor reads later.
      const category = add({ text: heading, type: ratings, intro, options });
      const ids = statements.map((statement) => add({ text: statement, parent: category.id, type: 1, options }).id);
      // The ids of the statements, such as "101,102,103". Being filled also marks the question as
      // a category, so this has to happen before askedFor is called.
      category.multi = ids.join();
    }
  }
  const names = [...askedFor(questions).keys()];
  // Keys of an object are strings, hence Number below. Keys that are whole numbers come in rising
  // order, not in the order in which the plan lists them.
  for (const [userid, values] of Object.entries(plan.answered)) {
    // Values are matched to names by position. In the pond survey the fourth is qP105 and the
    // fifth q105: for a statement with two ratings, the preferred one comes first.
    const answers = values.map((value, index) => ({ name: names[index], value }));
    surveyAnswers.push({ id: surveyAnswers.length + 1, surveyid, userid: Number(userid), answers });
  }
}

function questionsOf({ site }: Visitor, surveyid: number): SurveyQuestion[] {
  return site.records.surveys.find((survey) => survey.id === surveyid)!.questions;
}

function hasAnswered({ site, account }: Visitor, surveyid: number): boolean {
  return site.records.surveyAnswers.some((given) => given.surveyid === surveyid && given.userid === account.id);
}

/** The names of all answers. A statement has two where its category asks for both ratings. */
function askedFor(questions: readonly SurveyQuestion[]): ReadonlyMap<string, SurveyQuestion> {
  // A category is a heading and is not answered itself, so those with a filled multi drop out.
  const names = questions
    .filter(({ multi }) => !multi)
    .flatMap((question) => {
      // A single question has the parent 0, which no question has as its id, so it falls back to 1
      // and gets one plain name.
      const ratings = questions.find(({ id: other }) => other === question.parent)?.type ?? 1;
      const [found, preferred] = [`q${question.id}`, `qP${question.id}`];
      const asked = ratings === 1 ? [found] : ratings === 2 ? [preferred] : [preferred, found];
      return asked.map((name) => [name, question] as const);
    });
  // The map keeps the order of the questions, which seeding and the results page depend on.
  return new Map(names);
}

function checkAnswers(questions: readonly SurveyQuestion[], answers: readonly SurveyAnswer[]): void {
  const asked = askedFor(questions);
  // Of two answers with the same name, the check sees the last one.
  const given = new Map(answers.map(({ name, value }) => [name, value]));
  const isAnswered = ([name, { required }]: [string, SurveyQuestion]) => given.has(name) || !required;
  const isAllowed = ([name, value]: [string, string]) => {
    const question = asked.get(name);
    // The length cannot be taken directly: splitting an empty string gives one piece, and a
    // question in words would seem to have one option.
    const count = question?.options ? question.options.split(',').length : 0;
    // A name that was not asked for fails here. The pattern lets whole numbers without leading
    // zeros through, so '01' or '2.0' are refused though Number would read them. Words must not be
    // blank, even for an optional question, which is skipped by leaving its answer out.
    return question && (count ? /^[1-9]\d*$/.test(value) && Number(value) <= count : value.trim() !== '');
  };
  // Missing answers are reported first; a set that is both incomplete and wrong gets this message.
  if (![...asked].every(isAnswered)) {
    refuse('invalidvalue', 'Please answer every question that is marked.');
  }
  if (![...given].every(isAllowed)) {
    refuse('invalidvalue', 'One of the answers is not among those to choose from.');
  }
}

/** What everybody answered, for those who have answered themselves, and for the teachers. */
function showResults(visitor: Visitor, { instance, courseid }: Module): Markup {
  // A teacher sees the results without having answered.
  const isTeacher = roleIn(visitor, courseid) === 'teacher';
  if (!isTeacher && !hasAnswered(visitor, instance)) {
    return html`<p class="quiet">You see the results once you have answered.</p>`;
  }
  const all = visitor.site.records.surveyAnswers.filter(({ surveyid }) => surveyid === instance);
  const asked = askedFor(questionsOf(visitor, instance));
  const results = [...asked].map(([name, question]) => {
    // Someone who skipped an optional question has no entry for it, so a question may have fewer
    // answers than there are people.
    const given = all.flatMap(({ answers }) => answers.filter((answer) => answer.name === name));
    // Options are counted from 1 in the answers and from 0 here. A question in words gets one
    // useless entry, which is not shown, as its texts are taken instead.
    const counts = question.options.split(',').map((option, index) => {
      const count = given.filter(({ value }) => Number(value) === index + 1).length;
      return html`<li>${option}: ${count}</li>`;
    });
    const texts = given.map(({ value }) => html`<li>${value}</li>`);
    const preferred = `qP${question.id}`;
    // The label appears where it is needed to tell ratings apart: qP105 is "Preferred", q105 is
    // "Found" because qP105 was asked too, and q101 stands without one.
    const rating = name === preferred ? 'Preferred: ' : asked.has(preferred) ? 'Found: ' : '';
    return html`<p><strong>${rating}${question.text}</strong></p>
      <ul>
        ${question.options ? counts : texts}
      </ul>`;
  });
  return html`<p>Answers from ${all.length} people</p>
    ${results}`;
}
