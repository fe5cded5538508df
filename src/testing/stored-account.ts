import { TestBed } from '@angular/core/testing';
import type { SiteInfo } from '@contract/site';
import { CoreSitesProvider } from '@core/sites/sites.service';

const ADDRESS = 'https://school.example';

/** Puts an account on the device, as if it had signed in before. Without a token it is logged out. */
export async function storeAccount(id: string, disabledfeatures = '', token = 'token'): Promise<void> {
  const info = { siteurl: ADDRESS, username: id } as SiteInfo;
  await TestBed.inject(CoreSitesProvider).addSite(id, ADDRESS, token, info, '', { disabledfeatures });
}
