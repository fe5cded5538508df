/*
 * Plays a SCORM package in the browser and checks what arrives at the site: an attempt that goes
 * on without a network, one that another device has taken further, and far more data than a
 * package should send. Parts are started from the activity's index and run in a frame within the
 * player's frame, where they speak to an API object in the parent window. Besides the page, the
 * tests read the site's calls and stored tracks through site.control.
 */
import type { Page } from '@playwright/test';
import { LEARNER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const PACKAGE = 'Voices of the pond';
const findPart = (page: Page) => page.frameLocator('page-addon-mod-scorm-player iframe').frameLocator('iframe');

test('an attempt that is begun online, goes on without a network and outlives its tab arrives once @offline', async ({
  page,
  context,
  site,
}) => {
  const index = page.locator('addon-mod-scorm-index');
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', PACKAGE);
  // The second part stays closed until the first is completed. After the work without a network,
  // this same button can be clicked.
  await expect(index.getByRole('button', { name: 'Who was that?' })).toBeDisabled();
  await expectAccessible(page);
  await index.getByRole('button', { name: 'Start', exact: true }).click();
  await expect(findPart(page).getByRole('heading', { name: 'Listen to the pond' })).toBeVisible();
  // The package asks for a window that is wider than the phone.
  expect(await page.locator('page-addon-mod-scorm-player core-iframe').boundingBox()).toMatchObject({
    x: 0,
    width: 390,
  });
  await expectAccessible(page);

  await context.setOffline(true);
  await findPart(page).getByRole('button', { name: 'I have listened' }).click();
  await expect(findPart(page).getByText('Well listened.')).toBeVisible();
  await page.locator('core-navigation-bar').getByRole('button', { name: 'Next' }).click();
  await expect(findPart(page).getByRole('heading', { name: 'Who was that?' })).toBeVisible();
  // The tab goes while the player is still open, so only what is on the device by now can survive.
  await page.close();

  const later = await context.newPage();
  await later.goto('/');
  // Nobody signs in here: the session has to outlive the tab, too.
  await openActivity(later, 'Biology', PACKAGE);
  const laterIndex = later.locator('addon-mod-scorm-index');
  await expect(laterIndex).toContainText('On this device.');
  // "Start" may lead to the first part: one that ends with its tab counts as completed when its last word came through.
  await laterIndex.getByRole('button', { name: 'Who was that?' }).click();
  await findPart(later).getByRole('button', { name: 'A toad' }).click();
  await later.getByRole('button', { name: 'Back' }).click();
  // The player was left while there was no network, so the grade can only come from what is sent
  // from now on.
  await context.setOffline(false);
  await expect(laterIndex.getByText('Your grade')).toBeVisible();
  await expect(laterIndex).toContainText('100');
  await expect(laterIndex).not.toContainText('On this device.');
  await expect(laterIndex.getByRole('button', { name: 'Who was that?' })).toContainText('Passed');
  const calls = (await site.control('calls', { function: 'mod_scorm_save_tracks' })) as {
    args: { scoid: number; attempt: number; tracks: { element: string; value: string }[] };
  }[];
  // The second tab has to go on with attempt 1 and not begin another.
  expect([...new Set(calls.map(({ args }) => args.attempt))]).toEqual([1]);
  // Makes one list of part and total time out of all calls. If a part sends 00:00:09 and later
  // 00:00:12, that gives two pairs, of which the Map below keeps the last.
  const times = calls.flatMap(({ args: { scoid, tracks } }) =>
    tracks.filter(({ element }) => element === 'cmi.core.total_time').map(({ value }) => [scoid, value] as const),
  );
  // The keys are the parts, so 2 means that both have reported a time, however often they did.
  expect(new Map(times).size).toBe(2);
  expect(times.map(([, value]) => value)).not.toContain('00:00:00');
});

test('a package goes on from what another device has saved since the list of its parts was read', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', PACKAGE);
  const start = page.locator('addon-mod-scorm-index').getByRole('button', { name: 'Start', exact: true });
  // Once the button is there, the app has read the list of parts. Saving earlier would let that
  // list contain the new state already.
  await expect(start).toBeVisible();
  const accounts = (await site.control('accounts', {})) as { id: number; username: string }[];
  const userid = accounts.find(({ username }) => username === LEARNER.username)!.id;
  const scorms = (await site.control('read', { record: 'scorms' })) as { scos: { id: number; launch?: string }[] }[];
  const listen = scorms[0].scos.find(({ launch }) => launch === 'listen.html')!;
  const tracks = [{ element: 'cmi.core.lesson_status', value: 'completed' }];
  const args = { scoid: listen.id, attempt: 1, tracks };
  // Saves for the learner directly at the site, past the open app, which still has the older list.
  await site.control('act', { userid, function: 'mod_scorm_save_tracks', args });
  await start.click();
  // The first part is completed by now, so “Start” has to lead to the second.
  await expect(findPart(page).getByRole('heading', { name: 'Who was that?' })).toBeVisible();
});

