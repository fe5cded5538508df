import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { gradesFeature } from '@core/grades/grades.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { workshopFeature } from '../workshop.feature';
import { AUTO_SYNCED } from '../workshop.records';

const STORM = 'The storm, told by eleven';

let server: TestSite;
let site: CoreSite;
let element: HTMLElement;

beforeEach(async () => {
  const features = [courseFeature, filepoolFeature, gradesFeature, userFeature, workshopFeature];
  ({ server, site } = await startApp(features, { account: DEMO_ACCOUNTS.teacher }));
});

const storm = () => server.state.records.modules.find(({ name }) => name === STORM)!;
const story = (title = 'I slept') =>
  server.state.records.workshopSubmissions.find((submission) => submission.title === title)!;
const field = (name: string) => element.querySelector<HTMLSelectElement>(`[name=${name}]`)!;

/** Over the workshop, to which it leads back. */
async function open(page: string, params: object): Promise<void> {
  const fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  const { nav } = fixture.componentInstance;
  const { id: moduleId, courseid: courseId } = storm();
  await nav.setRoot('AddonModWorkshopIndexPage', { module: storm(), courseId });
  await nav.push(page, { moduleId, courseId, ...params });
  await vi.waitFor(() => expect(field('grade')).toBeTruthy());
  await fixture.whenStable();
}

function choose(name: string, value: string): void {
  field(name).value = value;
  field(name).dispatchEvent(new Event('change'));
}

async function save(): Promise<void> {
  await vi.waitFor(() => element.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true })));
}

test.each([
  ['0', 0],
  ['', undefined],
])('“%s” as the grade of a teacher', async (value, gradeover) => {
  Object.assign(story(), { gradeover: 7 });
  await open('AddonModWorkshopSubmissionPage', { submissionId: story().id });
  expect(field('grade').value).toBe('7');
  expect(element.querySelector('form')!.textContent).toContain('addon.mod_workshop.gradecalculated');
  choose('grade', value);
  await save();
  await vi.waitFor(() => expect(story().gradeover).toBe(gradeover));
  await vi.waitFor(() => expect(field('grade')).toBeNull());
});

test('a newer evaluation takes nothing out of the form, and is not replaced unseen', async () => {
  await open('AddonModWorkshopSubmissionPage', { submissionId: story().id });
  choose('grade', '5');
  const args = { submissionid: story().id, text: 'Mine', grade: '9', published: false };
  server.control('act', { userid: site.getUserId(), function: 'mod_workshop_save_submission_evaluation', args });
  TestBed.inject(CoreEventsProvider).trigger(AUTO_SYNCED, { id: storm().instance });
  await vi.waitFor(() => expect(element.querySelector('.addon-overriden-grade dd')?.textContent).toBe('9'));
  expect(field('grade').value).toBe('5');
  await save();
  await vi.waitFor(() => expect(element.textContent).toContain('core.newerwork'));
  expect([story().gradeover, field('grade').value]).toEqual([9, '9']);
});
