/*
 * Tests a list with a detail page beside it at two widths, and above all what happens to typed
 * text when the user picks another row, goes back or resizes the window. On the wide screen Lena's
 * page is open from the start, on the narrow one only the list shows. Small helpers find rows,
 * details and the feedback field by what the user sees, and `answer` settles the question that
 * comes up before unsaved text is given up. Several tests change the width halfway, so the order
 * of their steps is part of what they check.
 */
import type { Page } from '@playwright/test';
import { dismiss } from './app';
import { expect, expectAccessible, test } from './test';

const WIDE = { width: 1280, height: 800 };
const NARROW = { width: 390, height: 800 };

const row = (page: Page, name: string) => page.locator('page-split-view-example ion-item', { hasText: name });
/**
 * The level tells the heading of the detail page from other places where the name stands, such as
 * its row in the list.
 */
const detail = (page: Page, name: string) => page.getByRole('heading', { name, level: 2 });
const feedback = (page: Page) => page.getByLabel('Feedback');
/** Answers the question that shows. */
const answer = (page: Page, button: string) => dismiss(page, '', button);

test.describe('on a wide screen', () => {
  test.use({ viewport: WIDE });

  test('rows open beside the list, and what was typed there is not lost without a question', async ({ page }) => {
    await page.goto('/gallery/split-view');
    await expect(detail(page, 'Lena')).toBeVisible();
    await expect(row(page, 'Lena')).toHaveAttribute('aria-current', 'true');
    await expectAccessible(page);

    await row(page, 'Amina').click();
    await expect(detail(page, 'Amina')).toBeVisible();
    // If Lena's page were still in the document, `feedback` could match two fields and filling it
    // in would fail.
    await expect(detail(page, 'Lena')).toHaveCount(0);
    await feedback(page).fill('Well done');
    // The row that is already open must raise no question, which would cover the list and block
    // the tap on Tomás. The question answered next belongs to that second tap.
    await row(page, 'Amina').click();
    await row(page, 'Tomás').click();
    await answer(page, 'Stay');
    await expect(feedback(page)).toHaveValue('Well done');
    await expect(row(page, 'Amina')).toHaveAttribute('aria-current', 'true');

    // Leaving by the history of the browser has to ask just as a tap on another row does.
    await page.evaluate(() => history.back());
    await answer(page, 'Stay');
    await expect(feedback(page)).toHaveValue('Well done');

    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Saved: Well done')).toBeVisible();
    // After saving there is nothing left to lose, so this time the row opens without an answer to
    // a question.
    await row(page, 'Tomás').click();
    await expect(detail(page, 'Tomás')).toBeVisible();
  });

  test('a page opened from the detail page covers the list, and the way back leads to both', async ({ page }) => {
    await page.goto('/gallery/split-view');
    await page.getByRole('button', { name: 'Open another page' }).click();
    await expect(row(page, 'Lena')).toBeHidden();
    await page.evaluate(() => history.back());
    await expect(row(page, 'Lena')).toBeVisible();
    await expect(detail(page, 'Lena')).toBeVisible();
  });

  test('the page stays with what was typed when the width changes', async ({ page }) => {
    await page.goto('/gallery/split-view');
    await feedback(page).fill('Half a sen');
    await page.setViewportSize(NARROW);
    await expect(page.getByRole('banner').filter({ hasText: 'Lena' })).toBeVisible();
    await expect(row(page, 'Amina')).toBeHidden();
    // The text is continued instead of filled in anew: 'Half a sen' and 'tence' give 'Half a
    // sentence' only if the field kept its content through the resize.
    await feedback(page).press('End');
    await page.keyboard.type('tence');

    await page.setViewportSize(WIDE);
    await expect(row(page, 'Amina')).toBeVisible();
    await expect(feedback(page)).toHaveValue('Half a sentence');

    await page.setViewportSize(NARROW);
    await page.locator('page-submission-example').getByRole('button', { name: 'Back' }).click();
    // The text is still unsaved, so going back asks first. Only after leaving is the list there to
    // tap on.
    await answer(page, 'Leave');
    await row(page, 'Amina').click();
    await expect(detail(page, 'Amina')).toBeVisible();
  });

  test('the menus of the list and of the page beside it are one, which follows its entries', async ({ page }) => {
    await page.goto('/gallery/split-view');
    await expect(detail(page, 'Lena')).toBeVisible();
    await page.getByRole('button', { name: 'Menu' }).click();
    const entries = page.locator('core-context-menu-popover ion-item');
    await expect(entries).toHaveText(['Open in browser', 'Refresh', 'Sort by name']);
    await expectAccessible(page);

    await entries.filter({ hasText: 'Refresh' }).click();
    // The menu stays open while the refresh runs, shows its progress, takes in the new entry at
    // the end and only then closes by itself. The checks have to follow in this order, since each
    // state is gone once the next one comes.
    await expect(entries.getByRole('progressbar')).toBeVisible();
    await expect(entries).toHaveText(['Open in browser', 'Refresh', 'Sort by name', 'Files3']);
    await expect(entries).toHaveCount(0);

    await page.getByRole('button', { name: 'Menu' }).click();
    await entries.filter({ hasText: 'Sort' }).click();
    await expect(page.locator('page-split-view-example ion-item').first()).toHaveText('Amina Diallo');
    await expect(entries).toHaveCount(0);

    await page.getByRole('button', { name: 'Menu' }).click();
    await expect(entries.first()).toBeVisible();
    await page.setViewportSize(NARROW);
    await expect(entries, 'there it would lie outside').toHaveCount(0);
  });
});

test('on a narrow screen a row opens over the list, also when the screen gets wider', async ({ page }) => {
  await page.goto('/gallery/split-view');
  await expect(row(page, 'Lena')).toBeVisible();
  // Unlike on a wide screen, no detail page opens by itself here.
  await expect(feedback(page)).toHaveCount(0);

  await row(page, 'Amina').click();
  await feedback(page).fill('Well done');
  await page.setViewportSize(WIDE);
  await expect(feedback(page)).toHaveValue('Well done');
  await page.getByRole('button', { name: 'Save' }).click();
  // The page that was opened over the list still lies over it after the resize, so it has a way
  // back. Behind it the list now has room for a detail page and opens Lena's.
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(detail(page, 'Lena')).toBeVisible();
});
