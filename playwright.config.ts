import { defineConfig } from '@playwright/test';
import { existsSync } from 'node:fs';
import { findFreePorts } from './e2e/free-ports';
import type { BuildOptions } from './e2e/test';
import { findBrowser } from './scripts/install.js';

// Each run has servers of its own, so that no test meets the build of another one. The processes that run the tests read
// this file again and find the ports and the browser here.
process.env['TEST_PORTS'] ??= (await findFreePorts(4)).join();
process.env['TEST_BROWSER'] ??= findBrowser();
const PORTS = process.env['TEST_PORTS'].split(',').map(Number);

const ALL_BUILDS = [
  // Its checks see more. Other browsers get what users get.
  { name: 'development', appPort: PORTS[0], sitePort: PORTS[1], testIgnore: 'engines.spec.ts' },
  { name: 'production', appPort: PORTS[2], sitePort: PORTS[3], grep: /@main/ },
];
const BUILDS = ALL_BUILDS.filter(({ name }) => existsSync(`dist/${name}/index.html`));

export default defineConfig<BuildOptions>({
  testDir: 'e2e',
  outputDir: 'test-results/browser',
  fullyParallel: true,
  // Half of them, the default, leaves the others idle while pages wait for their site.
  workers: '75%',
  // Only what fails needs all of it, or a machine that does much else.
  timeout: 300_000,
  // `npm test` names what needed it.
  retries: 1,
  // Less than the 30 s after which the app no longer waits for its site: what comes that late is a fault.
  expect: { timeout: 25_000 },
  reporter: [['list'], ['json', { outputFile: 'test-results/browser.json' }]],
  use: {
    viewport: { width: 390, height: 800 },
    locale: 'en-GB',
    launchOptions: {
      executablePath: process.env['TEST_BROWSER'],
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-quic',
        '--disable-sync',
        '--no-first-run',
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
      ],
    },
  },
  projects: BUILDS.map(({ appPort, sitePort, ...build }) => ({ ...build, use: { appPort, sitePort } })),
  webServer: BUILDS.map(({ name, appPort, sitePort }) => ({
    command: `node e2e/serve.js ${name} ${appPort} ${sitePort}`,
    url: `http://127.0.0.1:${appPort}`,
  })),
});
