// Measures how soon the app shows: to who opens it for the first time, and to who comes back without a network.
import {
  firstVisit,
  loadedCode,
  median,
  medians,
  quietTime,
  startEmpty,
  startTime,
  visit,
  withProfile,
} from './browser.js';

export const SIGN_IN_PAGE = 'page-core-login-site ion-button';
const MAIN_MENU = 'page-core-mainmenu [role=tab]';
export const COURSES = 'core-courses-course-progress';
/** Single starts differ by a tenth from each other, so the median of few says little. */
const STARTS = 24;
/** In milliseconds. What was open is opened again after a reload, but not for who comes back so much later. */
const PAUSE = 60_000;

/**
 * Gives the milliseconds in which the empty page starts, and the starts of the app as ratios against it. Each is compared
 * with the empty one beside it.
 */
export function measureStarts(app, signIn) {
  return withProfile(async (profile) => {
    await visit(profile, async (page) => {
      await page.goto(app);
      await signIn(page);
    });
    let later = 0;
    const comeBack = (selector) => {
      later += PAUSE;
      return visit(profile, (page) => startTime(page, app, selector), { offline: true, later });
    };
    const starts = [];
    while (starts.length < STARTS) {
      starts.push({
        empty: await startEmpty(),
        signIn: await firstVisit((page) => startTime(page, app, SIGN_IN_PAGE)),
        menu: await comeBack(MAIN_MENU),
        courses: await comeBack(COURSES),
      });
    }
    const ratio = (name) => median(starts.map((start) => start[name] / start.empty));
    return {
      empty: median(starts.map((start) => start.empty)),
      signIn: ratio('signIn'),
      menu: ratio('menu'),
      courses: ratio('courses'),
    };
  });
}

/** Gives what a first visit loads, and the time until nothing holds up a tap any more. */
export function measureFirstLoad(times, app) {
  const load = () =>
    firstVisit(async (page) => {
      await startTime(page, app, SIGN_IN_PAGE);
      // What comes behind the page counts as the time until it is quiet.
      return { code: await loadedCode(page), times: { quiet: await quietTime(page) } };
    });
  return medians(times, load);
}
