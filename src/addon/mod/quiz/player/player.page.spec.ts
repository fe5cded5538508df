/*
 * Drives the quiz player through its rendered page, against a simulated site whose records the
 * tests read and change directly. Such a change stands for what happens on another device while
 * the player is open. The app, the quiz and the fixture are shared variables that are set up anew
 * before each test. After a restart of the app a test has to create a new fixture before it
 * navigates, since the helpers read whatever fixture is current. What happens in its own time is
 * polled for with vi.waitFor.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { qbehaviourFeature } from '@addon/qbehaviour/qbehaviour.feature';
import { qtypeFeature } from '@addon/qtype/qtype.feature';
import { courseFeature } from '@core/course/course.feature';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { questionFeature } from '@core/question/question.feature';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { DeviceError } from '@platform/device-error';
import type { StoredAttempt, StoredQuiz } from '@site/features/quiz/records';
import { LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import type { QuizNavigationPage } from '../navigation-modal/navigation-modal.page';
import { quizFeature } from '../quiz.feature';
import { AddonModQuizSyncProvider } from '../quiz-sync.service';
import { AddonModQuizProvider } from '../quiz.service';

const [BIOLOGY, MATHS] = [2, 3];

let app: TestApp;
let quiz: StoredQuiz;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(async () => {
  app = await startApp([courseFeature, questionFeature, qtypeFeature, qbehaviourFeature, quizFeature]);
  const { modules, quizzes } = app.server.state.records;
  const { instance } = modules.find(({ name }) => name === 'Warm-up: squares and roots')!;
  quiz = quizzes.find(({ id }) => id === instance)!;
  fixture = TestBed.createComponent(CorePageStack);
});

/**
 * Filtered anew on each call, so an attempt begun in the meantime shows up, as the last one. The
 * helper that opens the player needs an earlier one at index 0.
 */
const attempts = (): StoredAttempt[] =>
  app.server.state.records.quizAttempts.filter(({ instance, userid }) => instance === quiz.id && userid === LENA);
const nav = () => fixture.componentInstance.nav;
const openPages = () => nav().pages().length;
/**
 * Null until a page with a text input is drawn, whatever the cast says. Waiting for it is how the
 * tests know that they can type.
 */
const field = () => fixture.nativeElement.querySelector('input[type=text]') as HTMLInputElement;
/** Those below the questions. */
const buttons = () => [...fixture.nativeElement.querySelectorAll('.core-actions ion-button')] as HTMLElement[];

/**
 * The player lies on top of an attempt page, so two pages are open while it shows, and one is left
 * once it has closed.
 */
async function open(params = {}): Promise<void> {
  await nav().setRoot('AddonModQuizAttemptPage', { courseId: MATHS, quizId: quiz.id, attemptId: attempts()[0].id });
  await nav().push('AddonModQuizPlayerPage', { courseId: MATHS, quizId: quiz.id, ...params });
}

test('after a reload the player goes on with its attempt, and begins none once that is over', async () => {
  const before = attempts().length;
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  expect(attempts()).toHaveLength(before + 1);
  // These are the parameters that the page has after its attempt began. Handing them to the
  // restarted app stands for a reload.
  const { params } = nav().top()!;
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(params);
  await vi.waitFor(() => expect(field()).toBeTruthy());

  // Only the site's record changes. The player learns of it when it opens again, and has to close.
  attempts().at(-1)!.state = 'finished';
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(params);
  await vi.waitFor(() => expect(openPages()).toBe(1));
  // One count covers both reloads: if either had begun an attempt, there would be at least two
  // more than before.
  expect(attempts()).toHaveLength(before + 1);
});

