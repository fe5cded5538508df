// Everything that must hold before a change lands: texts, lint, types, unit tests, both builds, browser tests.
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { findBrowser, installEngines, installPackages } from './install.js';

installPackages();
findBrowser();
findBrowser('chromium');
const { run } = await import('./run.js');
const { buildApp } = await import('./build.js');

const REPORTS = 'test-results';
const APP_REPORT = `${REPORTS}/app.json`;
const SITE_REPORT = `${REPORTS}/site.json`;
const BROWSER_REPORT = `${REPORTS}/browser.json`;
/** The report belongs to the first one; the others speak to people. */
const REPORTERS = ['json', 'default', './scripts/slow-tests.js'];
const report = (option) => REPORTERS.map((name) => `${option}=${name}`);

const sum = { passed: 0, failed: 0 };

async function succeeds(name, work) {
  const began = Date.now();
  try {
    await work();
    console.log(`✓ ${name} (${Math.round((Date.now() - began) / 1000)} s)`);
    return true;
  } catch (error) {
    console.error(`✗ ${name}\n${error.message}`);
    process.exitCode = 1;
    return false;
  }
}

/** Something that passes or fails as a whole. */
async function check(name, work) {
  const passed = await succeeds(name, work);
  sum[passed ? 'passed' : 'failed']++;
}

/** Tests count one by one. A run that fails beside its tests, or before its report, counts as one failure at least. */
async function test(name, report, count, work) {
  const succeeded = await succeeds(name, async () => {
    await work();
    if (!existsSync(report)) {
      throw new Error('It was ended before its report.');
    }
  });
  const { passed, failed } = existsSync(report) ? count(JSON.parse(readFileSync(report, 'utf8'))) : NOTHING;
  sum.passed += passed;
  sum.failed += succeeded ? failed : Math.max(failed, 1);
}

const NOTHING = { passed: 0, failed: 0 };
const unitTests = ({ numPassedTests, numFailedTests }) => ({ passed: numPassedTests, failed: numFailedTests });
const browserTests = ({ stats }) => ({ passed: stats.expected + stats.flaky, failed: stats.unexpected });

/** The browser tests that passed only when they were repeated: each has a cause to be found. */
function findRepeated({ specs = [], suites = [] }) {
  const repeated = specs.filter(({ tests }) => tests.some(({ status }) => status === 'flaky'));
  return [...repeated.map(({ file, line, title }) => `${file}:${line} ${title}`), ...suites.flatMap(findRepeated)];
}
const quiet = { quiet: true };
/** Tests tell how far they are. A busy machine builds for long before the first of them. */
const speaking = { quiet: true, patience: 15 * 60_000 };

rmSync(REPORTS, { recursive: true, force: true });
await Promise.all([
  // The browser tests come last.
  installEngines(),
  check('texts', () => run('node', ['scripts/texts.js', 'check'], quiet)),
  check('lint', () => run('npm', ['run', '--silent', 'lint'], quiet)),
  check('types', () => run('tsc', ['--build', '--noEmit'], quiet)),
  test('unit tests of the app', APP_REPORT, unitTests, () =>
    run(
      'ng',
      ['test', '--watch=false', '--progress=false', `--output-file=${APP_REPORT}`, ...report('--reporters')],
      speaking,
    ),
  ),
  test('unit tests of the site and the build', SITE_REPORT, unitTests, () =>
    run('vitest', ['run', 'site/', 'scripts/', `--outputFile.json=${SITE_REPORT}`, ...report('--reporter')], speaking),
  ),
  check('development build', () => buildApp('development')),
  check('production build', () => buildApp('production')),
]);
await test('browser tests', BROWSER_REPORT, browserTests, () => run('playwright', ['test'], speaking));
if (existsSync(BROWSER_REPORT)) {
  for (const name of findRepeated(JSON.parse(readFileSync(BROWSER_REPORT, 'utf8')))) {
    console.log(`Passed only when repeated: ${name}`);
  }
}
console.log(`${sum.passed} passed, ${sum.failed} failed`);
