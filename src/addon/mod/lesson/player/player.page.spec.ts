/*
 * Plays lessons on the real page stack against a test server whose records can be read and changed
 * directly, and checks both the screen and the rows that arrive. The shared `app` and `fixture`
 * are set before each test; after `app.restart()` a test has to create the fixture again, as the
 * helpers read it at each call. Lessons are prepared on the server's records, `act` plays the same
 * learner on another device, and `reached` and `control` cut, delay or refuse calls. Offline tests
 * restore the network, pop the player, wait until it is stable and then sync, since an open player
 * holds its lesson.
 */
import type { Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CoreTimerComponent } from '@core/components/timer';
import { courseFeature } from '@core/course/course.feature';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreScreens } from '@core/services/screens.service';
import type { StoredLesson, StoredRetake } from '@site/features/lesson/records';
import { LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonModLessonOfflineProvider } from '../lesson-offline.service';
import { AddonModLessonSyncProvider } from '../lesson-sync.service';
import { lessonFeature } from '../lesson.feature';
import { AddonModLessonProvider } from '../lesson.service';
import { AddonModLessonPlayerPage } from './player.page';

/**
 * These go to the pages as `courseId`. `openIndex` and `open` pass MATHS, and `open` lets its
 * params override it for the player, which the one test with a BIOLOGY lesson relies on.
 */
const BIOLOGY = 2;
const MATHS = 3;
/**
 * Lessons are found through the name of their module, so these have to match the module names in
 * the seeded records exactly.
 */
const CLOCK = 'Squares against the clock';
const ROPE = 'The rope stretchers';
/** All right, to each question of the first. */
const ANSWERS = ['49', '81', '144'];

/**
 * `app` stays the same object over a restart, so the server's records and its list of calls can be
 * compared from before to after. `fixture` does not: it is assigned anew after each restart.
 */
let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(async () => {
  app = await startApp([courseFeature, lessonFeature]);
  fixture = TestBed.createComponent(CorePageStack);
});

/**
 * A function and not a constant, like the helpers after it: a value taken once would still point
 * into the old fixture after a restart.
 */
const nav = () => fixture.componentInstance.nav;
const screen = () => fixture.nativeElement as HTMLElement;
/** The lesson's own page lies beneath it, and has a "Continue" as well. */
const player = () => screen().querySelector('page-addon-mod-lesson-player');
/**
 * The password field has a `type` attribute and is therefore not matched. In spite of the `!`,
 * this gives null while no question shows, and the tests use that to wait for a field or to check
 * that there is none.
 */
const field = () => screen().querySelector<HTMLInputElement>('input:not([type])')!;
/**
 * Looks in the last page alone, as the pages beneath may have a button with the same label.
 * Without a match `find` gives undefined and the call throws, so inside `vi.waitFor` it is tried
 * again until the button is there and then clicked once. Part of the text is enough:
 * "addon.mod_lesson.continue" also fits "addon.mod_lesson.continuetonextpage".
 */
const press = (text: string) =>
  [...screen().querySelectorAll('.ion-page:last-child ion-button')]
    .find(({ textContent }) => textContent!.includes(text))!
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));

/**
 * Gives the record of the server itself and no copy, so what a test changes in its settings or
 * pages holds for the site from then on. To reach the device's copy too, a change has to come
 * before the download.
 */
function lessonOf(name: string): StoredLesson {
  const { modules, lessons } = app.server.state.records;
  return lessons.find(({ id }) => modules.some((module) => module.name === name && module.instance === id))!;
}

/**
 * In the order of the server's records, which the tests read as oldest first, for example when
 * they expect [0, 1] steps for a retake that was left and the one after it.
 */
function retakesOf({ id }: StoredLesson): StoredRetake[] {
  return app.server.state.records.lessonRetakes.filter(({ instance, userid }) => instance === id && userid === LENA);
}

/** What was answered in each, retake by retake. */
const listFinished = (lesson: StoredLesson) =>
  retakesOf(lesson)
    .filter(({ timeend }) => timeend > 0)
    .map(({ steps }) => steps.map(({ data }) => data['answer']));

/**
 * Throws while no such component is drawn, so wait for something it shows before calling this.
 */
const find = <Part>(part: Type<Part>) => fixture.debugElement.query(By.directive(part)).componentInstance as Part;

const findDrafts = ({ id }: StoredLesson) => TestBed.inject(AddonModLessonSyncProvider).getDrafts(id);

/**
 * Makes the lesson's own page the root of the stack, so that a player pushed on top can be popped
 * and leaves one page behind. Several tests take `pages()` with a length of 1 as the sign that the
 * player has gone.
 */
async function openIndex({ id: lessonId }: StoredLesson): Promise<void> {
  const module = app.server.state.records.modules.find(({ instance }) => instance === lessonId)!;
  await nav().setRoot('AddonModLessonIndexPage', { module, courseId: MATHS });
}

/**
 * `params` come last and so win over the defaults. Tests pass a page or a review this way, or the
 * params that an earlier player kept, which is how a reload is played. The wait ends with the
 * player's column and not with a question, so wait for `field()` before typing.
 */
async function open(lesson: StoredLesson, params = {}): Promise<void> {
  await openIndex(lesson);
  await nav().push('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id, ...params });
  await vi.waitFor(() => expect(screen().querySelector('page-addon-mod-lesson-player .core-column')).toBeTruthy());
  await fixture.whenStable();
}

/** The first question of a lesson that takes as long as its learner wants. */
async function openUntimed({ isDownloaded = false } = {}): Promise<StoredLesson> {
  // The limit is taken away before the download and before the player opens, so that the site and
  // the copy on the device agree that there is none.
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  await (isDownloaded && TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id));
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  return lesson;
}

/**
 * Setting `value` from a script fires no event, so without this one the form would not learn that
 * something was typed.
 */
function type(text: string): void {
  field().value = text;
  field().dispatchEvent(new Event('input', { bubbles: true }));
}

/** Answers one page after the other, and goes on from what is said to each. */
async function answer(...texts: string[]): Promise<void> {
  // Each round waits for a field first, because there is none while the outcome of the last answer
  // shows or the next page is on its way. The press after the last text follows the jump of that
  // answer too: with all of ANSWERS it ends the retake.
  for (const text of texts) {
    await vi.waitFor(() => expect(field()).toBeTruthy());
    type(text);
    screen().querySelector('form')!.requestSubmit();
    await vi.waitFor(() => press('addon.mod_lesson.continue'));
    await fixture.whenStable();
  }
}

/**
 * Names without their "mod_lesson_" prefix, which `act` puts in front. `calls` takes the full name
 * instead.
 */
