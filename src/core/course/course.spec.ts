/*
 * Runs the course services against a test site and checks what they read, store and announce.
 * Before each test startApp is called again and the shared variables are assigned anew, so ids and
 * positions can be relied on from one test to the next. Many tests follow the same path: read
 * through a service, change something on the site or cut the network, then read again and compare.
 * Several depend on order, because a service may answer from what it stored until it is told that
 * this is stale.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreConstants } from '@core/services/constants';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { CoreCourseContents } from './course-contents.service';
import { courseFeature } from './course.feature';
import { CoreCourseProvider } from './course.service';
import { CoreGroupsProvider } from './groups.service';
import { CoreCourseModuleDelegate } from './module-delegate.service';

const BIOLOGY = 2;
const [FORUM, SAMPLE_PAGE] = [1, 2];
/**
 * The sample page has two ids: 2 as a module of the course, which getModule takes, and 102 as a
 * page, which mod_page_log_view takes as pageid.
 */
const SAMPLE_INSTANCE = 102;

let server: TestSite;
let site: CoreSite;
let course: CoreCourseProvider;
let contents: CoreCourseContents;

beforeEach(async () => {
  ({ server, site } = await startApp([courseFeature]));
  // Services are taken from TestBed only after startApp, since its testing module can no longer be
  // configured once something was injected.
  course = TestBed.inject(CoreCourseProvider);
  contents = TestBed.inject(CoreCourseContents);
});

describe('the contents of a course', () => {
  test('say what the user may open, and how far he is', async () => {
    const [welcome] = await contents.read(BIOLOGY);
    expect(welcome).toMatchObject({ formattedName: 'Welcome', hasContent: true });
    // Position 1 is the page and position 2 the activity that depends on it. The tests below use
    // these positions again.
    const [, page, foodWeb] = welcome.modules!;
    expect(page.completionstatus).toMatchObject({ cmid: SAMPLE_PAGE, courseId: BIOLOGY, tracking: 2, state: 0 });
    // The locked activity names the page in its condition, so completing the page is what opens
    // it.
    expect(foodWeb).toMatchObject({ uservisible: false, availabilityinfo: expect.stringContaining(page.name) });
  });

  test('are read again after a view that may have completed an activity', async () => {
    const before = await contents.read(BIOLOGY);
    const changed = vi.fn();
    TestBed.inject(CoreEventsProvider).on(CoreCourseProvider.COMPLETION_CHANGED, changed);

    // The view goes straight to the site, so the course service learns of it only through the
    // check that follows, which gets the completion as it was before the view, with state 0.
    await site.write('mod_page_log_view', { pageid: SAMPLE_INSTANCE });
    await course.checkModuleCompletion(BIOLOGY, before[0].modules![1].completionstatus);
    expect(changed).toHaveBeenCalledWith({ courseId: BIOLOGY, siteId: site.getId() });

    const after = await contents.updateCompletion(BIOLOGY, before);
    expect(after[0].modules![1].completionstatus).toMatchObject({ state: 1 });
    expect(after[0].modules![2]).toMatchObject({ uservisible: true });

    // Forgets the call from above, so that the last expectation covers just the two checks below:
    // one for a page that already has state 1, one for an activity without completion.
    changed.mockClear();
    await course.checkModuleCompletion(BIOLOGY, after[0].modules![1].completionstatus);
    await course.checkModuleCompletion(BIOLOGY, undefined);
    expect(changed).not.toHaveBeenCalled();
  });

  test('tell without a network what a view has completed and opened, also when no page of the course was open', async () => {
    // Nothing here listens for the change or calls updateCompletion, so the stored contents have
    // to be renewed as a result of the check alone.
    const [{ modules }] = await contents.read(BIOLOGY);
    await site.write('mod_page_log_view', { pageid: SAMPLE_INSTANCE });
    await course.checkModuleCompletion(BIOLOGY, modules![1].completionstatus);
    // Throws as long as the stored activity is still locked, which makes waitFor try again until
    // it is open.
    const isStored = async () => {
      const [welcome] = await course.getSections(BIOLOGY, false, true, undefined, true);
      expect(welcome.modules![2].uservisible).toBe(true);
    };
    // The check may resolve before the new contents are stored. Cutting the network too early
    // could leave the old state 0 for the read below.
    await vi.waitFor(isStored);
    server.reached = false;
    const [welcome] = await contents.read(BIOLOGY);
    expect(welcome.modules![1].completionstatus).toMatchObject({ state: 1 });
    expect(welcome.modules![2]).toMatchObject({ uservisible: true, availabilityinfo: '' });
  });

  test('stay without a network, also those of a single activity that was never opened', async () => {
    const sections = await contents.read(BIOLOGY);
    // What is stored counts as stale from here on, yet with the server out of reach it still has
    // to be given.
    await course.invalidateCompletion(BIOLOGY);
    server.reached = false;
    // Comparing as text also covers the order of sections and modules, and passes over properties
    // that are undefined.
    const texts = (list: object) => JSON.stringify(list);
    expect(texts(await contents.read(BIOLOGY))).toBe(texts(sections));
    // With the course id the activity is found in the contents read above; without it the call
    // needs the site and fails.
    expect(await course.getModule(FORUM, BIOLOGY)).toMatchObject({ name: 'Pond diary' });
    await expect(course.getModule(FORUM)).rejects.toMatchObject({ kind: 'unreachable' });
  });
});

