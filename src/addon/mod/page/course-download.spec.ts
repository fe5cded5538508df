import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreCourseDownloadControl } from '@core/course/course-download-control';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { courseFeature } from '@core/course/course.feature';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from '@core/course/course.records';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreDownloadQuestion } from '@core/course/download-question.service';
import { CoreModuleDownloads } from '@core/course/module-downloads.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePage } from '@core/navigation/page';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceError } from '@platform/device-error';
import { Network } from '@platform/network';
import { fileAddress, moduleContext } from '@site/files';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonModPageHelperProvider } from './page-helper.service';
import { pageFeature } from './page.feature';

const { DOWNLOADED, NOT_ON_DEVICE, STALE, IN_PROGRESS } = CoreConstants;
const HISTORY = 5;

const showConfirm = vi.fn<CoreDomUtilsProvider['showConfirm']>(async () => {});
const online = signal(true);
const limited = signal(false);
let app: TestApp;
let course: CoreCourseProvider;
let delegate: CoreCourseModulePrefetchDelegate;
let helper: CoreCourseHelperProvider;

beforeEach(async () => {
  showConfirm.mockReset();
  online.set(true);
  limited.set(false);
  const dialogs = { showConfirm, extractDownloadableFilesFromHtmlAsFakeFileObjects: findPictures };
  const providers = [
    { provide: Network, useValue: { online, limited } },
    {
      provide: CoreDomUtilsProvider,
      useValue: { ...dialogs, restoreSourcesInHtml: (html: string) => html, showErrorModalDefault: vi.fn() },
    },
  ];
  app = await startApp([pageFeature, courseFeature, filepoolFeature], { providers });
  findServices();
});

function findPictures(html: string): CoreDownloadableFile[] {
  return [...html.matchAll(/src="([^"]+)"/g)].map(([, fileurl]) => ({
    fileurl,
    filename: 'picture.svg',
    filepath: '/',
  }));
}

function findServices(): void {
  course = TestBed.inject(CoreCourseProvider);
  delegate = TestBed.inject(CoreCourseModulePrefetchDelegate);
  helper = TestBed.inject(CoreCourseHelperProvider);
}

/** Gives the course so many sections with so many pages each. */
async function fill(sections: number, modules: number): Promise<readonly CoreCourseSectionRecord[]> {
  const { enrolments } = app.server.state.records;
  enrolments.push({ courseid: HISTORY, userid: app.site.getUserId(), role: 'student' });
  app.server.control('fill', { courseid: HISTORY, sections, modules });
  await course.invalidateSections(HISTORY);
  return course.getSections(HISTORY, false, true);
}

function fileOf({ id }: CoreCourseModuleRecord): string {
  const { files } = app.server.state.records;
  const { timemodified } = files.find(({ contextid }) => contextid === moduleContext(id))!;
  return `/pluginfile.php/${moduleContext(id)}/mod_page/content/${timemodified}/index.html`;
}

function countCalls(name: 'core_course_get_module' | 'core_course_get_module_changes'): number {
  return app.server.control('calls', { function: name }).length;
}

async function readPage({ id }: CoreCourseModuleRecord): Promise<string> {
  const { contents = [] } = await course.getModule(id, HISTORY);
  return TestBed.inject(AddonModPageHelperProvider).getPageHtml(contents, id);
}

