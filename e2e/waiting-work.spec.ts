/*
 * Follows work that cannot be sent at once: how it is marked, where its user hears of it, and how
 * it is sent, changed or discarded later. The test site is told through site.control to fail or to
 * answer slowly, and such an order has to be given before the action that it should hit.
 * answerInVain prepares a forum answer that is stored on the device while the site has become
 * slow, for the two tests at the end.
 */
import type { Page } from '@playwright/test';
import { dismiss, openActivity, openCourses, signIn } from './app';
import { type Site, expect, expectAccessible, test } from './test';

const UNSENT = 'Not sent yet';
const POST = 'mod_forum_add_post';
/** In milliseconds. The browser gives up after 30 seconds. */
const NEVER = 600_000;
/** In bytes. */
const LARGE = 2 * 1024 * 1024;
/** The app tries again after a moment. */
const OFTEN = 2;

const post = (page: Page, text: string) => page.locator('addon-mod-forum-post').filter({ hasText: text });

test('homework with a large file waits for Wi-Fi, and leaves when its user does not want to wait', async ({
  page,
  site,
}) => {
  // Pretends to be on a mobile network for the whole test. The object is an EventTarget because a
  // real connection also takes listeners, and it must be in place before the app starts.
  await page.addInitScript(() => {
    const connection = Object.assign(new EventTarget(), { type: 'cellular' });
    Object.defineProperty(navigator, 'connection', { value: connection });
  });
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'A letter from the pond');
  await page.getByRole('button', { name: 'Add your work' }).click();
  await page.getByRole('textbox', { name: 'Text' }).fill('Dear family, the water is warm.');
  await page.getByRole('button', { name: 'Add a file' }).click();
  // Waiting starts before the click, since the chooser could otherwise open unnoticed. The promise
  // is awaited after it.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (
    await chooser
  ).setFiles([{ name: 'larva.txt', mimeType: 'text/plain', buffer: Buffer.alloc(LARGE, 'A larva.') }]);
  await expect(page.getByText('larva.txt').first()).toBeVisible();
  // Makes the first attempt fail although its user agrees to the upload, so that the work stays on
  // the device.
  await site.control('fail', { function: 'mod_assign_save_submission', kind: 'notoffered' });
  await page.getByRole('button', { name: 'Save' }).click();
  await dismiss(page, /Upload now/, 'Upload');
  await expect(page.getByText(UNSENT)).toBeVisible();
  await expect(page.getByText('waits for Wi-Fi')).toBeVisible();
  await expectAccessible(page);
  // The connection is still cellular here, so this button has to overrule the wait for Wi-Fi.
  await page.getByRole('button', { name: 'Send now' }).click();
  await expect(page.getByText('Draft')).toBeVisible();
  await expect(page.getByText(UNSENT)).toHaveCount(0);
});

/** Leaves an answer on the device, and a site that takes this long for it. */
async function answerInVain(page: Page, site: Site, milliseconds: number): Promise<void> {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Pond diary');
  await page
    .locator('addon-mod-forum-index')
    .getByRole('button', { name: /Four newts/ })
    .click();
  await post(page, 'Then they are.').getByRole('button', { name: 'Reply' }).click();
  await page.locator('addon-mod-forum-reply [contenteditable="true"]').fill('It was me.');
  // Two failures cover the first attempt and the one that the app makes by itself, so the answer
  // is still unsent afterwards.
  await site.control('fail', { function: POST, kind: 'notoffered', times: OFTEN });
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(post(page, 'It was me.')).toContainText(UNSENT);
  // The delay comes only now, when the answer is marked as unsent. Set earlier, it could slow down
  // the attempts that are meant to fail quickly.
  await site.control('delay', { function: POST, milliseconds });
}

