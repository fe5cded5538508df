import { defineConfig } from 'vitest/config';

/** What Angular says to code that a page was still loading when its test ended. */
const INJECTOR_DESTROYED = 'NG0205';

export default defineConfig({
  test: {
    globals: true,
    // A file that ends while something still loads would spoil that part for the next one.
    isolate: true,
    pool: 'threads',
    silent: 'passed-only',
    // A busy machine takes long to load the first page of a test.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    onUnhandledError: ({ message }) => !message.includes(INJECTOR_DESTROYED),
  },
});
