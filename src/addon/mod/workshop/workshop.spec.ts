import { TestBed } from '@angular/core/testing';
import type { SiteFile } from '@contract/common';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { CoreCronDelegate } from '@core/sync/cron-delegate.service';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { AddonModWorkshopSubmissionSync } from './submission-sync.service';
import { AddonModWorkshopHelperProvider } from './workshop-helper.service';
import { workshopFeature } from './workshop.feature';
import { AddonModWorkshopProvider } from './workshop.service';

const [POEM, ANIMAL, LETTER, STORM] = [
  'A poem for the pond',
  'Describe it, and let others draw it',
  'A letter to the writer',
  'The storm, told by eleven',
];

let server: TestSite;
let site: CoreSite;
let element: HTMLElement;

beforeEach(async () => {
  ({ server, site } = await startApp([courseFeature, filepoolFeature, userFeature, workshopFeature]));
});

const moduleOf = (name: string) => server.state.records.modules.find((module) => module.name === name)!;
const road = () => TestBed.inject(AddonModWorkshopSubmissionSync);
const workshopOf = (name: string) =>
  TestBed.inject(AddonModWorkshopProvider).getWorkshop(moduleOf(name).courseid, moduleOf(name).id);
const own = async (name: string) =>
  TestBed.inject(AddonModWorkshopHelperProvider).getUserSubmission(await workshopOf(name), site.getId());

async function handIn(title: string, attachments: CoreRowFiles | null = null): Promise<void> {
  const row = road().makeRow(await workshopOf(POEM), await own(POEM), site.getId());
  await road().submit({ ...row, title, content: '<p>Wet.</p>', attachments });
}

async function open(name: string): Promise<void> {
  const fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  const { courseid: courseId } = moduleOf(name);
  await fixture.componentInstance.nav.setRoot('AddonModWorkshopIndexPage', { module: moduleOf(name), courseId });
  await vi.waitFor(() => expect(element.querySelector('.core-column')).toBeTruthy());
  await fixture.whenStable();
}

test('a deletion waits for the site, and is taken back with what was changed before', async () => {
  await handIn('Newt');
  const titles = () => server.state.records.workshopSubmissions.map(({ title }) => title);
  const remove = async () => road().deleteSubmission(await workshopOf(POEM), (await own(POEM))!, site.getId());
  const undo = async (shown = own(POEM)) =>
    road().undoDeleteSubmission(await workshopOf(POEM), (await shown)!, site.getId());
  server.reached = false;
  expect(await remove()).toBe(false);
  expect(await own(POEM)).toMatchObject({ title: 'Newt', deleted: true });
  await undo();
  expect(await own(POEM)).toMatchObject({ title: 'Newt', deleted: false });

  await handIn('Toad');
  await remove();
  expect(await own(POEM)).toMatchObject({ title: 'Toad', deleted: true, offline: true });
  await undo();
  expect(await own(POEM)).toMatchObject({ title: 'Toad', deleted: false, offline: true });
  server.reached = true;
  await road().syncAll(site.getId());
  expect(titles()).toContain('Toad');

  server.control('drop', { function: 'mod_workshop_delete_submission', when: 'after', times: 2 });
  expect([await remove(), titles()]).toEqual([false, expect.not.arrayContaining(['Toad'])]);
  await undo();
  expect([await own(POEM), titles()]).toMatchObject([{ title: 'Toad' }, expect.arrayContaining(['Toad'])]);

  server.reached = false;
  await remove();
  server.reached = true;
  const call = 'mod_workshop_delete_submission';
  server.control('calls', { clear: true });
  server.control('delay', { function: call, milliseconds: 200 });
  const shown = await own(POEM);
  const sending = road().syncAll(site.getId());
  await vi.waitFor(() => expect(server.control('calls', { function: call })).toHaveLength(1), { interval: 5 });
  await Promise.all([undo(Promise.resolve(shown)), sending]);
  expect([await own(POEM), titles()]).toMatchObject([{ title: 'Toad' }, expect.arrayContaining(['Toad'])]);

  await remove();
  expect(titles()).not.toContain('Toad');
  expect(await own(POEM)).toBeUndefined();
});

