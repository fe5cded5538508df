/*
 * Plays a learner's quiz attempts against a simulated site, to show that typed answers survive
 * lost calls, restarts, changes from other devices and missing networks. A test usually calls
 * begin, which fills the shared quiz, attempt and preflight; type then keeps answers on the
 * device, and process, save or a sync takes them to the site. The outcome is read from both ends:
 * from the site's own records, and from what the device still keeps, warns of or hands back. Since
 * the helpers read the shared variables when they are called, begin has to come before them.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { qtypeFeature } from '@addon/qtype/qtype.feature';
import { qbehaviourFeature } from '@addon/qbehaviour/qbehaviour.feature';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { questionFeature } from '@core/question/question.feature';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';
import { CoreQuestionProvider } from '@core/question/question.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { CoreUnsentList } from '@core/sync/unsent-list.service';
import { Network } from '@platform/network';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { quizFeature } from './quiz.feature';
import { placeOf } from './quiz-answers.service';
import { AddonModQuizHelperProvider } from './quiz-helper.service';
import { AddonModQuizSyncProvider } from './quiz-sync.service';
import type { QuizAttemptRecord, QuizRecord } from './quiz.records';
import { AddonModQuizProvider } from './quiz.service';

const [BIOLOGY, MATHS] = [2, 3];
const EGGS = 'Whose eggs are these?';
const ROOTS = 'Warm-up: squares and roots';
const MINUTE = 'One minute at the pond';

/**
 * What the app is told about its network. It is separate from server.reached: with online true and
 * reached false the app believes it is connected and finds out only when a call fails.
 */
const online = signal(true);

let server: TestSite;
/**
 * Stays the object from the first start, as the tests ignore what restart returns; after a restart
 * they read only its id.
 */
let site: CoreSite;
let restart: () => Promise<CoreSite>;
let quiz: QuizRecord;
let attempt: QuizAttemptRecord;
let preflight: { quizpassword?: string };

beforeEach(async () => {
  const features = [courseFeature, filepoolFeature, questionFeature, qtypeFeature, qbehaviourFeature, quizFeature];
  // The signal outlives a single test, so one that failed while offline would otherwise leave the
  // next without a network.
  online.set(true);
  const providers = [{ provide: Network, useValue: { online, limited: signal(false) } }];
  ({ server, site, restart } = await startApp(features, { providers }));
});

/**
 * Asks TestBed at each call instead of holding the instance, so that a test which has restarted
 * the app does not go on with a service from before.
 */
const quizzes = () => TestBed.inject(AddonModQuizProvider);
const sync = () => TestBed.inject(AddonModQuizSyncProvider);
/**
 * Gives the live record, not a copy: tests change it to play what happens on the site behind the
 * app's back.
 */
const onSite = () => server.state.records.quizAttempts.find(({ id }) => id === attempt.id)!;
/**
 * Slots count from 1 and the array from 0, so slot 2 is read from slots[1].
 */
const answersOnSite = (slot: number) => onSite().slots[slot - 1].answers;
const kept = () => TestBed.inject(CoreQuestionProvider).getKept(placeOf({ ...attempt, quizid: quiz.id }));
/**
 * Cuts the prefix of the quiz's own warnings, so 'addon.mod_quiz.warningattemptfinished' becomes
 * 'attemptfinished'; others, such as 'core.workrefused', stay whole.
 */
const warnings = async () =>
  (await TestBed.inject(CoreSyncProvider).getWarnings(AddonModQuizProvider.COMPONENT, quiz.id, site.getId())).map(
    (warning) => warning.replace('addon.mod_quiz.warning', ''),
  );
/** The answers that wait for their user, with the reason unless there is something newer. */
const refused = async () =>
  (await sync().getRefused(quiz.id, site.getId())).map(({ text = '', reason, isReplaced }) => [
    text.replace(/.*<br>/, ''),
    !isReplaced && reason,
  ]);

/**
 * If starting the attempt fails, preflight and quiz are already the new ones while attempt is
 * still the earlier one or unset.
 */
async function begin(name: string, courseId = BIOLOGY, password?: string): Promise<void> {
  const module = server.state.records.modules.find((other) => other.name === name)!;
  preflight = password ? { quizpassword: password } : {};
  quiz = await quizzes().getQuiz(courseId, module.instance);
  attempt = await quizzes().startAttempt(quiz.id, preflight);
}

