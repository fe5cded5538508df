// Measures a very long course, from the tap on its card on.
import { controlOf, medians, scrollOn, tap, visit, withProfile } from './browser.js';

const SECTIONS = 60;
const MODULES = 33;
/** One without a video: for the first of these the browser makes its controls, which takes longer than any row. */
const COURSE = 3;
const ROUNDS = 30;
const WARM_UP = 5;
const CARD = '.core-course-link[title^=Mathematics]';
const ROW = 'core-course-format core-course-module';

/**
 * Gives the time from the tap to the first rows, the longest frame while the user scrolls on at once, and the growth of
 * the memory in megabytes while the course is opened and left many times.
 */
export async function measureCourse(times, app, controlAddress, signIn) {
  await controlOf(controlAddress)('fill', { courseid: COURSE, sections: SECTIONS, modules: MODULES });
  const open = (work) =>
    withProfile((profile) =>
      visit(profile, async (page) => {
        await page.goto(app);
        await signIn(page);
        return work(page);
      }),
    );
  const tapAndScroll = async (page) => {
    const firstRows = await tap(page.locator(CARD).first(), ROW);
    const { longestFrame } = await page.evaluate(scrollOn, ROW);
    return { times: { firstRows, longestFrame } };
  };
  const first = await medians(times, () => open(tapAndScroll));
  return { ...first, growth: await open(measureGrowth) };
}

async function measureGrowth(page) {
  const devtools = await page.context().newCDPSession(page);
  const measure = async () => {
    await devtools.send('HeapProfiler.collectGarbage');
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
  };
  let before = 0;
  for (let round = 0; round < ROUNDS; round++) {
    await page.locator(CARD).first().click();
    await page.locator(ROW).first().waitFor();
    await leave(page);
    before = round === WARM_UP ? await measure() : before;
  }
  return (await measure()) - before;
}

async function leave(page) {
  await page.locator('page-core-course-section core-back-button').click();
  await page.locator('page-core-course-section').waitFor({ state: 'detached' });
}
