import type { Page } from '@playwright/test';
import { signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

async function openEditor(page: Page, text = '') {
  await page.goto(`/gallery/editor?${new URLSearchParams({ text })}`);
  const editor = page.locator('core-rich-text-editor');
  const field = editor.locator('.core-rte-editor');
  await expect(field).toBeVisible();
  const expectValue = (value: string | null) =>
    expect.poll(async () => JSON.parse(await page.locator('page-editor-example pre').innerText())).toBe(value);
  const press = (name: string) => editor.getByRole('button', { name }).click();
  return { editor, field, expectValue, press };
}

/** Pastes as the user does, through the clipboard. */
async function paste(page: Page, html: string): Promise<void> {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.evaluate(async (content) => {
    const type = 'text/html';
    await navigator.clipboard.write([new ClipboardItem({ [type]: new Blob([content], { type }) })]);
  }, html);
  await page.keyboard.press('Control+v');
}

test('formats what is typed', async ({ page }) => {
  const { editor, field, expectValue, press } = await openEditor(page);
  await expectAccessible(page);
  await field.click();
  await press('Heading 1');
  await page.keyboard.type('Title');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Some ');
  await press('Bold');
  await page.keyboard.type('bold');
  await expect(editor.getByRole('button', { name: 'Bold' })).toHaveAttribute('aria-pressed', 'true');
  await press('Bold');
  await page.keyboard.type(' words');
  await page.keyboard.press('Enter');
  await press('Bullet list');
  await page.keyboard.type('one');
  await expectValue('<h1>Title</h1><p>Some <b>bold</b>&nbsp;words</p><ul><li>one</li></ul>');

  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await expectValue(null);
  await page.keyboard.type('again');
  await page.keyboard.press('Enter');
  await page.keyboard.type('and');
  await page.keyboard.press('Home');
  await page.keyboard.press('Backspace');
  await expectValue('<p>againand</p>');
  await page.keyboard.press('End');
  await press('Bullet list');
  await page.keyboard.type('!');
  await expectValue('<ul><li>againand!</li></ul>');
});

test('follows later values of its control in both modes', async ({ page }) => {
  const { editor, field, expectValue, press } = await openEditor(page, '<p>First</p>');
  const area = editor.getByRole('textbox');
  const newValue = page.getByRole('button', { name: 'New value' });
  await newValue.click();
  await expect(field).toHaveText('From outside');
  await press('View code');
  await expect(area).toHaveValue('<p>From <b>outside</b></p>');
  await expect(area).toBeFocused();
  await expectAccessible(page);

  await area.fill('<p>Typed <i>code</i></p><script>alert(1)</script>');
  await expectValue('<p>Typed <i>code</i></p>');
  await press('View editor');
  await expect(field).toHaveText('Typed code');
  await press('View code');
  await newValue.click();
  await area.press('Control+End');
  await page.keyboard.type('!');
  await expectValue('<p>From <b>outside</b></p>!');

  await page.getByRole('button', { name: 'Empty' }).click();
  await press('View editor');
  await expect(field).toHaveText('');
});

test('keeps the caret in its place', async ({ page }) => {
  const { field, expectValue } = await openEditor(page, '<p>From <b>inside</b></p>');
  await field.click();
  await page.keyboard.press('Control+Home');
  for (let step = 0; step < 7; step++) {
    await page.keyboard.press('ArrowRight');
  }
  // A draft that comes back while the user writes.
  await page.getByRole('button', { name: 'New value' }).evaluate((button) => (button as HTMLElement).click());
  await expect(field).toHaveText('From outside');
  await page.keyboard.type('*');
  await expectValue('<p>From <b>ou*tside</b></p>');
});

test('cleans what is pasted', async ({ page }) => {
  const { field } = await openEditor(page, '<p>Here:</p>');
  await field.click();
  await page.keyboard.press('Control+End');
  const local = `${new URL(page.url()).origin}/files/secret.png`;
  await paste(page, `<b>bold</b><img src="${local}"><iframe src="javascript:alert(1)"></iframe>`);
  await expect(field).toHaveText('Here:bold');
  await expect(field.locator('img, iframe')).toHaveCount(0);
  await page.keyboard.type('.');
  await expect(field).toHaveText('Here:bold.');
  await expect(page.locator('page-editor-example pre')).toHaveText(/^"<p>Here:<b[^>]*>bold\.<\/b><\/p>"$/);
});

test('pictures keep the addresses of the site', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  const image = `<img src="${site.url}/pluginfile.php/1/core_admin/logo/1/logo.png" alt="Logo">`;
  const { field, expectValue } = await openEditor(page, `<p>Look: ${image}</p>`);
  const shown = field.getByAltText('Logo');
  await expect(shown).not.toHaveAttribute('src', /logo\.png$/);
  await field.click();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('!');
  await expectValue(`<p>!Look: ${image}</p>`);

  // A copy of the shown picture does not give the user's key away.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Control+c');
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Control+v');
  await expect(shown).toHaveCount(2);
  await expect(page.locator('page-editor-example pre')).not.toContainText('key=');
});