/** Types into the questions of a page, by slot and the last part of the form name. */
async function type(page: number, typed: Record<number, QuizAnswers>): Promise<void> {
  // The page is read first because the form names and sequence values come from it. Every question
  // on the page adds its sequence check, even when nothing is typed into it; a typed part gets its
  // name by putting that part where 'sequence' stood, so { 2: { answer: '1' } } becomes the answer
  // field of slot 2.
  const { questions } = await quizzes().getPage(quiz, attempt, page, preflight);
  const answers = questions.flatMap(({ slot, seqCheck }) => [
    [seqCheck.name, seqCheck.value],
    ...Object.entries(typed[slot] ?? {}).map(([part, value]) => [seqCheck.name.replace('sequence', part), value]),
  ]);
  // Only the device has the answers after this; the site's record stays as it was until something
  // sends them.
  await keep(questions, Object.fromEntries(answers));
}

/**
 * Built anew for each call, so a test that assigns another preflight changes what the next call
 * carries.
 */
const row = () => quizzes().makeRow(quiz, attempt, preflight);
const keep = async (questions: QuizQuestionRecord[], answers: QuizAnswers) =>
  sync().store.keepTyped({ ...(await row()), typed: { questions, answers } }, site.getId());
/**
 * Comes to true once the site has taken the call and to false while the work still waits on the
 * device. True does not mean that each answer counted: one that came too late may be refused all
 * the same. A quiz that may not wait on the device rejects when the site is out of reach.
 */
const process = async (wishes = {}) => quizzes().processAttempt(quiz, await row(), site.getId(), wishes);
const save = async () => quizzes().saveAttempt(quiz, await row(), site.getId());

/** On another device. */
function answerElsewhere(slot: number, answers: QuizAnswers): void {
  // The higher sequence is what makes this a conflict: a value that the device read earlier no
  // longer matches the site's. The answers are replaced as a whole, not merged.
  const own = onSite().slots[slot - 1];
  Object.assign(own, { answers, sequence: own.sequence + 1 });
}

test('what was typed is there after a restart, though it was never sent', async () => {
  await begin(ROOTS, MATHS);
  await type(0, { 1: { answer: '144' }, 2: { answer: '1' } });
  await restart();
  const { questions } = await quizzes().getPage(quiz, attempt, 0, preflight);
  expect(questions).toMatchObject([{ input: { value: '144' } }, { singleChoiceModel: '1' }]);
  // The site still has nothing, so the values above can only have come from the device.
  expect(answersOnSite(1)).toEqual({});

  const isKept = async () => (await TestBed.inject(CoreUnsentList).read(site.getId())).length > 0;
  expect(await isKept()).toBe(true);
  await sync().syncAll(site.getId());
  expect([answersOnSite(1), await isKept()]).toEqual([{ answer: '144' }, false]);
});

test('what was typed in the last moment before the app ended leaves, too', async () => {
  await begin(ROOTS, MATHS);
  const { questions } = await quizzes().getPage(quiz, attempt, 0, preflight);
  await sync().keepPlace(await row(), site.getId());
  const { name, value } = questions[0].seqCheck;
  const answers = { [name]: value, [name.replace('sequence', 'answer')]: '144' };
  // The result is not awaited, as an app that is ending has no time for it; the restart follows at
  // once.
  sync().store.keepDraftAtEnd({ ...(await row()), typed: { questions, answers } }, site.getId());
  await restart();
  await sync().syncAll(site.getId());
  expect(answersOnSite(1)).toEqual({ answer: '144' });
});

