/*
 * Tests the feedback activity against a simulated site, from the search for the next page up to
 * forms shown in a page stack. Helpers at the top answer pages by the wording of their questions
 * and go through the sync service, as the form does. Tests cut the network with `server.reached`,
 * change the site's records directly, or act on the site past the app to play a second device.
 * Afterwards they compare what the site received with what the app still holds. Each test starts
 * its own app and site.
 */
import { TestBed } from '@angular/core/testing';
import type { FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isWaiting } from '@core/sync/row-state';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { LENA } from '@site/seed/course-plans';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { AddonModFeedbackHelperProvider } from './feedback-helper.service';
import { AddonModFeedbackSyncProvider } from './feedback-sync.service';
import { feedbackFeature } from './feedback.feature';
import type { AddonModFeedbackStoredPage } from './feedback.records';
import { AddonModFeedbackProvider } from './feedback.service';
import { findPage } from './form-pages';

const BIOLOGY = 2;
const [POND, WATCH] = ['Half a year at the pond', 'The morning watch'];

let server: TestSite;
let restart: () => Promise<CoreSite>;

beforeEach(async () => {
  // The parentheses are needed, since a statement that begins with a brace would be read as a
  // block.
  ({ server, restart } = await startApp([feedbackFeature, courseFeature, filepoolFeature, userFeature]));
});

/**
 * Looked up on each call instead of being kept, so that a test goes on after `restart` with the
 * instances that the TestBed has then.
 */
const feedbacks = () => TestBed.inject(AddonModFeedbackProvider);
const helper = () => TestBed.inject(AddonModFeedbackHelperProvider);
const sync = () => TestBed.inject(AddonModFeedbackSyncProvider);
const find = (wanted: string) => server.state.records.modules.find(({ name }) => name === wanted)!;
/**
 * Gives the site's own list and no copy: a test that changes an item in it changes the form on the
 * site.
 */
const itemsOf = (name: string) =>
  server.state.records.feedbacks.find(({ instance }) => instance === find(name).instance)!.items;

/** The answers by the ids of their questions, instead of the names. */
function idsOf(given: Record<string, FeedbackAnswers[number]>): FeedbackAnswers {
  // The wording must match exactly; an unknown question ends in an error here instead of an answer
  // that is silently dropped.
  const idOf = (name: string) => itemsOf(POND).find((item) => item.name === name)!.id;
  return Object.fromEntries(Object.entries(given).map(([name, value]) => [idOf(name), value]));
}

/**
 * With `known` at 0, the user has seen each page as not yet answered. A test about versions relies
 * on this or sets another value through `more`.
 */
const begun = () => {
  const place = { feedbackid: find(POND).instance, courseid: BIOLOGY, name: POND, known: 0 };
  return { ...place, goprevious: false, completed: false };
};

/**
 * Each call builds a page stack of its own, so two calls in one test behave like two tabs of the
 * same app.
 */
async function showForm() {
  const { nativeElement, componentInstance } = TestBed.createComponent(CorePageStack);
  await componentInstance.nav.setRoot('AddonModFeedbackFormPage', { module: find(POND), courseId: BIOLOGY });
  return { element: nativeElement as HTMLElement, nav: componentInstance.nav };
}

/** Answers a page as the form does, by the names of its questions. */
function answer(
  page: number,
  given: Record<string, FeedbackAnswers[number]>,
  more: Partial<AddonModFeedbackStoredPage> = {},
) {
  // `more` comes last and so overrides the defaults. The promise gives true when the page was sent
  // and false when it had to wait.
  return sync().submit({ ...begun(), page, responses: idsOf(given), text: '', ...more });
}

const [ALONE, THURSDAYS, WHERE, NEXT, STAY] = [
  'Have you been at the pond outside lessons?',
  'How many Thursdays were you there?',
  'Where did you go then?',
  'Where should we look next?',
  'What should stay as it is?',
];

function handInElsewhere(): void {
  // The position in the array is the page number, so the order matters. The calls go to the site
  // directly and leave no trace in the app's store; the third one hands the form in.
  [{ [ALONE]: 2, [THURSDAYS]: 4 }, { [NEXT]: 3 }, { [STAY]: 'The tea' }].forEach((given, page) => {
    const args = { feedbackid: find(POND).instance, page, responses: idsOf(given), goPrevious: false };
    server.control('act', { userid: LENA, function: 'mod_feedback_submit_page', args });
  });
}