type Call = 'start_retake' | 'get_page' | 'submit_page' | 'finish_retake';
/** Does it on another device. */
const act = ({ id: lessonid }: StoredLesson, name: Call, args: object) =>
  app.server.control('act', { userid: LENA, function: `mod_lesson_${name}`, args: { lessonid, ...args } });

const calls = (name: 'mod_lesson_submit_page' | 'mod_lesson_finish_retake') =>
  app.server.control('calls', { function: name }) as unknown[];

// Takes the lesson with the time limit it was seeded with, and the end is expected 20 seconds
// after the start.
test('two taps send one answer, and the time ends the retake once, counted from its start on the site', async () => {
  const lesson = lessonOf(CLOCK);
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  type('49');
  screen().querySelector('form')!.requestSubmit();
  // Follows in the same tick, before the first one can have an outcome, so a second call would
  // show in the count below.
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue'));
  expect(calls('mod_lesson_submit_page')).toHaveLength(1);

  // The params hold what the player kept through `keepParams`, the started retake among them.
  // Passed to `open` after the restart, they make the player go on with that retake and not begin
  // another.
  const { params } = nav().top()!;
  // Moves the start on the site back, so that at most a second of the time is left when the lesson
  // opens again. With a start at 1000 it becomes 981, and the end has to be 1001, whenever the
  // call to finish arrives.
  retakesOf(lesson)[0].timestart -= 19;
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(lesson, params);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  expect(calls('mod_lesson_finish_retake')).toHaveLength(1);
  expect(retakesOf(lesson)).toMatchObject([{ timeend: retakesOf(lesson)[0].timestart + 20, steps: [{ score: 1 }] }]);
});

// The buttons are those of the lesson's own page, not of the player. Each row gives the settings
// and the exact labels in their order, so an empty list means that no button may be there at all.
test.each<[string, Partial<StoredLesson['settings']>, string[]]>([
  ['without a time limit offers the last page', { timelimit: 0 }, ['core.yes', 'core.no']],
  ['with one begins again', { timelimit: 600 }, ['addon.mod_lesson.continue']],
  ['with one, and without retakes, is over', { timelimit: 600, retake: false }, []],
])('a lesson that was left %s', async (_, settings, buttons) => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, settings, { displayMenu: true });
  // The retake is left on another device: one answer is given and the second page is fetched. That
  // makes "What is 9 × 9?" the page to go on from, which the first row checks once it has said
  // yes.
  act(lesson, 'start_retake', { review: false });
  act(lesson, 'submit_page', { pageid: lesson.pages[0].id, data: { answer: '49' }, review: false });
  act(lesson, 'get_page', { pageid: lesson.pages[1].id, review: false });
  const module = app.server.state.records.modules.find(({ instance }) => instance === lesson.id)!;
  await nav().setRoot('AddonModLessonIndexPage', { module, courseId: MATHS });
  await vi.waitFor(() => expect(screen().querySelector('.core-column')).toBeTruthy());
  const shown = [...screen().querySelectorAll('.core-column ion-button')].map(({ textContent }) => textContent!.trim());
  expect(shown).toEqual(buttons);
  if (buttons[0] === 'core.yes') {
    press('core.yes');
    await vi.waitFor(() => expect(player()?.textContent).toContain('What is 9 × 9?'));
  }
});

test('a finished retake is gone through again without sending its answers', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  const pageid = lesson.pages[0].id;
  act(lesson, 'start_retake', { review: false });
  act(lesson, 'submit_page', { pageid, data: { answer: '49' }, review: false });
  act(lesson, 'finish_retake', { outoftime: false });
  // Empties the list of calls, so that what was sent to prepare the retake is not mixed with what
  // the review sends.
  app.server.control('calls', { clear: true });
  await open(lesson, { review: true, pageId: pageid });
  await vi.waitFor(() => expect(field().value).toBe('49'));
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continuetonextpage'));
  // The page's id is sent as a string and without an answer, since `readTyped` gives nothing
  // during a review. `toMatchObject` lets further properties pass, so the next check looks for the
  // answer in the whole call.
  expect(calls('mod_lesson_submit_page')).toMatchObject([{ args: { data: { pageid: String(pageid) }, review: true } }]);
  expect(JSON.stringify(calls('mod_lesson_submit_page'))).not.toContain('"49"');
  // An array has to match in length as well, so this also shows that the review added no second
  // step.
  expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }] }]);
});

test('time that runs out while the lesson is finished changes nothing, and pages are gone through again', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 600, displayMenu: true });
  // The right answer to the first question now leads to the end, so a single "Continue" finishes
  // the retake.
  lesson.pages[0].answers[0].jumpto = AddonModLessonProvider.LESSON_EOL;
  lesson.pages[1].isInMenu = true;
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  // Comes right after the tap, while the first request to finish may still be running. Both ways
  // lead to the end of the same retake, and one call has to do for the two.
  find(CoreTimerComponent).finished.emit();
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  await fixture.whenStable();
  expect(calls('mod_lesson_finish_retake')).toHaveLength(1);
  expect(document.activeElement?.textContent).toContain('addon.mod_lesson.congratulations');

  // The end is already known here, so pages open for review: the field is disabled, and submitting
  // leads on without a new answer.
  await find(AddonModLessonPlayerPage).changePage(lesson.pages[1].id);
  await vi.waitFor(() => expect(player()?.textContent).toContain('What is 9 × 9?'));
  expect(field().disabled).toBe(true);
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  await vi.waitFor(() => expect(player()?.textContent).toContain('What is 12 × 12?'));

  // Second arrival at the end. In a review `goTo` shows the end that the retake holds already and
  // does not finish it again, so the count of calls stays at 1.
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.finish'));
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.congratulations'));
  expect(calls('mod_lesson_finish_retake')).toHaveLength(1);
});

test('what a retake came to that arrived later shows at the end of its review', async () => {
  await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.finishretakeoffline'));
  // The end on the screen was made on the device. The network has to be back before the player is
  // popped and the answers are synced; the review after that has to show what the site made of
  // them.
  app.server.reached = true;
  await nav().pop();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  await vi.waitFor(() => press('addon.mod_lesson.review'));
  await vi.waitFor(() => expect(field()?.value).toBe('49'));
  // Of the three questions just the first is gone through, as its outcome offers the button to
  // finish as well.
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.finish'));
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.congratulations'));
  expect(player()!.textContent).not.toContain('addon.mod_lesson.finishretakeoffline');
});

