/*
 * Follows a teacher's notes about a learner from the form to the list, with the network cut in
 * between. The first test checks that notes written offline wait in the list and are sent once,
 * the second that a refused one can be opened again and corrected. Both open the form once before
 * they go offline, and both prepare the site's answer before the network returns, because sending
 * may begin at once.
 */
import { TEACHER, dismiss, expectSentOnce, openCourse, signIn } from './app';
import { expect, expectAccessible, test } from './test';

test('a teacher notes something about learners, without a network too', async ({ page, context, site }) => {
  const [{ id }] = (await site.control('read', { record: 'notes', where: { publishstate: 'personal' } })) as {
    id: number;
  }[];
  // Makes the personal note the newest one. The site counts in seconds and Date.now() in
  // milliseconds, hence the division.
  await site.control('write', { record: 'notes', id, values: { lastmodified: Math.floor(Date.now() / 1000) } });
  await page.goto('/');
  await signIn(page, TEACHER);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Notes' }).click();
  const list = page.locator('addon-notes-list');
  await expect(list.getByRole('article')).toHaveCount(2);
  // The newest one is private, and others may look on.
  await expect(list.getByRole('combobox')).toHaveValue('course');
  await expectAccessible(page);

  await page.getByRole('tab', { name: 'Participants' }).click();
  await page.getByRole('button', { name: 'Lena Hoffmann' }).click();
  const add = page.getByRole('button', { name: 'Add a note' });
  await add.click();
  const form = page.locator('page-addon-notes-add');
  await expectAccessible(page);
  // The form is opened and closed here while there is a network, since the next openings happen
  // without one.
  await form.getByRole('button', { name: 'Close' }).click();
  await expect(form).toHaveCount(0);
  await context.setOffline(true);
  // The same text twice must stay two notes, and the angle brackets must show as text instead of
  // vanishing as markup.
  for (const text of ['Ask about her <newts>', 'Ask about her <newts>']) {
    await add.click();
    await form.getByRole('textbox').fill(text);
    // The second click of the pair must not save another note: two rounds with two clicks each
    // still give two notes below.
    await form.getByRole('button', { name: 'Add a note' }).dblclick();
    await expect(form).toHaveCount(0);
  }
  await page.goBack();
  await page.getByRole('tab', { name: 'Notes' }).click();
  // The list showed "course" before and nobody has touched its choice since. It now opens where
  // the unsent notes are.
  await expect(list.getByRole('combobox')).toHaveValue('personal');
  await expect(list.getByText('Not sent yet')).toHaveCount(2);
  await expect(list.getByText('Ask about her <newts>')).toHaveCount(2);

  // Slows down the answer with the fresh list, which widens the moment in which a note could show
  // twice, as waiting and as sent, or not at all.
  await site.control('delay', { function: 'core_note_get_notes', milliseconds: 700 });
  await context.setOffline(false);
  // One personal note from the beginning and the two written here make three.
  await expectSentOnce(list.getByRole('article'), 3);
});

test('a note that the site has refused is mended in its form', async ({ page, context, site }) => {
  await page.goto('/');
  await signIn(page, TEACHER);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Participants' }).click();
  await page.getByRole('button', { name: 'Lena Hoffmann' }).click();
  const add = page.getByRole('button', { name: 'Add a note' });
  await add.click();
  const form = page.locator('page-addon-notes-add');
  await form.getByRole('button', { name: 'Close' }).click();
  await expect(form).toHaveCount(0);
  await context.setOffline(true);
  await add.click();
  await form.getByRole('combobox').selectOption('Teachers of this course');
  await form.getByRole('textbox').fill('Ask about her newt');
  await form.getByRole('button', { name: 'Add a note' }).click();
  await expect(form).toHaveCount(0);
  // Has to be set while the app is still offline. Otherwise the note could be accepted before the
  // refusal is in place.
  await site.control('fail', { function: 'core_note_add_note', error: 'Too short.' });
  await context.setOffline(false);
  await page.goBack();
  await page.getByRole('tab', { name: 'Notes' }).click();
  const refused = page.locator('addon-notes-list core-refused-work');
  await expect(refused).toContainText('Too short.');
  // Closes the message about the refusal. The note itself stays in the list with its reason, and
  // is picked up from there.
  await dismiss(page, 'Too short.');
  await refused.getByRole('button', { name: 'Edit' }).click();
  // "course" is the value behind the option "Teachers of this course" chosen above, so the choice
  // has survived the refusal along with the text.
  await expect(form.getByRole('combobox')).toHaveValue('course');
  await expect(form.getByRole('textbox')).toHaveValue('Ask about her newt');
  // Nothing was changed yet.
  await form.getByRole('button', { name: 'Close' }).click();
  await expect(form).toHaveCount(0);
  // Opening the form and closing it unchanged must leave the refused note where it was, or there
  // would be no button to press here.
  await refused.getByRole('button', { name: 'Edit' }).click();
  await form.getByRole('textbox').fill('Ask about her two newts');
  await form.getByRole('button', { name: 'Add a note' }).click();
  await expect(refused).toHaveCount(0);
  // The course's list begins with two notes, as the first test shows. The corrected one is the
  // third, and the refused one has not stayed beside it.
  await expect(page.locator('addon-notes-list').getByRole('article')).toHaveCount(3);
  await expect(page.getByText('Ask about her two newts')).toBeVisible();
});
