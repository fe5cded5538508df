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
      return await sites.answer(request);
    } catch (error) {
      if (error instanceof ConnectionBroken) {
        incoming.socket.destroy();
      }
      throw error;
    }
  },
});

console.log(`\nThe site: ${address}`);
console.log(`  the SMS and mails that it would send: ${address}/outbox`);
for (const [role, { username, password }] of Object.entries(DEMO_ACCOUNTS)) {
  console.log(`  ${role}: ${username}, password ${password}`);
}