test('an attempt that could not begin takes a tap, also once the network is back or after a reload', async () => {
  const before = attempts().length;
  const failure = () => fixture.nativeElement.querySelector('core-load-failure') as HTMLElement;
  const openOffline = async () => {
    await nav().setRoot('AddonModQuizAttemptPage', { courseId: MATHS, quizId: quiz.id, attemptId: attempts()[0].id });
    // The network goes only after the attempt page is in place, and returns once the failure
    // shows, so that nothing but a tap is needed from then on.
    app.server.reached = false;
    await nav().push('AddonModQuizPlayerPage', { courseId: MATHS, quizId: quiz.id });
    await vi.waitFor(() => expect(failure()).toBeTruthy());
    app.server.reached = true;
  };
  await openOffline();
  dispatchEvent(new Event('online'));
  // That nothing happens cannot be polled for. The pause gives an unwanted start the time to reach
  // the site before the attempts are counted.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(attempts()).toHaveLength(before);

  // The parameters of a player that failed to begin: reloading with them closes it instead of
  // trying again unasked.
  const { params } = nav().top()!;
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await open(params);
  await vi.waitFor(() => expect(openPages()).toBe(1));
  expect(attempts()).toHaveLength(before);

  await openOffline();
  failure().querySelector('ion-button')!.click();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  expect(attempts()).toHaveLength(before + 1);
});

test('whoever goes on with an attempt is not asked for its password again', async () => {
  quiz.settings.password = 'heron';
  // Answers the question for the password in place of the dialog, and counts how often a dialog is
  // opened.
  const ask = vi.spyOn(CoreNavigation.prototype, 'openModal').mockResolvedValue({ quizpassword: 'heron' });
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // Object.assign runs the setter of the input but sends no input event, so the player has to find
  // this answer by reading its form.
  Object.assign(field(), { value: '144' });
  await nav().pop();
  await TestBed.inject(AddonModQuizSyncProvider).syncAll(app.site.getId());
  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  // No attempt is named this time, so the player itself has to find the one that is in progress.
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // The spy sits on the prototype and therefore counts across the restart: one question at the
  // beginning, none when going on.
  expect(ask).toHaveBeenCalledOnce();
});

test('time that ran out while the app was closed ends the attempt, with what was typed until then', async () => {
  quiz.settings.timelimit = 60;
  const quizzes = TestBed.inject(AddonModQuizProvider);
  const shown = await quizzes.getQuiz(MATHS, quiz.id);
  const attempt = await quizzes.startAttempt(quiz.id, {});
  const { questions } = await quizzes.getPage(shown, attempt, 0, {});
  const { name, value } = questions[0].seqCheck;
  // The name of the answer field is derived from that of the sequence check by exchanging one
  // word. Both have to be sent, as in the fields of a real page.
  const answers = { [name]: value, [name.replace('sequence', 'answer')]: '144' };
  const row = await quizzes.makeRow(shown, attempt, {});
  // Leaves a draft on the device as a player does that was closed while its learner typed, without
  // opening one.
  await TestBed.inject(AddonModQuizSyncProvider).store.keepTyped(
    { ...row, typed: { questions, answers } },
    app.site.getId(),
  );
  // The start moves back by 70 against a limit of 60, so the time has been over for 10. This comes
  // last, because the steps above need an attempt that is still running.
  attempts().at(-1)!.timestart -= 70;
  await open({ attemptId: attempt.id });
  await vi.waitFor(() => expect(openPages()).toBe(1));
  // The array has to have exactly four slots. An empty object asks nothing of its slot, so only
  // the first answer is compared.
  expect(attempts().at(-1)).toMatchObject({ state: 'finished', slots: [{ answers: { answer: '144' } }, {}, {}, {}] });
});

test('while an attempt can only be handed in, none of its questions opens', async () => {
  const { modules } = app.server.state.records;
  const { instance } = modules.find(({ name }) => name === 'Half an hour about the summer')!;
  // No dialog is drawn. The test takes the page object from the arguments of the call and asks it
  // directly.
  const show = vi.spyOn(CoreNavigation.prototype, 'openModal').mockResolvedValue({});
  await nav().setRoot('AddonModQuizPlayerPage', { courseId: BIOLOGY, quizId: instance });
  await vi.waitFor(() => expect(buttons()).toHaveLength(1));
  // The icon is the stable mark of the button for the navigation, so the search goes from there up
  // to the element that takes the tap.
  fixture.nativeElement.querySelector('core-icon[name="bookmark"]').closest('ion-button').click();
  const navigation = ['AddonModQuizNavigationModalPage', { page: expect.anything() }];
  await vi.waitFor(() => expect(show.mock.lastCall).toEqual(navigation));
  const { page } = show.mock.lastCall![1] as { page: QuizNavigationPage };
  expect(page.navigation().map((question) => page.canOpen(question.page))).toEqual([false, false]);
});

