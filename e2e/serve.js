// Serves a build and the sites of its tests: node e2e/serve.js CONFIGURATION APP_PORT SITE_PORT
// The app at http://a1.app.localhost:APP_PORT belongs to the site at http://a1.site.localhost:SITE_PORT.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { serveApp } from '../scripts/app-server.js';
import { start } from '../scripts/run.js';
import { buildServiceWorker } from '../scripts/service-worker.js';

const [configuration, appPort, sitePort] = process.argv.slice(2);
const folder = resolve('dist', configuration);
const shipped = JSON.parse(readFileSync(resolve(folder, 'assets/config.json'), 'utf8'));

const site = start('tsx', ['site/main.ts'], {
  stdio: ['ignore', 'ignore', 'inherit'],
  env: { SITE_PORT: sitePort, APP_ORIGIN: `http://app.localhost:${appPort}` },
});
process.on('exit', () => site.kill());
process.on('SIGTERM', () => process.exit());

// Only tests without a network need the copy of the whole app, which takes longer to fetch than many of them run.
const shippedWorker = readFileSync(resolve(folder, 'service-worker.js'), 'utf8');
const smallWorker = await buildServiceWorker(folder, { keepsApp: false });

await serveApp(folder, Number(appPort), {
  '/assets/config.json': (host) => {
    const url = `http://${host.replace(/app\.localhost:\d+$/, 'site.localhost')}:${sitePort}`;
    return JSON.stringify({ ...shipped, sites: [{ url, name: 'Quorvel' }] });
  },
  '/service-worker.js': (host) => (host.startsWith('offline') ? shippedWorker : smallWorker),
});