// Runs on the server alone and opens no page. "<br>" is both the expected and the given answer, so
// a site that strips or parses it as markup on one side would not give the score of 1.
test('a plain answer that reads like a tag counts on the site', () => {
  const lesson = lessonOf(CLOCK);
  const [page] = lesson.pages;
  Object.assign(page, { type: 'shortanswer', answers: [{ ...page.answers[0], answer: '<br>' }] });
  act(lesson, 'start_retake', { review: false });
  act(lesson, 'submit_page', { pageid: page.id, data: { answer: '<br>' }, review: false });
  expect(retakesOf(lesson)).toMatchObject([{ steps: [{ score: 1 }] }]);
});

test('time that runs out while the first page is on its way ends the retake', async () => {
  const lesson = lessonOf(CLOCK);
  const read = vi.spyOn(TestBed.inject(AddonModLessonProvider), 'fetchPageForRetake');
  // Holds the first page back long enough for the timer to run out before it is drawn. The player
  // is set as root directly, because `open` would wait for its column first.
  app.server.control('delay', { function: 'mod_lesson_get_page', milliseconds: 100 });
  await nav().setRoot('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  const timer = await vi.waitFor(() => fixture.debugElement.query(By.directive(CoreTimerComponent)).componentInstance);
  (timer as CoreTimerComponent).finished.emit();
  const end = () => screen().querySelector('addon-mod-lesson-end');
  await vi.waitFor(() => expect(end()).toBeTruthy());
  // Waits for the very request that was delayed and looks at the end again. `loadPage` clears
  // `eolData` when its page arrives, so a late page could otherwise take the place of the end.
  await read.mock.results[0].value;
  await fixture.whenStable();
  expect(end()).toBeTruthy();
});

test('a page is left with a question only when something was typed, which a reload brings back', async () => {
  const lesson = lessonOf(CLOCK);
  // Answers each question about leaving with no. So `canLeave()` gives true for the untouched form
  // because nothing was asked, and false for the typed one because something was: one question in
  // two attempts.
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmLeaving').mockResolvedValue(false);
  lesson.settings.timelimit = 0;
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  expect(await nav().top()!.canLeave()).toBe(true);
  type('48');
  expect(await nav().top()!.canLeave()).toBe(false);
  expect(ask).toHaveBeenCalledTimes(1);

  const { params } = nav().top()!;
  // Drafts are written some time after the typing. A restart before that would leave nothing to
  // bring back.
  await vi.waitFor(async () => expect(await findDrafts(lesson)).toHaveLength(1));
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(lesson, params);
  await vi.waitFor(() => expect(field().value).toBe('48'));
});

test('the site tells where a learner is with its answers, too: the network may go with them', async () => {
  const lessons = TestBed.inject(AddonModLessonProvider);
  const lesson = await openUntimed({ isDownloaded: true });
  const untimed = { id: lesson.id, retake: true, timelimit: 0 };
  const timed = { id: lessonOf(ROPE).id, retake: true, timelimit: 600 };
  // Fetched once while the site can be reached, so that the false is known before the calls start
  // to fail. The last check compares with this.
  expect(await lessons.fetchAccessSummary(timed)).toMatchObject({ leftDuringTimed: false });
  // Each call for the access is lost before it reaches the site, with 100 as more than enough for
  // this test. What the summaries say from here on has to come from the other answers of the site.
  app.server.control('drop', { function: 'mod_lesson_get_access', when: 'before', times: 100 });
  await answer('49');
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // What was said to the answer shows there.
  const lastpageseen = lesson.pages[0].id;
  expect(await lessons.fetchAccessSummary(untimed)).toMatchObject({ leftDuringTimed: true, lastpageseen });
  // This lesson is just begun: no page is fetched and nothing is answered. That alone has to turn
  // its summary from false to true.
  await lessons.startRetake(timed, {}, app.site.getId());
  expect(await lessons.fetchAccessSummary(timed)).toMatchObject({ leftDuringTimed: true });
});

test('answers to a retake that was finished elsewhere meanwhile do not slip into the next one', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.thatsthecorrectanswer'));
  app.server.reached = true;
  // Between the offline answer and its sync the first retake ends and a second begins. The waiting
  // "49" belongs to the first, so it has to land among the refused ones, with no step in either:
  // [0, 0].
  act(lesson, 'finish_retake', { outoftime: false });
  act(lesson, 'start_retake', { review: false });
  await nav().pop();
  await fixture.whenStable();
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  expect(await sync.getRefused(lesson.id)).toMatchObject([{ text: '49' }]);
  expect(retakesOf(lesson).map(({ steps }) => steps.length)).toEqual([0, 0]);
});

test('an answer that comes after the retake was finished elsewhere is not lost with its form', async () => {
  const lesson = await openUntimed();
  act(lesson, 'finish_retake', { outoftime: false });
  type('49');
  screen().querySelector('form')!.requestSubmit();
  // One page left means that the player has closed itself. The typed text is gone from the screen
  // then, so it has to be found among the refused answers.
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(1));
  expect(await TestBed.inject(AddonModLessonSyncProvider).getRefused(lesson.id)).toMatchObject([{ text: '49' }]);
});

test.each([false, true])(
  'an essay is handed in as far as it was written when the time runs out, app closed: %s',
  async (isClosed) => {
    const lesson = lessonOf(ROPE);
    Object.assign(lesson.settings, { timelimit: 600, retake: true });
    // With the editor off, the essay is typed into a plain textarea. The spy sits on the
    // prototype, so it also covers an instance made after the restart.
    vi.spyOn(CoreDomUtilsProvider.prototype, 'isRichTextEditorEnabled').mockResolvedValue(false);
    act(lesson, 'start_retake', { review: false });
    await open(lesson, { pageId: lesson.pages.at(-1)!.id });
    // `vi.waitFor` tries again when its callback throws or rejects, not when it gives null. So an
    // absent textarea is turned into a rejection.
    const area = await vi.waitFor(() => screen().querySelector('textarea') ?? Promise.reject(new Error('no field')));
    area.value = 'Because 9 + 16';
    area.dispatchEvent(new Event('input', { bubbles: true }));
    if (isClosed) {
      const { params } = nav().top()!;
      // The text has to be on the device before the restart. "16" is its last part, so finding it
      // shows that the whole essay was stored and not an earlier state.
      await vi.waitFor(async () => expect(JSON.stringify(await findDrafts(lesson))).toContain('16'));
      await app.restart();
      // Goes 2000 seconds on, well past the limit of 600, so the time is over before the lesson
      // opens again. `finishLate` then loads the page, which fills the form from the draft, and
      // hands that in before it ends the retake.
      app.server.control('clock', { seconds: 2000 });
      // The page is drawn meanwhile.
      app.server.control('delay', { function: 'mod_lesson_finish_retake', milliseconds: 50 });
      fixture = TestBed.createComponent(CorePageStack);
      await open(lesson, params);
    } else {
      const timer = fixture.debugElement.query(By.directive(CoreTimerComponent))
        .componentInstance as CoreTimerComponent;
      timer.finished.emit();
    }
    await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
    // The plain text arrives as a paragraph. In both cases there has to be exactly one step, so
    // the essay is neither lost nor handed in twice.
    expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '<p>Because 9 + 16</p>' } }] }]);
  },
);