test.each([
  ['a quiz for the network only', ROOTS, MATHS],
  ['a quiz that may wait on the device', EGGS, BIOLOGY],
])('an answer of the site that gets lost does no harm to %s', async (_, name, courseId) => {
  const slot = name === EGGS ? 2 : 1;
  await begin(name, courseId);
  await type(0, { [slot]: { answer: '1' } });
  // With 'after' the site carries the call out and only its reply is lost, so the site has the
  // answer while the app cannot know.
  server.control('drop', { function: 'mod_quiz_submit_answers', when: 'after' });
  // Whether this rejects may differ between the two kinds of quiz, so an error is swallowed; what
  // counts is the site's record.
  await process().catch(() => undefined);
  expect(answersOnSite(slot)).toEqual({ answer: '1' });

  // The page still has the question as it was before.
  await type(0, { [slot]: { answer: '2' } });
  // The new answer has to get through although the site has already moved on by the first one,
  // which must not pass for a change from another device.
  expect(await process()).toBe(true);
  expect(answersOnSite(slot)).toEqual({ answer: '2' });

  // Nor does the second try hear of it.
  server.control('drop', { function: 'mod_quiz_submit_answers', when: 'after', times: 2 });
  // Two replies are lost, yet the result must be true because the site did finish the attempt.
  // Asking once more afterwards is harmless, too, and leaves no warning.
  expect(await process({ finish: true })).toBe(true);
  expect(onSite().state).toBe('finished');
  expect(await process({ finish: true })).toBe(true);
  expect(await warnings()).toEqual([]);
});

test.each([
  ['handing in', 'finish'],
  ['a check', 'buttons'],
])('%s that failed is not made up for while the learner goes on', async (_, wish) => {
  await begin(ROOTS, MATHS);
  await type(0, { 1: { answer: '12' } });
  const { questions } = await quizzes().getPage(quiz, attempt, 0, preflight);
  const { seqCheck, behaviourButtons } = questions[0];
  const pressed = [seqCheck, ...behaviourButtons].map(({ name, value }) => [name, value]);
  // Gives either { finish: true } or { buttons: {...} }, the latter with the sequence check and
  // the behaviour buttons of the question as name and value.
  const wishes = { [wish]: wish === 'finish' || Object.fromEntries(pressed) };
  server.reached = false;
  await expect(process(wishes)).rejects.toMatchObject({ kind: 'unreachable' });
  server.reached = true;
  await type(0, { 1: { answer: '144' } });
  // Carries no wishes. Had the failed one been remembered, this call would finish the attempt or
  // check the answer, which the learner has changed from 12 to 144 since.
  await process();
  expect([onSite().state, onSite().slots[0]]).toMatchObject([
    'inprogress',
    { answers: { answer: '144' }, isChecked: false },
  ]);

  // Now the learner asks again, and the same wish takes effect. Its buttons still hold the
  // sequence value that was read before the failure.
  await process(wishes);
  expect([onSite().state, onSite().slots[0].isChecked]).toEqual(
    wish === 'finish' ? ['finished', false] : ['inprogress', true],
  );
  expect((await kept()).filter(({ waits }) => waits)).toEqual([]);
});

test('a check counts for the answer that shows, which another device may have given', async () => {
  await begin(ROOTS, MATHS);
  await type(0, { 1: { answer: '12' } });
  await process();
  answerElsewhere(1, { answer: '144' });
  // Read after the change elsewhere, so that the buttons belong to the 144 that shows now and not
  // to the 12 sent from this device.
  const { questions } = await quizzes().getPage(quiz, attempt, 0, preflight);
  const { seqCheck, behaviourButtons } = questions[0];
  await process({
    buttons: Object.fromEntries([seqCheck, ...behaviourButtons].map(({ name, value }) => [name, value])),
  });
  expect(onSite().slots[0]).toMatchObject({ answers: { answer: '144' }, isChecked: true });
});

test('an answer to a question that was checked elsewhere is never called sent', async () => {
  await begin(ROOTS, MATHS);
  await type(0, { 1: { answer: '144' } });
  answerElsewhere(1, { answer: '12' });
  onSite().slots[0].isChecked = true;
  await process();
  const [work] = await sync().getRefused(quiz.id, site.getId());
  // Sending again cannot succeed on a question that is marked already. The answer must then stay
  // in the list with its reason instead of vanishing as if it had arrived.
  await work.sendAgain();
  expect([answersOnSite(1), await refused()]).toEqual([{ answer: '12' }, [['144', 'Question 1 is marked already.']]]);
});

