/*
 * Checks that Tab and Shift+Tab travel in a closed loop within a modal, a menu and an entry form.
 * `goRound` counts the key presses of one such loop and asks `findFocused` for the focused element
 * at the start and after each press. The single test goes through the three places on one page, so
 * each part begins in the state that the part before it leaves.
 */
import type { Page } from '@playwright/test';
import { connect, openActivity, typeCredentials } from './app';
import { expect, test } from './test';

const MOST_STOPS = 200;

/** What has the focus, also inside Ionic's elements. */
const findFocused = (page: Page) =>
  page.evaluateHandle(() => {
    // For focus inside a shadow root, the document names just the host element, so the loop
    // descends until no deeper root reports a focused element.
    let focused = document.activeElement;
    while (focused?.shadowRoot?.activeElement) {
      focused = focused.shadowRoot.activeElement;
    }
    return focused;
  });

/** Presses the key until the focus is back where it began, and gives the number of stops. */
async function goRound(page: Page, key: string): Promise<number> {
  const start = await findFocused(page);
  // Presses at most 199 times, so a focus that never returns ends in an error that names the key.
  for (let stops = 1; stops < MOST_STOPS; stops++) {
    await page.keyboard.press(key);
    // The comparison runs in the page because two handles to one element are different objects in
    // the test process.
    if (await page.evaluate(([one, other]) => one === other, [start, await findFocused(page)])) {
      return stops;
    }
  }
  throw new Error(`${key} never came back`);
}

test('Tab goes round in a modal, in a menu and through a form beside its list', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/');
  await connect(page);
  await typeCredentials(page, 'chloe', 'chloe-learns');
  // Her phone number is missing.
  const modal = page.locator('ion-modal');
  const covered = page.locator('core-page-stack[inert]');
  await expect(covered).toHaveCount(1);
  await page.keyboard.press('Tab');
  const fields = await goRound(page, 'Tab');
  expect(fields).toBeGreaterThan(2);
  expect(await goRound(page, 'Shift+Tab')).toBe(fields);
  await modal.getByRole('button', { name: 'Close' }).click();
  await expect(modal).toHaveCount(0);

  await openActivity(page, 'Biology', 'Words of the pond');
  await expect(page.getByRole('heading', { name: 'Words of the pond', level: 1 })).toBeFocused();
  const menu = page.getByRole('button', { name: 'Menu' });
  await menu.click();
  const entries = page.locator('core-context-menu-popover ion-item');
  await expect(covered).toHaveCount(1);
  await page.keyboard.press('Tab');
  await expect(entries.first()).toBeFocused();
  // The browser's own controls are a stop, too.
  expect(await goRound(page, 'Tab')).toBe((await entries.count()) + 1);
  expect(await goRound(page, 'Shift+Tab')).toBe((await entries.count()) + 1);
  await page.keyboard.press('Escape');
  await expect(menu).toBeFocused();

  await page.getByRole('button', { name: 'Add an entry' }).press('Enter');
  const word = page.getByLabel('Word', { exact: true });
  await expect(word).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(word).toBeFocused();
  // The number of stops is open here: the step passes once the focus returns and fails when
  // `goRound` throws.
  await goRound(page, 'Tab');
});
