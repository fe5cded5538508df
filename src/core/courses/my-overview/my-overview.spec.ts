/*
 * Checks the course overview against a test site: paging of due events, their grouping by date,
 * the user's own courses with their filter, and the question for a missing phone number. Most
 * tests call `start`, which puts a new site into `server`, and then change its records directly to
 * play what happens on the site in the meantime. What the app has read before such a change stays
 * as it was until something invalidates it or makes it read again, and that gap is what many of
 * the tests are about. The grouping of courses is tested as a plain function, without a site.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageStack } from '@core/navigation/page-stack';
import { action } from '@core/services/action';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { stayAway } from '@testing/absence';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { CoreCourseCards } from '../course-cards.service';
import { coursesFeature } from '../courses.feature';
import { CoreCoursesProvider } from '../courses.service';
import { CoreCoursesMyOverviewProvider } from '../my-overview.service';
import { CoreOwnCourses } from '../own-courses';
import { CoreCoursesOverviewEventsComponent } from '../overview-events/overview-events';
import { CoreActionEventList } from './action-event-list';
import { courseGroupOf } from './course-groups';

/**
 * Ids in the records of the test site: the first is a `userid`, the other two are `courseid`s.
 */
const [LENA, BIOLOGY, CHEMISTRY] = [3, 2, 6];
/**
 * In seconds, as the site counts time. Where the clock of the browser is moved, it has to be
 * multiplied by 1000.
 */
const DAY = 24 * 60 * 60;

let server: TestSite;

const start = async (account?: Parameters<typeof startApp>[1]) =>
  ({ server } = await startApp([coursesFeature, courseFeature, userFeature], account));

/** Nothing but the first modules of the course is due, each after so many days. */
function setDueDates(days: readonly number[]): number[] {
  const { features, records } = server.state;
  const hasOwnTasks = (modname: string) => features.some(({ tasks }) => tasks?.[modname]);
  // The next step resets nothing but `due`, so modules whose kind has tasks of its own in a
  // feature are taken out altogether.
  records.modules = records.modules.filter(({ modname }) => !hasOwnTasks(modname));
  records.modules.forEach((module) => (module.due = 0));
  // The last section is not open yet.
  const chosen = records.modules.filter(({ courseid, sectionid }) => courseid === BIOLOGY && sectionid !== 5);
  // Ids come back in the order of `days`, so ascending days give the ids in the order in which the
  // events are expected. There must be at least as many open modules as days, or `chosen[index]`
  // is undefined and the test breaks here.
  return days.map((day, index) => {
    chosen[index].due = server.state.now() + day * DAY;
    return chosen[index].id;
  });
}

test('a list of many pages brings every event once, also when some are done meanwhile', async () => {
  await start();
  const ids = setDueDates(Array.from({ length: 12 }, (_, index) => index + 1));
  const overview = TestBed.inject(CoreCoursesMyOverviewProvider);
  const first = await overview.getActionEventsByTimesort();
  expect(first.events.map(({ id }) => id)).toEqual(ids.slice(0, 10));
  // Six modules are completed between the two pages: five that the first page has already brought
  // (index 5 to 9) and one that it has not (index 10). A second page that merely skipped ten
  // events of those still open would miss the last one.
  for (const moduleid of ids.slice(5, 11)) {
    server.state.records.completions.push({ moduleid, userid: LENA, state: 1, time: 1 });
  }
  const next = await overview.getActionEventsByTimesort(first.canLoadMore);
  // Index 10 is done by now, so index 11 alone is left, and no further page is announced.
  expect(next.events.map(({ id }) => id)).toEqual(ids.slice(11));
  expect(next.canLoadMore).toBeUndefined();

  // Twelve modules less six completed ones leave six. Course 3 was asked for too and keeps an
  // entry in the map, with an empty list.
  const byCourse = await overview.getActionEventsByCourses([BIOLOGY, 3]);
  expect([...byCourse.values()].map(({ events }) => events.length)).toEqual([6, 0]);
});