test.each<[string, when: 'before' | 'after']>([
  ['never left', 'before'],
  ['has arrived without an answer', 'after'],
])('nothing is uploaded to delete a submission that %s', async (_, when) => {
  letUploadsThrough();
  server.control('drop', { function: 'mod_workshop_add_submission', when, times: 2 });
  await handIn('Newt', [TestBed.inject(CoreChosenFiles).keep(new File(['Here lives the newt.'], 'map.txt'))]);
  const titles = () => server.state.records.workshopSubmissions.map(({ title }) => title);
  expect(titles().includes('Newt')).toBe(when === 'after');
  const { length } = server.state.records.drafts;
  vi.spyOn(TestBed.inject(CoreCronDelegate), 'mayBeLarge').mockResolvedValue(false);
  server.reached = false;
  await road().deleteSubmission(await workshopOf(POEM), (await own(POEM))!, site.getId());
  server.reached = true;
  await road().syncAll(site.getId());
  expect([titles().includes('Newt'), await own(POEM), server.state.records.drafts]).toEqual([
    false,
    undefined,
    expect.objectContaining({ length }),
  ]);
});

test.each([
  ['comes back with its files, of which the device has a copy', true],
  ['waits with the reason when its files are nowhere any more', false],
])('a submission that the site had deleted when that was taken back %s', async (_, hasCopy) => {
  letUploadsThrough();
  const map = TestBed.inject(CoreChosenFiles).keep(new File(['Here lives the newt.'], 'map.txt'));
  await own(POEM);
  await handIn('Newt', [map]);
  const shown = (await own(POEM))!;
  const [{ fileurl }] = shown.attachmentfiles as readonly SiteFile[];
  await (hasCopy && TestBed.inject(CoreFilepoolProvider).downloadPath(site.getId(), fileurl));
  server.control('drop', { function: 'mod_workshop_delete_submission', when: 'after', times: 2 });
  const workshop = await workshopOf(POEM);
  expect(await road().deleteSubmission(workshop, shown, site.getId())).toBe(false);
  await road().undoDeleteSubmission(workshop, (await own(POEM))!, site.getId());

  const [refused] = await road().getRefused(workshop.id);
  expect((await own(POEM))?.attachmentfiles).toEqual(
    hasCopy ? [expect.objectContaining({ filename: 'map.txt' })] : undefined,
  );
  expect(refused?.reason).toBe(hasCopy ? undefined : 'addon.mod_workshop.submissiongone');
});

test('whoever has changed the text of a submission that was deleted elsewhere hears of that, and can hand it in', async () => {
  letUploadsThrough();
  await handIn('Newt', [TestBed.inject(CoreChosenFiles).keep(new File(['Here lives the newt.'], 'map.txt'))]);
  const { id: submissionid } = (await own(POEM))!;
  server.reached = false;
  await handIn('Toad');
  server.reached = true;
  const args = { submissionid };
  server.control('act', { userid: site.getUserId(), function: 'mod_workshop_delete_submission', args });
  await road().syncAll(site.getId());
  expect(await road().getRefused(moduleOf(POEM).instance)).toMatchObject([
    { reason: 'addon.mod_workshop.submissiongone', text: expect.stringContaining('Toad') },
  ]);
  await handIn('Toad', []);
  expect([await own(POEM), await road().getRefused(moduleOf(POEM).instance)]).toMatchObject([{ title: 'Toad' }, []]);
});

