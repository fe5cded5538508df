// Starts pages in a browser with a slowed processor and times them.
import { chromium } from '@playwright/test';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../scripts/install.js';

export const EMPTY_PORT = 8302;
const CPU_SLOWDOWN = 4;
/** How long somebody needs to read what a row says, in milliseconds. */
const REACTION = 1000;
/** Milliseconds without a long task after which none is expected. */
const QUIET = 3000;
const ARGUMENTS = [
  // Playwright listens, so a call of `fetch` or `setTimeout` notes its place in the code. For that the engine would parse
  // the file a second time, which it does for no user.
  '--js-flags=--no-enable-lazy-source-positions',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-quic',
  '--disable-sync',
  '--no-first-run',
];

export const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)];

/** Milliseconds. */
export function startEmpty() {
  return firstVisit((page) => startTime(page, `http://app.localhost:${EMPTY_PORT}/`, 'ion-button'));
}

/**
 * The median of every figure that `work` gives when it is done so many times. Its `times` are told in starts of the empty
 * page: the same machine is a third faster in one minute than in the next, so that page starts right before and after it.
 */
export async function medians(rounds, work) {
  const results = [];
  while (results.length < rounds) {
    const before = await startEmpty();
    const { times, ...others } = await work();
    const start = (before + (await startEmpty())) / 2;
    results.push({
      ...others,
      ...Object.fromEntries(Object.entries(times).map(([name, time]) => [name, time / start])),
    });
  }
  return Object.fromEntries(
    Object.keys(results[0]).map((name) => [name, median(results.map((result) => result[name]))]),
  );
}

/** Runs `work` with a new browser profile that is deleted afterwards. */
export async function withProfile(work) {
  const profile = mkdtempSync(join(tmpdir(), 'bench-'));
  try {
    return await work(profile);
  } finally {
    // The browser may still write there.
    rmSync(profile, { recursive: true, force: true, maxRetries: 10 });
  }
}

/** Opens a page in a browser that was never used. */
export function firstVisit(work) {
  return withProfile((profile) => visit(profile, work));
}

/** What changes the development site, by the address of its controls. */
export function controlOf(address) {
  return (name, parameters) =>
    fetch(address, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ control: name, ...parameters }),
    });
}

/** Opens a browser on the profile and hands `work` its page. It can be `later` there, by so many milliseconds. */
export async function visit(profile, work, { offline = false, later = 0 } = {}) {
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser('chromium'),
    viewport: { width: 412, height: 800 },
    args: ARGUMENTS,
  });
  try {
    const [page] = browser.pages();
    await browser.setOffline(offline);
    const devtools = await browser.newCDPSession(page);
    await page.addInitScript({ content: `globalThis.whenPainted = ${whenPainted}` });
    if (offline) {
      // Playwright cuts the network, but tells a new page that there is one.
      await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
    }
    if (later) {
      await page.addInitScript((milliseconds) => {
        const { now } = Date;
        Date.now = () => now() + milliseconds;
      }, later);
    }
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
    return await work(page);
  } finally {
    await browser.close();
  }
}

/**
 * Milliseconds from the start of the page until the element is painted. The page tells it by itself: a question from here
 * would count as a tap of the user, after which an app does more.
 */
export async function startTime(page, address, selector) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Page.enable');
  await devtools.send('Runtime.enable');
  await devtools.send('Runtime.addBinding', { name: 'tellPainted' });
  const source = `whenPainted(${JSON.stringify(selector)}, (time) => tellPainted(String(time)))`;
  await devtools.send('Page.addScriptToEvaluateOnNewDocument', { source });
  const painted = new Promise((done) => devtools.once('Runtime.bindingCalled', done));
  await devtools.send('Page.navigate', { url: address });
  return Number((await painted).payload);
}

/** Runs in the page. It looks in each frame once that is laid out, after all else that draws in it. */
function whenPainted(selector, tell) {
  requestAnimationFrame(() => {
    const observer = new ResizeObserver(() => {
      observer.disconnect();
      const element = document.querySelector(selector);
      const isShown = element?.checkVisibility({ opacityProperty: true, visibilityProperty: true });
      const isPainted = isShown && element.clientHeight > 0;
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => (isPainted ? tell(performance.now()) : whenPainted(selector, tell));
      port2.postMessage('painted');
    });
    observer.observe(document.documentElement);
  });
}

/**
 * Milliseconds from the start of the page until it has all of its copy for starts without a network, and the last task
 * is over that would hold up a tap.
 */
export function quietTime(page) {
  return page.evaluate(async (quiet) => {
    let last = 0;
    new PerformanceObserver((tasks) => {
      last = Math.max(last, ...tasks.getEntries().map(({ startTime, duration }) => startTime + duration));
    }).observe({ type: 'longtask', buffered: true });
    await navigator.serviceWorker.ready;
    const copied = performance.now();
    while (performance.now() - Math.max(copied, last) < quiet) {
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    return Math.max(copied, last);
  }, QUIET);
}

/** Bytes of JavaScript and CSS, as they came over the wire, that the page itself asked for. */
export function loadedCode(page) {
  return page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .filter(({ name }) => /\.(js|css)$/.test(new URL(name).pathname))
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  );
}

/** Milliseconds from a tap on the target until the content is painted. Nobody taps in the moment in which a row shows. */
export async function tap(target, content) {
  await target.waitFor();
  await new Promise((resolve) => setTimeout(resolve, REACTION));
  return target.evaluate(
    (button, selector) =>
      new Promise((done) => {
        const start = performance.now();
        button.click();
        globalThis.whenPainted(selector, (time) => done(time - start));
      }),
    content,
  );
}

/**
 * Runs in the page: two screens further in every frame, as with a strong flick. Gives the longest frame, and the number
 * of those with no such row in the middle.
 */
export async function scrollOn(row) {
  const area = await document.querySelector(row).closest('ion-content').getScrollElement();
  let last = performance.now();
  let longestFrame = 0;
  let blankFrames = 0;
  for (let frame = 0; frame < 100; frame++) {
    area.scrollTop += 2 * area.clientHeight;
    await new Promise(requestAnimationFrame);
    const now = performance.now();
    longestFrame = Math.max(longestFrame, now - last);
    last = now;
    const middle = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
    blankFrames += middle?.closest(row) ? 0 : 1;
  }
  return { longestFrame, blankFrames };
}