test('the form leads past pages on which nothing is asked', () => {
  // Ids that can be divided by 10 become page breaks, so the form below has four pages, 0 to 3,
  // with the questions 1, 2, 3 and 4.
  const item = (id: number, dependitem = 0, dependvalue = '') =>
    ({ id, typ: id % 10 ? 'textfield' : 'pagebreak', dependitem, dependvalue }) as FeedbackItem;
  // The third question depends on the second, which depends on the first.
  const form = [item(1), item(10), item(2, 1, '3'), item(20), item(3, 2, 'yes'), item(30), item(4)];
  const lead = (answers: FeedbackAnswers, from: number, step: 1 | -1) => findPage(form, answers, from, step);
  // Without answers, pages 1 and 2 ask nothing and the way leads from 0 to 3. The answer 3 opens
  // page 1, alone or as one of several choices.
  expect([lead({}, 0, 1), lead({ 1: 3 }, 0, 1), lead({ 1: [1, 3] }, 0, 1)]).toEqual([3, 1, 1]);
  // In the second case question 2 holds the right answer for question 3, but is not asked itself,
  // since question 1 was answered with 2. So page 2 is skipped along with page 1, and the way back
  // from 3 ends at 0.
  expect([lead({ 1: 3, 2: 'yes' }, 1, 1), lead({ 1: 2, 2: 'yes' }, 3, -1)]).toEqual([2, 0]);
  // No page lies beyond either end.
  expect([lead({}, 3, 1), lead({}, 0, -1)]).toEqual([undefined, undefined]);
});

// Both changes strike page 2, where the user would go on after pages 0 and 1. Cutting the list
// after seven items leaves page 1 as the nearest one. Doubling the break at index 7 leaves page 2
// empty, and its question moves one page on.
test.each([
  ['was taken out', (items: FeedbackItem[]) => items.slice(0, 7), NEXT],
  ['asks nothing any more', (items: FeedbackItem[]) => items.toSpliced(7, 0, items[7]), STAY],
])('a form whose page %s goes on at the nearest one', async (_, change, question) => {
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 });
  await answer(1, { [NEXT]: 3 });
  const { instance } = find(POND);
  const feedback = server.state.records.feedbacks.find((other) => other.instance === instance)!;
  feedback.items = change(feedback.items);
  const { element } = await showForm();
  await vi.waitFor(() => expect(element.querySelector('addon-mod-feedback-question')?.textContent).toContain(question));
  // In both cases the page shown is the last one that asks something, so it offers to hand the
  // form in.
  expect(element.querySelector('.core-actions')?.textContent).toContain('save_entries');
});

test('answers keep the kind of their question, and what is missing or out of range is marked', async () => {
  const items = itemsOf(POND)
    .slice(0, 4)
    .map((item) => helper().getItemForm(item, false));
  const [label, alone, thursdays, seen] = items;
  expect(label.presentation).toContain('/pluginfile.php/');
  const read = () => Object.values(helper().getPageItemsResponses(items));
  const marks = () => items.map(({ isEmpty, hasError }) => [isEmpty(), hasError()]);
  // Three values for four items, since a label takes no answer. The question with several choices
  // gives a list even when nothing is ticked.
  expect(read()).toEqual(['', '', []]);
  // Each pair is `isEmpty` and `hasError`. Only the two questions in the middle must be answered,
  // so the last one is not marked although it is empty.
  expect(marks()).toEqual([
    [false, false],
    [true, false],
    [true, false],
    [false, false],
  ]);
  alone.value.set('2');
  thursdays.value.set('13');
  // Choices count from 1, so the one at index 1 is read as 2.
  seen.choices[1].checked.set(true);
  expect(read()).toEqual([2, 13, [2]]);
  expect(marks()).toEqual([
    [false, false],
    [false, false],
    [false, true],
    [false, false],
  ]);
  // Text that is no number is neither cut to 10 nor lost: it is read as typed and marked as an
  // error.
  thursdays.value.set('10-12');
  expect(read()).toEqual([2, '10-12', [2]]);
  expect(marks()[2]).toEqual([false, true]);
  // Zero is a proper answer and must not pass for a missing one.
  thursdays.value.set('0');
  expect(read()).toEqual([2, 0, [2]]);
  expect(marks().flat()).not.toContain(true);
});

