/*
 * Plays the same lesson twice as the learner, first with a network and then without, and compares
 * both attempts in the teacher's report. `playWalk` gives identical answers each time, which is
 * what makes the two reports comparable. The order matters: the offline copy must be ready before
 * the network goes, and the second attempt must be sent before the teacher looks.
 */
import type { Page } from '@playwright/test';
import { LEARNER, TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const WALK = 'Which way around the pond?';

test('a lesson that is played again without a network reaches the teacher with the same answers @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  const index = page.locator('addon-mod-lesson-index');
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', WALK);
  await expectAccessible(page);
  await index.getByRole('button', { name: 'Start' }).click();
  await playWalk(page);
  await expect(page.getByRole('link', { name: 'Go on to Frogs, toads and newts' })).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Back' }).click();

  await context.setOffline(true);
  await index.getByRole('button', { name: 'Start' }).click();
  await playWalk(page);
  await expect(page.locator('addon-mod-lesson-end')).toContainText('You have finished this attempt on this device');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(index).toContainText('Your work here waits to be sent.');
  await context.setOffline(false);
  // This text replaces the notice about waiting work, so the test goes on once the app has dealt
  // with the offline attempt.
  await expect(index).toContainText('Would you like to go through it again?');

  // `browser.newPage` creates a separate context, so the teacher's sign-in leaves the learner's
  // storage alone. The new context has to be given the base address explicitly.
  const other = await browser.newPage({ baseURL });
  await other.goto('/');
  await signIn(other, TEACHER);
  await openActivity(other, 'Biology', WALK);
  await other.getByRole('tab', { name: 'Reports' }).click();
  await expectAccessible(other);
  // The pattern fixes just the start of the label, so further text may follow the learner's name.
  await other.getByRole('button', { name: new RegExp(`^${LEARNER.name}`) }).click();
  const report = other.locator('page-addon-mod-lesson-user-retake');
  const answers = report.locator('addon-mod-lesson-answer-page');
  await expect(answers).toHaveCount(9);
  await expectAccessible(other);
  // The texts of the attempt shown first are kept, then the first option of the list is chosen and
  // must give the same nine texts.
  const second = await answers.allInnerTexts();
  await report.getByRole('combobox').selectOption({ index: 0 });
  await expect(answers).toHaveCount(9);
  expect(await answers.allInnerTexts()).toEqual(second);
  await other.close();
});

/**
 * Expects the lesson's first page to be open and leaves the player at the end of the lesson. The
 * steps follow the order of the pages, so a changed lesson needs changes here as well.
 */
async function playWalk(page: Page): Promise<void> {
  const player = page.locator('page-addon-mod-lesson-player');
  const press = (name: string) => player.getByRole('button', { name }).click();
  await press('Along the reeds');
  await player.getByRole('radio', { name: 'A heron' }).check();
  await press('Submit');
  await press('Continue');
  await player.getByRole('textbox', { name: 'Your answer' }).fill('tadpoles');
  await page.keyboard.press('Enter');
  // What was said to it has the focus, and is nothing to press.
  await expect(player.locator('.core-column:focus-visible')).toHaveCSS('outline-style', 'none');
  await press('Continue');
  await player.getByRole('checkbox', { name: 'The newt' }).check();
  await player.getByRole('checkbox', { name: 'The stickleback' }).check();
  await press('Submit');
  await press('Go on to the next question');
  // Jumps to the last page through the list of pages, so the walk also covers moving by that list
  // instead of by an answer.
  await page.getByRole('button', { name: 'Pages of the lesson' }).click();
  await page.locator('ion-modal').getByRole('button', { name: 'Back at the gate' }).click();
  await press('Finish the walk');
}
