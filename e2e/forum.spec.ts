/*
 * Reads, writes, changes and answers forum posts, first with one learner who loses the network,
 * then with three accounts in three browser contexts. The helpers build on each other: one finds a
 * post by its text, another writes into a form, and answering joins the two; a further one brings
 * a second person as far as the same forum. Text that was written offline carries the unsent mark
 * until the network is back, and after that it must stand there exactly once. Whoever works
 * offline has to wait for the offline copy first.
 */
import type { Browser, Locator, Page } from '@playwright/test';
import {
  type Account,
  TEACHER,
  connect,
  expectSentOnce,
  openActivity,
  signIn,
  typeCredentials,
  waitForOfflineCopy,
} from './app';
import { expect, expectAccessible, test } from './test';

const CHLOE: Account = { username: 'chloe', password: 'chloe-learns', name: 'Chloe Martin' };
const UNSENT = 'Not sent yet';

const row = (page: Page, name: string | RegExp) => page.locator('addon-mod-forum-index').getByRole('button', { name });
/**
 * The text may stand anywhere in a post and its case is ignored, so callers have to pass words
 * that occur in a single post.
 */
const post = (page: Page, text: string) => page.locator('addon-mod-forum-post').filter({ hasText: text });

async function write(form: Page | Locator, message: string, subject?: string): Promise<void> {
  await form.locator('[contenteditable="true"]').fill(message);
  if (subject) {
    await form.getByLabel('Subject').fill(subject);
    // Half a post.
    await form.getByLabel('Subject').press('Enter');
  }
  // Enter in the subject must not have sent the form, or there would be no button left to press.
  // Names match in part unless exact is set, so 'Post' could also hit longer names.
  await form.getByRole('button', { name: 'Post', exact: true }).click();
}

async function answer(page: Page, to: string, message: string): Promise<void> {
  await post(page, to).getByRole('button', { name: 'Reply' }).click();
  // The editor opens inside the post that is answered, which is why the writing is confined to
  // that post. The focus tells that the editor is ready to be filled.
  await expect(post(page, to).locator('[contenteditable="true"]')).toBeFocused();
  await write(post(page, to), message);
}

async function attach(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Add a file' }).click();
  // The waiting starts before the click, as a chooser that opens earlier would be missed. It is
  // awaited after the click, since it can't come before.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name, mimeType: 'text/plain', buffer: Buffer.from('Thirteen frogs.') }]);
}

async function join(browser: Browser, baseURL: string | undefined, account: Account, width: number): Promise<Page> {
  // Whoever never goes offline needs no copy of the app, which takes long to fetch.
  const page = await browser.newPage({ baseURL, viewport: { width, height: 800 }, serviceWorkers: 'block' });
  // The end of the load now and then never comes, seen only here, beside a page that was offline.
  await page.goto('/', { waitUntil: 'commit' });
  // This compares the object and not its content, so the constant itself has to be passed; a copy
  // with the same values would take the other way in.
  if (account === CHLOE) {
    await connect(page);
    await typeCredentials(page, CHLOE.username, CHLOE.password);
    // Her phone number is missing.
    await page.locator('ion-modal').getByRole('button', { name: 'Close' }).click();
  } else {
    await signIn(page, account);
  }
  await openActivity(page, 'Biology', 'Pond diary');
  return page;
}

