// Measures what a slow network leaves of the app: how soon a known screen shows when the site never answers, and how many
// answers a first visit waits for, one after the other.
import { controlOf, medians, tap, visit, withProfile } from './browser.js';

const COURSE = 'Biology';
const ROW = 'core-course-module';
/** Content of the course that has a type each, and the types whose text or file is fetched with them. */
const ACTIVITIES = {
  assign: 'A letter from the pond',
  choice: 'Which day for the night walk?',
  data: 'Our finds',
  feedback: 'Half a year at the pond',
  forum: 'Pond diary',
  glossary: 'Words of the pond',
  lesson: 'Which way around the pond?',
  quiz: 'Whose eggs are these?',
  scorm: 'Voices of the pond',
  survey: 'How we learn at the pond',
  wiki: 'Our pond book',
  workshop: 'A poem for the pond',
};
const FILES = { page: 'How to take a water sample', resource: 'Map of the pond' };
const ENTRY = 'Show the whole entry';
const ENTRY_PAGE = 'page-addon-mod-data-entry';
/** In milliseconds. So long a screen waits for newer answers than it has. */
export const PATIENCE = 500;
/** Answers age in five minutes. */
const AGED = 6 * 60_000;
const NEVER = 600_000;
/** So long that all else a visit needs takes less. */
const SLOW = 3000;

/** Gives the times until a known forum, quiz, database and entry of it show, once they wait no longer. */
export function measureKnown(times, app, controlAddress, signIn) {
  const openKnown = async (page, control) => {
    const open = async () => {
      const times = {};
      for (const type of ['forum', 'quiz', 'data']) {
        times[type] = (await openActivity(page, type, ACTIVITIES[type])) - PATIENCE;
        if (type === 'data') {
          times.entry = (await openEntry(page)) - PATIENCE;
          await leave(page);
        }
        await leave(page);
      }
      return times;
    };
    await open();
    await page.evaluate((age) => {
      const { now } = Date;
      Date.now = () => now() + age;
    }, AGED);
    await control('delay', { milliseconds: NEVER });
    return { times: await open() };
  };
  return medians(times, () => inCourse(app, controlAddress, signIn, openKnown));
}

/** Gives the round trips that first visits take, to activities and to files, by their type. */
export function measureFirstVisits(app, controlAddress, signIn) {
  return inCourse(app, controlAddress, signIn, async (page, control) => {
    await control('delay', { milliseconds: SLOW });
    const calls = new Set();
    page.on('request', (request) => request.method() === 'POST' && calls.add(request));
    page.on('requestfinished', (request) => calls.delete(request));
    page.on('requestfailed', (request) => calls.delete(request));
    const count = async (activities) => {
      const counts = {};
      for (const [type, name] of Object.entries(activities)) {
        // What the screen before still reads takes the connections of the next one.
        while (calls.size) {
          await new Promise((resolve) => setTimeout(resolve, 100));
        }
        counts[type] = Math.floor((await openActivity(page, type, name)) / SLOW);
        if (type === 'data') {
          counts.entry = Math.floor((await openEntry(page)) / SLOW);
          await leave(page);
        }
        await leave(page);
      }
      return counts;
    };
    return { activities: await count(ACTIVITIES), files: await count(FILES) };
  });
}

function inCourse(app, controlAddress, signIn, work) {
  const control = controlOf(controlAddress);
  return withProfile((profile) =>
    visit(profile, async (page) => {
      // What was measured before has left long lists in the course.
      await control('reset', {});
      await page.goto(app);
      await signIn(page);
      await page.locator('core-courses-course-progress').getByRole('button', { name: COURSE }).first().click();
      await page.locator(ROW).first().waitFor();
      try {
        return await work(page, control);
      } finally {
        await control('calm');
      }
    }),
  );
}

/** Milliseconds from the tap to the content. */
async function openActivity(page, type, name) {
  const row = page.locator(ROW).getByRole('button', { name }).first();
  while (!(await row.isVisible())) {
    // The last rows of a long course are drawn as the user comes near them.
    await page.locator(`${ROW}:visible`).last().scrollIntoViewIfNeeded();
  }
  return tap(row, `addon-mod-${type}-index .core-loading-loaded`);
}

function openEntry(page) {
  return tap(page.getByRole('link', { name: ENTRY }).first(), `${ENTRY_PAGE} .core-loading-loaded`);
}

async function leave(page) {
  const before = await page.locator('.ion-page').count();
  await page.getByRole('button', { name: 'Back', exact: true }).last().click();
  await page.waitForFunction((count) => document.querySelectorAll('.ion-page').length < count, before);
}
