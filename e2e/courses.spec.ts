/*
 * Follows the ways that lead to a course: the search, the preview, joining with a key or by
 * payment, the site home and the user's own courses. The tests connect to the site and type the
 * credentials, then mostly go on through `search`. The first test is one journey whose order
 * matters: joining changes what the results and the own courses show, and what it opens with a
 * network decides what it can expect without one.
 */
import type { Page } from '@playwright/test';
import { connect, dismiss, openCourses, pullToRefresh, typeCredentials, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const preview = (page: Page) => page.locator('page-core-courses-course-preview');

async function openSiteHome(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Overview' }).click();
  await page.getByRole('tab', { name: 'Site home' }).click();
}

/**
 * The text goes to the element that has the focus and not to a named field, so the focus must be
 * checked before it is inserted.
 */
async function search(page: Page, text: string): Promise<void> {
  await page.getByRole('button', { name: 'Search courses' }).first().click();
  await expect(page.getByRole('textbox', { name: 'Search' })).toBeFocused();
  await page.keyboard.insertText(text);
  await page.keyboard.press('Enter');
}

test('a learner finds a course, joins it with its key, and opens it from the own courses without a network @main @offline', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'lena', 'lena-learns');
  await waitForOfflineCopy(page);
  await expectAccessible(page);
  await search(page, 'club');
  await expect(page.getByRole('heading', { name: 'Courses found: 25' })).toBeVisible();
  const results = page.locator('page-core-courses-search');
  await results.getByRole('button', { name: 'Origami club' }).scrollIntoViewIfNeeded();
  // The list must reach the number that the heading gives, 25, once it has been scrolled. An entry
  // that came twice would fail as well as a missing one.
  await expect(results.locator('core-courses-course-list-item')).toHaveCount(25);
  await expectAccessible(page);

  await results.getByRole('button', { name: 'Baking club' }).click();
  await expect(preview(page)).toContainText('One recipe a week');
  await expectAccessible(page);
  await preview(page).getByRole('button', { name: 'Join' }).click();
  await dismiss(page, 'Join this course?', 'Join');
  await expect(page.getByLabel('Course key')).toBeFocused();
  await page.keyboard.insertText('pepper');
  await page.keyboard.press('Enter');
  // The wrong key comes first: its refusal must leave the dialog open, so that `fill` can replace
  // "pepper" with the right key without starting again.
  await dismiss(page, 'This key does not fit.');
  await expectAccessible(page);
  await page.getByLabel('Course key').fill('cinnamon');
  await page.keyboard.press('Enter');
  await expect(preview(page).getByRole('button', { name: 'Contents' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).last().click();
  // The result loses its picture once the course is joined, so the list beneath the preview must
  // take in the change without a new search.
  await expect(results.getByRole('button', { name: 'Baking club' }).getByRole('img')).toHaveCount(0);

  // Runs once with a network and once without. The first run shows that the new course is among
  // the own ones, and opens its contents before the network goes.
  const openFromList = async () => {
    await openCourses(page);
    await page.locator('core-courses-own-courses-tab').getByRole('button', { name: 'Baking club' }).click();
    await expect(page.locator('page-core-course-section').last()).toContainText('Before you come');
  };
  await openFromList();
  await context.setOffline(true);
  await page.goto('/');
  await openSiteHome(page);
  const picture = page.locator('core-sitehome-carousel img').first();
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  await openFromList();
  await page.getByRole('button', { name: 'Menu' }).last().click();
  await page.getByRole('button', { name: 'About this course' }).click();
  await expect(preview(page)).toContainText('One recipe a week');
  await openSiteHome(page);
  await search(page, 'club');
  // The search for "club" was made with a network and can be repeated, but this preview was never
  // opened. It must say so instead of staying empty, while the one for "Baking club" still shows.
  await results.getByRole('button', { name: 'Choir club' }).click();
  await expect(preview(page)).toContainText("This couldn't be loaded.");
});

test('an own course that the search finds shows its picture, and how far the user is', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'lena', 'lena-learns');
  await search(page, 'pond');
  await page.locator('page-core-courses-search').getByRole('button', { name: 'Biology' }).click();
  // The user is already in this course, so the result leads straight to the course and not to a
  // preview.
  const course = page.locator('page-core-course-section');
  await expect(course.locator('core-progress-bar')).toBeVisible();
  await expect(course.locator('.core-course-cover img')).toBeVisible();
});

test('the site home shows its pictures in turn, and what the site changes after a pull', async ({ page, site }) => {
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'lena', 'lena-learns');
  const home = page.locator('core-sitehome-index');
  // `nth-child` counts from 1, so seeing the second and then the third dot as current means that
  // the pictures have moved on twice by themselves.
  const current = (number: number) => home.locator(`.dots span:nth-child(${number}).current`);
  // The pictures wait while the mouse is on them.
  await page.mouse.move(0, 0);
  await expect(current(2)).toBeVisible();
  await expect(current(3)).toBeVisible();

  await expect(home.getByRole('button', { name: 'My courses' })).toHaveCount(0);
  await site.control('configure', { name: 'frontpageloggedin', value: '7,5' });
  await pullToRefresh(page, 150);
  await expect(home.getByRole('button', { name: 'My courses' })).toBeVisible();
  // A count of 0 also holds while the page is still loading. The check before it waits for what
  // the new setting brings, so this one sees the refreshed page.
  await expect(home.getByRole('button', { name: 'Categories' })).toHaveCount(0);
});

test('a course that costs money is paid for on the site, in a window of its own', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'lena', 'lena-learns');
  await search(page, 'climbing');
  await page.getByRole('button', { name: 'Climbing club' }).click();
  const [payment] = await Promise.all([
    page.waitForEvent('popup'),
    preview(page).getByRole('button', { name: 'Go to payment' }).click(),
  ]);
  await payment.getByRole('button', { name: 'Pay £12.00' }).click();
  await expect(payment.getByRole('heading', { name: 'Thank you' })).toBeVisible();
  await payment.close();
  // The button appears without a pull or a reload: the preview must notice by itself, after the
  // window has closed, that the user now has the course.
  await preview(page).getByRole('button', { name: 'Contents' }).click();
  await expect(page.locator('page-core-course-section')).toContainText('Before you come');
});
