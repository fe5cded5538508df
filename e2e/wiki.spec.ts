/*
 * Two learners work on one wiki in two browser pages: an edit lock that runs out, a save that
 * collides with newer text, and a page written offline whose title is taken before it can be sent.
 * The helpers take the page they act on, so the same step serves either learner. What one learner
 * saves on the site sets up what the other meets next, so the steps must stay in this order.
 */
import type { Browser, Page } from '@playwright/test';
import { type Account, dismiss, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const SAMIR: Account = { username: 'samir', password: 'samir-learns', name: 'Samir Haddad' };
const WIKI = 'Our pond book';

/**
 * `:visible` leaves out wiki views that are in the document but not shown, which would otherwise
 * match as well and make a click ambiguous.
 */
const index = (page: Page) => page.locator('addon-mod-wiki-index:visible');
const text = (page: Page) => page.locator('[contenteditable="true"]');
/**
 * Names match as parts of longer ones by default, so `exact` keeps out buttons that merely contain
 * "Save".
 */
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true }).click();

async function openPage(page: Page, title: string): Promise<void> {
  await index(page).getByRole('tab', { name: 'All pages' }).click();
  await index(page).getByRole('button', { name: title }).click();
  await expect(page.getByRole('heading', { name: title, level: 1 })).toBeVisible();
}

/**
 * The link is looked up inside its heading, since each section has one called "Edit". Waiting for
 * the heading's own words in the field keeps `append` from typing before the text has loaded.
 */
async function editSection(page: Page, heading: string): Promise<void> {
  await index(page).getByRole('heading', { name: heading }).getByRole('link', { name: 'Edit' }).click();
  await expect(text(page)).toContainText(heading);
}

/**
 * The key press also puts the focus into the field, which `insertText` needs: it writes wherever
 * the focus is.
 */
async function append(page: Page, words: string): Promise<void> {
  await text(page).press('ControlOrMeta+End');
  await page.keyboard.insertText(words);
}

/**
 * `browser.newPage` brings a context of its own, so Samir has his own session and stays online
 * when the other learner's context goes offline.
 */
async function join(browser: Browser, baseURL: string | undefined): Promise<Page> {
  const page = await browser.newPage({ baseURL, viewport: { width: 1280, height: 800 } });
  // The end of the load now and then never comes, seen only here, beside a page that was offline.
  await page.goto('/', { waitUntil: 'commit' });
  await signIn(page, SAMIR);
  await openActivity(page, 'Biology', WIKI);
  return page;
}

test('two learners write the same page, and one of them a new one without a network @offline', async ({
  page,
  context,
  browser,
  baseURL,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  // The reload further down happens without a network and can only work once this copy is
  // complete.
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', WIKI);
  await expect(index(page).getByRole('img', { name: /The pond/ })).toBeVisible();
  await expectAccessible(page);
  await index(page).getByRole('tab', { name: 'All pages' }).click();
  await expectAccessible(page);
  await openPage(page, 'Common frog');
  await editSection(page, 'What it eats');
  await expectAccessible(page);
  await append(page, ' Slugs, mostly.');

  // Nobody else gets in before the lock is over.
  const friend = await join(browser, baseURL);
  await openPage(friend, 'Common frog');
  // `editSection` would wait for the editor, but this click has to end at the notice about the
  // lock.
  const link = index(friend).getByRole('heading', { name: 'What it eats' }).getByRole('link', { name: 'Edit' });
  await link.click();
  await expect(friend.getByText('Lena is writing here at the moment.')).toBeVisible();
  await friend.getByRole('button', { name: 'Back' }).click();
  // Moving the site's clock on by 301 seconds spares the wait; after it the same link opens the
  // editor for him.
  await site.control('clock', { seconds: 301 });
  await editSection(friend, 'What it eats');
  await append(friend, ' I saw it eat a wasp.');
  await save(friend);
  await expect(index(friend).getByText('a wasp')).toBeVisible();

  // Hers stays, and takes the place of his only when she has seen it.
  await save(page);
  // The first save is held back: the note shows his sentence while her own words stay in the
  // field. Only the second save, made after the note, goes through.
  await expect(page.locator('core-note')).toContainText('a wasp');
  await expect(text(page)).toContainText('Slugs, mostly');
  await expectAccessible(page);
  await append(page, ' And a wasp.');
  await save(page);
  await expect(index(page).getByText('Slugs, mostly. And a wasp.')).toBeVisible();

  await context.setOffline(true);
  await page.getByRole('button', { name: 'New page' }).click();
  await page.getByLabel('Title').fill('Toads');
  // An empty page for everybody.
  await page.getByLabel('Title').press('Enter');
  await text(page).fill('They walk where frogs jump.');
  await save(page);
  await expect(page.getByRole('heading', { name: 'Toads', level: 1 })).toBeVisible();
  // Still offline, so the new page can only come from what the device has kept.
  await page.reload();
  await expect(index(page).getByText('They walk where frogs jump.')).toBeVisible();
  await index(page).getByRole('tab', { name: 'All pages' }).click();
  await expect(index(page).getByRole('button', { name: 'Toads' })).toContainText('Not sent yet');

  // He has written one of that name meanwhile.
  await friend.getByRole('button', { name: 'New page' }).click();
  await friend.getByLabel('Title').fill('Toads');
  await text(friend).fill('Warts and all.');
  await save(friend);
  await expect(index(friend).getByText('Warts and all.')).toBeVisible();
  // Back online, the waiting page is sent and refused because of its title. Its text isn't lost:
  // it is offered again under `core-refused-work`, where a new title lets it through.
  await context.setOffline(false);
  await index(page).getByRole('tab', { name: 'Page', exact: true }).click();
  await dismiss(page, 'There is a page “Toads” already.');
  await index(page).locator('core-refused-work').getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Title').fill('How toads walk');
  await save(page);
  await expect(page.getByRole('heading', { name: 'How toads walk', level: 1 })).toBeVisible();
  await index(page).getByRole('tab', { name: 'All pages' }).click();
  await expect(index(page).getByRole('button', { name: 'How toads walk' })).not.toContainText('Not sent yet');
  await friend.close();
});
