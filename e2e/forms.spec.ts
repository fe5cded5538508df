/*
 * Drives the gallery pages for forms and for single fields, then a number field under a German
 * locale. What runs through the tests is that typed text outlives whatever happens around it:
 * failed checks, a refresh, a refusal after sending and an ended session. Tests that need an
 * account sign in at the start page first and go to the gallery afterwards. The number test brings
 * its own input element into the page and holds on to it through a handle.
 */
import { LEARNER, dismiss, endSessionFor, pullToRefresh, signIn, typePassword } from './app';
import { expect, expectAccessible, test } from './test';

test('a form shows what is wrong, and keeps what was typed', async ({ page }) => {
  await page.goto('/gallery/forms');
  const send = page.getByRole('button', { name: 'Come along' });
  const name = page.getByLabel('Name', { exact: false }).first();
  const email = page.getByLabel('E-mail');
  await expect(page.getByRole('alert')).toHaveCount(0);

  // A screen so low that the first field is out of sight.
  const viewport = page.viewportSize()!;
  await page.setViewportSize({ ...viewport, height: 240 });
  // Sending with empty fields has to bring the first complaint into view, although the button
  // stands far below it on this low screen.
  await send.click();
  await expect(page.getByText('Whom may we expect?')).toBeInViewport();
  await page.setViewportSize(viewport);
  await name.fill('Lena');
  await email.fill('lena');
  // The complaint about the name goes as soon as the field is filled, without a second press of
  // the button, while 'lena' leaves the one about the address standing.
  await expect(page.getByText('Whom may we expect?')).toHaveCount(0);
  await expect(page.getByText("This isn't an e-mail address")).toBeVisible();
  await expectAccessible(page);

  await pullToRefresh(page);
  await expect(page.getByText('Places left: 8')).toBeVisible();
  // The refresh loads the number of places anew and must not set the fields back while doing so.
  await expect(name).toHaveValue('Lena');

  await email.fill('lena@school.example');
  await send.click();
  await dismiss(page, 'Somebody else comes with this address.');
  // The message was dismissed just before and has to stay in the form, as its one alert, with both
  // fields still filled.
  await expect(page.getByRole('alert')).toHaveText('Somebody else comes with this address.');
  await expect(name).toHaveValue('Lena');
  await expect(email).toHaveValue('lena@school.example');
});

test('what the user was writing is still there after signing in again', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await page.goto('/gallery/forms');
  const name = page.getByLabel('Name', { exact: false }).first();
  await name.fill('Lena');
  await endSessionFor(site, 'core_file_get_summary');
  await pullToRefresh(page);
  // The page learns of the ended session when the refresh asks the site. Waiting for this text
  // keeps the password from being typed before there is a field for it.
  await expect(page.getByText('Your session has ended.')).toBeVisible();
  await typePassword(page, LEARNER.password);
  await expect(page.getByText('Places left: 8')).toBeVisible();
  await expect(name).toHaveValue('Lena');
});

