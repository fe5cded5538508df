import { TestBed } from '@angular/core/testing';
import type { CoreFeature } from '@core/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import type { CoreSite } from '@core/sites/site';
import { sitesFeature } from '@core/sites/sites.feature';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type AppOptions, MemoryDevice } from './memory-device';
import { type Account, signIn } from './sign-in';
import { type TestSite, openTestSite } from './test-site';

export interface TestApp {
  readonly server: TestSite;
  readonly device: MemoryDevice;
  /** The site as the app sees it. */
  readonly site: CoreSite;
  /** Closes the app and opens it again, with what it had stored. The account stays signed in. */
  restart(): Promise<CoreSite>;
}

/**
 * Starts the app with these features on a fresh device, signed in to a fresh test site: as the learner, unless another
 * account is named. What the app begins after its first page waits for `firstPageShown()` of `CoreInitDelegate`.
 */
export async function startApp(
  features: readonly CoreFeature[],
  { account, ...options }: AppOptions & { account?: Account } = {},
): Promise<TestApp> {
  const server = openTestSite();
  const device = new MemoryDevice();
  const start = async () => {
    device.startApp([...new Set([sitesFeature, ...features])], options);
    await TestBed.inject(CoreInitDelegate).ready();
  };
  await start();
  const site = await signIn(server, account);
  return { server, device, site, restart: () => start().then(() => TestBed.inject(CoreSitesProvider).getSite()) };
}
