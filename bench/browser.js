// Starts pages in a browser with a slowed processor and times them.
import { chromium } from '@playwright/test';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../scripts/install.js';

const CPU_SLOWDOWN = 4;
const ARGUMENTS = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-quic',
  '--disable-sync',
  '--no-first-run',
];

/** Runs `work` with a new browser profile that is deleted afterwards. */
export async function withProfile(work) {
  const profile = mkdtempSync(join(tmpdir(), 'bench-'));
  try {
    return await work(profile);
  } finally {
    rmSync(profile, { recursive: true, force: true });
  }
}

/** Opens a browser on the profile and hands `work` its page. */
export async function visit(profile, work, { offline = false } = {}) {
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser('chromium'),
    viewport: { width: 412, height: 800 },
    args: ARGUMENTS,
  });
  try {
    const [page] = browser.pages();
    await browser.setOffline(offline);
    const devtools = await browser.newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
    return await work(page);
  } finally {
    await browser.close();
  }
}

/** Milliseconds from the start of the page until the element is painted. */
export async function startTime(page, address, selector) {
  await page.goto(address, { waitUntil: 'commit' });
  return page.evaluate(painted, selector);
}

/** Runs in the page. */
function painted(selector) {
  return new Promise((done, fail) => {
    setTimeout(() => fail(new Error(`${selector} did not show`)), 60_000);
    const look = () => {
      const element = document.querySelector(selector);
      const shown =
        element?.checkVisibility({ opacityProperty: true, visibilityProperty: true }) && element.clientHeight;
      requestAnimationFrame(shown ? () => setTimeout(() => done(performance.now())) : look);
    };
    look();
  });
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