test('an answer that was discarded does not come along with the next one', async () => {
  await begin(EGGS);
  await type(0, { 2: { answer: '1' } });
  // The app still believes it is online here, so process fails on the call itself and leaves the
  // answer waiting, where the unsent list finds it.
  server.reached = false;
  await process();
  const [work] = await TestBed.inject(CoreUnsentList).read(site.getId());
  // Has to remove the answer from the device's store as well as from the list, or the process
  // below would take slot 2 along with slot 3.
  await work.discard();
  server.reached = true;
  await type(0, { 3: { answer: '0' } });
  await process();
  expect([answersOnSite(2), answersOnSite(3)]).toEqual([{}, { answer: '0' }]);
});

test('another attempt begins after one whose beginning was told late', async () => {
  // The site begins the attempt both times it is asked, or finds it begun, but its replies are
  // lost and begin rejects.
  server.control('drop', { function: 'mod_quiz_start_attempt', when: 'after', times: 2 });
  await expect(begin(ROOTS, MATHS)).rejects.toMatchObject({ kind: 'unreachable' });
  // Taken from the site's records, because the failed begin never assigned attempt.
  const first = server.state.records.quizAttempts.at(-1)!;
  first.state = 'finished';
  await begin(ROOTS, MATHS);
  // A start that was remembered from the failed try must not lead back to the attempt that has
  // ended meanwhile.
  expect(attempt.id).not.toBe(first.id);
});

test('what is typed while an answer before it is refused comes back to the user, too', async () => {
  await begin(EGGS);
  const { questions } = await quizzes().getPage(quiz, attempt, 2, preflight);
  const { name, value } = questions[0].seqCheck;
  // Each text goes with the sequence value read at the start, so the second one is as outdated as
  // the first once slot 6 has changed elsewhere.
  const write = (text: string) => keep(questions, { [name]: value, [name.replace('sequence', 'answer')]: text });
  await write('a frog');
  answerElsewhere(6, { answer: 'tadpole' });
  server.control('delay', { function: 'mod_quiz_save_answers', milliseconds: 100 });
  const sending = process();
  // Waits until the call is under way, so that the newer text falls between the sending of the
  // older one and its refusal.
  await vi.waitFor(() => expect(server.control('calls', { function: 'mod_quiz_save_answers' })).toHaveLength(1));
  await write('a little frog');
  await sending;
  await restart();
  await process();
  // One entry with the later text is left, not one for each text. The false in place of a reason
  // comes from isReplaced: the site has another answer now.
  expect([answersOnSite(6), await refused()]).toEqual([{ answer: 'tadpole' }, [['a little frog', false]]]);
});

test('an answer that the site has lost since goes there again', async () => {
  await begin(ROOTS, MATHS);
  // A real copy is needed, since the slots are live records that the save below changes.
  const earlier = structuredClone(onSite().slots);
  await type(0, { 1: { answer: '144' } });
  await save();
  expect(answersOnSite(1)).toEqual({ answer: '144' });
  onSite().slots = earlier;
  // Lets the app see the site's older state before it hands in.
  await quizzes().getPage(quiz, attempt, 0, preflight);
  await process({ finish: true });
  // Handing in stops as soon as an answer turns out to be missing on the site: the attempt stays
  // open and the text waits for its user's decision.
  expect([onSite().state, await refused()]).toEqual(['inprogress', [['144', false]]]);
  const [work] = await sync().getRefused(quiz.id, site.getId());
  await work.sendAgain();
  expect(answersOnSite(1)).toEqual({ answer: '144' });
});

test('what was corrected elsewhere is not replaced by an answer that the site had got before', async () => {
  await begin(EGGS);
  // The site stores what it gets, but enough replies are lost for two calls of process to end in
  // false.
  server.control('drop', { function: 'mod_quiz_submit_answers', when: 'after', times: 4 });
  await type(0, { 2: { answer: '0' } });
  expect(await process()).toBe(false);
  // The site had taken '0' for slot 2 by now, though the app was never told. If the app simply
  // repeated all that is unconfirmed, the '0' would overwrite this correction.
  answerElsewhere(2, { answer: '1' });
  await type(0, { 3: { answer: '1' } });
  expect(await process()).toBe(false);
  await process();
  expect([answersOnSite(2), answersOnSite(3), await refused()]).toEqual([{ answer: '1' }, { answer: '1' }, []]);
});