test('a form that was downloaded goes on without a network, over a restart, and arrives as a whole', async () => {
  const { id, instance } = find(POND);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, BIOLOGY, true);
  const progress = () => helper().getProgress(instance);
  expect(await progress()).toMatchObject({ page: 0, answers: {}, completed: false });
  // A page without required questions would be handed in with it.
  expect(server.control('calls', { function: 'mod_feedback_submit_page' })).toEqual([]);

  // From here until the site is reached again, progress has to come from the download and from the
  // stored pages.
  server.reached = false;
  expect(await answer(0, { [ALONE]: 1, [THURSDAYS]: 3 })).toBe(false);
  expect(await answer(1, { [WHERE]: 'The reeds', [NEXT]: 2 }, { goprevious: true })).toBe(false);
  await restart();
  // The user went back from page 1, so the form goes on at page 0, yet the answers of both pages
  // are kept.
  expect(await progress()).toMatchObject({ page: 0, completed: false });
  expect(Object.values((await progress()).answers)).toEqual([1, 3, 'The reeds', 2]);
  // Answers page 0 anew while its first version still waits; going forward now leads to page 1
  // again.
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 });
  expect((await progress()).page).toBe(1);

  await answer(1, { [NEXT]: 3 });
  await answer(2, { [STAY]: 'The tea' }, { completed: true });
  // Handed in on the device only: `completed` is true while the page to go on with is 0 already.
  expect(await progress()).toMatchObject({ page: 0, completed: true });

  server.reached = true;
  await sync().syncStored(instance);
  const response = server.state.records.feedbackResponses.findLast(({ feedbackid }) => feedbackid === instance)!;
  expect(Object.values(response.answers)).toEqual(expect.arrayContaining([2, 3, 'The tea']));
  // Once the site has the form, nothing of it is laid over the progress any more, and `completed`
  // is false again.
  expect(await progress()).toMatchObject({ page: 0, answers: {}, completed: false });
  expect(await feedbacks().getFeedbackAccessInformation(instance)).toMatchObject({ cansubmit: false });
});

test('a form that is open in one tab is not opened in another one, too', async () => {
  const first = await showForm();
  await vi.waitFor(() => expect(first.element.querySelector('.core-number')).toBeTruthy());
  const second = await showForm();
  // The second form closes itself, which leaves its stack empty, while the first one stays open.
  await vi.waitFor(() => expect(second.nav.pages()).toEqual([]));
  expect(first.nav.pages()).toHaveLength(1);
  // Whoever reads elsewhere what was not sent is led to it, too.
  await sync().store.keepDraft({ ...begun(), page: 0, responses: {}, text: 'Three' });
  const [{ openForm }] = await sync().getUnsent(TestBed.inject(CoreSitesProvider).getCurrentSiteId());
  // Compares by identity, and a failure prints a boolean instead of a whole page object.
  expect(openForm === first.nav.top()).toBe(true);
});

test('pages that wait go before the one that is sent now', async () => {
  const { instance } = find(POND);
  server.reached = false;
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 });
  server.reached = true;
  // The network is back, but page 0 still waits. `submit` sends it first and then page 1, which
  // the order of the calls below shows.
  expect(await answer(1, { [NEXT]: 3 })).toBe(true);
  const calls = server.control('calls', { function: 'mod_feedback_submit_page' }) as readonly { args: unknown }[];
  expect(calls).toMatchObject([{ args: { page: 0 } }, { args: { page: 1 } }]);
  expect(await helper().getProgress(instance)).toMatchObject({ page: 2 });
});

test('a form is handed in once its user has chosen between what was answered here and elsewhere', async () => {
  const { instance: feedbackid } = find(POND);
  server.reached = false;
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 }, { text: 'Three' });
  await answer(1, { [NEXT]: 3 });
  await answer(2, { [STAY]: 'The tea' }, { completed: true });
  server.reached = true;
  const responses = idsOf({ [ALONE]: 2, [THURSDAYS]: 4 });
  const args = { feedbackid, page: 0, responses, goPrevious: false };
  // The site now has a version of page 0 that the stored row, with `known` at 0, has not seen.
  server.control('act', { userid: LENA, function: 'mod_feedback_submit_page', args });
  await sync().syncStored(feedbackid);
  const progress = await helper().getProgress(feedbackid);
  // Page 2 would hand the form in, but does not leave while page 0 is refused, so the form does
  // not count as completed.
  expect(progress).toMatchObject({ replaced: [0], completed: false, isUndecided: true });
  // The 4 was given elsewhere and is the newer version; the 3 from this device stands in the
  // refused work.
  expect(helper().describeAnswered(progress, 0)).toContain('4');
  const [work] = await sync().getRefused(feedbackid);
  expect(work).toMatchObject({ isReplaced: true, text: 'Three' });
  // Choosing the version from this device lifts the hold, and the next sync can bring the
  // remaining pages to the site.
  await work.sendAgain();
  await sync().syncStored(feedbackid);
  const response = server.state.records.feedbackResponses.findLast((other) => other.feedbackid === feedbackid)!;
  expect(Object.values(response.answers)).toEqual(expect.arrayContaining([2, 3, 'The tea']));
});

