// Builds the app: node scripts/build.js [production | development]
import { cpSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.js';
import { run } from './run.js';

installPackages();
const { joinSmallFiles } = await import('./join-small-files.js');
const { joinStart } = await import('./join-start.js');
const { SERVICE_WORKER, buildServiceWorker } = await import('./service-worker.js');

export async function buildApp(configuration) {
  // The files are joined below.
  const env = { NG_BUILD_OPTIMIZE_CHUNKS: 'false' };
  await run('ng', ['build', '--configuration', configuration, '--progress=false'], { env, quiet: true });
  const folder = resolve('dist', configuration);
  const startPage = configuration === 'production' ? await joinStart(folder) : undefined;
  const parts = joinSmallFiles(folder);
  writeFileSync(resolve(folder, SERVICE_WORKER), await buildServiceWorker(folder, { parts, startPage }));
  if (configuration === 'production') {
    // A deployer serves it at an address of its own.
    cpSync('content-host', 'dist/content-host', { recursive: true });
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await buildApp(process.argv[2] ?? 'production');
}
