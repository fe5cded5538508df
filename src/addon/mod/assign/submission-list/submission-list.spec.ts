import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import type { CoreFeature } from '@core/feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { MARTA } from '@site/seed/course-plans';
import { NOAH, WEATHER_CLASS } from '@site/seed/weather-class';
import { stayAway } from '@testing/absence';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { AddonModAssignSyncProvider } from '../assign-sync.service';
import { assignFeature } from '../assign.feature';
import type { AssignGradeChange } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignGradeSync } from '../grading/grade-sync.service';

const [WEEK, FORECAST, WIND] = ['One week of weather', 'A forecast, unsigned', 'A map of the wind'];

@Component({ template: '' })
class SubmissionPage {}

/** What the list opens beside itself has tests of its own. */
const listFeature: CoreFeature = {
  ...assignFeature,
  pages: { ...assignFeature.pages, AddonModAssignSubmissionReviewPage: async () => SubmissionPage },
};

let server: TestSite;
let site: CoreSite;
let fixture: ComponentFixture<CorePageStack>;

async function start(account = DEMO_ACCOUNTS.teacher): Promise<void> {
  const features = [courseFeature, filepoolFeature, userFeature, splitViewFeature, listFeature];
  ({ server, site } = await startApp(features, { account }));
  fixture = TestBed.createComponent(CorePageStack);
}

const element = (): HTMLElement => fixture.nativeElement;
const moduleOf = (name: string) => server.state.records.modules.find((module) => module.name === name)!;
const rows = () =>
  [...element().querySelectorAll('.core-split-row')].map((row) =>
    [...row.querySelectorAll('.core-row-text, .core-badge')].map(({ textContent }) => textContent.trim()).join(' '),
  );
const rowOf = (name: string) => rows().find((row) => row.includes(name));

async function open(task: string, status?: string): Promise<void> {
  const { id: moduleId, courseid: courseId } = moduleOf(task);
  await fixture.componentInstance.nav.setRoot('AddonModAssignSubmissionListPage', { moduleId, courseId, status });
  await fixture.whenStable();
  await vi.waitFor(() => expect(element().querySelector('core-empty-box[icon=paper], .core-split-row')).toBeTruthy());
}

/** As an earlier version of the app has stored it. */
async function grade(task: string, userid: number, points: number): Promise<boolean> {
  const { courseid, instance: assignid } = moduleOf(task);
  const isSent = await TestBed.inject(AddonModAssignGradeSync).submit({
    assignid,
    userid,
    courseid,
    name: task,
    page: null,
    summary: null,
    grade: points,
    addattempt: false,
    applytoall: false,
    team: null,
    outcomes: {},
    plugindata: {},
    known: null,
    timemodified: server.state.now(),
  });
  const change: AssignGradeChange = { assignmentId: assignid, userId: MARTA };
  TestBed.inject(CoreEventsProvider).trigger(AddonModAssignProvider.GRADED_EVENT, change);
  return isSent;
}

test.each([WEEK, FORECAST, WIND])('each count of “%s” is that of the list which it opens', async (task) => {
  await start();
  const { instance } = moduleOf(task);
  const { gradingsummary: summary } = await TestBed.inject(AddonModAssignProvider).getSubmissionStatus(instance);
  const isForTeams = task === WIND;
  for (const [status, count] of [
    [undefined, summary!.participantcount],
    ['draft', summary!.submissiondraftscount],
    ['submitted', summary!.submissionssubmittedcount],
    ['needgrading', summary!.submissionsneedgradingcount],
  ] as const) {
    await open(task, status);
    expect([status, isForTeams ? element().querySelectorAll('h2').length : rows().length]).toEqual([status, count]);
  }
});

test('a grade that waits on the device is told of in the list, until the site has it', async () => {
  await start();
  await open(WEEK);
  expect(rowOf('Finn')).toBe('Finn O’Brien addon.mod_assign.submissionstatus_new');
  expect(rowOf('Noah')).toBe('Noah Bennett addon.mod_assign.notgraded');
  server.reached = false;
  expect(await grade(WEEK, NOAH, 17)).toBe(false);
  await vi.waitFor(() => expect(rowOf('Noah')).toBe('Noah Bennett addon.mod_assign.gradenotsynced'));

  server.reached = true;
  expect(await TestBed.inject(AddonModAssignSyncProvider).syncStored(moduleOf(WEEK).instance)).toBe(true);
  await open(WEEK);
  expect(rowOf('Noah')).toBe('Noah Bennett addon.mod_assign.graded');
});