test('a course of 200 pages of which three fail: the others are there without a network, and the next download brings the three', async () => {
  const sections = await fill(10, 20);
  const pages = course.getSectionsModules(sections).filter(({ modname }) => modname === 'page');
  const broken = [pages[3], pages[77], pages[199]];
  const errors = ['Not for you.', 'Not for you.', 'Ask your teacher.'];
  broken.forEach((page, index) => app.server.control('fail', { address: fileOf(page), error: errors[index] }));

  const download = helper.prefetchCourse({ id: HISTORY });
  await vi.waitFor(() => expect(helper.getCourseDownload(HISTORY)?.progress()?.total).toBe(200));
  expect(await course.getCourseStatus(HISTORY)).toBe(IN_PROGRESS);
  await expect(download).rejects.toMatchObject({ error: 'Not for you.\nAsk your teacher.' });
  expect(await course.getCourseStatus(HISTORY)).toBe(NOT_ON_DEVICE);
  expect(countCalls('core_course_get_module')).toBe(0);

  app.server.reached = false;
  await app.restart();
  findServices();
  for (const page of pages.filter((page) => !broken.includes(page))) {
    expect(await readPage(page)).toContain('What we read in part');
  }
  await expect(readPage(broken[0])).rejects.toMatchObject({ kind: 'unreachable' });

  app.server.reached = true;
  const statuses = await delegate.getModulesStatuses(pages, HISTORY);
  expect(pages.filter(({ id }) => statuses.get(id) !== DOWNLOADED).map(({ id }) => id)).toEqual(
    broken.map(({ id }) => id),
  );
  app.server.control('delay', { address: fileOf(broken[0]), milliseconds: 200 });
  const again = helper.prefetchCourse({ id: HISTORY });
  await vi.waitFor(() => expect(helper.getCourseDownload(HISTORY)?.progress()?.total).toBe(3));
  await again;
  expect(await course.getCourseStatus(HISTORY)).toBe(DOWNLOADED);
  expect(showConfirm).not.toHaveBeenCalled();
});

test('what is deleted while its download goes on does not count as downloaded', async () => {
  const downloads = TestBed.inject(CoreModuleDownloads);
  const siteId = app.site.getId();
  const place = { siteId, courseId: HISTORY, component: 'AddonModPage', moduleId: 1 };
  await downloads.run(place, () => TestBed.inject(CoreFilepoolProvider).clearAllPackagesStatus(siteId));
  expect(await downloads.getStatus(place)).toBe(NOT_ON_DEVICE);
  await downloads.run(place, async () => {});
  expect(await downloads.getStatus(place)).toBe(DOWNLOADED);
});

test('a download asks the site anew, also for the pictures of the course page, and learns what changes meanwhile', async () => {
  const [section, { modules: [page] = [] }] = await fill(1, 1);
  await course.getModule(page.id, HISTORY);
  const { address, records } = app.server.state;
  const picture = fileAddress(address, records.files.find(({ filename }) => filename === 'picture.svg')!);
  const values = { name: 'New', timemodified: app.server.state.now() };
  app.server.control('write', { record: 'modules', id: page.id, values });
  app.server.control('write', {
    record: 'sections',
    id: section.id,
    values: { summary: `<img src="${picture}"><img src="${address}/pluginfile.php/1/gone.svg">` },
  });
  app.server.control('delay', { address: fileOf(page), milliseconds: 300 });
  const download = helper.prefetchCourse({ id: HISTORY });
  await vi.waitFor(() => expect(helper.getCourseDownload(HISTORY)?.progress()?.total).toBe(1));
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 60_000);
  await download;
  vi.restoreAllMocks();

  const pool = TestBed.inject(CoreFilepoolProvider);
  await expect(pool.getFilePathByUrl(app.site.getId(), picture)).resolves.toContain('sites/');
  app.server.reached = false;
  expect(await course.getModule(page.id, HISTORY)).toMatchObject({ name: 'New' });
  app.server.reached = true;
  app.server.control('write', {
    record: 'modules',
    id: page.id,
    values: { timemodified: app.server.state.now() + 30 },
  });
  await delegate.invalidateModules([], HISTORY);
  expect(await delegate.getModuleStatus(page, HISTORY)).toBe(STALE);
});