test('the browser is asked to keep what waits, whatever room other pages need', async ({ page }) => {
  let isAsked = false;
  // Lets the page report to the test. The assignment returns true, so the app is told that its
  // request was granted.
  await page.exposeFunction('ask', () => (isAsked = true));
  await page.addInitScript('StorageManager.prototype.persist = () => ask()');
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Ask the ranger');
  // Opening an activity must not ask yet. The request belongs to the first message that has to be
  // kept.
  expect(isAsked).toBe(false);
  await page.getByRole('button', { name: 'Enter the chat' }).click();
  await page.getByRole('textbox').fill('Is the ice safe?');
  await page.getByRole('textbox').press('Enter');
  await expect.poll(() => isAsked).toBe(true);
});

test('what has not arrived stands on the first page, and its user hears of a refusal anywhere', async ({
  page,
  site,
}) => {
  const save = 'mod_assign_save_submission';
  const notice = page.locator('core-unsent-notice core-note');
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'A letter from the pond');
  await page.getByRole('button', { name: 'Add your work' }).click();
  await page.getByRole('textbox', { name: 'Text' }).fill('Dear family, the water is warm.');
  // So many failures that no attempt by the app itself gets through during the first half.
  await site.control('fail', { function: save, kind: 'notoffered', times: 1000 });
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('waits to be sent')).toBeVisible();
  await expect(notice).toBeHidden();
  await openCourses(page);
  // After a reload the notice can no longer come from memory, but has to come from what was
  // stored.
  await page.reload();
  await expect(notice).toContainText('A letter from the pond');
  await expect(notice).toContainText(UNSENT);
  await expectAccessible(page);

  await openActivity(page, 'Biology', 'Pond diary');
  // Work that merely waits is not announced in another activity. A refusal is, as the same place
  // shows a few lines below.
  await expect(notice).toBeHidden();
  await site.control('calm', {});
  await site.control('fail', { function: save, error: 'This is closed.' });
  // The app tries again when the network is back.
  await page.evaluate(() => ['offline', 'online'].forEach((name) => dispatchEvent(new Event(name))));
  await expect(notice).toContainText('This is closed.');
  await notice.getByRole('button', { name: 'View' }).click();
  await dismiss(page, /was not accepted/);
  await expect(notice).toBeHidden();

  await page.getByRole('tab', { name: 'More' }).click();
  // Having seen the refusal hides the notice elsewhere, but this page keeps it until the work is
  // discarded.
  await expect(notice).toContainText('This is closed.');
  await notice.getByRole('button', { name: 'View' }).click();
  await page.getByRole('button', { name: 'Discard' }).click();
  await dismiss(page, /./, 'Discard');
  await page.getByRole('tab', { name: 'Overview' }).click();
  await page.getByRole('tab', { name: 'More' }).click();
  await expect(notice).toBeHidden();
});

test('whoever opens what waits for a silent site can go back', async ({ page, site }) => {
  // Ten minutes outlast the 30 seconds of the browser, so no reply of the site can end the
  // waiting. Going back has to do it.
  await answerInVain(page, site, NEVER);
  await post(page, 'It was me.').getByRole('button', { name: 'Change' }).click();
  await expect(page.getByText('Sending')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Sending')).toBeHidden();
  await expect(page.locator('addon-mod-forum-index')).toBeVisible();
});

test('of two answers that are opened one after the other the last one shows', async ({ page, site }) => {
  await answerInVain(page, site, 2000);
  const answers = page.locator('addon-mod-forum-post');
  const reply = answers.first().getByRole('button', { name: 'Reply' });
  await post(page, 'It was me.').getByRole('button', { name: 'Change' }).click();
  // The short timeout demands that the button can be used while the first answer is still held up
  // for two seconds.
  await reply.click({ timeout: 400 });
  // Three seconds are longer than the delay of two. If the late first answer opened its form after
  // all, it would have replaced this one by now.
  await page.waitForTimeout(3000);
  await expect(answers.first().locator('addon-mod-forum-reply')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await reply.click();
  await expect(answers.first().locator('addon-mod-forum-reply')).toBeVisible();
});