test('a late save takes no handing in back', async () => {
  await begin(EGGS);
  await type(0, { 2: { answer: '1' } });
  server.control('delay', { function: 'mod_quiz_save_answers', milliseconds: 100 });
  server.control('drop', { function: 'mod_quiz_save_answers', when: 'before', times: 4 });
  // Not awaited: the save is still on its way when the attempt is handed in, and it fails only
  // after that.
  const saving = save();
  expect([await process({ finish: true }), await saving]).toEqual([false, false]);
  // Works only if the failed save has left the stored wish to finish alone; written back as an
  // ordinary save, the attempt would remain in progress.
  await sync().syncAll(site.getId());
  expect([onSite().state, answersOnSite(2)]).toEqual(['finished', { answer: '1' }]);
});

test('an answer to a question that is gone holds nothing up', async () => {
  await begin(EGGS);
  await type(0, { 2: { answer: '1' } });
  await type(2, { 7: { answer: '12' } });
  // Takes the last slot, number 7, away from the site, so the '12' has nowhere to go while slot 2
  // must still arrive.
  onSite().slots.pop();
  await process();
  expect([answersOnSite(2), await refused()]).toEqual([{ answer: '1' }, [['12', 'There is no such question.']]]);
});

test('what is typed while the page is on its way to the site is not lost', async () => {
  await begin(EGGS);
  await type(0, { 2: { answer: '0' } });
  const { questions } = await quizzes().getPage(quiz, attempt, 0, preflight);
  server.control('delay', { function: 'mod_quiz_submit_answers', milliseconds: 200 });
  const sending = process();
  // Half of the delay: the submission with '0' is out, and its reply has not come back yet.
  await new Promise((resolve) => setTimeout(resolve, 100));
  const { name, value } = questions[1].seqCheck;
  // Typed on the page as it was before the submission, hence with the old sequence value. The next
  // process must neither drop the '1' as sent nor take it for a conflict with the app's own '0'.
  await keep(questions, { [name]: value, [name.replace('sequence', 'answer')]: '1' });
  await sending;
  await process();
  expect(answersOnSite(2)).toEqual({ answer: '1' });
});

test('whoever looks at the summary of a quiz without a way back goes on where they were', async () => {
  await begin('Up the food chain, step by step');
  await quizzes().getPage(quiz, attempt, 0, preflight);
  const summary = await quizzes().getAttemptSummary(quiz, attempt, preflight);
  expect(await quizzes().getPreventSubmitMessages(quiz, attempt, summary, preflight)).toEqual([]);
  // Reading the summary must not move the place on the site, because in such a quiz the learner
  // could not return to the page.
  expect(onSite().currentpage).toBe(0);
});

test('whoever has gone on elsewhere in a quiz without a way back goes on from there', async () => {
  await begin('Up the food chain, step by step');
  onSite().currentpage = 2;
  // Asks for page 1 although the site is at page 2 already; the page that comes back is the
  // site's.
  const { questions } = await quizzes().getPage(quiz, attempt, 1, preflight);
  expect(questions).toMatchObject([{ page: 2 }]);
});

test('a downloaded quiz opens where the learner is', async () => {
  const { modules, quizAttempts } = server.state.records;
  const module = modules.find(({ name }) => name === EGGS)!;
  // Makes the list of attempts arrive late, so a download that did not wait for it would end
  // without the learner's place.
  server.control('delay', { function: 'mod_quiz_get_attempts', milliseconds: 50 });
  const download = async () => {
    const record = await TestBed.inject(CoreCourseProvider).getModule(module.id);
    await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(record, BIOLOGY, true);
    // Cut off before reading, so the page number can only come from what the download has stored.
    server.reached = false;
    const [{ currentpage }] = await quizzes().getAttempts(module.instance);
    server.reached = true;
    return currentpage;
  };
  expect(await download()).toBe(0);
  quizAttempts.at(-1)!.currentpage = 1;
  // Without this the second download could be content with the list that still says page 0.
  await quizzes().invalidateContent();
  expect(await download()).toBe(1);
});