test('row, section and course have the same status, for which the site is asked once', async () => {
  const [, first, second] = await fill(2, 3);
  const [page] = first.modules!;
  const read = async () => [
    await delegate.getModuleStatus(page, HISTORY),
    await helper.getSectionStatus(first, HISTORY),
    await course.getCourseStatus(HISTORY),
  ];
  const becomes = (...statuses: string[]) => vi.waitFor(async () => expect(await read()).toEqual(statuses));

  await helper.prefetchSection(first, HISTORY);
  await becomes(DOWNLOADED, DOWNLOADED, NOT_ON_DEVICE);
  await helper.prefetchSection(second, HISTORY);
  await becomes(DOWNLOADED, DOWNLOADED, DOWNLOADED);

  const values = { timemodified: app.server.state.now() + 60 };
  app.server.control('write', { record: 'modules', id: page.id, values });
  await delegate.invalidateModules([], HISTORY);
  app.server.control('calls', { clear: true });
  await becomes(STALE, STALE, STALE);
  expect(countCalls('core_course_get_module_changes')).toBe(1);

  await delegate.removeModuleFiles(page, HISTORY);
  await becomes(NOT_ON_DEVICE, NOT_ON_DEVICE, NOT_ON_DEVICE);
  await delegate.prefetchModule(page, HISTORY, true);
  await becomes(DOWNLOADED, DOWNLOADED, DOWNLOADED);

  await TestBed.inject(CoreFilepoolProvider).clearAllPackagesStatus(app.site.getId());
  await becomes(NOT_ON_DEVICE, NOT_ON_DEVICE, NOT_ON_DEVICE);
});

test('the question names the course and what is still missing, and "No" changes nothing', async () => {
  const [, section] = await fill(1, 3);
  for (const { id } of section.modules!) {
    const file = app.server.state.records.files.find(({ contextid }) => contextid === moduleContext(id))!;
    file.content = new Uint8Array(1024 * 1024);
  }
  await delegate.prefetchModule(section.modules![0], HISTORY, true);
  limited.set(true);
  TestBed.inject(CoreLangProvider).setSiteTexts({ en: { 'core.sizeunits': 'byte, bytes, kB, MB, GB, TB' } });
  const describe = vi.spyOn(TestBed.inject(CoreLangProvider), 'instant');
  showConfirm.mockRejectedValueOnce(new CoreError('cancelled', ''));
  await expect(helper.prefetchCourse({ id: HISTORY, fullname: 'History' })).rejects.toMatchObject({
    kind: 'cancelled',
  });
  expect(showConfirm.mock.calls.map(([, title]) => title)).toEqual(['History']);
  expect(describe).toHaveBeenCalledWith('core.course.confirmdownload', { size: '2 MB' });
  expect(await course.getCourseStatus(HISTORY)).toBe(NOT_ON_DEVICE);
  expect(await helper.getSectionStatus(section, HISTORY)).toBe(NOT_ON_DEVICE);
});

test('the question comes wherever the user is by then, unless they have left the account', async () => {
  const question = TestBed.inject(CoreDownloadQuestion);
  const large = { bytes: 1024 ** 3, isWhole: true };
  vi.spyOn(TestBed.inject(CoreNavigation), 'currentPage').mockImplementation(() => ({}) as CorePage);
  await question.ask(Promise.resolve(large), 'History');
  expect(showConfirm).toHaveBeenCalledOnce();

  const measure = async () => {
    await Promise.resolve();
    await TestBed.inject(CoreSitesProvider).logout();
    return large;
  };
  await expect(question.ask(measure(), 'History')).rejects.toMatchObject({ kind: 'cancelled' });
  expect(showConfirm).toHaveBeenCalledOnce();
});

test('the user is asked once, however often he taps until the question comes', async () => {
  await fill(1, 1);
  app.server.state.records.files.at(-1)!.content = new Uint8Array(30 * 1024 * 1024);
  showConfirm.mockRejectedValueOnce(new CoreError('cancelled', ''));
  const control = TestBed.runInInjectionContext(() => new CoreCourseDownloadControl(() => ({ id: HISTORY })));
  await control.readStatus();
  expect(control.data().icon).toBe('cloud-download');

  const taps = [control.prefetch(), control.prefetch()];
  expect(control.data().icon).toBe('spinner');
  await Promise.all(taps);
  expect(showConfirm).toHaveBeenCalledOnce();
  expect(control.data().icon).toBe('cloud-download');
});