test('an answer that the site refuses once its page was left stands there again', async () => {
  const lesson = await openUntimed();
  // The site takes 300 milliseconds and then refuses. The wait for the call and the pop fall in
  // between, so the refusal comes when there is no form left to show it in, and the text has to
  // become a draft again.
  app.server.control('delay', { function: 'mod_lesson_submit_page', milliseconds: 300 });
  app.server.control('fail', { function: 'mod_lesson_submit_page' });
  type('48');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(calls('mod_lesson_submit_page')).toHaveLength(1));
  await nav().pop();
  await vi.waitFor(async () => expect(await findDrafts(lesson)).toHaveLength(1));
  await open(lesson);
  await vi.waitFor(() => expect(field().value).toBe('48'));
});

test.each<[string, (lesson: StoredLesson) => void, string[]]>([
  [
    'a page was inserted meanwhile',
    ({ pages }) => {
      // On the device "49" leads to the second page, but on the site it now leads to the inserted
      // 4711. The "81" that was given to the second page still has to count, so all three answers
      // are expected.
      const [first, second] = pages;
      first.answers[0].jumpto = 4711;
      pages.splice(1, 0, { ...second, id: 4711 });
    },
    ANSWERS,
  ],
  [
    'a question was answered elsewhere, which led to another page',
    (lesson) => {
      // One attempt is allowed, and "48" uses it up on another device. The "49" that waits for the
      // same question then changes nothing: the site keeps "48", takes "81" and "144", and refuses
      // none.
      lesson.settings.maxattempts = 1;
      lesson.pages[0].answers.push({ ...lesson.pages[0].answers[0], id: 4711, answer: '48', jumpto: -1 });
      act(lesson, 'submit_page', { pageid: lesson.pages[0].id, data: { answer: '48' }, review: false });
    },
    ['48', '81', '144'],
  ],
])('what was answered without a network arrives, though %s', async (_, change, answers) => {
  const lesson = await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  app.server.reached = true;
  // Comes after the offline answers and before the pop. While the player was open the device could
  // not know of the change, and once it is popped the answers may leave at any moment.
  change(lesson);
  await nav().pop();
  await fixture.whenStable();
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  expect(await sync.getRefused(lesson.id)).toEqual([]);
  expect(listFinished(lesson)).toEqual([answers]);
});

test('a retake does not end in the player without an answer that the site refused', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(undefined);
  app.server.reached = false;
  await answer('49', '81');
  app.server.reached = true;
  // Removes the page of "81" while that answer still waits on the device. The "144" after it is
  // given with a network and leads to the end, where the refusal has to come to light.
  lesson.pages.splice(1, 1);
  await answer('144');
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(1));
  expect(showError).toHaveBeenCalledOnce();
  expect(await TestBed.inject(AddonModLessonSyncProvider).getRefused(lesson.id)).toMatchObject([{ text: '81' }]);
  // A `timeend` of 0 is a retake that has not ended. Its two steps are "49" and "144"; the refused
  // "81" is kept on the device for its learner to decide on.
  expect(retakesOf(lesson)).toMatchObject([{ timeend: 0, steps: [{}, {}] }]);
});

test('answers after one to a page that was deleted meanwhile arrive, and its learner decides before the retake ends', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  app.server.reached = true;
  lesson.pages.splice(1, 1);
  await nav().pop();
  await fixture.whenStable();
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  const [refused] = await sync.getRefused(lesson.id);
  expect(refused.text).toBe('81');
  const steps = [{ data: { answer: '49' } }, { data: { answer: '144' } }];
  // The answer after the refused one has arrived, but the end is held back. Finishing here would
  // take from the learner the choice of what to do with "81".
  expect(retakesOf(lesson)).toMatchObject([{ timeend: 0, steps }]);

  // Discarding the refused answer is the decision that the end waited for. It still takes another
  // sync before the site hears that the retake is over.
  await refused.discard();
  await sync.syncAll(app.site.getId());
  expect(await sync.getRefused(lesson.id)).toEqual([]);
  expect(listFinished(lesson)).toEqual([['49', '144']]);
});

test('a retake against the clock ends without an answer that the site refused, and counts', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 600;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  await open(lesson);
  app.server.reached = false;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  app.server.reached = true;
  lesson.pages.splice(1, 1);
  await nav().pop();
  await fixture.whenStable();
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  expect(await sync.getRefused(lesson.id)).toMatchObject([{ text: '81' }]);
  // Begins a further retake after the sync. The first one still has to be listed as finished with
  // its two answers, and not as one that was merely left. Without a limit, as in the test before,
  // it would wait for the learner.
  act(lesson, 'start_retake', { review: false });
  expect(listFinished(lesson)).toEqual([['49', '144']]);
});

// The number says how many answers get lost. The calls do reach the site, which has begun the
// retake, while the device knows nothing of it.
test.each([
  ['its beginning', 'mod_lesson_start_retake', 2],
  ['its first page', 'mod_lesson_get_page', 1],
] as const)('a lesson that can be taken only once goes on when the answer to %s was lost', async (_, name, times) => {
  const lesson = lessonOf(CLOCK);
  // Without offline use the device has no copy to fall back on, so the failure shows together with
  // its button to try again.
  Object.assign(lesson.settings, { retake: false, allowoffline: false });
  app.server.control('drop', { function: name, when: 'after', times });
  const { id: lessonId } = lesson;
  await nav().setRoot('AddonModLessonPlayerPage', { courseId: MATHS, lessonId });
  const tryAgain = () => screen().querySelector<HTMLElement>('core-load-failure ion-button')!.click();
  await vi.waitFor(tryAgain);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // Trying again must pick up the retake that the site had begun. A second one would not be
  // allowed in this lesson.
  expect(retakesOf(lesson)).toHaveLength(1);
});

