// Measures the production build on a processor slowed four times. Times are compared with the start of an empty page of the
// same framework beside them: the same machine takes 300 ms for it on one day and 500 on another. Those in milliseconds are
// told as a machine needs them that takes 400. Prints each figure beside its limit.
import { buildApp } from '../scripts/build.js';
import { serveApp } from '../scripts/app-server.js';
import { servePage } from '../scripts/page-server.js';
import { run, start } from '../scripts/run.js';
import { measureTyping } from './conversation.js';
import { measureCourse } from './course.js';
import { measureDiscussion } from './discussion.js';
import { measureFiles } from './files.js';
import { PATIENCE, measureFirstVisits, measureKnown } from './networks.js';
import { measureSending } from './sending.js';
import { COURSES, SIGN_IN_PAGE, measureFirstLoad, measureStarts } from './starts.js';
import { EMPTY_PORT, controlOf, medians, visit, withProfile } from './browser.js';

const ROUNDS = Number(process.env.ROUNDS ?? 7);
/** Of what takes long. */
const FEW_ROUNDS = Math.min(3, ROUNDS);
/** Milliseconds in which the empty page starts on the machine that the limits speak of. */
const START = 400;
const APP_PORT = 8301;
const SITE_PORT = 8303;
const CONTROL = `http://127.0.0.1:${SITE_PORT}/control`;
const APP = `http://app.localhost:${APP_PORT}/`;

/** The page on which the site lets its users begin. */
const OWN_COURSES = 1;

function print(name, value, limit) {
  console.log(`${value <= limit ? '✓' : '✗'} ${name.padEnd(58)} ${value.toFixed(2).padStart(8)}   at most ${limit}`);
}

/** The user begins at the own courses: at the site home they would wait for a tap. */
async function signIn(page) {
  await controlOf(CONTROL)('configure', { name: 'userhomepage', value: OWN_COURSES });
  await page.locator(SIGN_IN_PAGE).click();
  await page.locator('input[name=username]').fill('lena');
  await page.locator('input[name=password]').fill('lena-learns');
  await page.locator('page-core-login-credentials ion-button[type=submit]').click();
  await page.getByRole('tab', { name: 'Courses', exact: true }).click();
  await page.locator(COURSES).first().waitFor();
  await page.evaluate(() => navigator.serviceWorker.ready);
}

async function measureCache() {
  const { address, server } = await servePage('bench/cache-page.ts');
  const read = () =>
    withProfile((profile) =>
      visit(profile, async (page) => {
        await page.goto(address);
        await page.waitForFunction(() => 'measureRead' in globalThis);
        return { times: { read: await page.evaluate(() => globalThis.measureRead()) } };
      }),
    );
  const { read: time } = await medians(FEW_ROUNDS, read);
  server.close();
  return time;
}

await buildApp('production');
await run('ng', ['build', 'empty-page', '--progress=false'], { quiet: true });
const site = start('tsx', ['site/main.ts'], { stdio: 'ignore', env: { SITE_PORT, APP_ORIGIN: APP.slice(0, -1) } });
const servers = [
  await serveApp('dist/production', APP_PORT, {
    '/assets/config.json': async () => {
      const { default: configuration } = await import('../src/assets/config.json', { with: { type: 'json' } });
      return JSON.stringify({ ...configuration, sites: [{ url: `http://site.localhost:${SITE_PORT}`, name: 'Site' }] });
    },
  }),
  await serveApp('dist/empty-page', EMPTY_PORT),
];

const first = await measureFirstLoad(ROUNDS, APP);
const { empty, ...starts } = await measureStarts(APP, signIn);
console.log(`\nThe empty page starts in ${Math.round(empty)} ms.`);
print('First load: JavaScript and CSS, gzip, kB', first.code / 1000, 165);
print('Start to the sign-in page, × the empty page', starts.signIn, 1.3);
print('Quiet after the first visit, × the empty page', first.quiet, 4);
print('Start to the main menu without a network, × the empty page', starts.menu, 2.5);
print('The same until the courses show', starts.courses, 2.5);

print('One read out of 10,000 cached answers, ms', START * (await measureCache()), 1);

const course = await measureCourse(ROUNDS, APP, CONTROL, signIn);
print('Tap to the first rows of 2,000 activities, × the empty page', course.firstRows, 1.3);
print('Longest frame while the user scrolls through them, ms', START * course.longestFrame, 250);
print('Memory after a course was opened and left 30 times, MB more', course.growth, 5);

const discussion = await measureDiscussion(ROUNDS, APP, CONTROL, signIn);
print('Tap to the first of 500 posts, × the empty page', discussion.firstPosts, 1.5);
print('Longest frame while the user scrolls through them, ms', START * discussion.longestFrame, 250);
print('Frames without a post meanwhile', discussion.blankFrames, 0);

const typing = await measureTyping(FEW_ROUNDS, APP, CONTROL, signIn);
print('Longest key press below 2,000 messages, ms', START * typing.longest, 100);

const sending = await measureSending(APP, CONTROL, signIn);
print('20 stored answers on the site once the network is back, s', sending / 1000, 10);

const known = await measureKnown(FEW_ROUNDS, APP, CONTROL, signIn);
print(
  'A known screen on a site that never answers, s',
  (PATIENCE + START * Math.max(...Object.values(known))) / 1000,
  1,
);
const visits = await measureFirstVisits(APP, CONTROL, signIn);
print('Round trips of the first visit to an activity', Math.max(...Object.values(visits.activities)), 2);
print('The same to a file or page', Math.max(...Object.values(visits.files)), 3);

const files = await measureFiles();
print('Memory that 500 MB take while they are downloaded, MB', files.memory, 250);
print('2,000 files unpacked, × their bytes as one file', files.ratio, 4);

servers.forEach((server) => server.close());
site.kill();
process.exit();
