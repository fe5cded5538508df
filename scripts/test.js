// Everything that must hold before a change lands: texts, lint, types, unit tests, both builds, browser tests.
import { readFileSync, rmSync } from 'node:fs';
import { findBrowser, installPackages } from './install.js';

installPackages();
const browser = findBrowser();
const { run } = await import('./run.js');
const { buildApp } = await import('./build.js');

const REPORTS = 'test-results';
const APP_REPORT = `${REPORTS}/app.json`;
const SITE_REPORT = `${REPORTS}/site.json`;
const BROWSER_REPORT = `${REPORTS}/browser.json`;

const sum = { passed: 0, failed: 0 };

/** One thing that passes or fails as a whole. */
async function check(name, work) {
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

/** Adds the tests of a report in Vitest's form; a run that broke off before its report counts as one failure. */
function countUnitTests(report) {
  const { numPassedTests, numFailedTests, numFailedTestSuites } = read(report);
  sum.passed += numPassedTests;
  sum.failed += Math.max(numFailedTests, Math.min(numFailedTestSuites, 1));
}

function countBrowserTests(report) {
  const { stats } = read(report);
  sum.passed += stats.expected + stats.flaky;
  sum.failed += stats.unexpected;
}

const read = (report) => JSON.parse(readFileSync(report, 'utf8'));
const quiet = { quiet: true };

rmSync(REPORTS, { recursive: true, force: true });
await Promise.all([
  check('texts', () => run('node', ['scripts/texts.js', 'check'], quiet)),
  check('lint', () => run('npm', ['run', '--silent', 'lint'], quiet)),
  check('types', () => run('tsc', ['--build', '--noEmit'], quiet)),
  check('unit tests of the app', () =>
    run('ng', ['test', '--watch=false', '--progress=false', '--reporters=json', `--output-file=${APP_REPORT}`], quiet),
  ),
  check('unit tests of the site', () =>
    run('vitest', ['run', 'site', '--reporter=json', `--outputFile=${SITE_REPORT}`], quiet),
  ),
  check('development build', () => buildApp('development')),
  check('production build', () => buildApp('production')),
]);
await check('browser tests', () => run('playwright', ['test'], { quiet: true, env: { CHROMIUM: browser } }));

const counts = [
  [countUnitTests, APP_REPORT],
  [countUnitTests, SITE_REPORT],
  [countBrowserTests, BROWSER_REPORT],
];
for (const [count, report] of counts) {
  try {
    count(report);
  } catch {
    sum.failed++;
    process.exitCode = 1;
  }
}
console.log(`${sum.passed} passed, ${sum.failed} failed`);
