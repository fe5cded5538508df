/*
 * Covers notifications from their arrival to their settings: the list with its counter, the
 * switches that decide what may disturb, and the messages that a phone shows outside the app. News
 * is made by startDiscussion, which lets another user post in a forum on the site. What the app
 * has saved is read back from the site's records by polling, since a switch moves before its
 * request is done.
 */
import { devices } from '@playwright/test';
import { CHLOE } from '../site/seed/course-plans';
import { dismiss, pullToRefresh, signIn } from './app';
import { readShown, standInForNotifications } from './device-notifications';
import { type Site, expect, expectAccessible, test } from './test';

test('news from a course is counted, shows once, counts as read, and leads to where it happened', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  const tab = page.getByRole('tab', { name: 'Notifications' });
  await expect(tab).toContainText('45');
  await tab.click();

  const list = page.locator('page-addon-notifications-list');
  await expect(list.locator('article')).toHaveCount(20);
  // What has been on screen counts as read: 45 unread less the 20 of the first load leaves 25.
  await expect(tab).toContainText('25');
  await expectAccessible(page);
  // Scrolling to the last entry loads 20 more, and the final load brings only 15. With 40 shown
  // there are still 5 unread, with 60 none, so the tab has no number left after the loop.
  for (const count of [40, 60, 75]) {
    await list.locator('article').last().scrollIntoViewIfNeeded();
    await expect(list.locator('article')).toHaveCount(count);
  }
  await expect(tab).not.toContainText(/\d/);
  // Back to the top, where the pull begins and where the news will stand.
  await list.locator('article').first().scrollIntoViewIfNeeded();

  await startDiscussion(site);
  await pullToRefresh(page);
  const news = list.locator('article').first();
  await expect(news).toContainText('At six this morning.');
  await expect(news.getByRole('img', { name: 'New' })).toBeVisible();
  // Its last line, in which the button stands, too.
  await news.getByRole('link', { name: 'At six' }).click({ trial: true });
  await news.getByRole('button', { name: 'View' }).click();
  await expect(page.locator('page-addon-mod-forum-discussion')).toContainText('Two herons');
});

test('what may disturb is chosen switch by switch, and a refused choice goes back', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'Notification settings' }).click();
  const settings = page.locator('page-addon-notifications-settings');
  const toggle = (name: string) => settings.getByRole('switch', { name });
  const stored = () => site.control('read', { record: 'preferences' });

  await toggle('A new grade: While online').click();
  // Compares the whole list, so switching one thing off must not store any other preference. No
  // channel left is stored as the word "none".
  await expect.poll(stored).toEqual([expect.objectContaining({ name: 'news_grade_loggedin', value: 'none' })]);
  await expectAccessible(page);
  // Must be in place before the click. The switch moves at once, and only the site's refusal turns
  // it back.
  await site.control('fail', { function: 'core_user_update_preferences', error: 'Not today.' });
  await toggle('A new grade: While offline').click();
  await dismiss(page, 'Not today.');
  await expect(toggle('A new grade: While offline')).toBeChecked();

  await settings.getByRole('combobox').selectOption('By e-mail');
  await expect(toggle('A new grade: While offline')).toBeDisabled();
  // The switches now stand for e-mail. Turning this one on must add "email" to the channel already
  // stored and not replace it, hence "pushlane,email".
  await toggle('Posts in discussions that you follow: While offline').click();
  await expect.poll(stored).toContainEqual({ userid: 3, name: 'news_post_loggedoff', value: 'pushlane,email' });

  await toggle('Turn off all notifications').click();
  // The other switches go away and the main one stays, so that it can be turned back. The reload
  // then shows that this was saved and not just drawn.
  await expect(settings.getByRole('switch')).toHaveCount(1);
  await page.reload();
  await expect(toggle('Turn off all notifications')).toBeChecked();
});

test.describe('on a phone', () => {
  // Only the user agent is taken from the device. Size and touch stay as they are configured.
  test.use({ userAgent: devices['Pixel 7'].userAgent });

  test('news shows at once, and a tap opens the closed app with it', async ({ context, site }) => {
    // Set on the context and before any page exists, because such a script runs in pages that load
    // afterwards. Both pages of this test need it.
    await context.addInitScript(standInForNotifications);
    const first = await context.newPage();
    await first.goto('/');
    await signIn(first);
    await first.getByRole('button', { name: 'App settings' }).click();
    await first.getByRole('button', { name: 'Notification settings' }).click();
    await first.getByRole('button', { name: 'Allow notifications' }).click();
    await expect(first.getByRole('switch', { name: 'Play a sound' })).toBeChecked();
    // The site must know the device before the discussion starts, or it would have nowhere to send
    // the news.
    await expect.poll(() => site.control('read', { record: 'devices' })).toHaveLength(1);
    await startDiscussion(site);
    await expect.poll(() => readShown(first)).toHaveLength(1);
    const [{ title, tag }] = await readShown(first);
    expect(title).toContain('Two herons');
    // With its only page closed the app is no longer running. The new page starts it through an
    // address that carries nothing but the tag of the notification.
    await first.close();

    const tapped = await context.newPage();
    await tapped.goto(`/open?notification=${encodeURIComponent(tag)}`);
    await expect(tapped.locator('page-addon-notifications-list')).toContainText('At six this morning.');
  });
});

/**
 * Posts as CHLOE, so that the news comes from somebody other than the reader. The forum is found
 * by the name of its module, but the function wants the number of the forum itself, which is the
 * module's "instance" and not its "id".
 */
async function startDiscussion(site: Site): Promise<void> {
  const [forum] = (await site.control('read', { record: 'modules', where: { name: 'Pond diary' } })) as {
    instance: number;
  }[];
  const options = { discussionsubscribe: true };
  const written = {
    groupid: 1,
    subject: 'Two herons',
    message: '<p><a href="https://herons.example/">At six</a> this morning.</p>',
    options,
  };
  const args = { forumid: forum.instance, ...written };
  await site.control('act', { userid: CHLOE, function: 'mod_forum_add_discussion', args });
}
