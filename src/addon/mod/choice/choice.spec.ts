/*
 * Runs the choice page and its sync service against a test site whose records the tests change
 * directly. `choose` writes a pick past the app, as if it were made on another device, and `open`
 * renders the page from whatever the site holds by then. The order of the two therefore decides
 * what the page knows. `restart` stands for leaving the app and coming back, after which the page
 * has to be opened again. The last tests skip the page and give rows straight to the sync service.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { StoredChoice } from '@site/features/choice';
import { DANIEL, LENA } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { AddonModChoiceSyncProvider } from './choice-sync.service';
import { choiceFeature } from './choice.feature';
import { AddonModChoiceProvider } from './choice.service';

const BIOLOGY = 2;
const WALK = 'Which day for the night walk?';
const DAY = 24 * 60 * 60;

let server: TestSite;
let restart: () => Promise<unknown>;
let element: HTMLElement;

beforeEach(async () => {
  ({ server, restart } = await startApp([courseFeature, filepoolFeature, choiceFeature]));
});

function moduleOf(name: string) {
  return server.state.records.modules.find((module) => module.name === name)!;
}

/**
 * Found through the module, because the helpers know an activity by its name and the two records
 * share the instance.
 */
function choiceOf(name: string): StoredChoice {
  return server.state.records.choices.find(({ instance }) => instance === moduleOf(name).instance)!;
}

/** On the site. */
function choose(userid: number, option: number): void {
  server.state.records.choiceResponses.push({ userid, optionid: choiceOf(WALK).options[option].id });
}

/**
 * Changes to the site belong before this call if the page is to show them. The helpers below look
 * into the element of the page opened last.
 */
async function open(name: string): Promise<void> {
  const fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModChoiceIndexPage', { module: moduleOf(name), courseId: BIOLOGY });
  await vi.waitFor(() => expect(element.querySelector('.core-column')).toBeTruthy());
  await fixture.whenStable();
}

const options = () => [...element.querySelectorAll<HTMLInputElement>('input[name=option]')];
const buttons = () => [...element.querySelectorAll('ion-button')].map((button) => button.textContent!.trim());
const saves = () => buttons().includes('addon.mod_choice.savemychoice');
const removes = () => buttons().includes('addon.mod_choice.removemychoice');
const seesResults = () => !!element.querySelector('canvas');

interface Circumstances extends Partial<StoredChoice['settings']> {
  answered?: boolean;
  /** Seconds from now. */
  opens?: number;
  closes?: number;
}

test.each<[string, Circumstances, object]>([
  ['open', {}, { options: 3, isEnabled: true, saves: true, removes: false, seesResults: true }],
  ['not open yet', { opens: DAY }, { options: 0, saves: false, removes: false, seesResults: true }],
  ['shown before it opens', { opens: DAY, showpreview: true }, { options: 3, isEnabled: false, saves: false }],
  ['closed', { closes: -DAY }, { options: 3, isEnabled: false, saves: false, removes: false }],
  ['answered', { answered: true }, { isEnabled: true, saves: true, removes: true, seesResults: true }],
  ['answered for good', { answered: true, allowupdate: false }, { isEnabled: false, saves: false, removes: false }],
  ['without results', { showresults: 'never' }, { saves: true, seesResults: false }],
  ['with results for those who chose', { showresults: 'answered' }, { saves: true, seesResults: false }],
])('what the user may do when the choice is %s', async (_, { answered, opens, closes, ...settings }, expected) => {
  const now = server.state.now();
  // Object.assign skips undefined, so a case without `opens` or `closes` keeps the times of the
  // seed. With `closes: -DAY` the choice ended 86400 seconds before the site's own time.
  Object.assign(
    choiceOf(WALK).settings,
    settings,
    opens && { timeopen: now + opens },
    closes && { timeclose: now + closes },
  );
  if (answered) {
    choose(LENA, 1);
  }
  await open(WALK);
  const [first] = options();
  // Without options there is no first one, and isEnabled is undefined. Cases list just the keys
  // they care about, since toMatchObject ignores the others.
  const found = { options: options().length, isEnabled: first && !first.disabled, saves: saves(), removes: removes() };
  expect({ ...found, seesResults: seesResults() }).toMatchObject(expected);
});

test('a place that somebody else took is refused and shows as full, and the earlier choice stands', async () => {
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(undefined);
  choose(LENA, 1);
  await open(WALK);
  // Comes after the page was read, so the first option is still enabled there and the refusal has
  // to come from the site.
  choose(DANIEL, 0);
  options()[0].click();
  // Renders the mark before the save button is looked up and clicked.
  TestBed.tick();
  element.querySelector<HTMLElement>('.core-actions ion-button')!.click();
  await vi.waitFor(() => expect(options()[0].disabled).toBe(true));
  expect(showError.mock.calls[0][0]).toMatchObject({ errorcode: 'full' });
  expect(element.textContent).toContain('addon.mod_choice.full');
  expect(saves()).toBe(true);
  // The mark on the full option can no longer be saved, so the page falls back to the saved pick,
  // the second option.
  expect(options().map(({ checked }) => checked)).toEqual([false, true, false]);
});

