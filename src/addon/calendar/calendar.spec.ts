/*
 * Exercises the calendar through its service and its list page, with an app started anew before
 * each test and device notifications replaced by a stand-by held in memory. A usual course is to
 * read the list, change a record on the test server, invalidate what was read and compare what the
 * list, the single event or the reminders say then. Spies on the notification service record what
 * is scheduled and cancelled, and they are set late so that calls made while preparing do not
 * count. Event times are in seconds, reminder moments in milliseconds. The last test just puts
 * plain objects through the course filter.
 */
import { TestBed } from '@angular/core/testing';
import type { CalendarEvent } from '@contract/calendar';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import type { CoreSite } from '@core/sites/site';
import { DeviceNotifications } from '@platform/notifications';
import { stayAway } from '@testing/absence';
import { MemoryNotifications } from '@testing/memory-notifications';
import { type TestApp, startApp } from '@testing/start-app';
import { calendarFeature } from './calendar.feature';
import { AddonCalendarProvider } from './calendar.service';
import { concernsCourse } from './list/course-filter';

const CHEMISTRY = 6;
/**
 * In milliseconds, whereas timestart is in seconds: it has to be multiplied by 1000 before minutes
 * are taken off.
 */
const MINUTE = 60_000;
const { COMPONENT } = AddonCalendarProvider;

let app: TestApp;
let site: CoreSite;
let notifications: MemoryNotifications;

const calendar = () => TestBed.inject(AddonCalendarProvider);
/** Title and moment of each reminder, and what happens to it. */
function watchReminders() {
  const service = TestBed.inject(CoreLocalNotificationsProvider);
  // Neither spy replaces what it watches, so reminders are still really scheduled and cancelled
  // while the calls are recorded.
  return { schedule: vi.spyOn(service, 'schedule'), cancel: vi.spyOn(service, 'cancel') };
}

beforeEach(async () => {
  notifications = new MemoryNotifications();
  // Permission is granted before the app starts, so no test has to deal with the question.
  notifications.answer.set('granted');
  app = await startApp([calendarFeature, splitViewFeature], {
    providers: [{ provide: DeviceNotifications, useValue: notifications }],
  });
  ({ site } = app);
});

// One test fakes the date. Restoring the clock here rather than in that test also covers the case
// that it fails halfway.
afterEach(() => vi.useRealTimers());

test('a window holds what concerns the user, and is there without a network', async () => {
  const first = await calendar().getEventsList();
  const names = first.map(({ name }) => name);
  const expected = [
    'Return the library books',
    'North bank counts frogs',
    'A map of our bank',
    'Summer concert in the hall',
  ];
  expect(names).toEqual(expect.arrayContaining(expected));
  // Comparing with a sorted copy checks the order without naming any date of the test data.
  expect(first).toEqual(first.toSorted((one, other) => one.timestart - other.timestart));
  expect(names).not.toContain('South bank counts frogs');
  // The argument is the number of days to skip, so this window lies later and no longer holds the
  // first event of the first one.
  const later = (await calendar().getEventsList(30)).map(({ name }) => name);
  expect(later).toContain('Excursion to the reed lake');
  expect(later).not.toContain(names[0]);

  const courses = TestBed.inject(CoreCoursesProvider);
  // The new course is read while the server still answers. Offline, the user's courses then differ
  // from those at the time of the first list, and that list must be found all the same.
  app.server.state.records.enrolments.push({ courseid: CHEMISTRY, userid: site.getUserId(), role: 'student' });
  await courses.invalidateUserCourses();
  await courses.getUserCourses();
  await calendar().invalidateEventsList([]);
  app.server.reached = false;
  // The list was invalidated and the server is out of reach, so an equal answer can come only from
  // what the device kept.
  expect(await calendar().getEventsList()).toEqual(first);
  expect(await calendar().getEvent(first[1].id)).toMatchObject({ name: 'Water samples at the pond' });
});