test('a discussion is read, and one with a file is written and changed without a network @main @offline', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'Pond diary');
  await expect(page.getByRole('heading', { name: 'Pond diary', level: 1 })).toBeFocused();
  await expect(row(page, /Four newts/)).toContainText('4 new');
  await expectAccessible(page);
  await row(page, /Four newts/).click();
  await expect(post(page, 'Then they are.')).toContainText('New');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(row(page, /Four newts/)).not.toContainText('4 new');
  // The picture in a row is a button of its own: it leads to a profile and not into the
  // discussion.
  await row(page, /^Picture of/)
    .first()
    .click();
  await expect(page.locator('page-core-user-profile')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();

  await context.setOffline(true);
  await page.getByRole('button', { name: 'Start a discussion' }).click();
  // The choice is filled although the network is gone, so its entries come from the device.
  await expect(page.getByRole('combobox')).toHaveText('North bank');
  await expectAccessible(page);
  await attach(page, 'count.txt');
  await write(page, 'In the reeds.', 'Frogs');
  await expect(row(page, /Frogs/)).toContainText(UNSENT);
  await expect(row(page, /Frogs/)).toBeInViewport({ ratio: 1 });
  const word = await page.getByText('Saved on this device').boundingBox();
  // The lower edge of the note, its top plus its height, has to lie above the top of the tab bar,
  // so that the note doesn't cover the tabs.
  expect(word!.y + word!.height).toBeLessThan((await page.getByRole('tablist').last().boundingBox())!.y);
  await page.reload();
  await row(page, /Frogs/).click();
  await expect(page.getByText('count.txt')).toBeVisible();
  // Opening an unsent discussion leads back into its form, and filling replaces the old text. The
  // new row can't be mistaken for the old one: /Frogs/ minds the case and doesn't match 'Thirteen
  // frogs'.
  await write(page, 'In the reeds, at noon.', 'Thirteen frogs');
  await expect(row(page, /Thirteen frogs/)).toContainText(UNSENT);
  await context.setOffline(false);
  await expect(row(page, /Thirteen frogs/).filter({ hasText: UNSENT })).toHaveCount(0);
  // The check before would also pass with no row at all. Together they say that the mark is gone
  // and that the discussion is there once, neither lost nor doubled.
  await expect(row(page, /Thirteen frogs/)).toHaveCount(1);
});

test('three people talk to each other, one of them in and out of the network @main @offline', async ({
  page,
  context,
  browser,
  baseURL,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'Pond diary');
  await page.getByRole('button', { name: 'Start a discussion' }).click();
  await attach(page, 'count.txt');
  await write(page, 'In the reeds, at noon.', 'Thirteen frogs');
  await expect(row(page, /Thirteen frogs/)).toBeVisible();

  // On a wide screen the list follows what is written beside it.
  const teacher = await join(browser, baseURL, TEACHER, 1280);
  await row(teacher, /Thirteen frogs/).click();
  await expect(teacher.getByText('count.txt')).toBeVisible();
  await answer(teacher, 'at noon', 'Who counted them?');
  await expect(post(teacher, 'at noon').getByRole('button', { name: 'Reply' })).toBeFocused();
  await expect(teacher.getByText('Posted')).toBeVisible();
  await expect(row(teacher, /Thirteen frogs/)).toContainText('Replies: 1');
  await expectAccessible(teacher);

  const friend = await join(browser, baseURL, CHLOE, 390);
  await row(friend, /Thirteen frogs/).click();
  await answer(friend, 'Who counted them?', 'We did, twice.');
  await expect(post(friend, 'We did, twice.')).toBeVisible();

  await row(page, /Thirteen frogs/).click();
  // The teacher's answer has to be on the screen before the network goes, so that the learner
  // answers in a discussion that is already loaded.
  await expect(post(page, 'Who counted them?')).toBeVisible();
  await context.setOffline(true);
  await answer(page, 'at noon', 'It was me.');
  await expect(post(page, 'It was me.')).toContainText(UNSENT);
  // Holds the list of posts back by 700 ms once the network returns. That stretches the time
  // between sending the answer and showing the fresh list, in which it could go missing or appear
  // twice.
  await site.control('delay', { function: 'mod_forum_get_posts', milliseconds: 700 });
  await context.setOffline(false);
  await expectSentOnce(post(page, 'It was me.'));
  await expect(post(page, 'We did, twice.')).toBeVisible();
  // The pages come from outside the test's own context, so the test closes them itself.
  await Promise.all([teacher.close(), friend.close()]);
});
