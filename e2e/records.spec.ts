/*
 * Checks two kinds of records in the browser: the completion report of a course, up to the point
 * where the learner finishes it, and the badges on a learner's profile, seen by the teacher. Both
 * tests sign in, open a course and move between its tabs. The report has to follow each change
 * without a reload of the app.
 */
import { TEACHER, openCourse, signIn } from './app';
import { expect, expectAccessible, test } from './test';

test('a learner completes a course, piece by piece', async ({ page, context }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'English');
  await page.getByRole('tab', { name: 'Completion' }).click();
  const report = page.locator('addon-course-completion-report');
  await expect(report).toContainText('Not yet started');
  await expectAccessible(page);

  await page.getByRole('tab', { name: 'Contents' }).click();
  // The pattern spans the activity's name and the hint about marking, which singles out this
  // button among those of the list.
  await page.getByRole('button', { name: /How we talk about books.*to mark it/ }).click();
  await page.getByRole('tab', { name: 'Completion' }).click();
  await expect(report).toContainText('In progress');
  await expect(report.getByRole('listitem').first()).toContainText('Yes');

  // A double click must open one dialog only: with two of them, the next line would find two
  // buttons and fail.
  await report.getByRole('button', { name: 'Complete course' }).dblclick();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Complete course' }).click();
  await expect(report.getByRole('button', { name: 'Complete course' })).toHaveCount(0);
  await expect(report.getByRole('listitem').last()).toContainText('Yes');
  // Without a network, the reopened report can only show what the device has kept.
  await context.setOffline(true);
  await page.getByRole('tab', { name: 'Contents' }).click();
  await page.getByRole('tab', { name: 'Completion' }).click();
  await expect(report.getByRole('listitem').last()).toContainText('Yes');
});

test('badges show on the profile of whoever has earned them @main', async ({ page }) => {
  await page.goto('/');
  await signIn(page, TEACHER);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Participants' }).click();
  await page.getByRole('button', { name: 'Lena Hoffmann' }).click();
  await page.getByRole('button', { name: 'Badges' }).click();
  const list = page.locator('page-addon-badges-user-badges');
  // Given a list, toHaveText also checks the count: exactly one badge.
  await expect(list.getByRole('listitem')).toHaveText([/Pond keeper/]);
  await expectAccessible(page);
  await list.getByRole('button', { name: 'Pond keeper' }).click();
  const badge = page.locator('page-addon-badges-issued-badge');
  await expect(badge).toContainText('Lena Hoffmann');
  await expect(badge).toContainText('Biology: Life in the pond');
  await expectAccessible(page);
});
