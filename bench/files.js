// Measures what the app does with files, in a real profile: those of a private window are in memory.
import { zipSync } from 'fflate';
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { readlinkSync } from 'node:fs';
import { createServer } from 'node:http';
import { Readable } from 'node:stream';
import { servePage } from '../scripts/page-server.js';
import { visit, withProfile } from './browser.js';

const MEGABYTE = 2 ** 20;
const LARGE = 500;
const PACKAGE = { files: 2000, size: 50_000 };
const SAMPLE_INTERVAL = 200;

/** Megabytes by which the browser grows while it downloads a large file, and the ratio that `unpack` gives. */
export async function measureFiles() {
  const { address, server } = await servePage('bench/files-page.ts');
  const source = await serveFiles();
  const results = await withProfile((profile) =>
    visit(profile, async (page) => {
      await page.goto(address);
      await page.waitForFunction(() => 'files' in globalThis);
      const ask = (name) =>
        page.evaluate(async ([name, url]) => (await globalThis.files)[name](url), [name, `${source.address}/${name}`]);
      const ratio = await ask('unpack');
      const memory = await measureGrowth(profile, () => ask('download'));
      return { memory, ratio };
    }),
  );
  server.close();
  source.server.close();
  return results;
}

async function serveFiles() {
  const archive = makePackage();
  const server = createServer(({ url }, response) => {
    response.writeHead(200, { 'access-control-allow-origin': '*' });
    (url === '/unpack' ? Readable.from([archive]) : Readable.from(makeLarge())).pipe(response);
  });
  await new Promise((listening) => server.listen(0, '127.0.0.1', listening));
  return { address: `http://127.0.0.1:${server.address().port}`, server };
}

function* makeLarge() {
  const part = randomBytes(MEGABYTE);
  for (let sent = 0; sent < LARGE; sent++) {
    yield part;
  }
}

/** Half of each file can be packed. */
function makePackage() {
  const names = Array.from({ length: PACKAGE.files }, (_, index) => `chapter${index % 20}/media/${index}.dat`);
  const content = () => Buffer.concat([randomBytes(PACKAGE.size / 2), Buffer.alloc(PACKAGE.size / 2, 'text ')]);
  return Buffer.from(zipSync(Object.fromEntries(names.map((name) => [name, content()])), { level: 1 }));
}

async function measureGrowth(profile, work) {
  // The browser's lock on its profile names its process.
  const browser = Number(readlinkSync(`${profile}/SingletonLock`).split('-').at(-1));
  const before = readMemory(browser);
  let most = before;
  const timer = setInterval(() => (most = Math.max(most, readMemory(browser))), SAMPLE_INTERVAL);
  await work();
  clearInterval(timer);
  return most - before;
}

/** Megabytes of the process and all that it started. */
function readMemory(browser) {
  const list = execFileSync('ps', ['-eo', 'pid=,ppid=,rss='], { encoding: 'utf8' });
  const processes = list
    .trim()
    .split('\n')
    .map((line) => line.trim().split(/\s+/).map(Number));
  const family = new Set([browser]);
  for (const [pid, parent] of processes.toSorted(([a], [b]) => a - b)) {
    if (family.has(parent)) {
      family.add(pid);
    }
  }
  return processes.reduce((sum, [pid, , size]) => sum + (family.has(pid) ? size : 0), 0) / 1024;
}
