/*
 * Trades a demo account for a token at the test site, then registers the site with that token
 * through services of the current TestBed, which must be set up first.
 */
import { TestBed } from '@angular/core/testing';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { TestSite } from './test-site';

export type Account = (typeof DEMO_ACCOUNTS)['learner'];

/** Signs the account in to the site, which is the current one then. */
export async function signIn(server: TestSite, account = DEMO_ACCOUNTS.learner): Promise<CoreSite> {
  const fields = { ...account, service: 'mobile_app' };
  const { token, privatetoken } = await TestBed.inject(CoreSiteClient).requestToken(server.address, fields);
  const sites = TestBed.inject(CoreSitesProvider);
  // The `!` checks nothing at run time: an answer without a token would pass undefined on.
  await sites.newSite(server.address, token!, privatetoken);
  return sites.getSite();
}
