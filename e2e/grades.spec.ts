/*
 * Follows grades through the app from both sides: a learner reads her own, online and offline, and
 * a teacher opens those of a participant. Further tests check that a grade already on screen takes
 * in new work, and that ranges keep their order in a right-to-left page. Row locators are created
 * once and used again after navigating, which works because a locator looks its element up anew at
 * each use. The feedback helper expects the grade's page to be open already and leaves it open.
 */
import type { Page } from '@playwright/test';
import { TEACHER, openActivity, openCourse, openMenuEntry, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

/** On the page of a grade. */
async function readFeedback(page: Page): Promise<void> {
  // The last match is taken because the sentence may occur more than once on the page. Being
  // outside the viewport at first proves that the text is long enough for "Show more" to matter.
  const end = page.getByText('Everybody has such a week.').last();
  await expect(end).not.toBeInViewport();
  await page.getByRole('button', { name: 'Show more' }).click();
  await expect(end).toBeInViewport();
  await page.getByRole('button', { name: 'Close' }).click();
}

test('learners read what their teachers say of their work, without a network too @offline', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openMenuEntry(page, 'Grades');
  await page.getByRole('button', { name: 'Biology' }).click();
  const names = page.getByRole('row', { name: 'Ten Latin names, by heart' });
  // The array demands exactly one cell in the row. A grade of zero has to read "0" and must not
  // turn into an empty cell.
  await expect(names.getByRole('cell')).toHaveText(['0']);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Winter' }).click();
  await expectAccessible(page);
  await readFeedback(page);

  await context.setOffline(true);
  // Reloading offline drops what the page held in memory, so the grade and its feedback must come
  // from stored data.
  await page.reload();
  await readFeedback(page);
  const back = page.getByRole('button', { name: 'Back' });
  await back.click();
  await expect(names.getByRole('cell')).toHaveText(['0']);
  await back.click();
  await expect(page.getByRole('button', { name: 'Biology' })).toBeVisible();
  // Two steps back lead from the grade to the course and from there to the list of courses, where
  // no further way back may be offered.
  await expect(back).toBeHidden();
});

test('teachers see the grades of a participant, with one of them beside the others', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/');
  await signIn(page, TEACHER);
  await openMenuEntry(page, 'Grades');
  // She has none herself, and nothing to choose from.
  await expect(page.getByText('There are no grades yet.')).toBeVisible();
  await expect(page.getByText('Choose something from the list')).toBeHidden();
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Participants' }).click();
  const lena = page.getByRole('button', { name: 'Lena' });
  await lena.click();
  // The mark for the chosen participant is awaited before the reload, so that the reload starts
  // with her already selected.
  await expect(lena).toHaveAttribute('aria-current', 'true');
  await page.reload();
  await page.getByRole('button', { name: 'Completion' }).click();
  // The pattern asks for the participant's name directly followed by the course, with at most
  // white space between them. The teacher's own name there would fail.
  await expect(page.locator('page-addon-course-completion-report')).toContainText(/Lena Hoffmann\s*Biology/);
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Grades' }).click();
  await expect(page.locator('core-grades-course')).toContainText(/Lena Hoffmann\s*Biology/);
  // On paper the grades have the room of what could stand beside them.
  await page.emulateMedia({ media: 'print' });
  // The viewport is 1280 wide. A table that still shared it with a second column would stay well
  // below 1000, so a larger width shows that the column's room was given up.
  expect((await page.getByRole('table').boundingBox())!.width).toBeGreaterThan(1000);
  await page.emulateMedia({ media: 'screen' });
  const winter = page.getByRole('row', { name: 'Winter' });
  await winter.getByText('17').click();
  await expect(winter.getByRole('button')).toHaveAttribute('aria-current', 'true');
  // With a grade open beside it, the table is expected to show just these two columns, in this
  // order.
  await expect(page.getByRole('columnheader')).toHaveText(['Graded work', 'Grade']);
  await expectAccessible(page);
  await readFeedback(page);
});

test('what a learner has just done counts in the grades that are open', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openMenuEntry(page, 'Grades');
  await page.getByRole('button', { name: 'Biology' }).click();
  const grade = page.getByRole('row', { name: 'Which day for the night walk?' }).getByRole('cell');
  // One cell with no text: the activity has no grade before the choice is made. This start value
  // gives the later "2" its meaning.
  await expect(grade).toHaveText(['']);

  await openActivity(page, 'Biology', 'Which day for the night walk?');
  await page.getByRole('radio', { name: 'Friday' }).check();
  await page.getByRole('button', { name: 'Save my choice' }).click();
  await expect(page.getByRole('button', { name: 'Remove my choice' })).toBeVisible();
  // The tab leads back to the grades opened earlier. Nothing is reloaded here, so the new value
  // has to reach a view that already existed.
  await page.getByRole('tab', { name: 'Grades' }).click();
  await expect(grade).toHaveText(['2']);
});

test('from right to left, a range still goes from its lowest grade to the highest one', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  // The search for the tab is confined to the course page, since the app has another tab named
  // "Grades" of its own.
  await page.locator('page-core-course-section').getByRole('tab', { name: 'Grades' }).click();
  const cells = page.getByRole('row', { name: 'Winter' }).getByRole('cell');
  // Turning the direction on the root element makes everything inherit it unless it sets its own.
  // Without a direction of its own, "0–20" could be displayed as "20–0".
  await page.evaluate(() => (document.documentElement.dir = 'rtl'));
  await expect(cells.getByText('0–20')).toHaveCSS('direction', 'ltr');
  // Some browsers cut it off on the side where the cell ends, whichever way its words run.
  await expect(cells.locator('div', { hasText: 'the diary of somebody' })).toHaveCSS('direction', 'ltr');
});
