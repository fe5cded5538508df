import { Injectable, Injector, inject, signal } from '@angular/core';
import { CoreTaps } from '@core/services/taps.service';
import { ENTRANCE, TAPPED_NOTIFICATION } from '@platform/entrance';
import { HANDED_OVER } from '@platform/files/inbox';
import { loadCode } from '@platform/load-code';
import { TabOwner } from '@platform/tab-owner';

/** Takes the addresses with which the app is opened from outside. The tab in which the user works gets them. */
@Injectable({ providedIn: 'root' })
export class OutsideAddresses {
  /** Another tab has taken the address: this one has done its work. */
  readonly handedOver = signal(false);

  private readonly tabOwner = inject(TabOwner);
  private readonly injector = inject(Injector);
  private readonly taps = inject(CoreTaps);

  async listen(): Promise<void> {
    this.tabOwner.onAddress((address) => this.open(address));
    if (location.pathname !== ENTRANCE) {
      return;
    }
    const address = location.href;
    const isHandedOver = await this.tabOwner.handOver(address);
    if (!isHandedOver) {
      // It stays until then, since a tab that takes over starts anew.
      await this.tabOwner.whenOwner();
    }
    // The one-time code in it is of no use in the browser's history.
    history.replaceState(history.state, '', '/');
    if (isHandedOver) {
      this.handedOver.set(true);
      window.close();
    } else {
      await this.open(address);
    }
  }

  private async open(address: string): Promise<void> {
    this.taps.lead('outside');
    const { searchParams } = new URL(address);
    const link = searchParams.get('url');
    const notification = searchParams.get(TAPPED_NOTIFICATION);
    if (searchParams.has('passport')) {
      const { CoreBrowserSignIn } = await loadCode(() => import('@core/login/browser-sign-in.service'));
      await this.injector.get(CoreBrowserSignIn).complete(address);
    } else if (link) {
      const { CoreOutsideLinks } = await loadCode(() => import('@core/contentlinks/outside-links.service'));
      await this.injector.get(CoreOutsideLinks).open(link);
    } else if (notification) {
      const code = await loadCode(() => import('@core/localnotifications/local-notifications.service'));
      await this.injector.get(code.CoreLocalNotificationsProvider).open(notification);
    } else if (searchParams.has(HANDED_OVER)) {
      const code = await loadCode(() => import('@core/sharedfiles/sharedfiles-helper.service'));
      await this.injector.get(code.CoreSharedFilesHelperProvider).receive(searchParams.get(HANDED_OVER) === 'all');
    }
  }
}
