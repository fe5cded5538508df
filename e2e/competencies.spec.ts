/*
 * Looks at competencies from three sides: a learner with her plans, a course with its activities,
 * and a teacher who opens the records of a learner. The first test adds evidence on the site,
 * fetches it with a pull and then walks back without a network, so it relies on the pages it has
 * already visited. The last one uses a wide window, where a list and the chosen entry stand side
 * by side.
 */
import { TEACHER, openCourse, openMenuEntry, pullToRefresh, signIn } from './app';
import { expect, expectAccessible, test } from './test';

/**
 * Ids in the records of the site, of a user and a competency. They are needed where a test writes
 * a record or builds an address instead of pressing buttons.
 */
const LENA = 3;
const SAMPLE = 6;

test('a learner looks up what shows that she can do it, without a network too', async ({ page, context, site }) => {
  await page.goto('/');
  await signIn(page);
  await openMenuEntry(page, 'My learning plans');
  await expect(page.getByRole('button', { name: 'Helper in the lab' })).not.toContainText('Due');
  await page.getByRole('button', { name: 'Young naturalist' }).click();
  const sample = page.getByRole('button', { name: 'Take a clean water sample' });
  await expect(sample).toContainText('Can teach it');
  await expectAccessible(page);
  await sample.click();
  const evidence = page.locator('page-addon-competency-competency .evidence > p');
  // Given a list, `toHaveText` wants exactly these paragraphs in this order, so a missing, extra
  // or misplaced one fails.
  await expect(evidence).toHaveText([
    'The rating was set by hand.',
    'The rating was set by hand in the learning plan “Young naturalist”.',
    'The rating was set by hand in the course “Biology: Life in the pond”.',
    'All that belongs to this competency has been reached.',
    'The course “Water for beginners” was completed.',
    'The activity “How to take a water sample” was completed.',
    'The rating came back when the course “Biology: Life in the pond” was restored.',
    '“A photo of my old jar” no longer counts as evidence of earlier learning.',
    '“Certificate of the county’s water watch” was added as evidence of earlier learning.',
    'Brought over from the paper report of year 8.',
  ]);
  await expectAccessible(page);

  // The app has no text of its own for what a later site may tell.
  const news = { descidentifier: 'evidence_examined', description: 'The examiner has looked at it.' };
  // The time, 2147483648, lies beyond that of the other evidence, so this entry has to come first.
  // Grade 2 is what appears as "Getting there" below.
  const values = { competencyid: SAMPLE, userid: LENA, courseid: 0, actionuserid: 0, time: 2 ** 31, grade: 2, ...news };
  await site.control('add', { record: 'competencyEvidence', values });
  await pullToRefresh(page);
  await expect(evidence.first()).toHaveText(news.description);
  await expect(page.getByRole('definition').last()).toHaveText('Getting there');

  await page.getByRole('button', { name: 'Measuring' }).click();
  await page.locator('page-addon-competency-competency-summary').getByRole('button', { name: 'Field work' }).click();
  await expect(page.getByText('with boots on')).toBeVisible();
  await expectAccessible(page);
  // From here on the pages have to come from what the device holds.
  await context.setOffline(true);
  // The way back runs through the pages in the reverse order of their opening, from Field work to
  // the plan.
  for (const title of ['Measuring', 'Take a clean water sample', 'Young naturalist']) {
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page.getByRole('heading', { level: 1, name: title })).toBeVisible();
  }
  await sample.click();
  // The added evidence came with the pull, so finding it here shows that the renewed data was
  // stored, not just the first load.
  await expect(evidence.first()).toHaveText(news.description);
});

test('the course names what it teaches, and the activities for it', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Competencies' }).click();
  const course = page.locator('addon-competency-course');
  await expect(course).toContainText('1 of 4 competencies of this course reached (25%)');
  // Two buttons share most of their name. The dash tells them apart, as neither name contains the
  // other.
  await expect(course.getByRole('button', { name: 'Explain who depends on whom - E1' })).toBeVisible();
  await expectAccessible(page);
  await course.getByRole('button', { name: 'Explain who depends on whom E1' }).click();
  await expect(page.locator('page-addon-competency-competency')).toContainText('In review');
  await expectAccessible(page);
  await page.getByRole('link', { name: 'Who eats whom' }).click();
  await expect(page.locator('page-addon-mod-book-index')).toBeVisible();
});

test('a teacher sees the competencies and plans of a learner, each with the others beside it', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/');
  await signIn(page, TEACHER);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Participants' }).click();
  await page.getByRole('button', { name: 'Lena' }).click();
  await page.getByRole('button', { name: 'Competencies' }).click();
  await expect(page.locator('addon-competency-user-card')).toContainText('Lena Hoffmann');
  await expectAccessible(page);

  // The address of the profile has a query of its own, so it is encoded to pass as a single
  // parameter.
  await page.goto(`/open?url=${encodeURIComponent(`${site.url}/user/profile.php?id=${LENA}`)}`);
  await page.getByRole('button', { name: 'Learning plans' }).click();
  const plan = page.locator('page-addon-competency-plan');
  await expect(plan).toContainText('Lena Hoffmann');
  await page.getByRole('button', { name: 'Guide for the open day' }).click();
  await expect(plan).toContainText('Waiting for review');
  await expectAccessible(page);

  await plan.getByRole('button', { name: 'Explain who depends on whom' }).click();
  const list = page.locator('page-addon-competency-competencies');
  const chosen = list.locator('[aria-current]');
  await expect(chosen).toContainText('Explain who depends on whom');
  // The competency is looked for inside the list page, which shows that it opened beside the list
  // and did not replace it.
  await expect(list.locator('page-addon-competency-competency')).toContainText('Lena Hoffmann');
  await expectAccessible(page);
  await list.getByRole('button', { name: 'Watch without disturbing' }).click();
  await expect(chosen).toContainText('Watch without disturbing');
  // This entry leads to a page that covers the list. Going back must bring the list with the same
  // entry still chosen, not the first one opened.
  await list.getByRole('button', { name: 'Observing' }).click();
  await expect(list).toBeHidden();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(chosen).toContainText('Watch without disturbing');
});