test('an attempt that was finished elsewhere closes, and what was typed there is not lost', async () => {
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  Object.assign(field(), { value: '144' });
  // The open player does not hear of this. It finds out when leaving makes it send what was typed.
  attempts().at(-1)!.state = 'finished';
  await nav().pop();
  await vi.waitFor(() => expect(openPages()).toBe(1));
  // The site took nothing, so the answer has to turn up among the refused work, together with the
  // reason for its user.
  const [work] = await TestBed.inject(AddonModQuizSyncProvider).getRefused(quiz.id);
  expect(work).toMatchObject({ text: expect.stringContaining('144'), reason: 'This attempt is finished.' });
});

test('under another tab an open attempt leads to where it is written', async () => {
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // A second page stack in the same app shares its services with the first, which is how the
  // player there can find out that the attempt is already open.
  const { nav: otherTab } = TestBed.createComponent(CorePageStack).componentInstance;
  // Without a mocked result the spy lets the real method run, so the first tab does come forward.
  const shown = vi.spyOn(nav(), 'show');
  await otherTab.setRoot('AddonModQuizAttemptPage', { courseId: MATHS, quizId: quiz.id, attemptId: attempts()[0].id });
  await otherTab.push('AddonModQuizPlayerPage', { courseId: MATHS, quizId: quiz.id });
  await vi.waitFor(() => expect(shown).toHaveBeenCalledExactlyOnceWith(nav().top()));
  // The player in the second tab gives way, and only the attempt page beneath it remains.
  await vi.waitFor(() => expect(otherTab.pages()).toHaveLength(1));
});

test('a text that was changed elsewhere shows once the page is read again', async () => {
  const mark = { type: 'shortanswer', text: '<p>Which one?</p>', right: ['newt'] } as const;
  // Set before the player opens, because the attempt is begun with the questions that the quiz has
  // then.
  quiz.pages = [[{ type: 'essay', format: 'html', text: '<p>Why?</p>' }, mark]];
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  const text = () => fixture.nativeElement.querySelector('input[type=hidden][name$="-1-answer"]')?.value as string;
  // The value is undefined until the field exists, so waiting for an empty text also waits for the
  // question to be drawn.
  await vi.waitFor(() => expect(text()).toBe(''));
  Object.assign(attempts().at(-1)!.slots[0], { answers: { answer: '<p>It sings.</p>' }, sequence: 2 });
  // Hides the helper of the same name: these buttons belong to the questions, not to the row below
  // them.
  const buttons = [...fixture.nativeElement.querySelectorAll('core-question ion-button')] as HTMLElement[];
  buttons[0].click();
  await vi.waitFor(() => expect(text()).toBe('<p>It sings.</p>'));
});

test('a check shows what was answered elsewhere, and keeps what was typed here', async () => {
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  const failed = vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModalDefault').mockResolvedValue(undefined);
  onTestFinished(() => failed.mockRestore());
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  Object.assign(field(), { value: '144' });
  // The site now has another answer and a sequence that the open page does not know, so it refuses
  // the 144 that comes with the check.
  Object.assign(attempts().at(-1)!.slots[0], { answers: { answer: '12' }, sequence: 2 });
  (fixture.nativeElement.querySelector('core-question ion-button') as HTMLElement).click();
  await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce());
  // A failed press or a new refusal draws the fields anew: the key of the first card goes from "1
  // 0" to "1 1", and its new input takes the site's 12. The 144 is then found only in the refused
  // work.
  await vi.waitFor(() => expect(field().value).toBe('12'));
  expect(fixture.nativeElement.querySelector('core-refused-work').textContent).toContain('144');
});