// Each row spoils the lesson on the server before it opens and names the text that has to show in
// its place. Either way no question is there to answer, so leaving must not be held up.
test.each<[string, (lesson: StoredLesson) => void, string]>([
  ['a page without a way on', ({ pages }) => (pages[0].answers = []), 'addon.mod_lesson.deadend'],
  ['a lesson without pages', (lesson) => (lesson.pages = []), 'core.notloaded'],
])('%s is told, and can be left', async (_, spoil, text) => {
  const lesson = lessonOf(ROPE);
  spoil(lesson);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(undefined);
  await nav().setRoot('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  await vi.waitFor(() => expect(player()?.textContent).toContain(text));
  expect(await nav().top()!.canLeave()).toBe(true);
});

test('a button to a page that is gone says so, and the lesson goes on', async () => {
  const lesson = lessonOf(ROPE);
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(undefined);
  // No page has this id, so the site answers the tap with "notfound". `loadPage` changes its
  // signals after a successful fetch, so the page with the button stays as it was.
  lesson.pages[0].answers[0].jumpto = 4711;
  await open(lesson);
  press('Where do they stand?');
  await vi.waitFor(() => expect(showError).toHaveBeenCalledTimes(1));
  expect(showError.mock.calls[0][0]).toMatchObject({ errorcode: 'notfound' });
  await vi.waitFor(() => expect(player()?.textContent).toContain('Where do they stand?'));
});

test('whoever opens a lesson against the clock a second time goes on with it where it is open', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 600;
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  const first = nav().top();
  await nav().push('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  // `toBe` compares the page itself: the first player has to come to the top again, not a second
  // one that looks alike. Two players of one timed lesson would each want a retake.
  await vi.waitFor(() => expect(nav().top()).toBe(first));
  expect(retakesOf(lesson)).toHaveLength(1);
});

test('what was typed stays on the device until its answer is stored there', async () => {
  const lesson = await openUntimed();
  type('48');
  await vi.waitFor(async () => expect(await findDrafts(lesson)).toHaveLength(1));
  // This promise never settles, so the answer stays for good in the state between being sent and
  // being stored.
  const submit = vi
    .spyOn(TestBed.inject(AddonModLessonProvider), 'submitLessonPage')
    .mockReturnValue(new Promise(() => {}));
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(submit).toHaveBeenCalled());
  document.dispatchEvent(new Event('visibilitychange'));
  // That something does not happen cannot be waited for with `waitFor`, which would succeed at
  // once. So the test gives a possible removal of the draft some time before it looks.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await findDrafts(lesson)).toHaveLength(1);
});

test.each(['shows', 'is on its way', 'shows without a network'])(
  'a page is not asked again when the app reloads while what is said to its answer %s',
  async (when) => {
    const lesson = lessonOf(CLOCK);
    lesson.settings.timelimit = 0;
    await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
    await open(lesson);
    await vi.waitFor(() => expect(field()).toBeTruthy());
    // The three cases differ in these two settings: the last has no network, the middle one a
    // delay of 100 milliseconds, so that the restart falls between the call and its outcome.
    app.server.reached = when !== 'shows without a network';
    app.server.control('delay', {
      function: 'mod_lesson_submit_page',
      milliseconds: when === 'is on its way' ? 100 : 0,
    });
    type('49');
    screen().querySelector('form')!.requestSubmit();
    await (when === 'is on its way'
      ? vi.waitFor(() => expect(calls('mod_lesson_submit_page')).toHaveLength(1))
      : vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue')));
    const { params } = nav().top()!;
    await app.restart();
    fixture = TestBed.createComponent(CorePageStack);
    await open(lesson, params);
    // "Continue" has to be there without answering again. A player that asked the question anew
    // would show its form here, and this press would find no button.
    await vi.waitFor(() => press('addon.mod_lesson.continue'));
    await vi.waitFor(() => expect(player()?.textContent).toContain('What is 9 × 9?'));
    app.server.reached = true;
    await nav().pop();
    await fixture.whenStable();
    await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
    // One retake with one step, so the reload has not sent the answer a second time in any of the
    // cases.
    expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }] }]);
  },
);

test.each(['on its way', 'elsewhere'])('no other retake begins after a reload when the end was %s', async (where) => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  // Leaves the lesson with a single page whose right answer leads to the end, so one "Continue"
  // finishes the retake.
  lesson.pages.splice(1);
  lesson.pages[0].answers[0].jumpto = AddonModLessonProvider.LESSON_EOL;
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue'));
  const { params } = nav().top()!;
  if (where === 'elsewhere') {
    act(lesson, 'finish_retake', { outoftime: false });
  } else {
    app.server.control('delay', { function: 'mod_lesson_finish_retake', milliseconds: 100 });
    await vi.waitFor(() => press('addon.mod_lesson.continue'));
    await vi.waitFor(() => expect(calls('mod_lesson_finish_retake')).toHaveLength(1));
  }
  // A copy from before the restart, so that nothing the old player still keeps can slip in. These
  // params know of the started retake and not yet of its end.
  const before = { ...params };
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  // Not `open`, which waits for the column of the player: here the player is expected to leave by
  // itself, and that wait might never end.
  await nav().setRoot('AddonModLessonIndexPage', {
    module: app.server.state.records.modules.find(({ instance }) => instance === lesson.id)!,
    courseId: MATHS,
  });
  await nav().push('AddonModLessonPlayerPage' as CorePageName, before);
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(1));
  expect(retakesOf(lesson)).toMatchObject([{ timeend: expect.any(Number) }]);
});

test('what was finished without a network leaves while its end shows', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 0 });
  lesson.pages[0].answers[0].jumpto = AddonModLessonProvider.LESSON_EOL;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  app.server.reached = false;
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.finishretakeoffline'));
  app.server.reached = true;
  // Syncs without popping the player first, unlike the other offline tests. `finishRetake` lets go
  // of the lesson once the end shows, so what waits may leave although the page is still open.
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(retakesOf(lesson)).toMatchObject([{ timeend: expect.any(Number), steps: [{ data: { answer: '49' } }] }]);
  // `expect.any(Number)` also accepts 0, the value of a retake that has not ended, so the time is
  // compared once more.
  expect(retakesOf(lesson)[0].timeend).toBeGreaterThan(0);
});

test('a lesson against the clock that can be taken only once goes on from where it is open', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 600, retake: false });
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // Hides the helper of the same name for the rest of this test. It is kept to compare the page
  // itself at the end.
  const player = nav().top();
  const module = app.server.state.records.modules.find(({ instance }) => instance === lesson.id)!;
  await nav().push('AddonModLessonIndexPage', { module, courseId: MATHS });
  // The stack is index, player, index, so the third page is the new one. The callback fails until
  // that page shows its button and then hands the whole list on.
  const [, , index] = await vi.waitFor(() => {
    const pages = [...screen().querySelectorAll('.ion-page')];
    expect(pages[2]?.textContent).toContain('addon.mod_lesson.continue');
    return pages;
  });
  index.querySelector('ion-button')!.click();
  await vi.waitFor(() => expect(nav().top()).toBe(player));
});

