/*
 * Downloads a whole course while one of its pages is refused, then reads the course offline and
 * fetches the refused page once the site gives it. The failure is set up before the app signs in,
 * so the first download is sure to meet it. Offline, `chooseSection` and then `openPage` lead to a
 * page, and the Back button returns to the course for the next round. The last part needs the
 * failures lifted and the network back before it downloads the section again.
 */
import type { Page } from '@playwright/test';
import { dismiss, openCourse, openCourses, signIn, waitForOfflineCopy } from './app';
import { type Site, expect, test } from './test';

const ENGLISH = 4;
/**
 * More than one page in each section, so that the last page, which is read offline, is not the
 * first, which may be refused.
 */
const [SECTIONS, PAGES] = [2, 6];
/** Sections whose first page the site refuses. */
const BROKEN = [2];

async function chooseSection(page: Page, name: string): Promise<void> {
  await page.locator('core-course-format .chooser').getByRole('button').first().click();
  await page.locator('page-core-course-section-selector').getByText(name, { exact: true }).click();
}

async function openPage(page: Page, name: string): Promise<void> {
  await page.locator('core-course-module').getByRole('button', { name, exact: true }).click();
}

/** The site refuses the text of that page, however often the app asks. */
async function breakPage(site: Site, section: number, number: number): Promise<void> {
  // Section 2, page 1 gives 30,000 + 1,002 × 1,000 + 1 = 1,032,001. The course must be filled
  // before, or no file is found and the destructuring below throws.
  const contextid = 30_000 + (1000 + section) * 1000 + number;
  const [{ timemodified }] = (await site.control('read', { record: 'files', where: { contextid } })) as {
    timemodified: number;
  }[];
  const address = `/pluginfile.php/${contextid}/mod_page/content/${timemodified}/index.html`;
  await site.control('fail', { address, error: 'This page is locked.', times: 100 });
}

test('a course is read without a network, but for the pages that did not come @offline', async ({
  page,
  site,
  context,
}) => {
  await site.control('fill', { courseid: ENGLISH, sections: SECTIONS, modules: PAGES });
  for (const section of BROKEN) {
    await breakPage(site, section, 1);
  }
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openCourses(page);
  const card = page.locator('core-courses-course-progress').filter({ hasText: 'English' });
  await card.getByRole('button', { name: 'Download course' }).dblclick();

  // It goes on wherever the user is.
  await openCourse(page, 'English');
  await page.locator('page-core-course-section').getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByText(/^\d+ \/ \d+$/)).toBeVisible();
  await page.getByRole('button', { name: 'Show download buttons' }).click();
  await dismiss(page, 'This page is locked.');

  // The reload drops what the app holds in memory, so the texts below come from what is stored on
  // the device.
  await context.setOffline(true);
  await page.reload();
  const text = page.locator('addon-mod-page-index');
  for (let section = 1; section <= SECTIONS; section++) {
    await chooseSection(page, `Week ${section}`);
    await openPage(page, `Reading ${section}.${PAGES}`);
    await expect(text).toContainText(`What we read in part ${section}.${PAGES}.`);
    // `last()` picks one button where several match, which Playwright would otherwise refuse to
    // click.
    await page.getByRole('button', { name: 'Back' }).last().click();
  }
  await chooseSection(page, `Week ${BROKEN[0]}`);
  await openPage(page, `Reading ${BROKEN[0]}.1`);
  await expect(text.locator('core-load-failure')).toContainText("You're offline");
  await page.getByRole('button', { name: 'Back' }).last().click();

  // Comes before the new download, which would meet the same refusal again.
  await site.control('calm', {});
  await context.setOffline(false);
  await page.locator('page-core-course-section').getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Show download buttons' }).click();
  // The section chosen last is still the refused one, so this button fetches its missing page.
  const download = page.locator('core-course-section-download');
  await download.getByRole('button', { name: 'Download' }).click();
  await expect(download.getByRole('button', { name: 'Refresh' })).toBeVisible();
});
