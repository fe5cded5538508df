/*
 * Checks how files that are stored on the device come back under `/files/`. The path after that
 * prefix follows the folders of the browser's private file system: what a test writes to `tmp`
 * there is fetched from `/files/tmp/`. The tests wait for the service worker or the offline copy
 * before they rely on such addresses. They cover pictures that the app stores itself, types and
 * ranges of single files, and the tie between a file and the login of its account.
 */
import type { Page } from '@playwright/test';
import { LEARNER, expectMainMenu, leave, signIn, typePassword, waitForOfflineCopy, waitForServiceWorker } from './app';
import { expect, test } from './test';

const PICTURE = 'page-core-mainmenu-more img[core-external-content]';

/** Whether the picture shows, and whether it comes from this device. */
const look = (page: Page) =>
  page
    .locator(PICTURE)
    .first()
    .evaluate((image: HTMLImageElement) => ({
      isShown: image.complete && image.naturalWidth > 0,
      isLocal: /\/files\/.*\/downloads\//.test(image.currentSrc),
    }));

test('a picture of the site shows at the first visit, and later without a network @main @offline', async ({
  page,
  context,
}) => {
  await page.goto('/');
  await signIn(page);
  await expect.poll(() => look(page)).toMatchObject({ isShown: true });
  await waitForOfflineCopy(page);
  // Those of the site home are stored before it, which a reload interrupts.
  let timeout = 1500;
  // Each attempt reloads the page and doubles the time it waits, so 3 seconds, then 6, then 12.
  // With a fixed short wait, every reload could interrupt the storing again before it is done.
  await expect(async () => {
    timeout *= 2;
    await page.reload();
    await expect.poll(() => look(page), { timeout }).toEqual({ isShown: true, isLocal: true });
  }).toPass();
  expect(await page.locator(PICTURE).first().getAttribute('src')).not.toContain('key=');
  // The network goes only after the app has its offline copy and the picture has been shown from
  // the device, as the reload needs both.
  await context.setOffline(true);
  await page.reload();
  await expectMainMenu(page);
  await expect.poll(() => look(page)).toEqual({ isShown: true, isLocal: true });
});

test('stored files come with their type and in parts, and run nothing', async ({ page, problems }) => {
  await page.goto('/');
  await waitForServiceWorker(page);
  const answers = await page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('tmp', { create: true });
    const write = async (name: string, text: string) => {
      const file = await (await folder.getFileHandle(name, { create: true })).createWritable();
      await file.write(text);
      // What was written reaches the file only when the stream is closed, so a request before that
      // would not find the text.
      await file.close();
    };
    // Gives status, type, range, whether there is a content security policy at all, and the text.
    // Callers cut off the end of the list where they don't compare it.
    const ask = async (name: string, range?: string) => {
      const answer = await fetch(`/files/tmp/${name}`, { headers: range ? { range } : {} });
      const { status, headers } = answer;
      const isSandboxed = headers.has('content-security-policy');
      return [status, headers.get('content-type'), headers.get('content-range'), isSandboxed, await answer.text()];
    };
    // The space and the umlaut make sure that the encoded name in the address is decoded before
    // the file is looked up.
    await write('film ü.mp4', '0123456789');
    await write('page.html', '<title>still</title><script>document.title = "ran"</script>');
    await write('script.js', 'document.title = "ran"');
    await write('paper.pdf', '');
    const film = encodeURIComponent('film ü.mp4');
    // The film has ten bytes, 0 to 9, and both ends of a range count. So `2-4` gives '234', `-3`
    // gives the last three, 7 to 9, and `10-` starts behind the last byte, which is answered with
    // 416 and the full size.
    return {
      whole: await ask(film),
      part: await ask(film, 'bytes=2-4'),
      end: await ask(film, 'bytes=-3'),
      behind: (await ask(film, 'bytes=10-')).slice(0, 3),
      page: (await ask('page.html')).slice(0, 4),
      script: (await ask('script.js')).slice(0, 4),
      paper: (await ask('paper.pdf')).slice(0, 4),
      missing: (await ask('none.txt'))[0],
      outside: (await ask('%2e%2e%2fsites'))[0],
    };
  });
  // The script comes as plain text, and the page and the film carry a policy, while the PDF has
  // none. The `outside` address decodes to `../sites`, which exists beside `tmp` at most and must
  // not be reached from there.
  expect(answers).toEqual({
    whole: [200, 'video/mp4', null, true, '0123456789'],
    part: [206, 'video/mp4', 'bytes 2-4/10', true, '234'],
    end: [206, 'video/mp4', 'bytes 7-9/10', true, '789'],
    behind: [416, null, 'bytes */10'],
    page: [200, 'text/html', null, true],
    script: [200, 'text/plain; charset=utf-8', null, true],
    paper: [200, 'application/pdf', null, false],
    missing: 404,
    outside: 404,
  });
  // Opened as a page of its own, the script in it would change the title to 'ran'. The title
  // stays, and the browser reports the blocked script, which is the one problem expected here and
  // has to be cleared.
  const opened = await page.context().newPage();
  await opened.goto('/files/tmp/page.html');
  await expect(opened).toHaveTitle('still');
  await expect.poll(() => [...problems]).toEqual([expect.stringContaining('Blocked script execution')]);
  problems.clear();
});

test('the address of a stored file opens it only until its account is logged out', async ({
  page,
  context,
  site,
  problems,
}) => {
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);
  const address = await page.evaluate(async () => {
    const sites = await (await navigator.storage.getDirectory()).getDirectoryHandle('sites');
    // The file `session` names the account that is logged in, and its id is also the name of the
    // folder for its files.
    const { id } = JSON.parse(await (await (await sites.getFileHandle('session')).getFile()).text());
    const folder = await sites.getDirectoryHandle(id, { create: true });
    const file = await (await folder.getFileHandle('diary.txt', { create: true })).createWritable();
    await file.write('Dear diary');
    await file.close();
    return `/files/sites/${id}/diary.txt`;
  });
  const opened = await context.newPage();
  // Loads the address anew each time in a second window, so every call asks again whether the file
  // may be opened.
  const expectOpened = async (text: string) => {
    await opened.goto(address);
    await expect(opened.locator('body')).toHaveText(text);
  };
  await expectOpened('Dear diary');
  await leave(page, site);
  await expectOpened('There is no such file on this device.');
  await page.getByRole('button', { name: LEARNER.name }).click();
  await typePassword(page, LEARNER.password);
  await expectMainMenu(page);
  // Nobody has written the file again, so logging out only closed the way to it and left its
  // content on the device.
  await expectOpened('Dear diary');
  // That window was not opened by the app, which cannot close it.
  problems.delete('Scripts may close only the windows that were opened by them.');
});