test('whoever opens an event from a list that was read anew finds the same there', async () => {
  const [books] = await calendar().getEventsList();
  // Reading the event by itself first gives an older answer the chance to stay behind; the list
  // that is read later must win over it.
  await calendar().getEvent(books.id);
  const timestart = books.timestart + 3600;
  app.server.control('write', { record: 'calendarEvents', id: books.id, values: { timestart } });
  // Just the list is invalidated, not the event, and yet the last line expects the event to have
  // the new time.
  await calendar().invalidateEventsList([]);
  expect((await calendar().getEventsList()).find(({ id }) => id === books.id)).toMatchObject({ timestart });
  expect(await calendar().getEvent(books.id)).toMatchObject({ timestart });
});

test('an event of a list opens without the site, and once it was read anew no older list replaces it', async () => {
  const [books] = await calendar().getEventsList();
  // Set after the list was read, so any request it records belongs to opening the event.
  const asked = vi.spyOn(globalThis, 'fetch');
  expect(await calendar().getEvent(books.id)).toEqual(books);
  expect(asked).not.toHaveBeenCalled();

  const timestart = books.timestart + 3600;
  app.server.control('write', { record: 'calendarEvents', id: books.id, values: { timestart } });
  await calendar().invalidateEvent(books.id);
  expect(await calendar().getEvent(books.id)).toMatchObject({ timestart });
  // The list was not invalidated after the change, so it may still carry the old time. Reading it
  // must not put that back over the event that was read anew.
  await calendar().getEventsList();
  expect(await calendar().getEvent(books.id)).toMatchObject({ timestart });
});

test('a reminder that the user chose survives a refresh, the others follow the default', async () => {
  const [books, samples, tower] = await calendar().getEventsList();
  // The rows may be stored after the list has resolved. Waiting for the third event makes sure
  // that the steps below start from stored rows; a lookup that fails counts as not there yet.
  await expect
    .poll(() =>
      calendar()
        .getEventFromLocalDb(tower.id)
        .catch(() => undefined),
    )
    .toBeDefined();
  await calendar().updateNotificationTime(books, 0);
  await calendar().updateNotificationTime(samples, 120);
  await calendar().setDefaultNotificationTime(30);
  // Storing the same ids again stands for a refresh: the new name must arrive, while the minutes
  // chosen above must stay.
  await calendar().storeEventsInLocalDB([{ ...books, name: 'Return two books' }, samples, tower]);
  expect(await calendar().getEventFromLocalDb(books.id)).toMatchObject({ name: 'Return two books' });
  const minutes = [books, samples, tower].map(({ id }) => calendar().getEventNotificationTime(id));
  // Books keeps 0 and samples 120, as chosen. Nothing was chosen for tower, so it takes the
  // default of 30.
  expect(await Promise.all(minutes)).toEqual([0, 120, 30]);

  const { schedule, cancel } = watchReminders();
  await calendar().scheduleEventsNotifications([books, samples, tower]);
  // A choice of 0 means no reminder, so books is cancelled and does not appear among the scheduled
  // ones.
  expect(cancel.mock.calls).toEqual([[books.id, COMPONENT, site.getId()]]);
  expect(schedule.mock.calls.map(([{ id, at }]) => [id, at!.getTime()])).toEqual([
    [samples.id, samples.timestart * 1000 - 120 * MINUTE],
    [tower.id, tower.timestart * 1000 - 30 * MINUTE],
  ]);
});

test('a reminder that is chosen while all are scheduled is the one that holds', async () => {
  const events = await calendar().getEventsList();
  const [books] = events;
  const { schedule } = watchReminders();
  const { databases } = app.device;
  const { query } = databases;
  let choice: Promise<void> | undefined;
  // The original was taken out beforehand, as the spy replaces it on the object; it is called with
  // its own object as this.
  vi.spyOn(databases, 'query').mockImplementation(async (name, sql, params) => {
    const rows = await query.call(databases, name, sql, params);
    if (sql.startsWith('select id, notificationtime')) {
      // The choice falls between reading the stored minutes and handing them over, so the
      // scheduler goes on with rows that are already out of date. The assignment happens once,
      // however often the query runs.
      await (choice ??= calendar().updateNotificationTime(books, 10));
    }
    return rows;
  });
  await calendar().scheduleEventsNotifications(events);
  const moments = schedule.mock.calls.filter(([{ id }]) => id === books.id).map(([{ at }]) => at?.getTime());
  // The set ignores how often the event was scheduled, but a call with the outdated time would add
  // a second moment and fail the test.
  expect(new Set(moments)).toEqual(new Set([books.timestart * 1000 - 10 * MINUTE]));
});

