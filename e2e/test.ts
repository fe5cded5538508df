import { type BrowserContext, type Page, test as base, expect } from '@playwright/test';
import axe from 'axe-core';
import type { ControlName, ControlParameters } from '../site/control';

declare global {
  interface Window {
    axe: typeof axe;
  }
}

export interface BuildOptions {
  appPort: number;
  sitePort: number;
}

/** Longer than the interval at which the development build looks for stale bindings. */
const STALE_BINDINGS_REPORTED = 300;
/** Tests that start the app without a network have this in their title. The others run without a copy of the app. */
export const OFFLINE = '@offline';
/** What the browser itself says of a request that fails, which tests cause on purpose. */
const FAILED_REQUEST = /Failed to load resource|when fetching the script|net::ERR_/;

/** The site of one test. */
export class Site {
  constructor(
    readonly url: string,
    private readonly controlUrl: string,
  ) {}

  /** Changes the site as `site/control.ts` says. */
  async control<Name extends ControlName>(control: Name, parameters: ControlParameters<Name>): Promise<unknown> {
    const body = JSON.stringify({ control, ...parameters });
    const response = await fetch(this.controlUrl, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body,
    });
    expect(response.ok, await response.clone().text()).toBe(true);
    return response.json();
  }
}

interface Fixtures {
  site: Site;
  /** Each step waits until the app has drawn what the last tap changed, and a page that was left is out of sight. */
  patience: void;
  /** Fails the test when a page reported an error or a warning, in the development build also for a stale binding. */
  problems: Set<string>;
}

/** Every test has an app and a site of its own, which no other test reaches. */
export const test = base.extend<BuildOptions & Fixtures>({
  appPort: [0, { option: true }],
  sitePort: [0, { option: true }],

  baseURL: async ({ appPort }, use, { tags, testId, retry }) => {
    // The server reads it from the name.
    const kind = tags.includes(OFFLINE) ? 'offline' : 't';
    await use(`http://${kind}${testId.slice(-12)}${retry}.app.localhost:${appPort}`);
  },

  site: async ({ baseURL, sitePort }, use) => {
    const [name] = new URL(baseURL!).hostname.split('.');
    await use(
      new Site(`http://${name}.site.localhost:${sitePort}`, `http://127.0.0.1:${sitePort}/control?site=${name}`),
    );
  },

  patience: [
    async ({ browser, context }, use) => {
      await waitAsUsersDo(context);
      browser.on('context', waitAsUsersDo);
      await use();
      browser.off('context', waitAsUsersDo);
    },
    { auto: true },
  ],

  problems: [
    async ({ context }, use) => {
      const problems = new Set<string>();
      watch(context, problems);
      await use(problems);
      await Promise.all(context.pages().map((page) => page.waitForTimeout(STALE_BINDINGS_REPORTED)));
      expect([...problems]).toEqual([]);
    },
    { auto: true },
  ],
});

async function waitAsUsersDo(context: BrowserContext): Promise<void> {
  context.on('page', async (page) => {
    // Playwright holds a step while such a place is in sight, and goes on by itself.
    const unfinished = page.locator(':is(.covered, html[data-tapped]):visible').first();
    await page.addLocatorHandler(unfinished, async () => {}).catch(() => {});
  });
  await context.addInitScript(markTaps);
}

/**
 * Runs in the page: marks it from a tap to the frame that shows what the tap changed, and for as long as the app takes no taps
 * since a text or an address from outside has opened something.
 */
function markTaps(): void {
  let timer = 0;
  let isLed = false;
  const mark = (pause: number) => {
    document.documentElement.dataset['tapped'] = '';
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      isLed = false;
      delete document.documentElement.dataset['tapped'];
    }, pause);
  };
  addEventListener('core-led', () => {
    isLed = true;
    mark(500);
  });
  const heedTap = () => {
    // A tab behind others draws no frame.
    mark(500);
    requestAnimationFrame(() => mark(isLed ? 500 : 0));
  };
  addEventListener('click', heedTap, { capture: true });
}

function watch(context: BrowserContext, problems: Set<string>): void {
  context.on('weberror', (error) => problems.add(error.error().message));
  context.on('console', (message) => {
    const [text] = message.text().split('\n');
    if (['error', 'warning'].includes(message.type()) && !FAILED_REQUEST.test(text)) {
      problems.add(text);
    }
  });
}

/** No violation of the rules that axe-core knows, once the page that was left is out of sight. */
export async function expectAccessible(page: Page): Promise<void> {
  await page.evaluate(axe.source);
  await expect.poll(() => findViolations(page)).toEqual([]);
}

async function findViolations(page: Page): Promise<string[]> {
  const violations = await page.evaluate(async () => {
    const { violations } = await window.axe.run({ iframes: false, elementRef: true });
    // What the browser has not drawn yet does not know whether it scrolls.
    const isDrawn = (element?: Element) => element?.checkVisibility({ contentVisibilityAuto: true });
    return violations.map(({ id, nodes }) => ({
      id,
      nodes: nodes
        .filter(({ element }) => id !== 'scrollable-region-focusable' || isDrawn(element))
        .map(({ html, target }) => ({ html, target })),
    }));
  });
  const found: string[] = [];
  for (const { id, nodes } of violations) {
    for (const { html, target } of nodes) {
      // Whoever writes a text for the site chooses its headings.
      const isOfText = id === 'heading-order' && (await page.locator(`core-format-text :is(${target})`).count()) > 0;
      if (!isOfText) {
        found.push(`${id}: ${html}`);
      }
    }
  }
  return found;
}

export { expect };
