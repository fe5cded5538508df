import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { gradesFeature } from '@core/grades/grades.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { workshopFeature } from '../workshop.feature';
import { AUTO_SYNCED } from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';

const STORM = 'The storm, told by eleven';

let server: TestSite;
let site: CoreSite;
let element: HTMLElement;

beforeEach(async () => {
  const features = [courseFeature, filepoolFeature, gradesFeature, userFeature, workshopFeature];
  ({ server, site } = await startApp(features, { account: DEMO_ACCOUNTS.teacher }));
});

const moduleOf = (workshop: string) => server.state.records.modules.find(({ name }) => name === workshop)!;
const story = (title: string) =>
  server.state.records.workshopSubmissions.find((submission) => submission.title === title)!;
const field = (name: string) => element.querySelector<HTMLSelectElement | HTMLTextAreaElement>(`[name=${name}]`)!;

/** Over the workshop, to which it leads back. */
async function open(submission: string, workshop = STORM, params = {}): Promise<void> {
  const fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  const { nav } = fixture.componentInstance;
  const module = moduleOf(workshop);
  const { id: moduleId, courseid: courseId } = module;
  await nav.setRoot('AddonModWorkshopIndexPage', { module, courseId });
  const submissionId = story(submission).id;
  await nav.push('AddonModWorkshopSubmissionPage', { moduleId, courseId, submissionId, ...params });
  await vi.waitFor(() => expect(field('grade')).toBeTruthy());
  await fixture.whenStable();
}

function choose(name: string, value: string): void {
  field(name).value = value;
  field(name).dispatchEvent(new Event('change'));
}

function save(): void {
  field('grade').form!.querySelector<HTMLElement>('.core-actions ion-button')!.click();
}

test.each([
  ['0', 0],
  ['', undefined],
])('“%s” as the grade of a teacher', async (value, gradeover) => {
  Object.assign(story('I slept'), { gradeover: 7 });
  await open('I slept');
  expect(field('grade').value).toBe('7');
  expect(element.querySelector('form')!.textContent).toContain('addon.mod_workshop.gradecalculated');
  choose('grade', value);
  save();
  await vi.waitFor(() => expect(story('I slept').gradeover).toBe(gradeover));
  await vi.waitFor(() => expect(field('grade')).toBeNull());
});

test('a newer evaluation takes nothing out of the form, and is not replaced unseen', async () => {
  await open('I slept');
  choose('grade', '5');
  const args = { submissionid: story('I slept').id, text: 'Mine', grade: '9', published: false };
  server.control('act', { userid: site.getUserId(), function: 'mod_workshop_save_submission_evaluation', args });
  TestBed.inject(CoreEventsProvider).trigger(AUTO_SYNCED, { id: moduleOf(STORM).instance });
  await vi.waitFor(() => expect(element.querySelector('.addon-overriden-grade dd')?.textContent).toBe('9'));
  expect(field('grade').value).toBe('5');
  save();
  await vi.waitFor(() => expect(element.textContent).toContain('core.newerwork'));
  expect([story('I slept').gradeover, field('grade').value]).toEqual([9, '9']);
});

test('an evaluation of work that has changed meanwhile stands in the form, and is saved from there', async () => {
  await open('I slept');
  choose('grade', '5');
  const work = story('I slept');
  work.timemodified = Math.max(server.state.now(), work.timemodified) + 9;
  save();
  await vi.waitFor(() => expect(element.textContent).toContain('core.refusedwork'));
  expect([work.gradeover, field('grade').value]).toEqual([undefined, '5']);
  expect(element.textContent).not.toContain('core.keepnewer');
  save();
  await vi.waitFor(() => expect(work.gradeover).toBe(5));
});

test('a teacher who assesses, too, saves one form and goes on with the other', async () => {
  const { id: submissionid } = story('Three buckets and a bridge');
  const own = server.state.records.workshopAssessments.find(
    (assessment) => assessment.submissionid === submissionid && assessment.reviewerid === site.getUserId(),
  )!;
  await open('Three buckets and a bridge', 'A pond of one square metre', { assessmentId: own.id });
  await vi.waitFor(() => expect(field('peercomment_0')).toBeTruthy());
  field('peercomment_0').value = 'It leaks.';
  field('peercomment_0').dispatchEvent(new Event('input'));
  choose('grade', '12');
  save();
  await vi.waitFor(() => expect(element.querySelector('.addon-overriden-grade dd')?.textContent).toBe('12'));
  expect(story('Three buckets and a bridge').gradeover).toBe(12);
  expect(field('peercomment_0').value).toBe('It leaks.');
});

test('the list marks what waits on the device, and keeps its people while another group cannot be read', async () => {
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(undefined);
  await open('I slept');
  const report = () => element.querySelector('addon-mod-workshop-report')!;
  await vi.waitFor(() => expect(report().textContent).toContain('I slept'));
  server.reached = false;
  choose('grade', '5');
  save();
  await vi.waitFor(() => expect(report().textContent).toContain('core.notsent'));
  const groups = report().querySelector('select')!;
  const [all, other] = [...groups.options].map(({ value }) => value);
  groups.value = other;
  groups.dispatchEvent(new Event('change'));
  await vi.waitFor(() => expect(showError).toHaveBeenCalled());
  expect([groups.value, report().textContent]).toEqual([all, expect.stringContaining('I slept')]);
});

test('a group that was chosen while the report is read anew shows all the same', async () => {
  const fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  const module = moduleOf(STORM);
  const { instance: workshopId, courseid: courseId } = module;
  await fixture.componentInstance.nav.setRoot('AddonModWorkshopIndexPage', { module, courseId });
  const list = () => element.querySelector<HTMLSelectElement>('core-course-group-selector select')!;
  await vi.waitFor(() => expect(list()).toBeTruthy());
  const [{ id }] = server.state.records.groups.filter((group) => group.courseid === courseId);
  const call = 'mod_workshop_get_grades_report';
  server.control('calls', { clear: true });
  server.control('delay', { function: call, milliseconds: 100 });
  list().value = String(id);
  list().dispatchEvent(new Event('change'));
  await vi.waitFor(() => expect(server.control('calls', { function: call })).toHaveLength(1), { interval: 5 });
  await TestBed.inject(AddonModWorkshopProvider).invalidateContent();
  TestBed.inject(CoreEventsProvider).trigger(AddonModWorkshopProvider.SUBMISSION_CHANGED, { workshopId });
  await vi.waitFor(() => expect(server.control('calls', { function: call })).toHaveLength(2));
  await vi.waitFor(() => expect(list().value).toBe(String(id)));
});
