/*
 * Opens one activity after another to check two demands that pull against each other: a screen
 * must show what has changed on the site, and must show at once what it already knows when the
 * site is silent. The first test renames activities behind the app's back, the second visits them
 * all and then stops the answers. Titles are compared exactly and rows by a part of their name, so
 * a row can be found before and after its renaming.
 */
import type { Locator, Page } from '@playwright/test';
import { TEACHER, openCourse, signIn } from './app';
import { type Site, expect, test } from './test';

/**
 * Ten minutes in milliseconds, 200 times as long as AT_ONCE. An answer cannot arrive in time to
 * make the check pass.
 */
const NEVER = 600_000;
/** Well below the time after which a screen shows what was marked as old. In milliseconds. */
const AT_ONCE = 3000;
/** One activity of each type that the course has. */
const ACTIVITIES = [
  'A letter from the pond',
  'Which day for the night walk?',
  'Our finds',
  'Half a year at the pond',
  'Pond diary',
  'Words of the pond',
  'Which way around the pond?',
  'Whose eggs are these?',
  'Voices of the pond',
  'How we learn at the pond',
  'Our pond book',
  'A poem for the pond',
  'How to take a water sample',
];

test('whoever opens an activity again sees what is there now, and so does who loads the page anew', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page, TEACHER);
  await openCourse(page, 'Biology');
  for (const name of ACTIVITIES) {
    await open(page, name);
    await goBack(page);
    await rename(site, name, `${name} Today`);
    // Clicks the row directly, since open() would wait for the old title. The row may still have
    // the old name or already the new one: "Pond diary" is found in "Pond diary Today" too.
    await row(page, name).click();
    await expect(title(page, `${name} Today`)).toBeVisible();
    await goBack(page);
  }
  // The first activity already ends in "Today" after the loop, so the site is asked for that name.
  // Its row still matches the plain one.
  const [name] = ACTIVITIES;
  await row(page, name).click();
  await rename(site, `${name} Today`, `${name} Tomorrow`);
  await page.reload();
  await expect(title(page, `${name} Tomorrow`)).toBeVisible();
  await goBack(page);
  // The course below was not opened again by hand, yet it must show the new name as well.
  await expect(row(page, `${name} Tomorrow`)).toBeVisible();
});

test('what was seen a moment ago shows at once on a site that never answers', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  // This round fills what the app keeps. Without waiting for the content here, the second round
  // might ask for something that was never loaded.
  for (const name of ACTIVITIES) {
    await open(page, name);
    await expect(content(page)).toBeVisible();
    await goBack(page);
  }
  // No function is named, so the delay is meant for the site as a whole. It has to come after the
  // first round.
  await site.control('delay', { milliseconds: NEVER });
  for (const name of ACTIVITIES) {
    await open(page, name);
    await expect(content(page)).toBeVisible({ timeout: AT_ONCE });
    await goBack(page);
  }
});

/** What the page shows above its list or text. */
function title(page: Page, name: string): Locator {
  // An exact match, since the old name is contained in the new one and a stale title would be hard
  // to tell apart.
  return page.getByRole('heading', { name, exact: true, level: 1 });
}

function content(page: Page): Locator {
  // Pages further down stay in the document while another lies above them, so the search is
  // limited to the last one and to what is visible.
  return page.locator('.ion-page:last-of-type [class*="core-loading-loaded"]:visible').last();
}

function row(page: Page, name: string): Locator {
  return page.locator('core-course-module').getByRole('button', { name }).first();
}

/** The last rows of a long course are drawn as the user comes near them. */
async function open(page: Page, name: string): Promise<void> {
  // Scrolling to the last row drawn so far brings out further ones. The short timeout leads
  // quickly to the next scroll if the wanted row is not among them yet.
  await expect(async () => {
    await page.locator('core-course-module:visible').last().scrollIntoViewIfNeeded();
    await expect(row(page, name)).toBeVisible({ timeout: 100 });
  }).toPass();
  await row(page, name).click();
  await expect(title(page, name)).toBeVisible();
}

/**
 * Changes the name on the site only, so the app learns of it when it asks. The old name must
 * exist, or taking the first record apart throws.
 */
async function rename(site: Site, before: string, after: string): Promise<void> {
  const [{ id }] = (await site.control('read', { record: 'modules', where: { name: before } })) as { id: number }[];
  await site.control('write', { record: 'modules', id, values: { name: after } });
}

async function goBack(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Back', exact: true }).click();
}
