/*
 * Opens several tabs and windows of one browser and checks who may use the databases, what passes
 * between tabs, and how the page follows its surroundings. Tabs of one context share storage, and
 * the state of a tab is either owner or elsewhere. A takeover loads the new owner again, so a test
 * waits for that load before it asks the page for anything else.
 */
import { type Page, expect } from '@playwright/test';
import { test } from './test';

const stateOf = (page: Page) => page.evaluate(async () => (await platform).tabs.state());

const readTexts = (page: Page) =>
  page.evaluate(async () => (await platform).databases.query('app', 'select text from texts'));

async function takeOver(page: Page): Promise<void> {
  // Has to listen before the takeover starts, since the load may come at once.
  const loadedAnew = page.waitForEvent('load');
  // The void lets evaluate return without waiting for the takeover; the reload would destroy the
  // context it runs in and make it fail.
  await page.evaluate(async () => void (await platform).tabs.takeOver());
  await loadedAnew;
}

test('one tab owns the databases, and another one can take them', async ({ context }) => {
  const pages = await Promise.all([context.newPage(), context.newPage()]);
  await Promise.all(pages.map((page) => page.goto('/')));
  // Which tab wins is open and may take a moment, so the states are polled and sorted before they
  // are compared.
  await expect.poll(async () => (await Promise.all(pages.map(stateOf))).sort()).toEqual(['elsewhere', 'owner']);
  // From here on, first is the owner, whichever tab that was.
  const [first, second] = (await stateOf(pages[0])) === 'owner' ? pages : pages.toReversed();

  // The owner stores a draft when it is taken from, and stores addresses that other tabs hand
  // over. Both writes go through its own databases.
  await first.evaluate(async () => {
    const { databases, tabs } = await platform;
    await databases.query('app', 'create table texts (text)');
    const write = (text: string) => databases.query('app', 'insert into texts values (?)', [text]);
    tabs.onTaken(async () => void (await write('draft')));
    tabs.onAddress(write);
  });
  expect(await second.evaluate(async () => (await platform).tabs.handOver('link'))).toBe(true);
  await takeOver(second);
  // The link was handed over before the takeover and the draft was written during it, hence this
  // order. Finding the draft shows that the new owner waited for the old one's last write.
  expect(await readTexts(second)).toEqual([{ text: 'link' }, { text: 'draft' }]);
  expect(await stateOf(first)).toBe('elsewhere');
  // Sent by a tab that has lost the databases and not awaited; the two rows found at the end show
  // that it deleted nothing.
  await first.evaluate(async () => void (await platform).databases.query('app', 'delete from texts'));

  // A tab that crashes leaves them by itself.
  const crashed = second.waitForEvent('crash');
  // This navigation cannot finish, so its failure is swallowed and the crash event is awaited
  // instead.
  void second.goto('chrome://crash').catch(() => {});
  await crashed;
  await takeOver(first);
  expect(await readTexts(first)).toHaveLength(2);
});

test('where the browser keeps nothing, no tab takes from another one what that has in its memory', async ({
  context,
}) => {
  const [first, second] = [await context.newPage(), await context.newPage()];
  await first.goto('/');
  // Waiting here before the second tab opens the page settles who the owner is.
  await expect.poll(() => stateOf(first)).toBe('owner');
  await second.goto('/');
  await expect.poll(() => stateOf(second)).toBe('elsewhere');
  await second.evaluate(async () => {
    // Has to be replaced before the takeover, so that this tab finds no place to keep files.
    navigator.storage.getDirectory = () => Promise.reject(new Error('Refused'));
    const { tabs } = await platform;
    await tabs.takeOver();
    // Both promises have to settle for the test to go on, although the first tab stays the owner.
    await tabs.whenOwner();
  });
  expect(await stateOf(first)).toBe('owner');
});

test('a window of another site cannot reach the app, which hears when it is closed', async ({ page, baseURL }) => {
  await page.goto('/');
  // Another host name on the same server is another origin for the browser.
  const address = baseURL!.replace('app.', 'other.');
  const opening = page.waitForEvent('popup');
  // Not awaited, since it settles when the popup closes, which the test does further down.
  const closed = page.evaluate(async (url) => {
    // The promise comes inside an object because await would otherwise wait for the closing
    // itself.
    const { closed } = await (await platform).windows.open(url);
    return closed.then(() => 'closed');
  }, address);
  const popup = await opening;
  await popup.waitForURL(`${address}/`);
  expect(await popup.evaluate(() => window.opener)).toBeNull();
  await popup.close();
  expect(await closed).toBe('closed');
});

test('a blocked window and an address that runs code fail', async ({ page }) => {
  await page.goto('/');
  const failures = await page.evaluate(async () => {
    const { windows } = await platform;
    const open = async (address: string) => {
      try {
        await windows.open(address);
        return 'opened';
      } catch (error) {
        // Gives the problem code where the error has one, otherwise its message.
        return (error as { problem?: string }).problem ?? (error as Error).message;
      }
    };
    // A browser that blocks a popup returns null from window.open, which this imitates.
    window.open = () => null;
    return [await open('https://school.example'), await open('javascript:alert(1)')];
  });
  expect(failures).toEqual(['windowblocked', 'Addresses that begin with javascript: are not opened']);
});

test('network and width of the screen are followed', async ({ page, context }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto('/');
  const look = () =>
    page.evaluate(async () => {
      const { network, device } = await platform;
      return { online: network.online(), wide: device.isWide() };
    });
  expect(await look()).toEqual({ online: true, wide: false });
  await context.setOffline(true);
  await page.setViewportSize({ width: 768, height: 800 });
  // Offline and resize events reach the page later than the commands return, so the values are
  // polled.
  await expect.poll(look).toEqual({ online: false, wide: true });
});
