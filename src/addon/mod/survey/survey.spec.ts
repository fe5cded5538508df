/*
 * Tests surveys against a simulated site: the formatting of questions, reading without a network,
 * storing and refusing answers, and two open pages that share their input. Before each test the
 * app starts with three features, and the survey of one course is looked up as the module to work
 * on. Network trouble is played by switching the server's reached flag or by dropping replies.
 */
import { TestBed } from '@angular/core/testing';
import type { SurveyQuestion } from '@contract/survey';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnsentList } from '@core/sync/unsent-list.service';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { AddonModSurveyHelperProvider } from './survey-helper.service';
import { AddonModSurveySyncProvider } from './survey-sync.service';
import { surveyFeature } from './survey.feature';
import { AddonModSurveyProvider } from './survey.service';

const ENGLISH = 4;
const LENA = 3;

let server: TestSite;
let restart: () => Promise<CoreSite>;
let module: Awaited<ReturnType<CoreCourseProvider['getModule']>>;

beforeEach(async () => {
  ({ server, restart } = await startApp([surveyFeature, courseFeature, filepoolFeature]));
  const { id } = server.state.records.modules.find(
    ({ courseid, modname }) => courseid === ENGLISH && modname === 'survey',
  )!;
  module = await TestBed.inject(CoreCourseProvider).getModule(id);
});

/**
 * Functions rather than constants, so that each use asks the injector of the moment, also after a
 * restart.
 */
const surveys = () => TestBed.inject(AddonModSurveyProvider);
const sync = () => TestBed.inject(AddonModSurveySyncProvider);

test('every answer that is asked for has a name and a number of its own', () => {
  const question = (id: number, values: Partial<SurveyQuestion>): SurveyQuestion => {
    return {
      id,
      parent: 0,
      type: 0,
      text: `Text ${id}`,
      intro: '',
      multi: '',
      options: '',
      required: false,
      ...values,
    };
  };
  // Covers headings of type 1, 2 and 3, each with one statement, then a list, a text and a
  // question whose parent 99 does not exist.
  const questions = [
    question(1, { type: 1, multi: '2', options: 'No,Yes' }),
    question(2, { parent: 1 }),
    question(3, { type: 2, multi: '4' }),
    question(4, { parent: 3 }),
    question(5, { type: 3, multi: '6' }),
    question(6, { parent: 5, options: 'No,Yes' }),
    question(7, { type: 1, options: 'Tea,Milk' }),
    question(8, {}),
    question(9, { parent: 99, type: 1 }),
  ];
  // Kept for the last check, which proves that formatting leaves its input as it was.
  const before = structuredClone(questions);
  const entries = TestBed.inject(AddonModSurveyHelperProvider).formatQuestions(questions);
  // Numbers run from 1 to 7 and skip the headings. Statement 6 takes 3 and 4, since a heading of
  // type 3 asks for both ratings. Question 9 has a type above 0 but no options, so "Choose" stands
  // alone.
  expect(entries.map(({ num, name, text, required, options }) => [num, name, text, required, options.join()])).toEqual([
    [undefined, undefined, 'Text 1', false, 'No,Yes'],
    [1, 'q2', 'Text 2', true, ''],
    [undefined, undefined, 'Text 3', false, ''],
    [2, 'qP4', 'Text 4', true, ''],
    [undefined, undefined, 'Text 5', false, ''],
    [3, 'qP6', 'addon.mod_survey.ipreferthat Text 6', true, 'No,Yes'],
    [4, 'q6', 'addon.mod_survey.ifoundthat Text 6', true, 'No,Yes'],
    [5, 'q7', 'Text 7', false, 'core.choose,Tea,Milk'],
    [6, 'q8', 'Text 8', false, ''],
    [7, 'q9', 'Text 9', false, 'core.choose'],
  ]);
  expect(questions).toEqual(before);
});

test('a downloaded survey opens without a network', async () => {
  // Has to finish before the server goes out of reach, as both readings below depend on what it
  // has stored.
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, ENGLISH, true);
  server.reached = false;
  expect(await surveys().getSurvey(ENGLISH, module.id)).toMatchObject({ name: module.name, surveydone: false });
  expect(await surveys().getQuestions(ENGLISH, module.instance)).toHaveLength(5);
});

