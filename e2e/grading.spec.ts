/*
 * Grades an assignment as a teacher on a screen wide enough for the list of learners and the open
 * submission to stand side by side. The first test moves from learner to learner and checks
 * guarded changes, focus, limits and sending after an offline spell, then reads the stored grades
 * from the site. The second lets a learner save a draft while the teacher has the list open, and
 * pastes a feedback that must outlive a reload. Helpers find a learner's row by name, and the
 * grade field belongs to whichever learner is open.
 */
import type { Page } from '@playwright/test';
import { TEACHER, dismiss, openActivity, signIn } from './app';
import { expect, expectAccessible, test } from './test';

type Box = Record<'x' | 'width', number>;

const WEEK = 'One week of weather';

/**
 * Matches any list item containing the name, so a name passed here must not be part of another
 * learner's row.
 */
const row = (page: Page, name: string) => page.locator('page-addon-mod-assign-submission-list li', { hasText: name });
/**
 * Confined to the banner because the feedback dialog has a "Done" button as well.
 */
const done = (page: Page) => page.getByRole('banner').getByRole('button', { name: 'Done' });
const grade = (page: Page) => page.getByRole('textbox', { name: 'Grade out of 20' });

/** Opens the grade of a learner in the list. */
async function choose(page: Page, name: string): Promise<void> {
  await row(page, name).getByRole('button').click();
  // Waits until the submission shows the new name. Otherwise the tab clicked next could still
  // belong to the learner opened before.
  await expect(page.locator('addon-mod-assign-submission').getByText(name)).toBeVisible();
  await page.getByRole('tab', { name: 'Grade', exact: true }).click();
}

test.use({ viewport: { width: 1024, height: 768 } });

test('a teacher grades one learner after the other on a tablet, in and out of the network', async ({
  page,
  context,
  site,
}) => {
  await page.goto('/');
  await signIn(page, TEACHER);
  await openActivity(page, 'Geography', WEEK);
  await page.getByRole('button', { name: /Participants/ }).click();

  await choose(page, 'Noah Bennett');
  await grade(page).fill('17.5');
  // The typed 17.5 is not saved yet, so moving to another learner has to ask first. "Stay" must
  // keep the number as well as the selection.
  await row(page, 'Elif Demir').getByRole('button').click();
  await dismiss(page, /will be lost/, 'Stay');
  await expect(grade(page)).toHaveValue('17.5');
  await expect(row(page, 'Noah Bennett').getByRole('button')).toHaveAttribute('aria-current', 'true');
  await page.getByRole('button', { name: 'Write feedback' }).click();
  // The work lies beside the field.
  const comment = page.locator('core-modal').getByRole('textbox');
  await expect(comment).toBeFocused();
  const [field, work] = [comment, page.locator('core-modal').getByText('The clouds are a blanket.')];
  // Here x is the left edge of the field, while end and width belong to the learner's text. If
  // that text starts at 40 and is 400 wide, it ends at 440, and the field may begin at 440 or
  // further right.
  const [{ x }, { x: end, width }] = (await Promise.all([field.boundingBox(), work.boundingBox()])) as Box[];
  expect(end + width).toBeLessThanOrEqual(x);
  await comment.fill('A blanket it is.');
  await expectAccessible(page);
  await page.locator('core-modal').getByRole('button', { name: 'Done' }).click();
  await expect(page.getByText('Not sent yet')).toBeVisible();
  await expectAccessible(page);
  // Nothing is asked about a text that nobody touched.
  await page.getByRole('button', { name: 'Write feedback' }).click();
  await page.locator('core-modal').getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('core-modal')).toHaveCount(0);
  await done(page).click();
  await expect(row(page, 'Noah Bennett')).toContainText('Graded');
  await expect(page.getByText('Not sent yet')).toHaveCount(0);
  // It rested until everything was read anew.
  await expect(done(page)).toBeFocused();

  await choose(page, 'Elif Demir');
  // Pressing Enter on the learner who is already open has to move the focus into the submission,
  // which helps those who work by keyboard.
  await row(page, 'Elif Demir').getByRole('button').press('Enter');
  await expect(page.getByRole('tab', { name: 'Grade', exact: true })).toBeFocused();
  await page.reload();
  await expect(row(page, 'Elif Demir').getByRole('button')).toHaveAttribute('aria-current', 'true');
  await context.setOffline(true);
  // The highest grade is 20, so 21 must be refused on the device itself: there is no network to
  // ask.
  await grade(page).fill('21');
  await done(page).click();
  await dismiss(page, /from 0 to 20/);
  await grade(page).fill('12');
  await done(page).click();
  await expect(row(page, 'Elif Demir')).toContainText('Grade not sent yet');
  // Reconnecting is all the test does. The waiting grade has to be sent, and the row updated,
  // without another click.
  await context.setOffline(false);
  await expect(row(page, 'Elif Demir')).toContainText('Graded');
  await expect(grade(page)).toHaveValue('12');

  const given = (await site.control('read', { record: 'assignmentGrades' })) as { grade?: number; comment: string }[];
  // The last two records are compared, in the order they were given. The refused 21 must not
  // appear among them, and the match ignores fields not named here.
  expect(given.slice(-2)).toMatchObject([{ grade: 17.5, comment: '<p>A blanket it is.</p>' }, { grade: 12 }]);
});

test('a teacher sees who hands in while she grades, and keeps what she pastes into a feedback', async ({
  page,
  site,
}) => {
  const finn = 'Finn O’Brien';
  // The assignment's instance number is read from the site, because the save call below wants that
  // number and not the activity's name.
  const [{ instance }] = (await site.control('read', { record: 'modules', where: { name: WEEK } })) as {
    instance: number;
  }[];
  const accounts = (await site.control('accounts', {})) as { id: number; username: string }[];
  await page.goto('/');
  await signIn(page, TEACHER);
  await openActivity(page, 'Geography', WEEK);
  await page.getByRole('button', { name: /Participants/ }).click();
  await expect(row(page, finn)).toContainText('Nothing yet');
  // The draft is saved on the site under Finn's account, behind the back of the page, which has
  // already shown "Nothing yet" for him.
  await site.control('act', {
    userid: accounts.find(({ username }) => username === 'finn')!.id,
    function: 'mod_assign_save_submission',
    args: {
      assignmentid: instance,
      plugindata: { onlinetext_editor: { text: 'Wind, all week.', format: 1 } },
      submissionstatement: true,
    },
  });
  await choose(page, finn);
  // Opening the submission must also refresh the row in the list, which nobody reloaded.
  await expect(row(page, finn)).toContainText('Draft');

  await page.getByRole('button', { name: 'Write feedback' }).click();
  const comment = page.locator('core-modal').getByRole('textbox');
  await expect(comment).toBeFocused();
  // A paste event is built by hand and dispatched to the field, so the test needs no access to the
  // system clipboard. It must bubble and be cancelable for handlers further up to receive it and
  // replace the default action.
  await comment.evaluate((field) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', 'From my list: a good start.');
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  });
  await expect(comment).toHaveText('From my list: a good start.');
  await page.reload();
  await expect(page.getByText('From my list: a good start.')).toBeVisible();
});