test('events stand in the group of their date, and change it as time goes by', async () => {
  // Timers other than `setInterval` stay real, so whatever waits with `setTimeout` while the site
  // starts still comes to an end.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  // The component injects a nav controller, which a page would normally provide. No link is opened
  // here, so an empty object will do.
  await start({ providers: [{ provide: CoreNavController, useValue: {} }] });
  // One event for each group: a day late, due in half a day, in 8 days and in 31 days.
  setDueDates([-1, 0.5, 8, 31]);
  const { events } = await TestBed.inject(CoreCoursesMyOverviewProvider).getActionEventsByTimesort();
  const fixture = TestBed.createComponent(CoreCoursesOverviewEventsComponent);
  fixture.componentRef.setInput('events', events);
  fixture.componentRef.setInput('loadMore', action(vi.fn()));
  // Draws what is pending first, then reads headings and items in document order, so that each
  // "event" belongs to the heading before it.
  const groups = () => {
    TestBed.tick();
    return [...fixture.nativeElement.querySelectorAll('[role=heading], li')].map(({ textContent, localName }) =>
      localName === 'li' ? 'event' : textContent.trim().replace('core.courses.', ''),
    );
  };
  expect(groups().join(' ')).toBe('recentlyoverdue event next7days event next30days event future event');
  // After a day and a half the events are 2.5 days and 1 day late, and due in 6.5 and 29.5 days.
  // Setting the time alone fires no timer, so the clock is then advanced by a minute to let the
  // interval notice.
  vi.setSystemTime(Date.now() + 1.5 * DAY * 1000);
  vi.advanceTimersByTime(60_000);
  expect(groups().join(' ')).toBe('recentlyoverdue event event next7days event next30days event');
});

test('an event shows once when its date has moved, and a list that is read anew is as long as before', async () => {
  await start();
  // The event that will move is due first, so it is on the first page, which the list holds before
  // the date changes.
  const [moved, ...others] = setDueDates(Array.from({ length: 12 }, (_, index) => index + 1));
  const overview = TestBed.inject(CoreCoursesMyOverviewProvider);
  const read = (after?: number) => overview.getActionEventsByTimesort(after);
  const list = new CoreActionEventList(await read(), read);
  // Twenty days puts it behind the one due in twelve, so the second page brings it again. The list
  // must drop the old entry: twelve events, not thirteen.
  server.state.records.modules.find(({ id }) => id === moved)!.due = server.state.now() + 20 * DAY;
  await list.loadMore();
  expect(list.events().map(({ id }) => id)).toEqual([...others, moved]);

  await overview.invalidateActionEventsByTimesort();
  const renewed = new CoreActionEventList(await read(), read);
  // A new list starts with a single page of ten. Catching up with the old one has to bring it to
  // the same twelve.
  await renewed.catchUp(list);
  expect(renewed.events()).toEqual(list.events());
});

test('the courses show without a network, also when their list has changed since their pictures were read', async () => {
  await start();
  const cards = () => TestBed.inject(CoreCourseCards).read();
  const before = await cards();
  server.state.records.enrolments.push({ courseid: CHEMISTRY, userid: LENA, role: 'student' });
  const courses = TestBed.inject(CoreCoursesProvider);
  // The list of courses is read anew, but the cards are not, so the list in store has one course
  // more than the cards were last read for when the network goes.
  await courses.invalidateUserCourses();
  await courses.getUserCourses();
  server.reached = false;
  expect((await cards()).map(({ id }) => id).sort()).toEqual([...before.map(({ id }) => id), CHEMISTRY].sort());
});

test('whoever comes back the next day finds the courses as they are by now', async () => {
  await start();
  // `CoreOwnCourses` calls `inject` in its fields and constructor, which fails outside an
  // injection context.
  const list = TestBed.runInInjectionContext(() => new CoreOwnCourses(''));
  await list.load();
  const readings = () => server.state.calls.of('core_course_get_user_courses').length;
  const before = readings();
  stayAway(10);
  server.state.records.enrolments.push({ courseid: CHEMISTRY, userid: LENA, role: 'student' });
  stayAway(12 * 60);
  await vi.waitFor(() => expect(list.courses().map(({ id }) => id)).toContain(CHEMISTRY));
  // One reading for both absences together: the short one must not cost a request of its own.
  expect(readings()).toBe(before + 1);
});