test('answers given without a network arrive after a restart, and a refused text comes back to its writer', async () => {
  const helper = TestBed.inject(AddonModSurveyHelperProvider);
  // Picks the first option wherever there is a list and types a name elsewhere. Headings have no
  // name and yield no answer.
  const answers = helper
    .formatQuestions(await surveys().getQuestions(ENGLISH, module.instance))
    .flatMap(({ name, options }) => (name ? { name, value: options.length ? '1' : 'Emma' } : []));
  const row = { surveyid: module.instance, userid: LENA, courseid: ENGLISH, name: module.name, answers, text: 'Emma' };
  const isDone = async () => (await surveys().getSurvey(ENGLISH, module.id)).surveydone;
  const keep = async () => {
    server.reached = false;
    // The result false means that the answers were kept and not sent.
    expect(await sync().submit(row)).toBe(false);
    server.reached = true;
  };
  expect(await isDone()).toBe(false);
  await keep();
  // After this, the answers can only come from storage and not from memory.
  await restart();
  expect(await sync().syncStored(sync().getSyncId(row))).toBe(true);
  expect(await isDone()).toBe(true);

  // The survey is done by now, so the site refuses the same answers. They must remain readable,
  // with their text and the site's reason.
  await keep();
  await sync().syncStored(sync().getSyncId(row));
  expect(await sync().getRefused(sync().getSyncId(row))).toMatchObject([
    { text: 'Emma', reason: 'You have answered this survey already.' },
  ]);
});

test('two pages that were open before show the same answers, and what waits from there is not asked again', async () => {
  // Two page stacks play two tabs; show makes one of them active and the other inactive.
  const tabs = [0, 1].map(() => TestBed.createComponent(CorePageStack));
  const [first, second] = tabs.map(({ nativeElement }) => nativeElement as HTMLElement);
  const stacks = tabs.map(({ componentInstance }) => componentInstance.nav);
  const show = (tab: number) => stacks.forEach((nav, place) => nav.active.set(place === tab));
  const answer = (field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement, value: string) => {
    field.value = value;
    // Both events are fired, so the helper works for a field that listens to either of them.
    ['input', 'change'].forEach((type) => field.dispatchEvent(new Event(type, { bubbles: true })));
  };
  const read = (tab: HTMLElement) => tab.querySelector('textarea')?.value;
  const site = TestBed.inject(CoreSitesProvider).getCurrentSite()!;
  const listUnsent = () => TestBed.inject(CoreUnsentList).read(site.getId());
  for (const [tab, nav] of stacks.entries()) {
    // A page is opened only while its own tab is active. Both are open before anything is typed,
    // so neither can have read a draft at its start.
    show(tab);
    await nav.setRoot('AddonModSurveyIndexPage', { module, courseId: ENGLISH });
    await vi.waitFor(() => expect(read([first, second][tab])).toBe(''));
  }
  for (const tab of stacks.keys()) {
    show(tab);
    // The first tab is still empty, while the second has to pick up what was typed in the first.
    await vi.waitFor(() => expect(read([first, second][tab])).toBe(['', 'Emma'][tab]));
    // Nothing is drawn here that could scroll.
    [first, second][tab].querySelector('ion-content')!.scrollToTop = vi.fn();
    const text = ['Emma', 'Emma, again'][tab];
    answer([first, second][tab].querySelector('textarea')!, text);
    // The draft must be in storage before the next tab is shown, or that tab could not find it. A
    // single entry shows that the second text has replaced the first.
    await vi.waitFor(async () => expect(await listUnsent()).toMatchObject([{ text: `<p>${text}</p>` }]));
  }
  // Going back, the first tab has to give up its own older text for the newer one.
  show(0);
  await vi.waitFor(() => expect(read(first)).toBe('Emma, again'));

  // The statements have to be answered before the form is valid; 1 is the lowest value that
  // counts.
  first.querySelectorAll('select').forEach((list) => answer(list, '1'));
  // The site handles the submission, but its reply is lost, so the app has to treat the answers as
  // unsent although they have arrived.
  server.control('drop', { function: 'mod_survey_submit_answers', when: 'after', times: 2 });
  await tabs[0].whenStable();
  first.querySelector<HTMLElement>('.core-column > ion-button')!.click();
  await vi.waitFor(() => expect(first.textContent).toContain('core.hasdatatosync'));
  show(1);
  // The text field is gone from the second page, since a survey with waiting answers cannot be
  // answered again.
  await vi.waitFor(() => expect(read(second)).toBeUndefined());
  await sync().syncAll(site.getId());
  const given = server.state.records.surveyAnswers.filter(({ userid }) => userid === LENA);
  // One record although the answers were sent again: the repeat must neither add a second nor
  // leave anything in the unsent list.
  expect(given.filter(({ surveyid }) => surveyid === module.instance)).toHaveLength(1);
  expect(await listUnsent()).toEqual([]);
});
