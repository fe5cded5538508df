import { Injectable, inject } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreSitesProvider } from '@core/sites/sites.service';

export type AddonMessageOutputPushlaneUserDevice = SiteAnswer<'core_push_get_devices'>['devices'][number];

const DEVICES = 'AddonMessageOutputPushlane:devices';

/** The devices on which the user of the current site has this app. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputPushlaneProvider {
  private readonly config = inject(CoreConfigConstants);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    return this.sites.getCurrentSite()?.wsAvailable('core_push_get_devices') ?? false;
  }

  async getUserDevices(): Promise<readonly AddonMessageOutputPushlaneUserDevice[]> {
    const site = await this.sites.getSite();
    const args = { appid: this.config.values.app_id };
    return (await site.read('core_push_get_devices', args, { cacheKey: DEVICES })).devices;
  }

  async invalidateUserDevices(): Promise<void> {
    await (await this.sites.getSite()).invalidateWsCacheForKey(DEVICES);
  }

  async enableDevice(deviceid: number, enable: boolean): Promise<void> {
    await (await this.sites.getSite()).write('core_push_update_device', { deviceid, enable }, { outdates: DEVICES });
  }
}