test('a filter that is open can be closed when a course less would need none', async () => {
  await start();
  const { enrolments, courses } = server.state.records;
  const own = () => enrolments.filter(({ userid }) => userid === LENA);
  // Courses that can be joined to bring the user to exactly six, the fewest for which a filter is
  // offered. With four of her own, for example, two are added.
  const others = courses.filter(({ id }) => id > 1 && !own().some(({ courseid }) => courseid === id));
  others
    .slice(0, 6 - own().length)
    .forEach(({ id }) => enrolments.push({ courseid: id, userid: LENA, role: 'student' }));
  const list = TestBed.runInInjectionContext(() => new CoreOwnCourses(''));
  const canFilter = () => list.canFilter(list.courses());
  await list.load();
  expect([list.courses().length, canFilter()]).toEqual([6, true]);
  list.switchFilter();
  // Leaves five, one below the limit. `canFilter` still holds because the filter is open, and
  // becomes false once it is closed.
  enrolments.splice(enrolments.indexOf(own()[0]), 1);
  await TestBed.inject(CoreCoursesProvider).invalidateUserCourses();
  await list.load();
  expect([list.courses().length, canFilter()]).toEqual([5, true]);
  list.switchFilter();
  expect(canFilter()).toBe(false);
});

test.each([
  { startdate: 1, enddate: 0, group: 'future' },
  { startdate: 0, enddate: 0, group: 'inprogress' },
  { startdate: -9, enddate: 0, group: 'inprogress' },
  { startdate: -9, enddate: -1, group: 'past' },
])('a course from $startdate to $enddate is $group', ({ startdate, enddate, group }) => {
  const now = 1_000_000;
  const course = { id: 1, fullname: '', summary: '', category: 1, format: 'topics' };
  // `&&` leaves 0 as it is, which stands for a course without an end. Adding `now` to it would
  // make it a course that ends at this moment.
  const end = enddate && now + enddate;
  expect(courseGroupOf({ ...course, startdate: now + startdate, enddate: end }, now)).toBe(group);
  // Both limits belong to the course: one that starts and ends right now is in progress.
  expect(courseGroupOf({ ...course, startdate: now, enddate: now }, now)).toBe('inprogress');
});

test.each([
  { who: 'without a phone number', username: 'chloe', asked: true },
  { who: 'with one', username: 'lena', asked: false },
])('a user $who is asked: $asked', async ({ username, asked }) => {
  await start({ account: { username, password: `${username}-learns` }, configuration: { carousel: [] } });
  let close = () => {};
  const closed = new Promise<undefined>((resolve) => (close = () => resolve(undefined)));
  let loaded = () => {};
  const loading = new Promise<void>((resolve) => (loaded = resolve));
  const openModal = vi
    .spyOn(TestBed.inject(CoreNavigation), 'openModal')
    .mockImplementation(async (_page, _params, options) => {
      await loading;
      // `isWanted` is asked after the loading, so the test decides which page the user is on at
      // that moment. An unwanted modal resolves at once, a wanted one when it is closed.
      return options!.isWanted!() ? closed : undefined;
    });
  const refreshed = vi.fn();
  TestBed.inject(CoreEventsProvider).on(CoreUserProvider.PROFILE_REFRESHED, refreshed);
  const stack = TestBed.createComponent(CorePageStack);
  const { nav } = stack.componentInstance;
  await nav.setRoot('CoreCoursesMyOverviewPage');
  TestBed.inject(CoreInitDelegate).firstPageShown();
  const read = () => server.state.calls.of('core_user_get_profile');
  await vi.waitFor(() => expect(read()).toHaveLength(1));
  // A call that must not happen cannot be waited for, so the user with a number gets a short real
  // pause in which a wrong question would show up.
  await new Promise((resolve) => setTimeout(resolve, 50));
  TestBed.tick();
  expect(openModal.mock.calls.map(([page]) => page)).toEqual(asked ? ['EditprofilePage'] : []);
  if (asked) {
    // Whoever has gone on while the question loads is asked after coming back.
    await nav.push('CoreCoursesSearchPage');
    // Another page is on top now, so `isWanted` says no and the first call ends without a
    // question.
    loaded();
    await expect(openModal.mock.results[0].value).resolves.toBeUndefined();
    await nav.pop();
    TestBed.tick();
    expect(openModal).toHaveBeenCalledTimes(2);
    // Loading is over since the first call, so the second question is open until this. Then the
    // profile is read again and announced, and the user is not asked a third time.
    close();
    await vi.waitFor(() => expect(refreshed).toHaveBeenCalledWith(expect.objectContaining({ userId: 5 })));
    TestBed.tick();
    expect(openModal).toHaveBeenCalledTimes(2);
  }
});
