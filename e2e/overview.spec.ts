/*
 * Follows one learner from the first login through the overview: a form to close, a task that is
 * due, the order of the timeline, and the list of courses without a network. Opening the due page
 * is what settles the task, so it has to be there before and gone after.
 */
import { connect, typeCredentials } from './app';
import { expect, expectAccessible, test } from './test';

test('a learner is asked for a phone number, and does what is due @main', async ({ page, context }) => {
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'chloe', 'chloe-learns');
  // The form may come as a page or as a modal, so both are looked for.
  const form = page.locator('page-edit-profile, ion-modal');
  await form.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('tab', { name: 'Timeline' }).click();
  const event = page.locator('core-courses-overview-events li').filter({ hasText: 'How to take a water sample' });
  await expect(event).toContainText('Biology');
  await expectAccessible(page);
  // A double click must open the page once. A second copy would still be there after the single
  // step back.
  await event.getByRole('link').dblclick();
  await expect(page.locator('addon-mod-page-index')).toContainText('What you need');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.locator('addon-mod-page-index')).toHaveCount(0);
  // The visit has done what was due, so the entry leaves the timeline without a reload.
  await expect(event).toHaveCount(0);

  await page.getByRole('combobox', { name: 'Order' }).selectOption('By course');
  const course = page.locator('core-courses-timeline core-courses-course-progress').filter({ hasText: 'Biology' });
  await expect(course).toContainText('Draw a food web');
  await expectAccessible(page);

  await context.setOffline(true);
  await page.getByRole('tab', { name: 'Courses', exact: true }).click();
  await page.getByRole('combobox', { name: 'Show' }).selectOption('Past');
  // A list with one pattern asks for exactly one course, so the filter has to work offline too.
  await expect(page.locator('core-courses-own-courses-tab core-courses-course-progress')).toHaveText([/Castles/]);
  await expectAccessible(page);
});
