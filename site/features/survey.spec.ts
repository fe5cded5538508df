/*
 * Submits answers to a seeded survey through the same call that learners use, and checks what is
 * refused and with which words. The steps share one site, and the refused ones come first: had any
 * of them stored something, the valid one near the end would fail.
 */
import type { SurveyAnswer } from '@contract/survey';
import { createSite } from '../app';

const [DANIEL, LENA] = [2, 3];

test('a survey takes one answer to each question, among those that it offers, and once', () => {
  const site = createSite();
  const { modules, surveyAnswers } = site.state.records;
  const { instance: surveyid } = modules.find(({ name }) => name === 'How we learn at the pond')!;
  const submit = (userid: number, answers: SurveyAnswer[]) =>
    site.control('act', { userid, function: 'mod_survey_submit_answers', args: { surveyid, answers } });
  // A seeded set of answers serves as the valid one, so the names need not be spelled out.
  const [{ answers }] = surveyAnswers.filter((given) => given.surveyid === surveyid);
  const [first, ...others] = answers;

  expect(() => submit(DANIEL, answers)).toThrow('You are not in this course.');
  expect(() => submit(LENA, others)).toThrow('Please answer every question that is marked.');
  // The scale has five steps, so 0 and 6 lie just outside.
  for (const wrong of ['0', '6', '-1', 'often']) {
    expect(() => submit(LENA, [{ ...first, value: wrong }, ...others])).toThrow('not among those to choose from');
  }
  expect(() => submit(LENA, [...answers, { name: 'q1', value: '1' }])).toThrow('not among those to choose from');
  // The last question is optional and may be left out.
  expect(submit(LENA, answers.slice(0, -1))).toEqual({ status: true });
  expect(() => submit(LENA, answers)).toThrow('You have answered this survey already.');
});