test('rows that were matched stay when others were left out', async () => {
  const lesson = lessonOf('Which way around the pond?');
  const page = lesson.pages.find(({ type }) => type === 'matching')!;
  act(lesson, 'start_retake', { review: false });
  lesson.pages.forEach((other) => (other.isInMenu = true));
  await open(lesson, { pageId: page.id, courseId: BIOLOGY });
  const selects = () => [...screen().querySelectorAll('select')];
  await vi.waitFor(() => expect(selects()).toHaveLength(3));
  // One of three rows is matched. The outcome has a single button that leads back to the same
  // page, and `goTo` then just clears the outcome, so the form beneath keeps its state instead of
  // being fetched anew.
  selects()[0].value = 'Tadpole';
  selects()[0].dispatchEvent(new Event('change', { bubbles: true }));
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  await vi.waitFor(() => expect(selects().map(({ value }) => value)).toEqual(['Tadpole', '', '']));
});

test('a retake that began after one was left goes on after a reload without a network', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 600;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  // A first retake is begun elsewhere and never answered. Opening the lesson begins a second,
  // which the kept params name, so the answer after the offline reload has to go there: [0, 1]
  // steps.
  act(lesson, 'start_retake', { review: false });
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  const { params } = nav().top()!;
  app.server.reached = false;
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(lesson, params);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue'));
  app.server.reached = true;
  await nav().pop();
  await fixture.whenStable();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(retakesOf(lesson).map(({ steps }) => steps.length)).toEqual([0, 1]);
});

test('whoever leaves an answer that waits on the device is not asked about it', async () => {
  const lesson = lessonOf(CLOCK);
  // Answers are not taken offline in this lesson, so the learner sees an error. The answer still
  // waits on the device, and the form still shows it.
  Object.assign(lesson.settings, { timelimit: 0, allowoffline: false });
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  const fail = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue();
  // Would refuse to leave if it were asked, so the pop succeeds because the typed text is known to
  // be waiting already. `processPage` notes that on the page when the site is silent.
  const ask = vi.spyOn(dialogs, 'confirmLeaving').mockResolvedValue(false);
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  app.server.reached = false;
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(fail).toHaveBeenCalledOnce());
  await vi.waitFor(() => expect(field().value).toBe('49'));
  expect(await nav().pop()).toBe(true);
  expect(ask).not.toHaveBeenCalled();
  app.server.reached = true;
  await fixture.whenStable();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }] }]);
});

test('a beginning whose answer was lost takes no time from the next one', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 600, allowoffline: false });
  // The site gets the call and begins a retake, but the device never hears of it and shows a
  // failure.
  app.server.control('drop', { function: 'mod_lesson_start_retake', when: 'after', times: 2 });
  const { id: lessonId } = lesson;
  await nav().setRoot('AddonModLessonPlayerPage', { courseId: MATHS, lessonId });
  await vi.waitFor(() => expect(screen().querySelector('core-load-failure')).toBeTruthy());
  // Half of the 600 seconds pass. Going on with the unseen retake would leave 300 seconds, so a
  // new one is expected that starts at least 300 later than the first.
  app.server.control('clock', { seconds: 300 });
  await nav().setRoot('AddonModLessonPlayerPage', { courseId: MATHS, lessonId });
  await vi.waitFor(() => expect(field()).toBeTruthy());
  const [left, begun] = retakesOf(lesson);
  expect(begun.timestart).toBeGreaterThanOrEqual(left.timestart + 300);
});

test('whoever goes back while a lesson begins that can be taken only once can still take it', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 600, retake: false });
  const module = app.server.state.records.modules.find(({ instance }) => instance === lesson.id)!;
  await nav().setRoot('AddonModLessonIndexPage', { module, courseId: MATHS });
  await vi.waitFor(() => press('core.start'));
  // Slows the beginning down, so that the learner can go back while it is on its way. The retake
  // is made on the site all the same.
  app.server.control('delay', { function: 'mod_lesson_start_retake', milliseconds: 300 });
  const name = 'mod_lesson_start_retake';
  await vi.waitFor(() => expect(app.server.control('calls', { function: name })).toHaveLength(1));
  await nav().pop();
  await vi.waitFor(() => expect(retakesOf(lesson)).toHaveLength(1));
  await nav().setRoot('AddonModLessonIndexPage', { module, courseId: MATHS });
  // `begin` remembers a timed retake in `unseen` when its page is gone before the answer comes and
  // no other retake is allowed. That is why the lesson's page offers to go on here.
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  await vi.waitFor(() => expect(field()).toBeTruthy());
  expect(retakesOf(lesson)).toHaveLength(1);
  // By now the learner has seen the question, and `begin` has taken the lesson out of `unseen`.
  // Leaving this time counts as leaving, so the page says that there is no other retake.
  await nav().pop();
  await vi.waitFor(() => expect(screen().textContent).toContain('addon.mod_lesson.leftduringtimednoretake'));
});

test('an answer is either in its form or stored when the app ends in between', async () => {
  const lesson = await openUntimed();
  type('49');
  const store = TestBed.inject(AddonModLessonOfflineProvider);
  // The write never completes, as when the app ends in the middle of it. The answer is not among
  // the stored attempts then, so the draft has to be there still.
  const save = vi.spyOn(store, 'save').mockReturnValue(new Promise(() => {}));
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce());
  expect(await store.getAttempts({ lessonid: lesson.id, retake: 1 })).toEqual([]);
  expect(await findDrafts(lesson)).toHaveLength(1);
});

test('an answer that the site refused is asked anew when its user sends it again', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue'));
  await nav().pop();
  await fixture.whenStable();
  app.server.reached = true;
  // Takes the page away for one sync, which makes the site refuse its answer, and keeps it to put
  // back. Sent again, the same answer finds its page and must not be met with the earlier refusal.
  const [page] = lesson.pages.splice(0, 1);
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  const [refused] = await sync.getRefused(lesson.id);
  lesson.pages.unshift(page);
  await refused.sendAgain();
  expect(await sync.getRefused(lesson.id)).toEqual([]);
  expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }] }]);
});