test('an event that the site has deleted reminds nobody, but one that is only out of reach does', async () => {
  const { calendarEvents } = app.server.state.records;
  const [books, samples] = await calendar().getEventsList();
  const { cancel } = watchReminders();
  const read = async () => {
    // Without this the list could be answered from what was read before, and the deletion would go
    // unnoticed.
    await calendar().invalidateEventsList([]);
    await calendar().getEventsList();
  };
  await expect
    .poll(() =>
      calendar()
        .getEventFromLocalDb(samples.id)
        .catch(() => undefined),
    )
    .toBeDefined();
  app.server.state.records.calendarEvents = calendarEvents.filter(({ name }) => name !== books.name);
  // The first read happens offline, with the record already gone from the server. Missing for that
  // reason must cancel nothing; the second read, online, is the one that may.
  app.server.reached = false;
  await read();
  app.server.reached = true;
  await read();
  // The whole list of calls is compared, so a cancellation for samples, or a second one for books,
  // would fail.
  await expect.poll(() => cancel.mock.calls).toEqual([[books.id, COMPONENT, site.getId()]]);
});

test('what has moved or ended while the app was closed reminds nobody of its old time', async () => {
  const [books, samples, tower] = await calendar().getEventsList();
  // Reminders are set for the old times first; the change on the server below is not announced to
  // the app.
  await calendar().scheduleAllSitesEventsNotifications();
  const timestart = tower.timestart + 5 * 24 * 3600;
  app.server.control('write', { record: 'calendarEvents', id: samples.id, values: { timestart } });
  // Faking nothing but the date leaves real timers running, which polling needs. The clock stands
  // 30 minutes before tower starts: books has begun by then, and samples has moved to five days
  // after tower.
  vi.useFakeTimers({ toFake: ['Date'], now: tower.timestart * 1000 - 30 * MINUTE });
  expect(books.timestart).toBeLessThan(Date.now() / 1000);
  // The clock is moved before the restart, so that the app already wakes up at the later time.
  await app.restart();
  await TestBed.inject(CoreLocalNotificationsProvider).start();
  await expect.poll(() => notifications.shown.map(({ title }) => title)).toEqual([tower.name]);
});

// Minutes count from now, and at is the expected moment. With the preset of 60, an event in 90
// minutes reminds at 90 - 60 = 30; with 10 of its own, at 80. One that began 5 minutes ago and
// lasts 10 is still running, so it is scheduled at -5 - 10 = -15. If it lasts 2 it ended 3 minutes
// ago, and nothing is scheduled or cancelled.
test.each([
  { what: 'follows the default', minutes: -1, startsIn: 90, at: 30 },
  { what: 'has one of its own', minutes: 10, startsIn: 90, at: 80 },
  { what: 'has begun', minutes: 10, startsIn: -5, lasts: 10, at: -15 },
  { what: 'is over', minutes: 10, startsIn: -5, lasts: 2 },
  { what: 'has none', minutes: 0, startsIn: 90, isCancelled: true },
  { what: 'follows a default of none', minutes: -1, preset: 0, startsIn: 90, isCancelled: true },
])(
  'the reminder of an event that $what',
  async ({ minutes, preset = 60, startsIn, lasts = 0, at, isCancelled = false }) => {
    // Rounded down to a full minute, so that dividing by 1000 gives whole seconds and the expected
    // moments match exactly.
    const now = Math.floor(Date.now() / MINUTE) * MINUTE;
    const timestart = (now + startsIn * MINUTE) / 1000;
    const event = { id: 7, name: 'Frogs <b> &\nnewts', timestart, timeduration: lasts * 60 } as CalendarEvent;
    await calendar().setDefaultNotificationTime(preset);
    const { schedule, cancel } = watchReminders();
    await calendar().scheduleEventNotification(event, minutes);
    expect(cancel.mock.calls).toEqual(isCancelled ? [[7, COMPONENT, site.getId()]] : []);
    const moments = schedule.mock.calls.map(([reminder]) => [reminder.title, reminder.at!.getTime()]);
    // The line break in the name becomes a space in the title, while the tag and the ampersand
    // stay as they were typed.
    expect(moments).toEqual(at === undefined ? [] : [['Frogs <b> & newts', now + at * MINUTE]]);
  },
);

