/*
 * Signs in as a learner whose site has plug-ins and uses what they add: a profile field, a menu
 * entry, an activity and a question type. The tests go through the screens as a user would and
 * reach behind them with site.control, which reads and writes the records of the site and slows
 * its answers. One test takes the network away, one makes the list of plug-ins late, and one
 * installs faulty plug-ins among good ones. What was typed offline is checked in the site's
 * records, not just on the screen.
 */
import type { Page, Response } from '@playwright/test';
import { leave, openActivity, openMenuEntry, signIn, waitForOfflineCopy } from './app';
import { type Site, expect, expectAccessible, test } from './test';

/** The school tries its plug-ins with his class. */
const RAVI = { username: 'ravi', password: 'ravi-learns', name: 'Ravi Menon' };
const CLASS = 'Technology';

/** Ends on the profile, in the tab of the menu. */
async function expectHouse(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'More' }).click();
  await page.locator('page-core-mainmenu-more').getByText(RAVI.name).click();
  await page.getByRole('button', { name: 'Details' }).click();
  await expect(page.getByText('Otters')).toBeVisible();
}

/**
 * Turns the first attempt of user 20 into text, so a pattern can look for answers without knowing
 * where they lie in the record.
 */
async function readAnswers(site: Site): Promise<string> {
  const [attempt] = (await site.control('read', { record: 'quizAttempts', where: { userid: 20 } })) as object[];
  return JSON.stringify(attempt);
}

// Prepares two activities with a network, goes through them without one, then waits for the
// answers to reach the site and changes the account.
test('a learner uses what the site adds, without a network too, and the next account has none of it @offline', async ({
  page,
  context,
  site,
}) => {
  const player = page.locator('page-addon-mod-quiz-player');
  const estimate = player.getByRole('slider');
  await page.goto('/');
  await signIn(page, RAVI);
  await expectHouse(page);
  // Must come before the network goes, or the reload below would have nothing to start from.
  await waitForOfflineCopy(page);
  await openActivity(page, CLASS, 'The band saw');
  await expect(page.getByText('0 of 4 steps done')).toBeVisible();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Download' }).click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await openActivity(page, CLASS, 'Nails and screws');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  // One step to the right sets the first estimate while there is still a network; it has to
  // outlast the reload.
  await estimate.press('ArrowRight');

  await context.setOffline(true);
  await page.reload();
  // Reloaded offline, the app has to bring back both the plug-in's slider and its value from the
  // device.
  await expect(estimate).toHaveValue('25');
  // A locator that matches several buttons fails on a click, so one of them is picked.
  await player.getByRole('button', { name: 'Next' }).last().click();
  await expect(player).toContainText('A screw');
  await estimate.press('ArrowRight');
  await player.getByRole('button', { name: 'Next' }).last().click();
  await expect(player).toContainText('Before you hand in');
  // Leaves the quiz through another tab, to see that the profile field of the plug-in works
  // offline as well.
  await expectHouse(page);
  // The tab still shows the quiz.
  await page.getByRole('tab', { name: 'Overview' }).click();
  await openActivity(page, CLASS, 'The band saw');
  await page.getByRole('button', { name: 'If something goes wrong' }).click();
  await expect(page.getByText('The blade snaps')).toBeVisible();

  await context.setOffline(false);
  // The answers are sent after the network returns, without a click, so the record is polled. The
  // pattern wants the first estimate, 25, before the second, 1.5.
  await expect.poll(() => readAnswers(site)).toMatch(/"25".*"1.5"/);
  await leave(page, site, RAVI);
  await page.getByRole('button', { name: 'Add' }).click();
  await signIn(page);
  // The menu entry came with the former account's plug-ins and must not be left over for this one.
  await expect(page.getByText('Lunch today')).toBeHidden();
});

