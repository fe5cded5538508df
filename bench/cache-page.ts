// Bundled for the browser: fills the cache of a site and reads from it.
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { CoreDatabase } from '@core/services/database';
import { CoreScreens } from '@core/services/screens.service';
import { CoreSiteCache } from '@core/sites/site-cache';
import { SqlDatabases } from '@platform/sql/databases';

const ANSWERS = 10_000;
const READS = 200;
const ANSWER = { text: 'A page of text. '.repeat(100) };

/** Milliseconds that one read takes. */
async function measureRead(): Promise<number> {
  const { injector } = await createApplication();
  const cache = new CoreSiteCache(
    new CoreDatabase(injector.get(SqlDatabases), 'bench'),
    console,
    injector.get(CoreScreens),
  );
  const read = (number: number) => cache.read('bench', { number }, { cacheKey: `key ${number}` }, async () => ANSWER);
  for (let number = 0; number < ANSWERS; number++) {
    await read(number);
  }
  const began = performance.now();
  for (let number = 0; number < READS; number++) {
    await read((number * 7919) % ANSWERS);
  }
  return (performance.now() - began) / READS;
}

Object.assign(globalThis, { measureRead });