test.each([
  { disabledfeatures: '', opened: 1 },
  { disabledfeatures: 'CoreMainMenuDelegate_AddonCalendar', opened: 0 },
])('a tapped reminder opens its event, with "$disabledfeatures" switched off', async ({ disabledfeatures, opened }) => {
  site.setConfig({ disabledfeatures });
  const timestart = Math.floor(Date.now() / 1000) + 30 * 60;
  app.server.control('write', { record: 'calendarEvents', id: 1, values: { timestart } });
  const [{ id }] = await calendar().getEventsList();
  // The event starts in 30 minutes and the reminder lies 60 before that, so it was due half an
  // hour ago and is shown without waiting.
  const at = new Date((timestart - 60 * 60) * 1000);
  const reminder = { id, title: 'Books', text: '', at, data: { eventid: id, siteid: site.getId() } };
  const service = TestBed.inject(CoreLocalNotificationsProvider);
  await service.schedule(reminder, COMPONENT, site.getId());
  await expect.poll(() => notifications.shown).toHaveLength(1);
  // The redirect is caught, so the test sees where a tap would lead without going there.
  const redirect = vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'redirect').mockResolvedValue();
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await service.open(notifications.shown[0].tag);
  expect(redirect.mock.calls).toEqual(opened ? [['AddonCalendarListPage', { eventId: id }, site.getId()]] : []);
});

test('whoever comes back the next day finds in the list what has changed', async () => {
  const { componentInstance, nativeElement } = TestBed.createComponent(CorePageStack);
  await componentInstance.nav.setRoot('AddonCalendarListPage', {});
  await vi.waitFor(() => expect(nativeElement.textContent).toContain('North bank counts frogs'));
  const { calendarEvents } = app.server.state.records;
  // The record is changed on the server alone. No refresh is asked for, so the new name can show
  // only if the page reloads after the absence.
  calendarEvents.find(({ name }) => name === 'North bank counts frogs')!.name = 'North bank counts toads';
  stayAway(12 * 60);
  await vi.waitFor(() => expect(nativeElement.textContent).toContain('North bank counts toads'));
});

test('the filter keeps what concerns a course', () => {
  const categories = [
    { id: 1, parent: 0 },
    { id: 2, parent: 1 },
    { id: 3, parent: 0 },
  ];
  // The course has id 5 and lies in category 2, whose parent is 1; the site home is course 1. An
  // event of category 1 therefore counts, and so does a deadline of course 1.
  const concerns = (event: Partial<CalendarEvent>, known = categories) =>
    concernsCourse(event as CalendarEvent, { id: 5, category: 2 }, known, 1);
  const kept = [
    { eventtype: 'user' },
    { eventtype: 'site', courseid: 9 },
    { eventtype: 'category', categoryid: 2 },
    { eventtype: 'category', categoryid: 1 },
    { eventtype: 'due', courseid: 5 },
    { eventtype: 'due', courseid: 1 },
  ];
  // Collecting the events that were wrongly dropped makes a failure show which ones they are.
  expect(kept.filter((event) => !concerns(event))).toEqual([]);
  expect(concerns({ eventtype: 'category', categoryid: 3 })).toBe(false);
  // The same event as above counts once no categories are known, since it cannot be ruled out
  // then.
  expect(concerns({ eventtype: 'category', categoryid: 3 }, [])).toBe(true);
  expect(concerns({ eventtype: 'group', courseid: 6 })).toBe(false);
});