test('an attempt goes on when the network goes before any screen has read that it has begun', async () => {
  const { instance } = server.state.records.modules.find(({ name }) => name === MINUTE)!;
  // Leaves lists on the device from before the attempt began. Beginning it has to make them out of
  // date, or openAttempt would look for the attempt where it does not appear.
  await Promise.all([quizzes().getAttempts(instance), quizzes().getAccess(instance)]);
  preflight = { quizpassword: 'heron' };
  await quizzes().storePreflight(instance, preflight);
  await begin(MINUTE, BIOLOGY, 'heron');
  await quizzes().getAttemptSummary(quiz, attempt, preflight);
  server.reached = false;
  const open = await TestBed.inject(AddonModQuizHelperProvider).openAttempt(quiz);
  expect(open).toMatchObject({ attempt: { id: attempt.id }, preflightData: preflight });
});

describe('without a network', () => {
  beforeEach(async () => {
    await begin(EGGS);
    // The site has an answer to the first page already.
    await type(0, { 2: { answer: '0' } });
    await process();
    // Fetches the pages, the summary and the attempts while the site still answers, as the tests
    // below read them without it.
    await Promise.all([0, 1, 2].map((page) => quizzes().getPage(quiz, attempt, page, preflight)));
    await quizzes().getAttemptSummary(quiz, attempt, preflight);
    await quizzes().getAttempts(quiz.id);
    online.set(false);
    server.reached = false;
  });

  test('an attempt is answered to its end, and handed in later', async () => {
    await type(0, { 2: { answer: '0' }, 3: { answer: '0' } });
    expect(await process()).toBe(false);
    await type(2, { 6: { answer: 'tadpole' }, 7: { answer: '12' } });
    await process();
    const summary = await quizzes().getAttemptSummary(quiz, attempt, preflight);
    // The states of slots 1 to 7, worked out on the device. Slot 7 is invalid with a bare '12',
    // which does not keep the attempt from being handed in later.
    expect(summary.map(({ status }) => status.replace('core.question.', ''))).toEqual([
      ...['', 'answersaved', 'answersaved'],
      ...['Not yet answered', 'Not yet answered'],
      ...['answersaved', 'invalidanswer'],
    ]);
    await process({ finish: true });
    expect(await quizzes().getAttempts(quiz.id)).toMatchObject([{ finishedOffline: true }]);

    online.set(true);
    server.reached = true;
    // The wish to finish has to come from storage, not from memory, when the sync carries it out.
    await restart();
    await sync().syncAll(site.getId());
    expect(onSite().state).toBe('finished');
    expect([answersOnSite(3), answersOnSite(6)]).toEqual([{ answer: '0' }, { answer: 'tadpole' }]);
    expect(await quizzes().getAttempts(quiz.id)).toMatchObject([{ finishedOffline: false, sumgrades: 3 }]);
    expect(await warnings()).toEqual([]);
  });

  test('an answer given elsewhere stays, and the attempt is not handed in without a look at it', async () => {
    await type(2, { 6: { answer: 'a little frog' } });
    await type(1, { 4: { option0: '1' } });
    await process({ finish: true });
    answerElsewhere(6, { answer: 'tadpole' });
    online.set(true);
    server.reached = true;
    await sync().syncAll(site.getId());
    // A conflict concerns its own slot only: slot 4 arrives, while slot 6 keeps what the other
    // device gave.
    expect([answersOnSite(4), answersOnSite(6)]).toEqual([{ option0: '1' }, { answer: 'tadpole' }]);
    expect(onSite().state).toBe('inprogress');
    expect([await warnings(), await refused()]).toEqual([['datadiscardedfromfinished'], [['a little frog', false]]]);
    // The wish to finish is given up with the conflict, so the attempt no longer counts as
    // finished on the device.
    expect(await quizzes().getAttempts(quiz.id)).toMatchObject([{ finishedOffline: false }]);

    const [work] = await sync().getRefused(quiz.id, site.getId());
    // A deliberate choice by the user, and therefore allowed to replace the other device's answer.
    await work.sendAgain();
    expect([answersOnSite(6), await refused()]).toEqual([{ answer: 'a little frog' }, []]);
  });

  test('an attempt that was finished elsewhere takes nothing, and the user gets all texts back at once', async () => {
    await type(2, { 6: { answer: 'tadpole' }, 7: { answer: '12' } });
    await process();
    onSite().state = 'finished';
    online.set(true);
    server.reached = true;
    const { navigation } = await TestBed.inject(AddonModQuizHelperProvider).getReview(attempt.id);
    // Index 5 is slot 6. The review shows what the site has, so 'tadpole', which waits on the
    // device, must not make the question look answered.
    expect(navigation[5]).toMatchObject({ stateClass: 'core-question-notanswered' });
    await sync().syncAll(site.getId());
    expect(answersOnSite(6)).toEqual({});
    // Both texts come back in a single entry, so the user has one thing to deal with rather than
    // one for each question.
    expect([await warnings(), await sync().getRefused(quiz.id, site.getId())]).toEqual([
      ['attemptfinished'],
      [expect.objectContaining({ text: expect.stringMatching(/tadpole.*12/), reason: 'This attempt is finished.' })],
    ]);
    expect(await sync().getStored(quiz.id)).toEqual([]);
  });
});