test('a package cannot fill the device, neither by its calls nor past them', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', PACKAGE);
  await page.locator('addon-mod-scorm-index').getByRole('button', { name: 'Start', exact: true }).click();
  const part = findPart(page).locator('body');
  await expect(part).toContainText('Listen to the pond');
  const saved = await part.evaluate(() => {
    interface Api {
      LMSSetValue(name: string, value: string): string;
      LMSCommit(argument: string): string;
      LMSGetLastError(): string;
    }
    const { API } = window.parent as unknown as { API: Api };
    // Fills the value up to 4096 characters, the most that SCORM 1.2 allows here. It is set before
    // the flood and has to reach the site whole.
    API.LMSSetValue('cmi.suspend_data', 'page 7'.padEnd(4096, '.'));
    let count = 0;
    // Each turn adds 255 characters under a new index. The API answers with strings, and only its
    // refusal ends the loop.
    while (API.LMSSetValue(`cmi.interactions.${count}.student_response`, 'x'.repeat(255)) === 'true') {
      count++;
    }
    return { count, error: API.LMSGetLastError(), commit: API.LMSCommit('') };
  });
  // 101 is the general error of SCORM 1.2. The commit still succeeds, so a refused value doesn't
  // spoil those taken before it.
  expect(saved).toMatchObject({ error: '101', commit: 'true' });
  // That is room for at least 5000 times 255, or 1,275,000 characters, before the limit is met.
  expect(saved.count).toBeGreaterThan(5000);
  const readSite = async () => {
    const tracks = (await site.control('read', { record: 'scormTracks' })) as { element: string; value: string }[];
    return tracks.find(({ element }) => element === 'cmi.suspend_data')?.value.length;
  };
  await expect.poll(readSite, { timeout: 60_000 }).toBe(4096);

  const attack = part.evaluate(() => {
    const host = window.parent as unknown as typeof globalThis & { API: { LMSCommit(argument: string): string } };
    // The original has to be kept, as the replacement calls it; looked up on the prototype later,
    // it would be the replacement itself.
    const { postMessage } = host.MessagePort.prototype;
    host.MessagePort.prototype.postMessage = function (this: MessagePort) {
      for (let round = 0; round < 50; round++) {
        // The names go on from round to round: round 3 and index 7 give 607. One message carries
        // 200 times 60,000, or 12 million characters, and all 50 carry 600 million.
        const tracks = Array.from({ length: 200 }, (_, index) => ({
          element: `cmi.interactions_${round * 200 + index}.result`,
          value: 'x'.repeat(60_000),
        }));
        postMessage.call(this, { object: 'API', message: { tracks } });
      }
    };
    // A commit makes the host post a message, which sets the replacement off.
    host.API.LMSCommit('');
  });
  // The app takes the frame away meanwhile.
  await attack.catch(() => {});
  await expect(page.locator('page-addon-mod-scorm-player')).toContainText('This content was closed');
  await page.reload();
  // The app has to start as usual afterwards, with no harm left on the device.
  await expect(page.getByRole('tab', { name: 'More' })).toBeVisible();
});
