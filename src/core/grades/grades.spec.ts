/*
 * Checks in a started app who finds a way to the grades from the main menu, a course and a
 * profile. Each row signs in one account, sets which features the site turns off, and then asks
 * the three delegates for an entry named "CoreGrades".
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { CHLOE, LENA, MARTA } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import { gradesFeature } from './grades.feature';

const { learner, teacher } = DEMO_ACCOUNTS;
const BIOLOGY = 2;
const HOME = 1;
const PLACES = ['CoreMainMenuDelegate', 'CoreCourseOptionsDelegate', 'CoreUserDelegate'];

// The expected values stand for main menu, course and profile, in this order.
test.each([
  { who: 'a learner, beside a classmate', account: learner, userId: CHLOE, expected: [true, true, false] },
  { who: 'a teacher, beside a learner', account: teacher, userId: LENA, expected: [true, false, true] },
  { who: 'a teacher, beside herself', account: teacher, userId: MARTA, expected: [true, false, false] },
  {
    who: 'a teacher outside of the course',
    account: teacher,
    userId: LENA,
    courseId: HOME,
    expected: [true, false, false],
  },
  { who: 'a site without grades', account: learner, userId: CHLOE, isOff: true, expected: [false, false, false] },
])('menu, course and profile lead to the grades: $who', async (row) => {
  // `courseId` matters to the profile alone; the course options are asked for the biology course
  // in every row. So in the row with the home course only the profile entry is missing.
  const { account, userId, courseId = BIOLOGY, isOff, expected } = row;
  const { site } = await startApp([courseFeature, userFeature, gradesFeature], { account });
  // `join` puts commas between them:
  // "CoreMainMenuDelegate_CoreGrades,CoreCourseOptionsDelegate_CoreGrades" and so on. An empty
  // text turns nothing off.
  site.setConfig({ disabledfeatures: isOff ? PLACES.map((place) => `${place}_CoreGrades`).join() : '' });
  // Comes after the new configuration, so that whoever listens finds the changed list.
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, site.getId());
  const user = await TestBed.inject(CoreUserProvider).getProfile(userId);
  const menu = TestBed.inject(CoreMainMenuDelegate);
  const options = TestBed.inject(CoreCourseOptionsDelegate);
  const users = TestBed.inject(CoreUserDelegate);
  await Promise.all([menu.whenLoaded(), users.whenLoaded()]);
  const profile = users.getProfileHandlersFor(user, courseId);
  // The profile's entries are read only after this. Read earlier, a missing entry could just mean
  // that its handler is still loading.
  await vi.waitFor(() => expect(users.areHandlersLoaded()).toBe(true));
  const found = [menu.getHandlers()(), await options.getHandlersForCourse({ id: BIOLOGY }), profile()];
  expect(found.map((entries) => entries.some(({ name }) => name === 'CoreGrades'))).toEqual(expected);
});