test('search, choose and send', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await page.goto('/gallery/fields');
  const said = page.getByRole('status');
  const box = page.locator('#search');
  const field = box.getByRole('textbox');

  await field.fill('fr');
  // The browser does not offer it to whoever comes next.
  await expect(field).toHaveAttribute('autocomplete', 'off');
  await field.press('Enter');
  await expect(box.getByRole('button', { name: 'Search', exact: true })).toBeDisabled();
  await field.fill('   ');
  await field.press('Enter');
  // Enter was pressed with 'fr' and again with three spaces, but the status holds a single
  // 'searched'. Entries are appended, as 'searched , cleared' shows further down, so just one of
  // the two presses counted as a search.
  await expect(said).toHaveText('searched');
  await box.getByRole('button', { name: 'Clear search' }).click();
  await expect(said).toHaveText('searched , cleared');
  await expect(box.getByRole('button', { name: 'Clear search' })).toBeDisabled();

  const message = page.getByRole('textbox', { name: 'New message' });
  await message.fill('First line\nSecond line');
  await expect(said).toContainText('resized');
  // The key that ends a word of several letters, as Safari tells of it.
  await message.dispatchEvent('keydown', { key: 'Enter', keyCode: 229 });
  // 229 is the key code that browsers report while an input method still handles the key. Had this
  // Enter sent the message, the field would be empty, as it is after the Send button.
  await expect(message).toHaveValue('First line\nSecond line');
  await page.getByRole('button', { name: 'Send' }).click();
  // The line break was sent too: the comparison folds white space, so a break matches the blank
  // between 'line' and 'Second'.
  await expect(said).toContainText('sent First line Second line');
  await expect(message).toHaveValue('');
  await expect(message).toBeFocused();
  await expect(page.getByRole('button', { name: 'Send' })).toBeDisabled();

  await expect(page.locator('core-site-picker option:checked')).toHaveText('Lena Hoffmann (Linden Hill School)');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'All courses' }).click();
  await page.getByRole('radio', { name: 'Biology' }).click();
  const picker = page.getByRole('button', { name: 'Biology: Life in the pond' });
  await picker.click();
  // Biology is chosen already, so nothing changes here, and the list has to close all the same. A
  // picker that waited for a change would stay open.
  await page.getByRole('radio', { name: 'Biology' }).click();
  await expect(page.getByRole('radio')).toHaveCount(0);
  // The keyboard goes past the choices that it does not mean.
  await picker.click();
  await page.getByRole('radio', { name: 'Biology' }).focus();
  // From Biology the keys lead to All courses, back to Biology and to All courses again. The list
  // must stay open and nothing may be taken until Enter, or the later keys would have no list to
  // move in.
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('radio')).toHaveCount(0);
  await expect(page.getByRole('button', { name: 'All courses' })).toBeVisible();
});

test.describe('in German', () => {
  test.use({ locale: 'de-DE' });

  test('a field for a number takes it as people write it, on any keyboard', async ({ page }) => {
    await page.goto('/');
    await expect(page.locator('html')).toHaveAttribute('lang', /^de/);
    // The handle keeps hold of this very element, so the later steps reach it without a selector,
    // even after its type and class have changed.
    const typed = await page.evaluateHandle(() => {
      const field = Object.assign(document.createElement('input'), { type: 'number', step: 'any' });
      document.querySelector('ion-content')!.append(field);
      field.focus();
      return field;
    });
    const expectNumber = async (text: string, number: number) => {
      // Selecting the old content makes the typed text replace it instead of being added to it.
      await typed.evaluate((field) => field.select());
      await page.keyboard.type(text);
      expect(await typed.evaluate((field) => field.valueAsNumber)).toBe(number);
    };
    // What listens comes behind the first page.
    await expect(() => expectNumber('7,5', 7.5)).toPass();
    // These are Persian digits with the Arabic decimal separator. No retry is needed here, as the
    // attempt before has shown that the listener is in place.
    await expectNumber('۱۲٫۵', 12.5);

    // Letters of several keys are written at once. The field of a question tells by what is around it that it is for a number.
    await typed.evaluate((field) => {
      // As a text field it gives no number any more, so from here on its string value is compared.
      field.type = 'text';
      field.className = 'core-number';
      field.select();
    });
    const keyboard = await page.context().newCDPSession(page);
    // The full-width '１２．' is first held as an unfinished composition with the cursor behind its
    // third character. The next command commits '１２．５', which has to end up as the plain '12.5'.
    await keyboard.send('Input.imeSetComposition', { text: '１２．', selectionStart: 3, selectionEnd: 3 });
    await keyboard.send('Input.insertText', { text: '１２．５' });
    await expect.poll(() => typed.evaluate((field) => field.value)).toBe('12.5');
    // Shows that the rewriting left the cursor at the end: had it jumped to the start, the value
    // would be '012.5'.
    await page.keyboard.type('0');
    expect(await typed.evaluate((field) => field.value)).toBe('12.50');
  });
});
