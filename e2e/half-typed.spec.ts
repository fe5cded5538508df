/*
 * Checks what forms do with input that is begun but not complete, such as "4-5" for a number or a
 * date without its month. Database entries, their search, a questionnaire and a sign-up are
 * covered in turn. The pattern is mostly the same: type something unfinished, try to go on, and
 * expect to be held back with the text still there. The first test also compares the stored entry
 * before and after, so that a refused save is proven to have changed nothing.
 */
import type { Locator } from '@playwright/test';
import { connect, openActivity, signIn } from './app';
import { expect, expectAccessible, test } from './test';

/** Takes the month out, the second part of a date. */
async function takeMonthOut(date: Locator): Promise<void> {
  // Focus starts in the first part of the date, so one step to the right reaches the second.
  // Backspace empties that part alone and leaves the day and year standing.
  await date.focus();
  await date.press('ArrowRight');
  await date.press('Backspace');
}

test('an entry keeps its number and its date until there are others', async ({ page, site }) => {
  const read = async () => {
    const entries = await site.control('read', { record: 'databaseEntries', where: {} });
    // The entry is recognised by one of its values, "Smooth newt". That value must stay unchanged
    // during the test, or the next read would find nothing and fail.
    const own = (entries as { contents: { value: string }[] }[]).find(({ contents }) =>
      contents.some(({ value }) => value === 'Smooth newt'),
    )!;
    return own.contents.map(({ value }) => value);
  };
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Our finds');
  const newt = page
    .locator('addon-mod-data-index .find')
    .filter({ has: page.getByRole('heading', { name: 'Smooth newt' }) });
  await newt.getByRole('link', { name: 'Edit' }).click();
  const form = page.locator('page-addon-mod-data-edit');
  const count = form.getByLabel('How many');
  const day = form.getByLabel('Seen on');
  const save = page.getByRole('button', { name: 'Save', exact: true });
  const before = await read();

  await count.fill('');
  // The characters are typed one by one, as a person would, so that anything handling single keys
  // in the field sees the hyphen too.
  await count.pressSequentially('4-5');
  await save.click();
  await expect(form.getByRole('alert')).toHaveText("This doesn't have the right form.");
  await expect(count).toBeFocused();
  await expectAccessible(page);
  await page.reload();
  // The reload shows that the unfinished text itself is kept as a draft, and not a number made out
  // of it such as 4 or 45.
  await expect(count).toHaveValue('4-5');
  await count.fill('45');

  await takeMonthOut(day);
  await save.click();
  await expect(form.getByRole('alert')).toHaveText("This date doesn't exist.");
  await expect(day).toBeFocused();
  // Both refused saves lie behind this line, and by now 45 is in the field. The stored values must
  // still equal those read at the start.
  expect(await read()).toEqual(before);

  // Without its other parts, too, there is no date.
  for (const key of ['Backspace', 'ArrowRight', 'ArrowRight', 'Backspace']) {
    // The month is already gone. Starting from the first part, these keys empty it, step over the
    // month to the third part and empty that as well.
    await day.press(key);
  }
  // An entirely empty date is a valid answer, so the message has to go before saving is tried
  // again.
  await expect(form.getByRole('alert')).toHaveCount(0);
  await save.click();
  await expect(form).toHaveCount(0);
  const after = await read();
  expect(after).toContain('45');
  // Clearing the date removes its value from the entry instead of storing an empty one. An entry
  // that had five values would now have four.
  expect(after).toHaveLength(before.length - 1);
});

test('a search waits for a whole number', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Our finds');
  await page.getByRole('button', { name: 'Search', exact: true }).click();
  const search = page.locator('page-addon-mod-data-search');
  await search.getByRole('tab', { name: 'Advanced search' }).click();
  const count = search.getByRole('textbox', { name: 'How many' });
  await count.pressSequentially('4-5');
  await search.getByRole('button', { name: 'Search', exact: true }).click();
  // The search must not start with "4-5". Focus returning to the field shows where the form was
  // held back.
  await expect(count).toBeFocused();
});

test('a question for a number keeps what is typed, and goes on with a number only', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Half a year at the pond');
  await page.getByRole('button', { name: 'Answer the questions' }).click();
  const form = page.locator('page-addon-mod-feedback-form');
  const thursdays = form.getByRole('textbox');
  await form.getByRole('radio', { name: 'Yes' }).check();
  // The field has to accept the hyphen while typing; judging the text is left to "Next".
  await thursdays.pressSequentially('10-12');
  await expect(thursdays).toHaveValue('10-12');
  await form.getByRole('button', { name: 'Next' }).click();
  await expect(form.getByRole('alert')).toHaveText("This doesn't have the right form.");
  await page.reload();
  await expect(thursdays).toHaveValue('10-12');
});

test('a sign-up takes no half of an age or a date', async ({ page }) => {
  await page.goto('/');
  await connect(page);
  await page.getByRole('button', { name: 'Create new account' }).click();
  const age = page.getByLabel('How old are you?');
  const proceed = page.getByRole('button', { name: 'Continue' });
  await age.pressSequentially('16-17');
  // The whole text has to stay visible. Cutting it to 16 would let a wrong age through unnoticed,
  // so the button stays disabled until a plain number is there.
  await expect(age).toHaveValue('16-17');
  await expect(proceed).toBeDisabled();
  await age.fill('16');
  await proceed.click();

  const birthday = page.getByLabel('Birthday');
  await birthday.focus();
  // Typing "12" fills just the first part of the date, so the browser has no complete value to
  // report. The form must tell this apart from a birthday left empty.
  await page.keyboard.type('12');
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect(page.locator('addon-user-profile-field-datetime').getByRole('alert')).toHaveText(
    "This date doesn't exist.",
  );
});
