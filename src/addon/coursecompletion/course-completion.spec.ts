/*
 * Starts the app with three features and checks that a profile has the completion entry in one
 * course and lacks it in another.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { startApp } from '@testing/start-app';
import { courseCompletionFeature } from './course-completion.feature';

const LENA = 3;
/**
 * Course ids, so the 3 here has nothing to do with the user id 3 above.
 */
const [BIOLOGY, MATHS] = [2, 3];

test('a profile offers the report where the course keeps track of its completion', async () => {
  await startApp([courseFeature, userFeature, courseCompletionFeature]);
  const user = await TestBed.inject(CoreUserProvider).getProfile(LENA);
  const users = TestBed.inject(CoreUserDelegate);
  for (const [course, isOffered] of [
    [BIOLOGY, true],
    [MATHS, false],
  ] as const) {
    const entries = users.getProfileHandlersFor(user, course);
    // Without this wait the second case could pass just because no handler had answered yet.
    await vi.waitFor(() => expect(users.areHandlersLoaded()).toBe(true));
    expect(entries().some(({ name }) => name === 'AddonCourseCompletion')).toBe(isOffered);
  }
});
