/*
 * Checks that the app runs in one tab at a time and that the others show a cover with a button to
 * take it over. The tabs share a browser context and with it the storage, which is why only one
 * may work on the databases and files. The tests pass the app back and forth, log out in one tab,
 * guard files chosen in another, and block a tab so that it cannot give way. The last ones run in
 * the installed engines and check the databases after a page was left and reached again by going
 * back.
 */
import type { Page } from '@playwright/test';
import { hasEngine } from '../scripts/install.js';
import { LEARNER, dismiss, expectMainMenu, signIn } from './app';
import { ENGINES } from './engines/launch';
import { test as engineTest } from './engines/test';
import { expect, expectAccessible, test } from './test';

const elsewhere = (page: Page) => page.getByRole('heading', { name: 'The app is open in another tab' });
const useHere = (page: Page) => page.getByRole('button', { name: 'Use it here' }).click();

async function takeOver(page: Page): Promise<void> {
  // Browsers draw nothing in a tab behind others.
  await page.bringToFront();
  await useHere(page);
  // The page below it is there already.
  await expect(elsewhere(page)).toBeHidden();
  await expectMainMenu(page);
}

test('of two tabs one has the app, which the other can take over and give back', async ({ context }) => {
  const pages = await Promise.all([context.newPage(), context.newPage()]);
  // Both load at the same time, so either of them may get the app. What follows must not count on
  // the order.
  await Promise.all(pages.map((page) => page.goto('/')));
  // One look after the other: a step that waits in a tab for good can hold the next one there.
  const findCovered = async () => {
    const isCovered = await Promise.all(pages.map((page) => elsewhere(page).isVisible()));
    // Gives the position of the covered tab, or -1 as long as there is none, which the poll below
    // waits out.
    return isCovered.indexOf(true);
  };
  await expect.poll(findCovered).not.toBe(-1);
  // If the covered tab is number 1, the order stays. If it is number 0, the list is turned around.
  // Either way "first" has the app and "second" is covered.
  const [first, second] = (await findCovered()) === 1 ? pages : pages.toReversed();
  await first.bringToFront();
  await signIn(first);

  // Loading a covered tab anew must not take the app away from the other one.
  await second.reload();
  await expect(elsewhere(second)).toBeVisible();
  // An engine there could hold the files of the databases.
  expect(second.workers()).toEqual([]);
  await takeOver(second);
  await expect(elsewhere(first)).toBeVisible();
  await expectAccessible(first);

  await takeOver(first);
  await expect(elsewhere(second)).toBeVisible();

  await first.close();
  // The tab that had the app is gone and can no longer hand it over, but the button must still
  // work.
  await takeOver(second);
});

test('a log-out leaves nothing of the account in a tab behind it', async ({ page: first, context }) => {
  await first.goto('/');
  await signIn(first);
  const second = await context.newPage();
  await second.goto('/');
  await takeOver(second);
  // The name is still in the page beneath the cover. Without this check, its absence after the
  // log-out would prove nothing.
  await expect(first.getByText(LEARNER.name)).not.toHaveCount(0);
  await second.getByRole('button', { name: 'Log out' }).click();
  await dismiss(second, 'Log out?', 'Log out');
  await expect(first.getByText(LEARNER.name)).toHaveCount(0);
  await expect(elsewhere(first)).toBeVisible();
});

test('a second tab leaves the files alone that were chosen in the first one', async ({ page: first, context }) => {
  await first.goto('/');
  await signIn(first);
  // Puts an empty file into the folder "tmp" of the storage that both tabs share, in place of one
  // that a user has chosen.
  await first.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('tmp', { create: true });
    const file = await (await folder.getFileHandle('chosen.txt', { create: true })).createWritable();
    await file.close();
  });
  const isThere = () =>
    first.evaluate(async () => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('tmp');
      // A missing file makes the promise fail, which becomes false here. A missing folder would
      // still throw.
      return folder.getFileHandle('chosen.txt').then(
        () => true,
        () => false,
      );
    });

  const second = await context.newPage();
  await second.goto('/');
  await expect(elsewhere(second)).toBeVisible();
  // Start-up work begins a second after the first page.
  await second.waitForTimeout(3000);
  // The wait gave the covered tab time enough for its start-up work, and the file is still there.
  // Once that tab takes over, the work may run and clears the folder.
  expect(await isThere()).toBe(true);
  await useHere(second);
  await expect.poll(isThere).toBe(false);
});

test('a tab that does not answer has to be closed, and what came from outside waits for that', async ({
  page: first,
  context,
}) => {
  await first.goto('/');
  await signIn(first);
  const devtools = await context.newCDPSession(first);
  await devtools.send('Debugger.enable');
  // Listens before the pause is asked for, so that the event cannot be missed.
  const isPaused = new Promise((resolve) => devtools.once('Debugger.paused', resolve));
  await devtools.send('Debugger.pause');
  // The browser stops at the next line that runs. This one would never be over.
  first.evaluate(() => {}).catch(() => {});
  // Goes on only when the first tab really stands still. From here it can answer nothing, not even
  // a request to give up the app.
  await isPaused;

  const second = await context.newPage();
  // The address brings a login with it that the app does not know. Its message may come only after
  // the takeover, which shows that the login was kept and not lost.
  await second.goto('/open?passport=unknown');
  await useHere(second);
  await expect(second.getByText("The other tab doesn't answer. Close it")).toBeVisible();
  await expectAccessible(second);
  // Closing the tab frees what it held, and the second one then goes on without another click.
  await first.close();
  await dismiss(second, "This login wasn't started in the app");
  await expectMainMenu(second);
});

for (const [name, launch] of Object.entries(ENGINES)) {
  engineTest(`a tab that was led away has the databases once it is back in ${name}`, async ({ start, baseURL }) => {
    // One test is made for each engine in the list, and those that are not on this machine are
    // skipped and do not fail.
    engineTest.skip(!hasEngine(name), `${name} is not installed`);
    const user = await start(launch);
    await user.open(baseURL!);
    await user.see('Connect');
    await user.seeThatTabHasDatabases();
    // To a page of another site, which gets a process of its own, WebKit's driver finds no way back.
    await user.open(`${baseURL}/?again`);
    await user.see('Connect');
    await user.goBack();
    await user.see('Connect');
    // A browser may bring the earlier page back from memory without running its start again. It
    // must then get hold of its databases anew.
    await user.seeThatTabHasDatabases();
  });
}