test('whoever goes on from a page that was answered elsewhere meanwhile is led to both versions', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => {} });
  const { nativeElement, componentInstance } = TestBed.createComponent(CorePageStack);
  const element = nativeElement as HTMLElement;
  const { nav } = componentInstance;
  const params = { module: find(POND), courseId: BIOLOGY };
  // The index page lies below the form, so there is a page to be led back to.
  await nav.setRoot('AddonModFeedbackIndexPage', params);
  await nav.push('AddonModFeedbackFormPage', params);
  const number = await vi.waitFor(() => {
    const field = element.querySelector<HTMLInputElement>('.core-number');
    expect(field).toBeTruthy();
    return field!;
  });
  const responses = idsOf({ [ALONE]: 2, [THURSDAYS]: 4 });
  const args = { feedbackid: find(POND).instance, page: 0, responses, goPrevious: false };
  // Must follow the wait for the field: the form has then loaded page 0 as unanswered, and the
  // other version appears behind its back.
  server.control('act', { userid: LENA, function: 'mod_feedback_submit_page', args });
  number.value = '7';
  // Setting `value` from code fires no event, so the form would not notice the 7 without this one.
  number.dispatchEvent(new Event('input', { bubbles: true }));
  element.querySelector<HTMLInputElement>('[type=radio]')!.click();
  const buttons = [...element.querySelectorAll<HTMLElement>('page-addon-mod-feedback-form ion-button')];
  buttons.find(({ textContent }) => textContent!.includes('next_page'))!.click();
  await vi.waitFor(() => {
    // Runs change detection on each attempt, so that what has loaded meanwhile gets into the page
    // before it is checked.
    TestBed.tick();
    expect(nav.top()!.name).toBe('AddonModFeedbackIndexPage');
    const versions = [...element.querySelectorAll('core-refused-work core-words')];
    // The 7 typed here comes first, then the 4 from elsewhere.
    expect(versions.map(({ textContent }) => textContent!.match(/[47]/)?.[0])).toEqual(['7', '4']);
  });
});

test('what was typed in a form that was handed in elsewhere stands with the activity, and its user can discard it', async () => {
  const { instance: feedbackid } = find(POND);
  // Typed but never submitted: a draft does not wait to be sent.
  await sync().store.keepDraft({ ...begun(), page: 1, responses: idsOf({ [NEXT]: 2 }), text: 'The reeds' });
  const feedback = server.state.records.feedbacks.find(({ instance }) => instance === feedbackid)!;
  feedback.isRepeated = true;
  handInElsewhere();
  // Who answers once more begins with the first page.
  expect(await helper().getProgress(feedbackid)).toMatchObject({ page: 0 });

  // Now the form takes no second response, so the draft has nowhere to go and is shown with the
  // activity as refused.
  feedback.isRepeated = false;
  const { nativeElement, componentInstance } = TestBed.createComponent(CorePageStack);
  await componentInstance.nav.setRoot('AddonModFeedbackIndexPage', { module: find(POND), courseId: BIOLOGY });
  await vi.waitFor(() => {
    TestBed.tick();
    expect(nativeElement.querySelector('core-refused-work')?.textContent).toContain('The reeds');
  });
  const [work] = await sync().getRefused(feedbackid);
  await work.discard();
  expect(await sync().getUnsent(TestBed.inject(CoreSitesProvider).getCurrentSiteId())).toEqual([]);
});

test('the user decides once about all pages that waited when the form was handed in elsewhere', async () => {
  const { instance } = find(POND);
  const siteId = TestBed.inject(CoreSitesProvider).getCurrentSiteId();
  server.reached = false;
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 }, { text: 'Three' });
  await answer(1, { [NEXT]: 3 }, { text: 'The reeds' });
  await answer(2, { [STAY]: 'The boat' }, { text: 'The boat', completed: true });
  server.reached = true;
  // None of the three waiting pages can be accepted any more, because the site has the whole form
  // already.
  handInElsewhere();
  await sync().syncStored(instance);
  const text = '<div>Three</div><div>The reeds</div><div>The boat</div>';
  const reason = 'You have handed in this form already.';
  // One entry for three rows: `getWhole` names only the feedback, so their texts are joined in the
  // order of the pages.
  expect([await sync().getRefused(instance), await sync().getUnsent(siteId)]).toMatchObject([
    [{ text, reason }],
    [{ text, name: POND }],
  ]);
  // Nothing leaves by itself any more.
  expect((await sync().getStored(instance)).filter(isWaiting)).toEqual([]);
  // The form, which a reload opens again, does not thank for what was refused.
  const { componentInstance } = TestBed.createComponent(CorePageStack);
  const params = { module: find(POND), courseId: BIOLOGY };
  await componentInstance.nav.setRoot('AddonModFeedbackIndexPage', params);
  await componentInstance.nav.push('AddonModFeedbackFormPage', params);
  await vi.waitFor(() => expect(componentInstance.nav.top()!.name).toBe('AddonModFeedbackIndexPage'));
  const [work] = await sync().getRefused(instance);
  // Sending again changes nothing on the site, so the pages are refused once more, again as a
  // single entry with the same text.
  await work.sendAgain();
  const [again, ...others] = await sync().getRefused(instance);
  expect([again.text, others]).toEqual([text, []]);
  await again.discard();
  await sync().syncStored(instance);
  // Discarding that one entry removes the rows of all three pages.
  expect(await sync().getStored(instance)).toEqual([]);
});

