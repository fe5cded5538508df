import { defineConfig } from '@playwright/test';
import { existsSync } from 'node:fs';
import type { BuildOptions } from './e2e/test';

const ALL_BUILDS = [
  // Its checks see more.
  { name: 'development', appPort: 4301, sitePort: 4311 },
  { name: 'production', appPort: 4302, sitePort: 4312, grep: /@main/ },
];
const BUILDS = ALL_BUILDS.filter(({ name }) => existsSync(`dist/${name}/index.html`));

export default defineConfig<BuildOptions>({
  testDir: 'e2e',
  outputDir: 'test-results/browser',
  fullyParallel: true,
  // Slow machines need it.
  timeout: 120_000,
  retries: process.env['CI'] ? 1 : 0,
  expect: { timeout: 15_000 },
  reporter: [['list'], ['json', { outputFile: 'test-results/browser.json' }]],
  use: {
    viewport: { width: 390, height: 800 },
    locale: 'en-GB',
    launchOptions: {
      executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium',
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-quic',
        '--disable-sync',
        '--no-first-run',
        '--use-fake-device-for-media-stream',
      ],
    },
  },
  projects: BUILDS.map(({ name, appPort, sitePort, grep }) => ({ name, grep, use: { appPort, sitePort } })),
  webServer: BUILDS.map(({ name, appPort, sitePort }) => ({
    command: `node e2e/serve.js ${name} ${appPort} ${sitePort}`,
    url: `http://127.0.0.1:${appPort}`,
    reuseExistingServer: !process.env['CI'],
  })),
});