// Takes a screen, an activity and a question from plug-ins through the same accessibility check,
// then changes the language to see their texts follow.
test("screens, activities and questions of a plug-in are as good as the app's own @main", async ({ page }) => {
  await page.goto('/');
  await signIn(page, RAVI);
  await openMenuEntry(page, 'Lunch today');
  await expect(page.getByText('Chicken with rice and peas')).toBeVisible();
  await page.getByRole('switch', { name: 'Only without meat' }).click();
  // The dish goes away after the switch, so the template reacts to input and is not just drawn
  // once.
  await expect(page.getByText('Chicken with rice and peas')).toBeHidden();
  await expectAccessible(page);

  await openActivity(page, CLASS, 'The band saw');
  await page.getByRole('checkbox', { name: 'Goggles on' }).check();
  await expect(page.getByText('1 of 4 steps done')).toBeVisible();
  await expectAccessible(page);

  await openActivity(page, CLASS, 'Nails and screws');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  await page.getByRole('slider').press('ArrowRight');
  await expect(page.getByText('25 mm')).toBeVisible();
  await expectAccessible(page);

  await page.getByRole('tab', { name: 'More' }).click();
  // In Ionic tabs the first click shows the tab as it was left, and a second one on the open tab
  // goes back to its first page.
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'General' }).click();
  await page.getByLabel('Language').selectOption('Español');
  // The tab has its Spanish name by now, so the English one would not find it.
  await page.getByRole('tab', { name: 'Más' }).click();
  await expect(page.getByRole('button', { name: 'La comida de hoy' })).toBeVisible();
});

test('an activity whose plug-in comes after the tap opens all the same', async ({ page, site }) => {
  // Holds back the list of plug-ins for 8 seconds, long enough to sign in and tap the activity
  // before it arrives.
  await site.control('delay', { function: 'core_plugin_get_plugins', milliseconds: 8000 });
  await page.goto('/');
  await signIn(page, RAVI);
  await openActivity(page, CLASS, 'The band saw');
  // This placeholder has to be seen first; without it the plug-in was there in time and the late
  // case was not tested.
  await expect(page.locator('page-core-course-unsupported-module')).toBeVisible();
  // Nothing is clicked in between: the open page itself changes to the activity once the plug-in
  // is there.
  await expect(page.getByText('0 of 4 steps done')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  // One step back leads to the course, so the placeholder has not stayed behind in the history.
  await expect(page.locator('page-core-course-section')).toBeVisible();
});

test('no start loads what only templates need, and one bad plug-in leaves the others alone', async ({
  page,
  site,
  problems,
}) => {
  const scripts: Response[] = [];
  // Listens before the first page is opened, so that the scripts of the start are counted too.
  page.on('response', (response) => response.url().endsWith('.js') && scripts.push(response));
  const hasCompiler = async () => {
    // The body of a response may be gone after a reload; such a script counts as empty instead of
    // failing the test.
    const texts = await Promise.all(scripts.map((script) => script.text().catch(() => '')));
    return texts.some((text) => text.includes('site-template.js'));
  };
  await page.goto('/');
  await signIn(page, RAVI);
  const plugins = (await site.control('read', { record: 'plugins' })) as { id: number }[];
  // Installs every plug-in that the site knows, the faulty one included; the reload after it lets
  // the app start with them.
  for (const { id } of plugins) {
    await site.control('write', { record: 'plugins', id, values: { installed: true } });
  }
  await page.reload();
  await page.getByRole('tab', { name: 'More' }).click();
  const open = (name: string) => page.locator('page-core-mainmenu-more').getByRole('button', { name }).click();
  // Waits until the plug-ins are in the menu. Looking for the compiler earlier would not show that
  // loading them does without it.
  await expect(page.getByRole('button', { name: 'Full of faults' })).toBeVisible();
  expect(await hasCompiler()).toBe(false);

  await open('Full of faults');
  await expect(page.getByRole('alert')).toHaveText("This part of the page can't be shown.");
  await page.getByRole('button', { name: 'Back' }).click();
  await open('Lunch today');
  await expect(page.getByText('Chicken with rice and peas')).toBeVisible();
  // The counterpart of the check above: opening screens made from templates did load it, so the
  // search can find it.
  expect(await hasCompiler()).toBe(true);

  const expected = [
    /no such delegate/,
    /displaydata/,
    /displaydata/,
    /provide method/,
    /init method/,
    /main method/,
    /JIT/,
  ];
  const lines = [...problems];
  // This comparison ignores order and further lines, so the length after it is what rules out an
  // eighth problem.
  expect(lines).toEqual(expect.arrayContaining(expected.map((line) => expect.stringMatching(line))));
  expect(lines).toHaveLength(expected.length);
  // Leaves in the collection only problems that come after this point.
  problems.clear();
});
