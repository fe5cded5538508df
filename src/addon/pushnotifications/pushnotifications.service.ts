import { Injectable, inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import type { CoreSite } from '@core/sites/site';
import { createSiteId } from '@core/sites/site-id';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { readDeviceFacts } from '@platform/device-facts';
import { readEventStream } from '@platform/event-stream';
import { NetworkReturn } from '@platform/network-return';
import { type AddonPushNotificationData, AddonPushNotificationsDelegate } from './pushnotifications-delegate.service';

export interface AddonPushNotification {
  readonly title: string;
  readonly message: string;
  /** `site` is the digest of the account's address and user name. */
  readonly additionalData?: Readonly<Record<string, unknown>>;
}

const PUSH_ID = 'AddonPushNotificationsPushId';

/** What sites tell a phone or tablet by themselves. Computers ask instead. */
@Injectable({ providedIn: 'root' })
export class AddonPushNotificationsProvider {
  /** Of the local notifications that show what a site has sent. */
  static readonly COMPONENT = 'AddonPushNotifications';

  private readonly app = inject(CoreAppProvider);
  private readonly config = inject(CoreConfigProvider);
  private readonly constants = inject(CoreConfigConstants);
  private readonly counters = inject(CoreUnreadCounters);
  private readonly delegate = inject(AddonPushNotificationsDelegate);
  private readonly init = inject(CoreInitDelegate);
  private readonly localNotifications = inject(CoreLocalNotificationsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('AddonPushNotificationsProvider');
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);
  private readonly listening = new Map<string, AbortController>();
  private readonly ids = new Map<string, Promise<string>>();
  private pushID = '';

  /** Registers this device with the site and hears what it sends, until `stop`. */
  async listen(siteId: string): Promise<void> {
    if (this.listening.has(siteId)) {
      return;
    }
    const ending = new AbortController();
    this.listening.set(siteId, ending);
    const site = await this.sites.getSite(siteId);
    const networkReturn = new NetworkReturn();
    while (!ending.signal.aborted && !site.isLoggedOut()) {
      await this.hear(site, ending.signal).catch((error) => this.logger.debug('No pushes for now', error));
      await networkReturn.wait(ending.signal);
    }
    this.stop(siteId);
  }

  stop(siteId: string): void {
    this.listening.get(siteId)?.abort();
    this.listening.delete(siteId);
  }

  /** `site` is the one that has sent it: no site speaks for the accounts of others. */
  async onMessageReceived(
    { title, message, additionalData = {} }: AddonPushNotification,
    site: CoreSite,
  ): Promise<void> {
    if (!(await isFor(site, additionalData['site']))) {
      return;
    }
    const data = { notif: additionalData['notif'], ...additionalData, site: site.getId(), title, message };
    if (this.utils.isTrueOrOne(additionalData['foreground'])) {
      void this.show(data);
      await this.init.ready();
      this.delegate.received(data);
    } else {
      await this.notificationClicked(data);
    }
  }

  async notificationClicked(data: AddonPushNotificationData): Promise<void> {
    await this.init.ready();
    this.delegate.clicked(data);
  }

  /** A newer one takes the place of the one before it, but news does not hide that somebody has written. */
  private async show({ site, notif, title = '', message = '' }: AddonPushNotificationData): Promise<void> {
    const text = await this.textUtils.formatText(message, true, true).catch(() => message);
    const id = this.utils.isTrueOrOne(notif) ? 1 : 2;
    const notification = { id, title: this.textUtils.replaceNewLines(title, ' '), text, data: { notif, site } };
    await this.localNotifications.schedule(notification, AddonPushNotificationsProvider.COMPONENT, site);
  }

  /** Empty until the device has registered. */
  getPushId(): string {
    return this.pushID;
  }

  async getSiteCounter(siteId: string): Promise<number> {
    await this.counters.load();
    return this.counters.count(siteId);
  }

  updateAddonCounter(addon: string, value: number, siteId: string): Promise<void> {
    return this.counters.update(addon, value, siteId);
  }

  cleanSiteCounters(siteId: string): Promise<void> {
    return this.counters.clean(siteId);
  }

  /** The site sends nothing more to this device. */
  async unregisterDeviceOnQuorvel(site?: CoreSite): Promise<void> {
    if (!site || !this.app.isMobile()) {
      throw new CoreError('local', '');
    }
    this.logger.debug(`Unregister device on Quorvel: '${site.getId()}'`);
    const device = { appid: this.constants.values.app_id, uuid: await this.getId(CoreConstants.DEVICE_ID) };
    const { removed } = await site.write('core_user_remove_user_device', device);
    if (!removed) {
      throw new CoreError('local', '');
    }
  }

  private async hear(site: CoreSite, signal: AbortSignal): Promise<void> {
    const pushid = await this.getId(PUSH_ID);
    const { platform, model, osVersion: version } = await readDeviceFacts();
    await site.write('core_push_add_device', {
      appid: this.constants.values.app_id,
      uuid: await this.getId(CoreConstants.DEVICE_ID),
      pushid,
      name: this.app.getName(),
      model: model || platform || this.app.getName(),
      platform,
      version,
    });
    this.pushID = pushid;
    const address = `${site.getURL()}/service/push`;
    const receive = (event: unknown) => void this.onMessageReceived(event as AddonPushNotification, site);
    await readEventStream(address, { ...site.getFileHeaders(address), Device: pushid }, receive, signal);
  }

  /** Two accounts that begin at once get the same. */
  private getId(key: string): Promise<string> {
    const id = this.ids.get(key) ?? this.findId(key);
    this.ids.set(key, id);
    return id;
  }

  private async findId(key: string): Promise<string> {
    const known = await this.config.get(key, '');
    const id = known || crypto.randomUUID();
    if (!known) {
      await this.config.set(key, id);
    }
    return id;
  }
}

/** Ids of accounts are names of this device only, so the site speaks of address and user name. */
async function isFor(site: CoreSite, digest: unknown): Promise<boolean> {
  // The site sends nothing to an account that is logged out. Somebody else may have its name by now.
  const info = site.isLoggedOut() ? undefined : site.getInfo();
  return info !== undefined && (await createSiteId(info.siteurl, info.username)) === digest;
}