test('the list of files of an activity is read once, and anew when asked for', async () => {
  const module = await course.getModule(SAMPLE_PAGE);
  // An empty list makes the next call load the files, which brings two.
  module.contents = [];
  await course.loadModuleContents(module, BIOLOGY);
  expect(module.contents).toHaveLength(2);

  const file = { contextid: 30_000 + SAMPLE_PAGE, component: 'mod_page', area: 'content', filename: 'new.txt' };
  const { files } = server.state.records;
  // The new record copies the first file and then overrides what identifies it, with 30002 as its
  // context. The site now has three files, but the module keeps its two until the third argument
  // asks for a new read.
  files.push({ ...files[0], ...file, filepath: '/' });
  await course.loadModuleContents(module, BIOLOGY);
  expect(module.contents).toHaveLength(2);
  await course.loadModuleContents(module, BIOLOGY, true);
  expect(module.contents).toHaveLength(3);
});

test('a type of activity is shown by its handler, unless the site disables it', async () => {
  const delegate = TestBed.inject(CoreCourseModuleDelegate);
  const forum = await course.getModule(FORUM);
  const data = { icon: signal(''), title: 'A forum', class: '' };
  // No handler is registered for the type yet, so the title falls back to the name of the
  // activity.
  expect(delegate.displayDataFor(forum, BIOLOGY, 1).title).toBe('Pond diary');
  expect(delegate.handlerForType('forum')).toBe(false);

  delegate.registerHandler({
    name: 'AddonModForum',
    modName: 'forum',
    isEnabled: () => true,
    getData: () => data,
    getMainComponent: () => undefined,
  });
  // A handler counts only once the delegate has loaded, so every change of handlers or site
  // settings is followed by this wait.
  await delegate.whenLoaded();
  expect(delegate.displayDataFor(forum, BIOLOGY, 1)).toBe(data);
  expect(delegate.isTypeDisabledInSite('forum')).toBe(false);

  // The name of the feature joins that of the delegate and that of the handler. The event then
  // tells the delegate that the settings have changed.
  site.setConfig({ disabledfeatures: 'CoreCourseModuleDelegate_AddonModForum' });
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED);
  await delegate.whenLoaded();
  expect(delegate.displayDataFor(forum, BIOLOGY, 1).title).toBe('Pond diary');
  // A disabled type still has its handler, so handlerForType stays true while the display falls
  // back.
  expect([delegate.handlerForType('forum'), delegate.isTypeDisabledInSite('forum')]).toEqual([true, true]);
});

test('a download that was broken off gives the course its status back', async () => {
  const told = vi.fn();
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.COURSE_STATUS_CHANGED, told);
  const { DOWNLOADED, IN_PROGRESS, NOT_ON_DEVICE } = CoreConstants;
  expect(await course.getCourseStatus(BIOLOGY)).toBe(NOT_ON_DEVICE);
  await course.setCourseStatus(BIOLOGY, DOWNLOADED);
  // This makes DOWNLOADED the previous status, which the next call brings back.
  await course.setCourseStatus(BIOLOGY, IN_PROGRESS);
  await course.setCoursePreviousStatus(BIOLOGY);
  expect(await course.getCourseStatus(BIOLOGY)).toBe(DOWNLOADED);
  expect(told).toHaveBeenLastCalledWith({ courseId: BIOLOGY, status: DOWNLOADED, siteId: site.getId() });
});

test('a selector offers the groups of an activity, and all participants where that is asked for', async () => {
  const groups = TestBed.inject(CoreGroupsProvider);
  const info = await groups.getActivityGroupInfo(FORUM, true);
  // Passing true puts an entry with id 0 before groups 1 and 2. The sample page has no groups, and
  // there the same argument adds nothing.
  expect(info.groups.map(({ id }) => id)).toEqual([0, 1, 2]);
  expect(info).toMatchObject({ separateGroups: false, visibleGroups: true });
  expect(await groups.getActivityGroupInfo(SAMPLE_PAGE, true)).toEqual({
    groups: [],
    separateGroups: false,
    visibleGroups: false,
  });
  expect(await groups.getUserGroups([{ id: BIOLOGY }])).toHaveLength(1);
});

test('a course that the user joins is found after the list was marked as stale', async () => {
  const courses = TestBed.inject(CoreCoursesProvider);
  const CHEMISTRY = 6;
  // This also reads the list of courses without chemistry, which is why it must be marked as stale
  // after joining.
  await expect(courses.getUserCourse(CHEMISTRY)).rejects.toMatchObject({ kind: 'local' });
  const [method] = await courses.getCourseEnrolmentMethods(CHEMISTRY);
  await expect(courses.selfEnrol(CHEMISTRY, '', method.id)).rejects.toMatchObject({
    errorcode: CoreCoursesProvider.ENROL_INVALID_KEY,
  });
  await courses.selfEnrol(CHEMISTRY, 'cabbage', method.id);
  server.control('clock', { seconds: 10 });
  await courses.invalidateUserCourses();
  expect(await courses.getUserCourse(CHEMISTRY)).toMatchObject({ fullname: 'Chemistry: Acids in the kitchen' });
  expect(await courses.getCoursesAdminAndNavOptions([])).toEqual({ navOptions: {}, admOptions: {} });
});
