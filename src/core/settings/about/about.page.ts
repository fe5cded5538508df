import { Component, inject, signal } from '@angular/core';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreFileProvider } from '@core/services/file.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { Device } from '@platform/device';
import { readDeviceFacts } from '@platform/device-facts';

interface Fact {
  /** Translation key. */
  readonly label: string;
  /** Translation key, or a text that is shown as it stands. */
  readonly value: string;
  readonly isLink?: boolean;
}

/** Names the app, and tells what helps when something goes wrong: facts about the device and the state of the app. */
@Component({
  selector: 'page-core-settings-about',
  imports: [CoreLinkDirective, CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  templateUrl: './about.page.html',
})
export class CoreSettingsAboutPage {
  private readonly app = inject(CoreAppProvider);
  private readonly config = inject(CoreConfigConstants).values;
  private readonly device = inject(Device);
  private readonly files = inject(CoreFileProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly notifications = inject(CoreLocalNotificationsProvider);
  private readonly settings = inject(CoreConfigProvider);
  private readonly site = inject(CoreSitesProvider).getCurrentSite();

  protected readonly license = 'https://www.apache.org/licenses/LICENSE-2.0';
  protected readonly appName = this.app.getName();
  protected readonly privacyPolicy =
    this.site?.getStoredConfig('tool_mobile_apppolicy') ||
    this.site?.getStoredConfig('sitepolicy') ||
    this.config.privacypolicy;
  protected readonly facts = signal<readonly Fact[]>([]);

  constructor() {
    void this.loadFacts();
  }

  private async loadFacts(): Promise<void> {
    const [language, root, deviceId, { browser, platform, osVersion, model }] = await Promise.all([
      this.lang.getCurrentLanguage(),
      this.files.isAvailable() ? this.files.getBasePath().catch(() => '') : '',
      this.settings.get(CoreConstants.DEVICE_ID, '').catch(() => ''),
      readDeviceFacts(),
    ]);
    const facts: readonly Fact[] = [
      { label: 'core.settings.versionname', value: this.config.versionname },
      { label: 'core.settings.versioncode', value: String(this.config.versioncode) },
      { label: 'core.settings.filesystemroot', value: root, isLink: this.files.usesHTMLAPI() },
      { label: 'core.settings.navigatoruseragent', value: navigator.userAgent },
      { label: 'core.settings.navigatorlanguage', value: navigator.language },
      { label: 'core.settings.locationhref', value: location.href.split('#')[0] },
      { label: 'core.settings.appready', value: yesOrNo(this.init.isReady()) },
      { label: 'core.settings.displayformat', value: this.device.isTablet ? 'core.tablet' : 'core.phone' },
      { label: 'core.settings.deviceos', value: this.getSystem() },
      { label: 'core.settings.currentlanguage', value: language },
      { label: 'core.settings.networkstatus', value: this.app.isOnline() ? 'core.online' : 'core.offline' },
      { label: 'core.settings.wificonnection', value: yesOrNo(!this.app.isNetworkAccessLimited()) },
      { label: 'core.settings.devicewebworkers', value: yesOrNo('Worker' in window && 'URL' in window) },
      { label: 'core.settings.nativeversion', value: browser },
      { label: 'core.settings.nativedeviceplatform', value: platform },
      { label: 'core.settings.nativedeviceosversion', value: osVersion },
      { label: 'core.settings.nativedevicemodel', value: model },
      { label: 'core.settings.nativedeviceuuid', value: deviceId },
      { label: 'core.settings.localnotifavailable', value: yesOrNo(this.notifications.isAvailable()) },
    ];
    this.facts.set(facts.filter(({ value }) => value));
  }

  /** Computers name theirs in the first brackets of what the browser says of itself. */
  private getSystem(): string {
    const { isAndroid, isIOS, isWindows } = this.device;
    const known = isAndroid ? 'core.android' : isIOS ? 'core.ios' : isWindows && 'core.windowsphone';
    return known || (/\((.*?)\)/.exec(navigator.userAgent)?.[1] ?? 'core.unknown');
  }
}

function yesOrNo(answer = false): string {
  return answer ? 'core.yes' : 'core.no';
}