test('a site without versions of the pages gets them as before', async () => {
  server.reached = false;
  // Null stands for a site that tells no versions. `send` passes it on as undefined, and no
  // `known` arrives with the page.
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 }, { known: null });
  server.reached = true;
  await sync().syncStored(find(POND).instance);
  const [{ args }] = server.control('calls', { function: 'mod_feedback_submit_page' }) as readonly { args: object }[];
  expect(args).not.toHaveProperty('known');
});

test('a form that has changed on the site stays here, and its writer hears of it', async () => {
  server.reached = false;
  await answer(0, { [ALONE]: 2, [THURSDAYS]: 3 });
  server.reached = true;
  // The fourth item is on page 0 and was left unanswered. Now that it is required, the site
  // answers with `jumpto` 0 for page 0, which `send` takes as refused.
  itemsOf(POND)[3].required = true;
  const { instance } = find(POND);
  await sync().syncStored(instance);
  expect(await sync().getRefused(instance)).toMatchObject([{ reason: 'addon.mod_feedback.formhaschanged' }]);
  // The refused page is the one to go on with, so the user can fill in what is missing.
  expect((await helper().getProgress(instance)).page).toBe(0);
});

test('teachers take the responses of every group with them', async () => {
  await signIn(server, DEMO_ACCOUNTS.teacher);
  const { id, instance, courseid } = find(WATCH);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, courseid, true);
  // All numbers below must come from the download, for all participants and for a single group.
  server.reached = false;
  const gate = server.state.records.groups.find(({ name }) => name === 'The gate')!.id;
  const count = async (group: number) => [
    (await feedbacks().getAllResponsesAnalysis(instance, group)).attempts.length,
    (await feedbacks().getAllNonRespondents(instance, group)).users.length,
    (await feedbacks().getAnalysis(instance, group)).completedCount,
  ];
  // Each row holds named responses, people without a response, and the count of completed forms.
  // The 45 named responses take three pages of 20, 20 and 5, so each of those pages must have been
  // downloaded.
  expect([await count(0), await count(gate)]).toEqual([
    [45, 2, 70],
    [15, 0, 15],
  ]);
});

// The last two addresses share a script, and `showcompleted` alone decides between the list and a
// single response.
test.each([
  ['complete.php?id=', 'AddonModFeedbackFormPage', {}],
  ['print.php?id=', 'AddonModFeedbackFormPage', { preview: true }],
  ['analysis.php?id=', 'AddonModFeedbackIndexPage', { tab: 'analysis' }],
  ['show_nonrespondents.php?id=', 'AddonModFeedbackNonRespondentsPage', {}],
  ['show_entries.php?id=', 'AddonModFeedbackRespondentsPage', {}],
  ['show_entries.php?showcompleted=1&id=', 'AddonModFeedbackAttemptPage', {}],
])('the address %s opens the page %s', async (address, page, params) => {
  const site = await signIn(server, DEMO_ACCOUNTS.teacher);
  // Replaced so that nothing is opened; the test looks only at what the handler asks for.
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue();
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => {} });
  const { id, instance } = find(POND);
  const [{ action }] = await TestBed.inject(CoreContentLinksDelegate).getActionsFor(
    `${site.getURL()}/mod/feedback/${address}${id}`,
  );
  await action(site.getId());
  // The page of a single response is found by module and feedback, the others by course. Further
  // parameters are allowed, since only the named ones are compared.
  const place = page === 'AddonModFeedbackAttemptPage' ? { moduleId: id, feedbackId: instance } : { courseId: BIOLOGY };
  expect(goInSite).toHaveBeenCalledWith(
    undefined,
    page,
    expect.objectContaining({ ...place, ...params }),
    site.getId(),
  );
});
