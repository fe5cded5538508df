import { defineConfig } from 'vitest/config';

// The tests of the development site. Those of the app run through the Angular CLI.
export default defineConfig({
  test: { include: ['site/**/*.spec.ts'], globals: true },
});
