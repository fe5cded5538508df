// Measures a very long course, from the tap on its card on.
import { visit, withProfile } from './browser.js';

const SECTIONS = 60;
const MODULES = 33;
const COURSE = 2;
const ROUNDS = 30;
const WARM_UP = 5;
const CARD = '.core-course-link';
const ROW = 'core-course-module';

/**
 * Gives the milliseconds from the tap to the first rows, the longest frame while the user scrolls on at once, and the
 * growth of the memory in megabytes while the course is opened and left many times.
 */
export function measureCourse(app, controlAddress, signIn) {
  return withProfile((profile) =>
    visit(profile, async (page) => {
      await page.goto(app);
      await fetch(controlAddress, {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body: JSON.stringify({ control: 'fill', courseid: COURSE, sections: SECTIONS, modules: MODULES }),
      });
      await signIn(page);
      const firstRows = await page.evaluate(openCourse, [CARD, ROW]);
      const longestFrame = await page.evaluate(scroll, ROW);
      await leave(page);
      return { firstRows, longestFrame, growth: await measureGrowth(page) };
    }),
  );
}

async function measureGrowth(page) {
  const devtools = await page.context().newCDPSession(page);
  const measure = async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
  };
  let before = 0;
  for (let round = 0; round < ROUNDS; round++) {
    await page.evaluate(openCourse, [CARD, ROW]);
    await leave(page);
    before = round === WARM_UP ? await measure() : before;
  }
  return (await measure()) - before;
}

async function leave(page) {
  await page.locator('page-core-course-section core-back-button').click();
  await page.locator('page-core-course-section').waitFor({ state: 'detached' });
}

/** Runs in the page. */
function openCourse([card, row]) {
  return new Promise((done) => {
    const start = performance.now();
    const look = () => {
      const isShown = document.querySelector(row)?.checkVisibility({ opacityProperty: true });
      requestAnimationFrame(isShown ? () => setTimeout(() => done(performance.now() - start)) : look);
    };
    document.querySelector(card).click();
    look();
  });
}

/** Runs in the page: two screens further in every frame, as with a strong flick. */
async function scroll(row) {
  const area = await document.querySelector(row).closest('ion-content').getScrollElement();
  let last = performance.now();
  let longest = 0;
  for (let frame = 0; frame < 100; frame++) {
    area.scrollTop += 2 * area.clientHeight;
    await new Promise(requestAnimationFrame);
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}