test('whoever comes back the next day finds who has handed in by now', async () => {
  await start();
  await open(WEEK);
  const { instance } = moduleOf(WEEK);
  const draft = server.state.records.assignmentSubmissions.findLast(
    (own) => own.instance === instance && own.status === 'draft',
  )!;
  const { firstname } = server.state.records.accounts.find(({ id }) => id === draft.userid)!;
  expect(rowOf(firstname)).toContain('addon.mod_assign.submissionstatus_draft');
  draft.status = 'submitted';
  stayAway(12 * 60);
  await vi.waitFor(() => expect(rowOf(firstname)).toContain('addon.mod_assign.notgraded'));
});

test('once the last one is graded, the list says that there is nothing to grade', async () => {
  await start();
  await open(WEEK, 'needgrading');
  expect(rows().length).toBeGreaterThan(0);
  const { instance } = moduleOf(WEEK);
  const handedIn = server.state.records.assignmentSubmissions.filter(
    (own) => own.instance === instance && own.status === 'submitted',
  );
  for (const userid of new Set(handedIn.map((own) => own.userid))) {
    await grade(WEEK, userid, 17);
  }
  await vi.waitFor(() => expect(element().textContent).toContain('addon.mod_assign.nothingtograde'));
});

test('a grade that the site did not take is told of in the list, too', async () => {
  await start();
  await open(WEEK);
  server.reached = false;
  await grade(WEEK, NOAH, 5);
  const { instance } = moduleOf(WEEK);
  const given = { id: 99, instance, userid: NOAH, attemptnumber: 1, grader: MARTA, grade: 20, comment: '' };
  server.state.records.assignmentGrades.push({ ...given, gradeddate: server.state.now() + 1 });
  server.reached = true;
  await TestBed.inject(AddonModAssignGradeSync).syncAll(site.getId());
  await vi.waitFor(() => expect(rowOf('Noah')).toBe('Noah Bennett addon.mod_assign.gradenotsynced'));
  expect(server.state.records.assignmentGrades.at(-1)?.grade).toBe(20);
});

test('a downloaded assignment has its counts and its list without a network', async () => {
  await start();
  const module = { ...moduleOf(FORECAST), uservisible: true };
  const prefetch = TestBed.inject(CoreCourseModulePrefetchDelegate);
  await prefetch.whenLoaded('mod_assign');
  await prefetch.prefetchModule(module, module.courseid, true);
  server.reached = false;
  await fixture.componentInstance.nav.setRoot('AddonModAssignIndexPage', { module, courseId: module.courseid });
  await vi.waitFor(() => expect(element().textContent).toContain('addon.mod_assign.numberofsubmissionsneedgrading2'));
  await open(FORECAST, 'needgrading');
  expect(rows()).toHaveLength(2);
});

test('hidden learners have a number, and nothing else', async () => {
  await start();
  await open(FORECAST);
  expect(rows()).toHaveLength(WEATHER_CLASS.length);
  expect(rows().every((row) => /^addon.mod_assign.hiddenuser\d+ addon/.test(row))).toBe(true);
  expect(element().innerHTML).not.toMatch(/<img|user-link|Noah/);
});

test('a list without those who take part shows who has handed in, and says so', async () => {
  await start();
  server.control('fail', { function: 'mod_assign_get_participants', kind: 'refused', errorcode: 'nopermission' });
  server.state.records.accounts.find(({ id }) => id === NOAH)!.deleted = true;
  await open(WEEK);
  expect(element().textContent).toContain('addon.mod_assign.notallparticipantsareshown');
  expect(rowOf('hiddenuser')).toBe(`addon.mod_assign.hiddenuser${NOAH} addon.mod_assign.notgraded`);
  expect(rowOf('Elif')).toBe('Elif Demir addon.mod_assign.notgraded');
  expect(rowOf('Finn')).toBeUndefined();
});