test('what was handed in elsewhere meanwhile is not replaced by a first submission', async () => {
  expect(await own(POEM)).toBeUndefined();
  server.reached = false;
  await handIn('Newt');
  server.reached = true;
  const [{ workshopid }] = await road().getStored(moduleOf(POEM).instance);
  const args = { workshopid, title: 'Toad', content: 'Dry.' };
  server.control('act', { userid: site.getUserId(), function: 'mod_workshop_add_submission', args });
  await road().syncAll(site.getId());
  expect(await own(POEM)).toMatchObject({ title: 'Toad' });
  const [refused] = await road().getRefused(workshopid);
  expect(refused).toMatchObject({ isReplaced: true, text: '<p><strong>Newt</strong></p><p>Wet.</p>' });
  await refused.sendAgain();
  expect(await own(POEM)).toMatchObject({ title: 'Newt' });
});

test('whoever deletes what waits does not delete what was handed in elsewhere meanwhile', async () => {
  expect(await own(POEM)).toBeUndefined();
  server.reached = false;
  await handIn('Newt');
  server.reached = true;
  const args = { workshopid: moduleOf(POEM).instance, title: 'Toad', content: 'Dry.' };
  server.control('act', { userid: site.getUserId(), function: 'mod_workshop_add_submission', args });
  await TestBed.inject(AddonModWorkshopProvider).invalidateContent();
  expect(await road().deleteSubmission(await workshopOf(POEM), (await own(POEM))!, site.getId())).toBe(false);
  expect(server.state.records.workshopSubmissions.map(({ title }) => title)).toContain('Toad');
});

test.each([
  [POEM, ['noyoursubmission', 'createsubmission', 'areainstructauthors']],
  [ANIMAL, ['areainstructreviewers', 'assignedassessments', 'notassessed', 'assessedsubmission']],
  [LETTER, ['conclusion', 'submissiongrade', 'gradinggrade', 'publishedsubmissions']],
])('what an author finds in “%s”', async (name, texts) => {
  await open(name);
  for (const text of texts) {
    expect(element.textContent).toContain(`addon.mod_workshop.${text}`);
  }
});

test('the phase that the user looks at stays until the workshop goes on', async () => {
  await open(LETTER);
  const { instance: workshopId } = moduleOf(LETTER);
  const change = async (settings: object) => {
    Object.assign(server.state.records.workshops.find(({ instance }) => instance === workshopId)!.settings, settings);
    await TestBed.inject(AddonModWorkshopProvider).invalidateContent();
    TestBed.inject(CoreEventsProvider).trigger(AddonModWorkshopProvider.SUBMISSION_CHANGED, { workshopId });
  };
  const title = () => element.querySelector('.core-row strong')!.textContent;
  const rows = [...element.querySelectorAll('button')];
  rows.find(({ textContent }) => textContent!.includes('mod_workshop.submissiongrade'))!.click();
  await vi.waitFor(() => expect(title()).toBe('Handing in'));
  await change({ instructauthors: 'Ask two questions.' });
  await vi.waitFor(() => expect(element.textContent).toContain('Ask two questions.'));
  expect(title()).toBe('Handing in');
  await change({ phase: AddonModWorkshopProvider.PHASE_EVALUATION });
  await vi.waitFor(() => expect(title()).toBe('Working out the grades'));
});

test.each([
  ['an author', DEMO_ACCOUNTS.learner, LETTER, 'About the dog'],
  ['a teacher', DEMO_ACCOUNTS.teacher, STORM, 'It rained'],
])('%s finds all of a downloaded workshop without a network', async (_, account, name, title) => {
  site = await signIn(server, account);
  const prefetch = TestBed.inject(CoreCourseModulePrefetchDelegate);
  await prefetch.whenLoaded('mod_workshop');
  await prefetch.prefetchModule({ ...moduleOf(name), uservisible: true }, moduleOf(name).courseid, true);
  server.reached = false;
  await open(name);
  await vi.waitFor(() => expect(element.textContent).toContain(title));
  const { id } = server.state.records.workshopSubmissions.find((submission) => submission.title === title)!;
  expect(await TestBed.inject(AddonModWorkshopProvider).getSubmission(id)).toMatchObject({ title });
});
