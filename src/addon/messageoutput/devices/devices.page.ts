import { Component, type OnInit, inject, signal } from '@angular/core';
import { AddonPushNotificationsProvider } from '@addon/pushnotifications/pushnotifications.service';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCheckedDirective } from '@core/directives/checked';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreReading } from '@core/services/reading';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { AddonMessageOutputPushlaneProvider } from '../pushlane.service';

interface AddonMessageOutputPushlaneDevice {
  readonly id: number;
  readonly model: string;
  /** The one that runs the app. */
  readonly current: boolean;
  readonly enable: boolean;
  readonly updating: boolean;
}

/** On which of their devices the user wants to hear of news. */
@Component({
  selector: 'page-addon-message-output-pushlane-devices',
  imports: [
    CoreCheckedDirective,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './devices.page.html',
})
export class AddonMessageOutputPushlaneDevicesPage implements OnInit {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly provider = inject(AddonMessageOutputPushlaneProvider);
  private readonly pushes = inject(AddonPushNotificationsProvider);

  protected readonly reading = new CoreReading(() => this.fetchDevices());
  protected readonly devices = signal<readonly AddonMessageOutputPushlaneDevice[]>([]);
  protected readonly devicesLoaded = signal(false);

  async ngOnInit(): Promise<void> {
    await this.fetchDevices();
    this.devicesLoaded.set(true);
  }

  protected async refreshDevices(refresher: CoreRefresher): Promise<void> {
    await this.provider.invalidateUserDevices().catch(() => undefined);
    await this.fetchDevices();
    await refresher.complete();
  }

  protected async enableDevice({ id }: AddonMessageOutputPushlaneDevice, enable: boolean): Promise<void> {
    this.change(id, { enable, updating: true });
    try {
      await this.provider.enableDevice(id, enable);
    } catch (error) {
      this.change(id, { enable: !enable });
      void this.domUtils.showErrorModal(error);
    } finally {
      this.change(id, { updating: false });
    }
  }

  private async fetchDevices(): Promise<void> {
    try {
      const devices = await this.reading.knownFirst(() => this.provider.getUserDevices());
      const pushId = this.pushes.getPushId();
      this.reading.succeeded();
      if (this.devices().some(({ updating }) => updating)) {
        // The user knows better.
        return;
      }
      this.devices.set(
        devices.map(({ id, model, pushid, enable }) => ({
          id,
          model,
          enable,
          updating: false,
          current: pushid === pushId,
        })),
      );
    } catch (error) {
      this.reading.failed(error, 'core.errorloadingcontent');
    }
  }

  private change(id: number, values: Partial<AddonMessageOutputPushlaneDevice>): void {
    this.devices.update((devices) => devices.map((device) => (device.id === id ? { ...device, ...values } : device)));
  }
}
