export class CoreConstants {
  static readonly NO_SITE_ID = 'NoSite';
  static readonly WS_TIMEOUT = 30_000;
  static readonly LOGIN_SSO_CODE = 2;
  static readonly LOGIN_SSO_INAPP_CODE = 3;
  static readonly SECONDS_DAY = 86_400;

  static readonly NOT_ON_DEVICE = 'notondevice' as const;
  static readonly IN_PROGRESS = 'inprogress' as const;
  static readonly DOWNLOADED = 'downloaded' as const;
  static readonly STALE = 'stale' as const;
  static readonly NO_DOWNLOAD = 'nodownload' as const;

  static readonly SETTINGS_SYNC_ONLY_ON_WIFI = 'CoreSettingsSyncOnlyOnWifi';
  static readonly SETTINGS_RICH_TEXT_EDITOR = 'CoreSettingsRichTextEditor';
  static readonly SETTINGS_NOTIFICATION_SOUND = 'CoreSettingsNotificationSound';
  /** Under it the app's settings store has the name by which sites know this device, once one does. */
  static readonly DEVICE_ID = 'AddonPushNotificationsDeviceId';
}

/** Whether the device has a whole activity or course. */
export type CoreDownloadStatus = (typeof CoreConstants)[
  | 'NOT_ON_DEVICE'
  | 'IN_PROGRESS'
  | 'DOWNLOADED'
  | 'STALE'
  | 'NO_DOWNLOAD'];