test('what is typed during a check stays, also while an earlier answer waits for its user', async () => {
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  quiz.pages = [
    ['frog', 'newt', 'toad'].map((right) => ({ type: 'shortanswer', text: '<p>Who?</p>', right: [right] })),
  ];
  await open();
  const fields = () => [...fixture.nativeElement.querySelectorAll('form input[type=text]')] as HTMLInputElement[];
  const check = (index: number) => fixture.nativeElement.querySelectorAll('core-question ion-button')[index].click();
  await vi.waitFor(() => expect(fields()).toHaveLength(3));
  Object.assign(fields()[0], { value: 'carp' });
  Object.assign(attempts().at(-1)!.slots[0], { answers: { answer: 'frog' }, sequence: 2 });
  // Pressing the third question sends the whole page, so the outdated first answer is refused
  // along with it, and all fields are drawn anew.
  check(2);
  await vi.waitFor(() => expect(fields()[0].value).toBe('frog'));
  expect(fixture.nativeElement.querySelector('core-refused-work').textContent).toContain('carp');

  // Delays only the reading of the page. This leaves a gap between the moment the site has checked
  // the answer and the moment its page arrives.
  app.server.control('delay', { function: 'mod_quiz_get_attempt_page', milliseconds: 100 });
  check(0);
  await vi.waitFor(() => expect(attempts().at(-1)!.slots[0].checks).toBe(1));
  // Typed within that gap: the check is already counted on the site, but the new page is not here
  // yet.
  Object.assign(fields()[1], { value: 'newt' });
  await vi.waitFor(() => expect(fixture.nativeElement.textContent).toContain('Right answer: frog'));
  // The refusal of "carp" was known before this press, and no other was added. The fields are
  // therefore not made anew, and what they hold survives the new page.
  expect(fields()[1].value).toBe('newt');
});

test.each(['is kept', 'shows after a check of another question'])(
  'what was chosen on another device %s without what was chosen here',
  async (when) => {
    vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
    vi.spyOn(CoreDomUtilsProvider.prototype, 'confirmLoss').mockResolvedValue(true);
    const options = ['Frogs', 'Newts', 'Carp'].map((text) => ({ text }));
    const mark = { type: 'shortanswer', text: '<p>Which one?</p>', right: ['newt'] } as const;
    quiz.pages = [[{ type: 'multichoice', multi: true, text: '<p>Who breathes air?</p>', options }, mark]];
    await open();
    const find = (selector: string) => [...fixture.nativeElement.querySelectorAll(selector)] as HTMLInputElement[];
    const chosen = () => find('form input[type=checkbox]').map(({ checked }) => checked);
    await vi.waitFor(() => expect(chosen()).toHaveLength(3));
    await vi.waitFor(() => expect(field()).toBeTruthy());
    find('form input[type=checkbox]')[0].click();
    Object.assign(field(), { value: 'newt' });
    // This is the site's own record, not a copy, so the last lines of the test see what was sent
    // later.
    const [slot] = attempts().at(-1)!.slots;
    Object.assign(slot, { answers: { option1: '1' }, sequence: 2 });
    if (when === 'is kept') {
      // Stands for an app that goes to the background. Listeners run before dispatchEvent returns,
      // so the mock can be taken back right after it.
      const hide = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
      document.dispatchEvent(new Event('visibilitychange'));
      hide.mockRestore();
      // As long as there is no such button the click throws and vi.waitFor tries again. The first
      // attempt that finds it clicks once and ends the wait.
      await vi.waitFor(() => find('core-refused-work ion-button[color=danger]')[0].click());
    } else {
      find('core-question ion-button').at(-1)!.click();
    }
    // The choices are not merged, which would give true, true, false. Only what the other device
    // chose is left.
    await vi.waitFor(() => expect(chosen()).toEqual([false, true, false]));
    buttons().at(-1)!.click();
    // The summary has no checkboxes, so an empty list means that the questions have gone from the
    // screen.
    await vi.waitFor(() => expect(chosen()).toEqual([]));
    // An option that was not chosen may be missing or hold another value. It just must not be sent
    // as chosen.
    expect(slot.answers['option0'] ?? '').not.toBe('1');
    expect(slot.answers['option1']).toBe('1');
  },
);

