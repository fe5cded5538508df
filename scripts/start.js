// Builds the app, and serves it and its content host with a development site beside them. All follow changes in their
// source.
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { installPackages } from './install.js';
import { start } from './run.js';

const PORT = Number(process.env.PORT ?? 8100);
const SITE_PORT = Number(process.env.SITE_PORT ?? 8200);
const FOLDER = resolve('dist/development');

/** Later the one server would fail after the build, and the other one wait for a change in its source. */
async function expectFree(port, setting) {
  const server = createServer().listen(port, '127.0.0.1');
  try {
    await once(server, 'listening');
  } catch (error) {
    console.error(`Port ${port} cannot be used (${error.code}). ${setting} chooses another one.`);
    process.exit(1);
  }
  server.close();
}

await expectFree(PORT, 'PORT');
await expectFree(SITE_PORT, 'SITE_PORT');

installPackages();
const { serveApp } = await import('./app-server.js');
const { buildServiceWorker } = await import('./service-worker.js');

console.log('Building the app. This takes a minute.');
rmSync(FOLDER, { recursive: true, force: true });
const children = [
  start('ng', ['build', '--configuration', 'development', '--watch', '--progress=false'], {
    stdio: ['ignore', 'ignore', 'inherit'],
  }),
  start('tsx', ['watch', '--clear-screen=false', 'site/main.ts'], {
    env: { SITE_PORT, APP_ORIGIN: `http://app.localhost:${PORT}` },
  }),
];
const stop = () => children.forEach((child) => child.kill());
process.on('exit', stop);
process.on('SIGINT', () => process.exit());
process.on('SIGTERM', () => process.exit());
children.forEach((child) => child.on('exit', () => process.exit(1)));

while (!existsSync(resolve(FOLDER, 'index.html'))) {
  await wait(200);
}
const configuration = JSON.parse(readFileSync('src/assets/config.json', 'utf8'));
await serveApp(FOLDER, PORT, {
  '/assets/config.json': () =>
    JSON.stringify({ ...configuration, sites: [{ url: `http://site.localhost:${SITE_PORT}`, name: 'Quorvel' }] }),
  '/service-worker.js': () => buildServiceWorker(FOLDER, { serverFirst: true }),
});
console.log(`\nThe app: http://app.localhost:${PORT}\n`);