test.each([
  ['saved in time counts', true, []],
  ['not saved in time comes back to the user', false, [['a grey heron', 'This attempt is finished.']]],
])('when the end of the time is reported late, what was %s', async (_, isSaved, expected) => {
  await begin(MINUTE, BIOLOGY, 'heron');
  await type(0, { 2: { answer: 'a grey heron' } });
  if (isSaved) {
    await save();
  }
  // Moves the start back by 120 seconds, so the time is over without the test having to wait.
  onSite().timestart -= 120;
  expect(await process({ timeup: true })).toBe(true);
  expect(await refused()).toEqual(expected);
  // One warning for each text that comes back, hence none where the answer had been saved.
  expect(await warnings()).toEqual(expected.map(() => 'core.workrefused'));
  expect(onSite().state).toBe('finished');
  expect(answersOnSite(2)).toEqual(isSaved ? { answer: 'a grey heron' } : {});
  expect(await kept()).toEqual([]);
});

test('what waited for an attempt whose time went on while the app was closed comes back to the user', async () => {
  await begin(MINUTE, BIOLOGY, 'heron');
  await type(0, { 2: { answer: 'a grey <big> heron' } });
  onSite().timestart -= 120;
  await restart();
  await sync().syncAll(site.getId());
  // The second sync must neither lose the refused answer nor add it again.
  await sync().syncAll(site.getId());
  // The text is handed out as HTML, so the angle brackets that were typed have to be escaped.
  expect(await refused()).toEqual([['a grey &lt;big&gt; heron', 'This attempt is finished.']]);
});

test('the password lies nowhere in the clear', async () => {
  const module = server.state.records.quizzes.find(({ settings }) => settings.password)!;
  // Lets the answer wait on the device; otherwise process would reject without a site.
  module.settings.allowoffline = true;
  await begin(MINUTE, BIOLOGY, 'heron');
  // Leaves out the word 'heron', which is the password here and would be found by the search
  // below.
  await type(0, { 2: { answer: 'a grey one' } });
  server.reached = false;
  await process();
  const database = site.getDb();
  // Asks SQLite for its tables instead of naming them, so tables added later are searched as well.
  const tables = await database.query<{ name: string }>("select name from sqlite_master where type = 'table'");
  const rows = await Promise.all(tables.map(({ name }) => database.getAllRecords(name)));
  // Shows that the search does find plain text; without it the two checks below would also pass on
  // empty tables.
  expect(JSON.stringify(rows)).toContain('a grey one');
  expect(JSON.stringify(rows)).not.toContain('"quizpassword');
  expect(JSON.stringify(rows)).not.toContain('heron"');

  // It has changed meanwhile: that says nothing of the answers.
  await process({ finish: true });
  server.reached = true;
  module.settings.password = 'newt';
  await sync().syncAll(site.getId());
  expect(await refused()).toEqual([['a grey one', 'This is not the password of the quiz.']]);
  expect(await quizzes().getAttempts(quiz.id)).toMatchObject([{ finishedOffline: false }]);
  // The next row is built with this password, and the refused answer goes along with the handing
  // in.
  preflight = { quizpassword: 'newt' };
  await process({ finish: true });
  expect([answersOnSite(2), onSite().state, await refused()]).toEqual([{ answer: 'a grey one' }, 'finished', []]);
});