test('an attempt is handed in once its learner has chosen between two answers', async () => {
  quiz.pages = [[{ type: 'shortanswer', text: '<p>Which one?</p>', right: ['newt'] }]];
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  const refused = vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModal').mockResolvedValue(undefined);
  onTestFinished(() => refused.mockRestore());
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  Object.assign(field(), { value: 'newt' });
  Object.assign(attempts().at(-1)!.slots[0], { answers: { answer: 'toad' }, sequence: 2 });
  buttons()[0].click();
  // While a choice is open the summary has one button more than the two it has otherwise, and that
  // one comes first.
  await vi.waitFor(() => expect(buttons()).toHaveLength(3));
  const [view, handIn] = buttons();
  handIn.click();
  await vi.waitFor(() => expect(refused).toHaveBeenCalledOnce());
  expect(attempts().at(-1)!.state).toBe('inprogress');

  // The choice stands where both answers do.
  expect(view.textContent).toContain('core.view');
  view.click();
  await vi.waitFor(() => expect(field()?.value).toBe('toad'));
  // While both answers stand, the first button takes the one typed here. Once that choice is gone,
  // the same query finds the way to the summary, and there the button that hands in.
  buttons()[0].click();
  await vi.waitFor(() => expect(fixture.nativeElement.querySelector('core-refused-work')).toBeNull());
  buttons()[0].click();
  await vi.waitFor(() => expect(buttons()).toHaveLength(2));
  buttons()[0].click();
  await vi.waitFor(() => expect(attempts().at(-1)!.state).toBe('finished'));
  // Had the site's answer been taken, this would still be "toad".
  expect(attempts().at(-1)!.slots[0].answers).toMatchObject({ answer: 'newt' });
});

test('an attempt with a question that cannot be shown is not handed in here', async () => {
  quiz.pages = [[{ type: 'ddwtos', text: '<p>It has no gaps.</p>', items: [{ label: 'newt' }] }]];
  const show = vi.spyOn(CoreNavigation.prototype, 'openModal').mockResolvedValue({});
  await open();
  const isGivenUp = () => expect(fixture.nativeElement.querySelector('core-note[kind="error"]')).toBeTruthy();
  await vi.waitFor(isGivenUp);
  fixture.nativeElement.querySelector('core-icon[name="bookmark"]').closest('ion-button').click();
  await vi.waitFor(() => expect(show).toHaveBeenCalled());
  const { page } = show.mock.lastCall![1] as { page: QuizNavigationPage };
  // Page -1 is the summary. Even asking for it directly must not lead past the question that
  // cannot be shown to a button for handing in.
  await page.changePage(-1);
  await fixture.whenStable();
  isGivenUp();
  expect(buttons()).toEqual([]);
});

test('after a wrong answer the learner tries again, though the site does not say that it lets them', async () => {
  const { modules, quizzes } = app.server.state.records;
  quiz = quizzes.find(({ id }) => id === modules.find(({ name }) => name === 'Is it a right angle?')!.instance)!;
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  const failed = vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModalDefault').mockResolvedValue(undefined);
  onTestFinished(() => failed.mockRestore());
  // The player is the only page here, as this quiz has no earlier attempt to put beneath it. The
  // attempt at index 0 is the one taken now.
  await nav().setRoot('AddonModQuizPlayerPage', { courseId: MATHS, quizId: quiz.id });
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // Checks the label first, so that a button left over from the step before is not pressed by
  // mistake, then waits for the text that proves the next step.
  const press = async (name: string, next: string) => {
    const button = fixture.nativeElement.querySelector('core-question ion-button') as HTMLElement;
    expect(button.textContent).toContain(name);
    button.click();
    await vi.waitFor(() => expect(fixture.nativeElement.textContent).toContain(next));
  };
  Object.assign(field(), { value: '17' });
  await press('Check', 'Square both of them first.');
  // The site does what it is asked, but its reply is lost. The player reads the page again, and as
  // the pressed button is no longer on it, the lost reply is not reported as a failure.
  app.server.control('drop', { function: 'mod_quiz_submit_answers', when: 'after' });
  await press('Try again', 'Answer saved');
  Object.assign(field(), { value: '13' });
  await press('Check', 'Right answer: 13');
  // Two checks are counted, for 17 and for 13. The new try between them is none.
  expect(attempts()[0].slots[0]).toMatchObject({ answers: { answer: '13' }, checks: 2 });
  expect(failed).not.toHaveBeenCalled();
});