test('a closed choice does not take what was only marked for a choice', async () => {
  await open(WALK);
  options()[1].click();
  // One second after the start of 1970 is long past, yet above 0, which would mean that the choice
  // has no end.
  choiceOf(WALK).settings.timeclose = 1;
  await restart();
  await open(WALK);
  expect(element.textContent).toContain('addon.mod_choice.expired');
  expect(element.textContent).not.toContain('addon.mod_choice.yourselection');
  // The site has no pick of this user, so once the mark is ruled out nothing is left to show as
  // checked.
  expect(options().some(({ checked }) => checked)).toBe(false);
});

test('what was marked outlives a restart, and stands beside what was chosen elsewhere meanwhile', async () => {
  const checked = () => options().map((option) => option.checked);
  await open(WALK);
  options()[1].click();
  await restart();
  await open(WALK);
  expect(checked()).toEqual([false, true, false]);

  // The mark was made while the site had no pick. Now it has the third option, so the page shows
  // that one and offers the mark as an older draft until its button is clicked.
  choose(LENA, 2);
  await restart();
  await open(WALK);
  expect(checked()).toEqual([false, false, true]);
  expect(element.querySelector('core-older-draft')!.textContent).toContain('Wednesday');
  element.querySelector<HTMLElement>('core-older-draft ion-button')!.click();
  await vi.waitFor(() => expect(checked()).toEqual([false, true, false]));
});

test('whoever has picked the same elsewhere meanwhile has nothing to decide', async () => {
  const { instance: choiceid } = moduleOf(WALK);
  const responses = [choiceOf(WALK).options[1].id];
  const row = { choiceid, userid: LENA, courseid: BIOLOGY, name: WALK, responses, deleting: false, timecreated: 1 };
  choose(LENA, 1);
  // The row claims that nothing was picked before, although the site already holds the very option
  // it sends. findSame compares the sorted ids and finds them equal.
  expect(await TestBed.inject(AddonModChoiceSyncProvider).submit({ ...row, known: [], text: '' })).toBe(true);
});

test('a pick is not taken back when its user has chosen anew elsewhere', async () => {
  const { instance: choiceid } = moduleOf(WALK);
  const [first, second] = choiceOf(WALK).options.map(({ id }) => id);
  // Looks into the records at each call, so it shows what the submit before it has left on the
  // site.
  const picked = () => server.state.records.choiceResponses.filter(({ optionid }) => optionid === second);
  const row = { choiceid, userid: LENA, courseid: BIOLOGY, name: WALK, responses: [], deleting: true, timecreated: 1 };
  const road = TestBed.inject(AddonModChoiceSyncProvider);
  choose(LENA, 0);
  // Lets the device remember the first option as the pick, before the site's record is changed to
  // the second.
  await TestBed.inject(AddonModChoiceProvider).getOptions({ id: choiceid, course: BIOLOGY });
  server.state.records.choiceResponses.pop();
  choose(LENA, 1);
  // What the device remembers does not count.
  server.control('drop', { function: 'mod_choice_get_options', when: 'before' });
  // The fresh reading is dropped. Had the remembered answer been used instead, its [first] would
  // have matched `known` and the newer pick would have been deleted.
  expect(await road.submit({ ...row, known: [first], text: '' })).toBe(false);
  expect(picked()).toMatchObject([{ userid: LENA }]);
  // With a fresh answer the pick is [second], which is neither in `known` nor in `responses`, so
  // the removal is refused. The next row knows the second option and goes through.
  expect(await road.submit({ ...row, known: [first], text: '' })).toBe(false);
  expect(picked()).toMatchObject([{ userid: LENA }]);
  expect(await road.submit({ ...row, known: [second], text: '' })).toBe(true);
  expect(picked()).toEqual([]);

  // The answer to the pick was lost, so it still waits when its user takes it back.
  server.control('drop', { function: 'mod_choice_submit_responses', when: 'after', times: 2 });
  // `known` is still empty, as the user never saw the pick confirmed. Just `responses` names the
  // second option, and that is what lets refuseUnseen accept the removal.
  const pick = { ...row, responses: [second], known: [], text: '' };
  // The site has carried out the pick by now and the answer alone is missing, so submit reports a
  // failure.
  expect(await road.submit({ ...pick, deleting: false })).toBe(false);
  expect(await road.submit(pick)).toBe(true);
  expect(picked()).toEqual([]);
});
