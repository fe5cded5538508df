/*
 * Follows one reminder through three pages of the same browser context, which share its storage as
 * one device would. The first page sets the reminder, the second opens after it fell due, and the
 * third opens from the notification. Time is moved forward in the page and on the site instead of
 * being waited for. A shorter test checks how a deadline is labelled.
 */
import type { Page } from '@playwright/test';
import { openMenuEntry, signIn } from './app';
import { readShown, standInForNotifications } from './device-notifications';
import { expect, expectAccessible, test } from './test';

const BOOKS = 'Return the library books';
const MINUTE = 60;

/** News of the site may come beside them. */
const readReminders = async (page: Page) => (await readShown(page)).filter(({ title }) => title === BOOKS);

test('a reminder that fell due while the app was closed comes once, and leads to its event', async ({
  context,
  site,
}) => {
  // Init scripts reach only pages that load after they are added, so this comes before the first
  // page.
  await context.addInitScript(standInForNotifications);
  // Seconds, as the site counts them. The event starts in 90 minutes, so a reminder of 10 minutes
  // falls due at minute 80.
  const start = Math.floor(Date.now() / 1000) + 90 * MINUTE;
  await site.control('write', { record: 'calendarEvents', id: 1, values: { timestart: start } });
  // The site names it for every month that follows.
  await site.control('write', { record: 'calendarEvents', id: 2, values: { timeduration: 1e11 } });
  const first = await context.newPage();
  await first.goto('/');
  await signIn(first);
  await openMenuEntry(first, 'Calendar');
  await expect(first.getByRole('button', { name: 'First day of the holidays' })).toBeVisible();
  await expect(first.locator('core-load-more')).toHaveCount(0);
  await expectAccessible(first);
  await first.getByRole('button', { name: 'Filter by course' }).click();
  await first.getByRole('radio', { name: 'Biology' }).click();
  await expect(first.getByRole('heading', { name: 'Biology' })).toBeVisible();
  await first.getByRole('button', { name: BOOKS }).click();
  await first.getByRole('button', { name: 'Allow reminders' }).click();
  const reminder = first.getByLabel('Reminder before it starts');
  await reminder.selectOption('10 minutes');
  await expectAccessible(first);
  await first.goBack();
  await expect(reminder).toBeHidden();
  await first.getByRole('button', { name: BOOKS }).click();
  // It comes from the device, which has stored the reminder by then.
  await expect(reminder).toHaveValue('10');
  await first.close();

  const later = await context.newPage();
  // Minute 85 lies after the reminder at 80 and before the start at 90. The page takes
  // milliseconds and the site seconds, and both have to agree on the time.
  await later.clock.install({ time: Date.now() + 85 * MINUTE * 1000 });
  await site.control('clock', { seconds: 85 * MINUTE });
  await later.goto('/');
  await expect.poll(() => readReminders(later)).toHaveLength(1);
  const [{ tag }] = await readReminders(later);
  await later.close();

  const tapped = await context.newPage();
  await tapped.goto(`/open?notification=${encodeURIComponent(tag)}`);
  await expect(tapped.getByRole('heading', { name: BOOKS })).toBeVisible();
  await expect(tapped.getByLabel('Reminder before it starts')).toHaveValue('10');
  // Opening the app once more must not show the reminder a second time.
  expect(await readReminders(tapped)).toHaveLength(1);
});

test('a deadline is due, and starts nothing', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openMenuEntry(page, 'Calendar');
  await page.getByRole('button', { name: 'Why do frogs sing?' }).click();
  await expect(page.locator('page-addon-calendar-event dt').first()).toHaveText('Due');
});
