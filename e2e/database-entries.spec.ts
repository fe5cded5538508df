/*
 * Adds, changes and deletes entries of a database activity as a learner, mostly without a network,
 * and then looks at the outcome as a teacher. The helpers find the list, the form and single
 * entries on whichever page they are given, so both users share them. The order carries the test:
 * refusals come while the site can be reached, the changes wait on the device through a reload,
 * and the teacher signs in only after they have been sent.
 */
import type { Page } from '@playwright/test';
import { TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const FINDS = 'Our finds';
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"><path d="M0 0h8v8H0z"/></svg>';

/**
 * Pages that are covered by another can stay in the document, so only the visible one is taken.
 * The same holds for the form.
 */
const list = (page: Page) => page.locator('addon-mod-data-index:visible');
const form = (page: Page) => page.locator('page-addon-mod-data-edit:visible');
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true }).click();
/**
 * The heading must match exactly: "Alpine newt" is also the beginning of "Alpine newt, male", and
 * both names are used for the same entry.
 */
const entry = (page: Page, name: string) =>
  list(page)
    .locator('.find')
    .filter({ has: page.getByRole('heading', { name, exact: true }) });

test('an entry with a picture is added and changed without a network, and the teacher approves it @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', FINDS);

  // What the site refuses stands under its field, and nothing that was typed is lost.
  await page.getByRole('button', { name: 'Add an entry' }).click();
  await expect(form(page).getByRole('textbox', { name: 'Name', exact: true })).toBeVisible();
  await expectAccessible(page);
  await save(page);
  await expect(page.getByText('You have not filled in anything yet.')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  // Keyboards have the digits of their language.
  await form(page).getByLabel('Degrees north').pressSequentially('٥٢٫٥');
  await form(page).getByRole('textbox', { name: 'How many' }).pressSequentially('۱۲');
  await expect(form(page).getByRole('textbox', { name: 'How many' })).toHaveValue('12');
  await form(page).getByRole('checkbox', { name: 'Hiding' }).check();
  await save(page);
  // The name is still empty and the position has one number of two, so both messages are due. The
  // form must also scroll to the empty field, which a plain visibility check would not show.
  await expect(form(page).getByText('Please fill this in.')).toBeInViewport();
  await expect(form(page).getByText('A position needs both numbers')).toBeVisible();
  await expect(form(page).getByRole('checkbox', { name: 'Hiding' })).toBeChecked();
  await form(page).getByLabel('Degrees east').fill('13.4');

  await context.setOffline(true);
  await form(page).getByRole('textbox', { name: 'Name', exact: true }).fill('Alpine newt');
  await form(page).getByRole('button', { name: 'Add a file' }).first().click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name: 'newt.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(PICTURE) }]);
  await form(page).getByLabel('What the picture shows').fill('A dark newt');
  await save(page);
  await expect(entry(page, 'Alpine newt').getByRole('img', { name: 'A dark newt' })).toBeVisible();
  await expectAccessible(page);

  await entry(page, 'Alpine newt').getByRole('link', { name: 'Edit' }).click();
  // Changes an entry that the site does not have yet, so the new name must join the entry that is
  // waiting.
  await form(page).getByRole('textbox', { name: 'Name', exact: true }).fill('Alpine newt, male');
  await save(page);
  await entry(page, 'Smooth newt').getByRole('button', { name: 'Delete' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  // Without a network a deletion is only noted and can be taken back. One entry is kept this way
  // and the other stays marked, which gives the teacher one of each to check.
  await entry(page, 'Smooth newt').getByRole('button', { name: 'Keep it after all' }).click();
  await entry(page, 'Great pond snail').getByRole('button', { name: 'Delete' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  await expect(entry(page, 'Great pond snail').getByRole('button', { name: 'Keep it after all' })).toBeVisible();
  await page.reload();
  await entry(page, 'Alpine newt, male').getByRole('link', { name: 'Show the whole entry' }).click();
  const single = page.locator('page-addon-mod-data-entry');
  await expect(single.getByText('52.5000°N 13.4000°E')).toBeVisible();
  await context.setOffline(false);
  // The teacher must not look before the work has arrived, so this waits up to 30 seconds for the
  // sending to end.
  await expect(single.getByText('Your work here waits to be sent.')).toBeHidden({ timeout: 30_000 });

  // A page made from the browser has its own context, so the teacher's session does not touch the
  // learner's.
  const teacher = await browser.newPage({ baseURL, viewport: { width: 1280, height: 800 } });
  await teacher.goto('/', { waitUntil: 'commit' });
  await signIn(teacher, TEACHER);
  await openActivity(teacher, 'Biology', FINDS);
  // This waits until the list has loaded. Only then does the count of 0 on the next line mean that
  // the snail is really deleted.
  await expect(entry(teacher, 'Smooth newt')).toHaveCount(1);
  await expect(entry(teacher, 'Great pond snail')).toHaveCount(0);
  await entry(teacher, 'Alpine newt, male').getByRole('button', { name: 'Approve', exact: true }).click();
  await expect(
    entry(teacher, 'Alpine newt, male').getByRole('button', { name: 'Take the approval back' }),
  ).toBeVisible();
  // Whoever decides about entries further down stays there.
  const mallard = entry(teacher, 'Mallard');
  await mallard.getByRole('button', { name: 'Take the approval back' }).click();
  await expect(mallard.getByRole('button', { name: 'Approve', exact: true })).toBeInViewport();
  await teacher.close();
});
