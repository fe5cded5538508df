/*
 * Takes one survey through its whole life: answered partly on a wide and partly on a narrow
 * screen, refused by the site, sent without a network, kept over a reload and delivered once the
 * network is back. The steps build on each other, as the same answers are carried from one to the
 * next.
 */
import { dismiss, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const NARROW = { width: 390, height: 800 };
const WIDE = { width: 1280, height: 900 };

test('a survey is answered on any screen, also without a network, and arrives @offline', async ({
  page,
  context,
  site,
}) => {
  const survey = page.locator('addon-mod-survey-index');
  const submit = survey.getByRole('button', { name: 'Submit' });
  const lists = survey.getByRole('combobox');
  const text = survey.getByRole('textbox', { name: 'What should we do more often?' });
  await page.setViewportSize(WIDE);
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'How we learn at the pond');
  await survey.getByRole('radiogroup', { name: /^1\./ }).getByRole('radio', { name: 'Often' }).check();
  await expect(lists).toHaveCount(1);
  await expectAccessible(page);

  await page.setViewportSize(NARROW);
  await expect(lists).toHaveCount(8);
  // The answer 'Often' was given with a radio button on the wide screen and has to be selected in
  // the list that takes its place.
  await expect(lists.first()).toHaveValue('4');
  await expectAccessible(page);
  // The first of the eight lists is answered already. Submitting is checked before each of the
  // other seven choices, the last time with a single answer missing.
  for (const list of (await lists.all()).slice(1)) {
    await expect(submit).toBeDisabled();
    await list.selectOption({ index: 2 });
  }
  // Going back to 'Choose' takes an answer away, so the form is incomplete again.
  await lists.last().selectOption('Choose');
  await expect(submit).toBeDisabled();
  await lists.last().selectOption('The reeds');
  await text.fill('Listen to the frogs');

  await site.control('fail', { function: 'mod_survey_submit_answers', error: 'The pond is frozen.' });
  await submit.click();
  await dismiss(page, 'The pond is frozen.');
  // A refusal by the site must not cost the user what was typed.
  await expect(text).toHaveValue('Listen to the frogs');

  await context.setOffline(true);
  await submit.click();
  await expect(survey).toContainText('Your work here waits to be sent.');
  await page.reload();
  await expect(survey).toContainText('Your work here waits to be sent.');
  await context.setOffline(false);
  await expect(survey).toContainText('You have answered this survey.');
  // The wait starts before the click, since the popup could otherwise open before anyone listens
  // for it.
  const window = page.waitForEvent('popup');
  await survey.getByRole('link', { name: 'See the results' }).click();
  await expect((await window).locator('main')).toContainText('Listen to the frogs');
  expect(await site.control('calls', { function: 'mod_survey_log_view' })).not.toEqual([]);
});
