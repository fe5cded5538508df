/*
 * Trades a user name and password for a new token. The site itself is checked first, then the
 * password, then the service, and a token is stored only when all three pass.
 */
import type { Context } from 'hono';
import { SignInRefused, checkPassword, checkService, makeToken } from './sign-in';
import type { SiteState } from './state';

/** The token endpoint, whose answers tell the app that a site is there, too. */
export async function answerTokenRequest(site: SiteState, context: Context): Promise<Response> {
  const { username = '', password = '', service = '' } = await context.req.parseBody<Record<string, string>>();
  try {
    checkSite(site, new URL(context.req.url).hostname);
    const { id } = checkPassword(site, username, password);
    checkService(site, service);
    const { token, privatetoken } = makeToken(site, id, service);
    return context.json({ token, privatetoken });
  } catch (error) {
    // A refusal is a normal JSON answer with status 200, which the app tells by its `errorcode`;
    // any other error goes on to the caller.
    if (error instanceof SignInRefused) {
      return context.json({ error: error.message, errorcode: error.errorcode });
    }
    throw error;
  }
}

function checkSite({ address, settings }: SiteState, hostname: string): void {
  const own = new URL(address).hostname;
  if (hostname === `www.${own}` || own === `www.${hostname}`) {
    throw new SignInRefused('requirecorrectaccess', `This site is at ${address}.`);
  }
  if (!settings.enablewebservices) {
    throw new SignInRefused('enablewsdescription', 'Web services must be enabled in Advanced features.');
  }
  if (settings.maintenanceenabled) {
    throw new SignInRefused('sitemaintenance', 'The site is being looked after at the moment. Please try again later.');
  }
}