test('nobody waits for a site that takes long with a lesson that is on the device, and each answer arrives once', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  // The answers are on the device too, so the player can go on to the third question while the
  // site is still busy with them.
  app.server.control('delay', { function: 'mod_lesson_submit_page', milliseconds: 3500 });
  await answer('49', '81');
  await vi.waitFor(() => expect(player()?.textContent).toContain('What is 12 × 12?'));
  app.server.control('calm', {});
  await nav().pop();
  await fixture.whenStable();
  const steps = [{ data: { answer: '49' } }, { data: { answer: '81' } }];
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  // Two answers, two calls: what was stored on the device while its call was running is not sent
  // once more by the sync.
  expect(calls('mod_lesson_submit_page')).toHaveLength(2);
  expect(retakesOf(lesson)).toMatchObject([{ steps }]);
});

test('what was typed on a page stays when another one is answered', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 0, displayMenu: true });
  lesson.pages.forEach((page) => (page.isInMenu = true));
  await open(lesson, { pageId: lesson.pages[1].id });
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // This draft belongs to the second page. The lesson then opens at the first, whose answer must
  // not clear it: `takeDraft` looks for a draft by the id of its page.
  type('80');
  await vi.waitFor(async () => expect(await findDrafts(lesson)).toHaveLength(1));
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(lesson);
  await vi.waitFor(() => expect(player()?.textContent).toContain('What is 7 × 7?'));
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => press('addon.mod_lesson.continue'));
  await vi.waitFor(() => expect(field().value).toBe('80'));
});

test('a page that is opened again from the menu once it was answered has an empty form, and shows what the site says of it', async () => {
  const lesson = await openUntimed();
  type('49');
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(player()?.textContent).toContain('addon.mod_lesson.continue'));
  const [{ id: pageid }] = lesson.pages;
  // A real answer of the site, taken so that just its messages need to be replaced. It is given
  // once, for the page that is opened from the menu.
  const view = act(lesson, 'get_page', { pageid, review: false }) as object;
  const messages = [{ message: 'One question, of three' }];
  app.server.control('answer', { function: 'mod_lesson_get_page', answer: { ...view, messages }, times: 1 });
  // The page was answered already, and its draft has gone with that. So its form comes back empty,
  // and the message of the page shows since the outcome no longer covers it.
  await find(AddonModLessonPlayerPage).changePage(pageid);
  await vi.waitFor(() => expect(field().value).toBe(''));
  expect(player()?.textContent).toContain('One question, of three');
});

test('an answer that waits for the site alone stands in its form when the lesson opens again', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 0, allowoffline: false });
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModalDefault').mockResolvedValue();
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  app.server.control('drop', { function: 'mod_lesson_submit_page', when: 'before', times: 20 });
  type('49');
  screen().querySelector('form')!.requestSubmit();
  // A single submit makes two calls when the first is lost. Waiting for both makes sure that the
  // attempt is over before the player is left.
  await vi.waitFor(() => expect(calls('mod_lesson_submit_page')).toHaveLength(2));
  await vi.waitFor(() => expect(field()).toBeTruthy());
  await nav().pop();
  await open(lesson);
  // The value comes from the answer that waits on the device and not from the site, which has
  // received nothing so far. Submitting it again has to leave one step and not two.
  await vi.waitFor(() => expect(field().value).toBe('49'));
  app.server.control('calm', {});
  screen().querySelector('form')!.requestSubmit();
  await vi.waitFor(() => expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }] }]));
});

test.each([true, false])('answers arrive from a full device, lesson on it: %s', async (isDownloaded) => {
  const lesson = await openUntimed({ isDownloaded });
  // From here on the device can store nothing, so neither drafts nor answers can wait there and
  // each has to go straight to the site. The lesson was opened, and in one case downloaded,
  // before.
  app.device.databases.isFull = true;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  const steps = ANSWERS.map((answer) => ({ data: { answer } }));
  expect(retakesOf(lesson)).toMatchObject([{ timeend: expect.any(Number), steps }]);
});

/** Types the password on the page of the lesson. */
async function unlock(text: string): Promise<void> {
  const password = () => screen().querySelector<HTMLInputElement>('input[type=password]')!;
  await vi.waitFor(() => expect(password()).toBeTruthy());
  password().value = text;
  screen().querySelector('form')!.requestSubmit();
}

test('a lesson with a password opens on a full device', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 0, password: 'heron' });
  // Unlike the test before, the device is full from the start, so the password cannot be stored
  // there either and still has to serve for the whole retake.
  app.device.databases.isFull = true;
  await openIndex(lesson);
  await unlock('heron');
  await vi.waitFor(() => press('core.start'));
  await answer('49', '81', '144');
  await vi.waitFor(() => expect(retakesOf(lesson)).toMatchObject([{ timeend: expect.any(Number) }]));
});

test('a lesson asks for its new password, also while it is played, and then takes what waited', async () => {
  const lesson = lessonOf(CLOCK);
  Object.assign(lesson.settings, { timelimit: 0, password: 'heron' });
  await openIndex(lesson);
  await unlock('heron');
  await vi.waitFor(() => press('core.start'));
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // The password changes under the running player. The next call fails with "invalidpassword", the
  // player's `ask` opens the prompt, here answered with "stork", and then makes the same call
  // again: one prompt, and "49" arrives.
  lesson.settings.password = 'stork';
  const modal = vi.spyOn(TestBed.inject(CoreNavigation), 'openModal').mockResolvedValue('stork');
  await answer('49');
  expect(modal).toHaveBeenCalledOnce();

  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  app.server.reached = false;
  await answer('81');
  await nav().pop();
  await fixture.whenStable();
  // Changes again while "81" waits offline. The sync cannot get in with the old password, so the
  // learner has to unlock the lesson on its own page first.
  lesson.settings.password = 'crane';
  app.server.reached = true;
  const sync = TestBed.inject(AddonModLessonSyncProvider);
  await sync.syncAll(app.site.getId());
  await unlock('crane');
  await vi.waitFor(() => press('core.yes'));
  await nav().pop();
  const [refused] = await sync.getRefused(lesson.id);
  // The answer may have arrived by itself once the lesson was unlocked, or be listed as refused.
  // The test accepts both, as long as the two steps end up in order.
  await refused?.sendAgain();
  expect(retakesOf(lesson)).toMatchObject([{ steps: [{ data: { answer: '49' } }, { data: { answer: '81' } }] }]);
});

test('nobody waits for a site that takes long to begin a lesson that is on the device, and it begins once', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  app.server.control('delay', { function: 'mod_lesson_start_retake', milliseconds: 5000 });
  await open(lesson);
  // The wait is shorter than the delay of 5000 milliseconds, so the question can show in time just
  // when the player does not wait for the site.
  await vi.waitFor(() => expect(field()).toBeTruthy(), 4500);
  expect(retakesOf(lesson)).toEqual([]);
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  // The retake began on the device, so its answers stay there until the sync. Sent earlier, they
  // would meet a site on which this retake does not exist yet.
  expect(calls('mod_lesson_submit_page')).toEqual([]);
  await nav().pop();
  await fixture.whenStable();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  const steps = ANSWERS.map((answer) => ({ data: { answer } }));
  expect(retakesOf(lesson)).toMatchObject([{ timeend: expect.any(Number), steps }]);
  expect(retakesOf(lesson)[0].timeend).toBeGreaterThan(0);
});

