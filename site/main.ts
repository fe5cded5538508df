/*
 * Starts the demo site on the local machine, passes each request to `sites` and prints where to
 * find the outbox and the accounts.
 */
import { serve } from '@hono/node-server';
import { DEMO_ACCOUNTS } from './demo-accounts';
import { ConnectionBroken } from './disturbances';
import { createSites } from './sites';

const port = Number(process.env['SITE_PORT'] ?? 8200);
const address = `http://site.localhost:${port}`;
const sites = createSites(address, process.env['APP_ORIGIN'] ?? 'http://app.localhost:8100');

serve({
  port,
  hostname: '127.0.0.1',
  fetch: async (request, { incoming }) => {
    try {
      // Without `await` a rejected answer would bypass the `catch` below.
      return await sites.answer(request);
    } catch (error) {
      if (error instanceof ConnectionBroken) {
        // Closing the socket makes the caller see a lost connection instead of an error response.
        incoming.socket.destroy();
      }
      throw error;
    }
  },
});

console.log(`\nThe SMS and mails that the site would send: ${address}/outbox`);
console.log('Accounts to sign in with:');
for (const [role, { username, password }] of Object.entries(DEMO_ACCOUNTS)) {
  console.log(`  ${role}: ${username}, password ${password}`);
}
