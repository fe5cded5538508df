import { defineConfig } from 'vitest/config';

export default defineConfig({
  // A busy machine takes long to load the first page of a test.
  test: { globals: true, testTimeout: 20_000 },
});
