import { test as base } from '@playwright/test';
import { build } from 'esbuild';
import { readFile } from 'node:fs/promises';
import { type Server, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, extname } from 'node:path';

const TYPES: Record<string, string> = { '.html': 'text/html', '.wasm': 'application/wasm' };
const SCRIPT = 'text/javascript';
const PAGE = '<!doctype html><title>Platform</title><script type="module" src="page"></script>';
const ENTRIES = ['e2e/platform/page.ts', 'src/platform/sql/sql-worker.ts', 'src/platform/files/files-worker.ts'];
const ENGINE = 'node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm';

/** A page that has the device's services and nothing else, on a server of the test process. */
export const test = base.extend<object, { device: string }>({
  device: [
    async ({}, use) => {
      const server = serve(await bundle());
      await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
      await use(`http://app.localhost:${(server.address() as AddressInfo).port}`);
      server.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ device }, use) => use(device),
});

async function bundle(): Promise<Map<string, string | Uint8Array>> {
  const { outputFiles } = await build({
    entryPoints: ENTRIES,
    outdir: 'page',
    bundle: true,
    format: 'esm',
    write: false,
  });
  // Pages name the workers without an extension.
  const scripts = outputFiles.map(({ path, contents }) => [`/${basename(path, '.js')}`, contents] as const);
  return new Map<string, string | Uint8Array>([
    ...scripts,
    ['/index.html', PAGE],
    ['/sqlite3.wasm', await readFile(ENGINE)],
  ]);
}

function serve(files: ReadonlyMap<string, string | Uint8Array>): Server {
  return createServer(({ url = '' }, response) => {
    const path = url === '/' ? '/index.html' : url;
    const file = files.get(path);
    response.writeHead(file ? 200 : 404, { 'content-type': TYPES[extname(path)] ?? SCRIPT });
    response.end(file);
  });
}
