// Serves a page that runs one module of the source in a browser, without the app around it.
import { build } from 'esbuild';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { basename, extname } from 'node:path';

const TYPES = { '.html': 'text/html', '.wasm': 'application/wasm' };
const SCRIPT = 'text/javascript';
const WORKERS = ['src/platform/sql/sql-worker.ts', 'src/platform/files/files-worker.ts'];
const ENGINE = 'node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm';

/** Gives the address and the server, which the caller closes. */
export async function servePage(module) {
  const files = await bundle(module);
  const server = createServer(({ url = '' }, response) => {
    const path = url === '/' ? '/index.html' : url;
    const file = files.get(path);
    response.writeHead(file ? 200 : 404, { 'content-type': TYPES[extname(path)] ?? SCRIPT });
    response.end(file);
  });
  await new Promise((listening) => server.listen(0, '127.0.0.1', listening));
  return { address: `http://app.localhost:${server.address().port}`, server };
}

async function bundle(module) {
  const { outputFiles } = await build({
    entryPoints: [module, ...WORKERS],
    outdir: 'page',
    bundle: true,
    format: 'esm',
    write: false,
  });
  const page = `<!doctype html><title>Page</title><script type="module" src="${basename(module, '.ts')}"></script>`;
  return new Map([
    // Pages name the workers without an extension.
    ...outputFiles.map(({ path, contents }) => [`/${basename(path, '.js')}`, contents]),
    ['/index.html', page],
    ['/sqlite3.wasm', readFileSync(ENGINE)],
  ]);
}
