import { test as base } from '@playwright/test';
import { servePage } from '../../scripts/page-server.js';

/** A page that has the device's services and nothing else, on a server of the test process. */
export const test = base.extend<object, { device: string }>({
  device: [
    async ({}, use) => {
      const { address, server } = await servePage('e2e/platform/page.ts');
      await use(address);
      server.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ device }, use) => use(device),
});