test('after its time an attempt is handed in without what was typed too late, and some day not at all', async () => {
  const { records } = server.state;
  const { instance } = records.modules.find(({ name }) => name === ROOTS)!;
  Object.assign(records.quizzes.find(({ id }) => id === instance)!.settings, { timelimit: 600, grace: 3600 });
  await begin(ROOTS, MATHS);
  await type(0, { 1: { answer: '144' } });
  await process();
  await type(0, { 2: { answer: '1' } });
  // 700 seconds are past the limit of 600 but within the 4200 that limit and grace make together,
  // so the attempt is overdue and can still be handed in.
  onSite().timestart -= 700;
  // The list of attempts read before would otherwise still call it in progress.
  await quizzes().invalidateContent();
  expect((await quizzes().getAttempts(quiz.id)).at(-1)).toMatchObject({ state: 'overdue' });

  onSite().timestart -= 3600;
  // Now 4300 seconds have gone, more than 4200, and the site refuses for good.
  await expect(process({ finish: true })).rejects.toMatchObject({ errorcode: 'timeover' });
  // Goes back to 700 seconds. The state is set as well, whatever the failed try has made of it.
  Object.assign(onSite(), { state: 'overdue', timestart: onSite().timestart + 3600 });
  await process({ finish: true });
  expect(onSite().state).toBe('finished');
  // The second answer was typed in time but never sent before the limit, so it is left out.
  expect([answersOnSite(1), answersOnSite(2)]).toEqual([{ answer: '144' }, {}]);
});

test('only what was handed in is called so', async () => {
  const { records } = server.state;
  const { instance } = records.modules.find(({ name }) => name === ROOTS)!;
  Object.assign(records.quizzes.find(({ id }) => id === instance)!.settings, { timelimit: 600, grace: 3600 });
  // Set on the prototype, so it catches the messages whichever instance shows them.
  const said = vi.spyOn(CoreDomUtilsProvider.prototype, 'showToast');
  await begin(ROOTS, MATHS);
  // With a grace period the end of the time does not finish the attempt, so the message may only
  // speak of saving.
  await process({ timeup: true });
  expect(onSite().state).toBe('overdue');
  await process({ finish: true });

  await begin(EGGS);
  await type(0, { 2: { answer: '1' } });
  answerElsewhere(2, { answer: '0' });
  await process({ finish: true });
  expect(onSite().state).toBe('inprogress');
  // One word for each of the three calls of process. The last asked to finish, but the conflict in
  // slot 2 prevented it, so it too is only 'saved'.
  expect(said.mock.calls.map(([word]) => word)).toEqual(['core.saved', 'core.handedin', 'core.saved']);
});

test('an attempt with a question that only a browser can answer is handed in there', async () => {
  const { records } = server.state;
  const { instance } = records.modules.find(({ name }) => name === ROOTS)!;
  const stored = records.quizzes.find(({ id }) => id === instance)!;
  const getMessages = async () => {
    const summary = await quizzes().getAttemptSummary(quiz, attempt, preflight);
    return quizzes().getPreventSubmitMessages(quiz, attempt, summary, preflight);
  };
  await begin(ROOTS, MATHS);
  expect(await getMessages()).toEqual([]);
  // Ends the first attempt, so that the next begin starts one that contains the added question.
  onSite().state = 'finished';
  stored.pages = [...stored.pages, [{ type: 'essay', format: 'plain', text: 'Draw it.', takesFiles: true }]];
  await begin(ROOTS, MATHS);
  expect(await getMessages()).toEqual(['core.question.questionmessage']);
});

test('a save that ends while an attempt is handed in takes nothing back', async () => {
  await begin(EGGS);
  await type(0, { 2: { answer: '1' } });
  await process();
  server.control('delay', { function: 'mod_quiz_submit_answers', milliseconds: 100 });
  server.control('drop', { function: 'mod_quiz_submit_answers', when: 'before', times: 2 });
  const handingIn = process({ finish: true });
  // Goes on once the wish to finish is stored while its call is still delayed, so the save runs
  // right in between.
  await vi.waitFor(async () => expect(await sync().getStored(quiz.id)).toMatchObject([{ finished: true }]));
  // The save succeeds and the handing in fails. Clearing the stored row after the save would lose
  // the wish that the sync below needs.
  expect([await save(), await handingIn]).toEqual([true, false]);
  await sync().syncAll(site.getId());
  expect(onSite().state).toBe('finished');
});