test('the last word of a formatted answer is sent by whoever leaves right after it', async () => {
  quiz.pages = [[{ type: 'essay', format: 'html', text: '<p>Why?</p>' }]];
  // Has the editor show a plain textarea, which the test can fill like any other field.
  vi.spyOn(CoreDomUtilsProvider.prototype, 'isRichTextEditorEnabled').mockResolvedValue(false);
  await open();
  const find = () => fixture.nativeElement.querySelector('core-rich-text-editor textarea') as HTMLTextAreaElement;
  await vi.waitFor(() => expect(find()).toBeTruthy());
  await fixture.whenStable();
  find().value = 'It sings.';
  find().dispatchEvent(new Event('input', { bubbles: true }));
  await nav().pop();
  // Not polled for: leaving the page may only be complete once the answer has been sent.
  expect(attempts().at(-1)!.slots[0].answers).toMatchObject({ answer: '<p>It sings.</p>' });
});

test('answers arrive from a full device, and their user hears when they would have to wait there', async () => {
  quiz.pages = [[{ type: 'shortanswer', text: '<p>Which one?</p>', right: ['newt'] }]];
  // A save by timer would come after 60 seconds at the earliest, so what arrives within this test
  // was sent because the page was hidden.
  quiz.settings.autosaveperiod = 60;
  app.device.databases.isFull = true;
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  const failed = vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModalDefault').mockResolvedValue(undefined);
  onTestFinished(() => failed.mockRestore());
  // Stays in force for the whole test, so that each event below counts as hiding the page.
  const hide = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hide.mockRestore());
  const arrives = (answer: string) =>
    vi.waitFor(() => expect(attempts().at(-1)!.slots[0].answers).toMatchObject({ answer }));
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  // The second round shows that a full device does not keep later answers from being sent either.
  for (const answer of ['toad', 'frog']) {
    Object.assign(field(), { value: answer });
    document.dispatchEvent(new Event('visibilitychange'));
    await arrives(answer);
  }
  Object.assign(field(), { value: 'newt' });
  // Now the answer has nowhere to go: the site is out of reach and the device cannot store it.
  // Only this case is told to the user.
  app.server.reached = false;
  buttons()[0].click();
  await vi.waitFor(() =>
    expect(failed.mock.calls).toEqual([[new DeviceError('storagefull'), expect.anything(), true]]),
  );
  app.server.reached = true;
  buttons()[0].click();
  await vi.waitFor(() => expect(buttons()).toHaveLength(2));
  buttons()[0].click();
  await vi.waitFor(() => expect(openPages()).toBe(1));
  await arrives('newt');
  expect(attempts().at(-1)!.state).toBe('finished');
  // Counted again at the end, since handing in over the restored network must add no second
  // message.
  expect(failed).toHaveBeenCalledOnce();
});

test('who taps once more while the quiz is handed in hears of no failure', async () => {
  quiz.pages = [[{ type: 'shortanswer', text: '<p>Which one?</p>', right: ['newt'] }]];
  vi.spyOn(CoreDomUtilsProvider.prototype, 'showConfirm').mockResolvedValue(undefined);
  const failed = vi.spyOn(CoreDomUtilsProvider.prototype, 'showErrorModalDefault');
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  buttons()[0].click();
  await vi.waitFor(() => expect(buttons()).toHaveLength(2));
  const [handIn, goBack] = buttons();
  // Holds up the list of attempts, so that the player is still open for a while after the site has
  // finished the attempt.
  app.server.control('delay', { function: 'mod_quiz_get_attempts', milliseconds: 200 });
  handIn.click();
  await vi.waitFor(() => expect(attempts().at(-1)!.state).toBe('finished'));
  // The tap falls into that gap: the attempt is over, and yet the button that leads back to its
  // questions is still there.
  goBack.click();
  await vi.waitFor(() => expect(openPages()).toBe(1));
  expect(failed).not.toHaveBeenCalled();
});

test('whoever only looks at a page sends nothing', async () => {
  quiz.settings.autosaveperiod = 1;
  await open();
  await vi.waitFor(() => expect(field()).toBeTruthy());
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  // Hiding the page and leaving it both make the player save by itself. Without a changed field
  // there is no draft, so neither may send answers.
  document.dispatchEvent(new Event('visibilitychange'));
  await nav().pop();
  expect(openPages()).toBe(1);
  // The simulated site keeps a list of the calls it received, which shows requests that leave no
  // trace in its records.
  const names = app.server.control('calls', {}).map((call) => call.function);
  expect(names).not.toContain('mod_quiz_save_answers');
  expect(names).not.toContain('mod_quiz_submit_answers');
});