test('of several courses, one that was closed meanwhile keeps the others from nothing', async () => {
  await fill(1, 2);
  const closed = 3;
  app.server.control('write', { record: 'courses', id: closed, values: { visible: 0 } });
  const reports: unknown[] = [];
  const courses = [{ id: closed }, { id: HISTORY }];
  const download = helper.confirmAndPrefetchCourses(courses, (progress) => reports.push(progress));
  await expect(download).rejects.toMatchObject({ error: 'You are not in this course.' });
  expect(showConfirm).toHaveBeenCalledOnce();
  expect(reports).toEqual([{ count: 1, total: 1 }]);
  expect(await course.getCourseStatus(HISTORY)).toBe(DOWNLOADED);

  app.server.reached = false;
  await expect(helper.confirmAndPrefetchCourses(courses)).rejects.toMatchObject({ kind: 'unreachable' });
  expect(showConfirm).toHaveBeenCalledOnce();
});

test('a download that finds no more room ends, and is offered again', async () => {
  await fill(1, 1);
  const control = TestBed.runInInjectionContext(() => new CoreCourseDownloadControl(() => ({ id: HISTORY })));
  await control.readStatus();
  // Later tests have devices of their own, while this one goes on.
  const { databases, files } = app.device;
  vi.spyOn(files, 'download').mockImplementation(async () => {
    databases.isFull = true;
    throw new DeviceError('storagefull');
  });
  await control.prefetch();
  expect(TestBed.inject(CoreDomUtilsProvider).showErrorModalDefault).toHaveBeenCalledOnce();
  expect(control.data().icon).toBe('cloud-download');
});

test.each([
  ['goes in the middle', false],
  ['is back before anybody has seen that it was gone', true],
])('a download waits for a network that %s', async (_, isBack) => {
  const [, section] = await fill(1, 5);
  section.modules!.forEach((page) => app.server.control('delay', { address: fileOf(page), milliseconds: 100 }));
  const progress = () => helper.getSectionDownload(section, HISTORY)?.progress();
  const download = helper.prefetchSection(section, HISTORY);
  await vi.waitFor(() => expect(progress()).toEqual({ count: 0, total: 5 }));
  app.server.reached = false;
  online.set(isBack);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(progress()!.count).toBeLessThan(5);
  app.server.reached = true;
  online.set(true);
  dispatchEvent(new Event('online'));
  await download;
  expect(await helper.getSectionStatus(section, HISTORY)).toBe(DOWNLOADED);
});

test('a download goes on for its account when the user leaves that', async () => {
  const [, section] = await fill(1, 5);
  section.modules!.forEach((page) => app.server.control('delay', { address: fileOf(page), milliseconds: 100 }));
  const siteId = app.site.getId();
  const download = helper.prefetchCourse({ id: HISTORY });
  await vi.waitFor(() => expect(helper.getCourseDownload(HISTORY)?.progress()?.total).toBe(5));
  await TestBed.inject(CoreSitesProvider).logout();
  await download;
  expect(await course.getCourseStatus(HISTORY, siteId)).toBe(DOWNLOADED);
});

test('a failed download says nothing to those who have left its account', async () => {
  const [, section] = await fill(1, 5);
  app.server.control('fail', { address: fileOf(section.modules![0]), error: 'Not for you.', times: 100 });
  app.server.control('delay', { address: fileOf(section.modules![1]), milliseconds: 100 });
  const download = helper.prefetchCourse({ id: HISTORY });
  await vi.waitFor(() => expect(helper.getCourseDownload(HISTORY)?.progress()?.total).toBe(5));
  await TestBed.inject(CoreSitesProvider).logout();
  await expect(download).rejects.toMatchObject({ kind: 'cancelled' });
});

test('a download that a closed app left behind does not come back as the status before', async () => {
  await fill(1, 1);
  await course.setCourseStatus(HISTORY, IN_PROGRESS);
  await course.setCourseStatus(HISTORY, IN_PROGRESS);
  await course.setCoursePreviousStatus(HISTORY);
  expect(await course.getCourseStatus(HISTORY)).toBe(NOT_ON_DEVICE);
});