// The number says how many answers are given offline. With one the retake goes on, with three it
// is finished and a new one begins, while the site is still busy with what came before.
test.each([
  ['the same retake', 1, 'core.yes', [ANSWERS]],
  ['the next one', 3, 'core.start', [ANSWERS, ANSWERS]],
])('%s goes on while the site takes long with what was answered before', async (_, given, button, expected) => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  const module = app.server.state.records.modules.find(({ instance }) => instance === lesson.id)!;
  await nav().setRoot('AddonModLessonIndexPage', { module, courseId: MATHS });
  await vi.waitFor(() => press('core.start'));
  await vi.waitFor(() => expect(field()).toBeTruthy());
  app.server.reached = false;
  await answer(...ANSWERS.slice(0, given));
  // Without a function named, the delay holds for each call. It is set before the network returns,
  // so that nothing gets through quickly in between.
  app.server.control('delay', { milliseconds: 9000 });
  app.server.reached = true;
  await nav().pop();
  await vi.waitFor(() => press(button));
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // The site still has the empty retake from the beginning, which shows that the learner did not
  // wait for the answers to arrive.
  expect(retakesOf(lesson)).toMatchObject([{ steps: [] }]);
  app.server.control('calm', {});
  // Gives what is left of the round: for 1 the rest is 1, so "81" and "144" follow; for 3 it is 0,
  // so the new retake gets all three answers.
  await answer(...ANSWERS.slice(given % ANSWERS.length));
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  await nav().pop();
  await fixture.whenStable();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(listFinished(lesson)).toEqual(expected);
});

test('a retake waits until the one before has arrived', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  app.server.reached = false;
  await answer(...ANSWERS);
  await nav().pop();
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // The network returns after the second retake has begun on the device, with the first still
  // waiting there. Answers of the second must not overtake it, or they would count for the wrong
  // retake.
  app.server.reached = true;
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  await nav().pop();
  await fixture.whenStable();
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(listFinished(lesson)).toEqual([ANSWERS, ANSWERS]);
});

test('a retake that begins without a network is a new one, also when the end of the last one was all that came through', async () => {
  const lesson = await openUntimed({ isDownloaded: true });
  // The answers and the end get through, but the site's word on the access does not. The device
  // has to conclude from the end that this retake is over, or the next one would be taken for the
  // same.
  app.server.control('drop', { function: 'mod_lesson_get_access', when: 'before', times: 100 });
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(listFinished(lesson)).toHaveLength(1));
  await nav().pop();
  app.server.reached = false;
  await open(lesson);
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  await nav().pop();
  await fixture.whenStable();
  app.server.control('calm', {});
  app.server.reached = true;
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  expect(listFinished(lesson)).toEqual([ANSWERS, ANSWERS]);
});

test('a lesson against the clock that was left before its first answer begins anew without a network', async () => {
  const lesson = lessonOf(CLOCK);
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // Downloads the lesson while a retake is already open on the site, so the copy is made in the
  // middle of it. Nothing was answered yet when the network goes.
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  app.server.reached = false;
  await nav().pop();
  await open(lesson);
  await answer(...ANSWERS);
  await vi.waitFor(() => expect(screen().querySelector('addon-mod-lesson-end')).toBeTruthy());
  await nav().pop();
  await fixture.whenStable();
  app.server.reached = true;
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(app.site.getId());
  // The first retake stays as left and empty, and the three right answers belong to the second
  // alone.
  expect(retakesOf(lesson)).toMatchObject([{ isLeft: true, steps: [] }, { steps: ANSWERS.map(() => ({ score: 1 })) }]);
});

test('whoever waits for a lesson against the clock hears why, and can go back', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 600;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  await open(lesson);
  app.server.reached = false;
  await answer('49');
  await nav().pop();
  await fixture.whenStable();
  // Holds up each call for 15 seconds, among them the waiting "49". `hold` sends that before a new
  // retake may begin, so the player cannot show a question yet.
  app.server.control('delay', { milliseconds: 15_000 });
  app.server.reached = true;
  await nav().push('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  await vi.waitFor(() => expect(TestBed.inject(CoreScreens).isSlow()).toBe(true));
  // No field means that the clock has not started while the learner waits. Going back has to work
  // all the same.
  expect(field()).toBeNull();
  expect(await nav().pop()).toBe(true);
});

test('a retake against the clock that could not begin takes a tap, also once the network is back or after a reload', async () => {
  const lesson = lessonOf(CLOCK);
  await openIndex(lesson);
  app.server.reached = false;
  await nav().push('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  await vi.waitFor(() => expect(player()!.querySelector('core-load-failure')).toBeTruthy());
  app.server.reached = true;
  // The network coming back must not start the clock behind the learner's back. The pause after it
  // gives a retake that begins by itself the time to show up on the site.
  dispatchEvent(new Event('online'));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(retakesOf(lesson)).toEqual([]);

  const { params } = nav().top()!;
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await openIndex(lesson);
  // These params come from a player that never got a retake. After the reload it has to leave
  // again rather than begin one, as nobody has tapped anything.
  await nav().push('AddonModLessonPlayerPage' as CorePageName, params);
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(1));
  expect(retakesOf(lesson)).toEqual([]);

  app.server.reached = false;
  await nav().push('AddonModLessonPlayerPage', { courseId: MATHS, lessonId: lesson.id });
  await vi.waitFor(() => expect(player()!.querySelector('core-load-failure')).toBeTruthy());
  app.server.reached = true;
  press('core.tryagain');
  await vi.waitFor(() => expect(field()).toBeTruthy());
  expect(retakesOf(lesson)).toHaveLength(1);
});

test('a lesson whose beginning did not reach the site opens from the device', async () => {
  const lesson = lessonOf(CLOCK);
  lesson.settings.timelimit = 0;
  await TestBed.inject(AddonModLessonProvider).fetchOfflineData(lesson.id);
  // Lost on the way there, so the site has begun nothing, unlike a loss "after". The question then
  // has to come from the copy on the device.
  app.server.control('drop', { function: 'mod_lesson_start_retake', when: 'before', times: 2 });
  await open(lesson);
  await vi.waitFor(() => expect(field()).toBeTruthy());
});
