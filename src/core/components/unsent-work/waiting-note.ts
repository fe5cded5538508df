import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreActivitySync } from '@core/sync/activity-sync';
import type { CoreWait } from '@core/sync/stored-work';
import type { CoreSyncId } from '@core/sync/sync.service';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreNoteComponent } from '../note/note';

/** An item of which something waits on the device, and the service that sends it. */
export interface CoreWaitingItem {
  readonly sync: Pick<CoreActivitySync, 'findWait' | 'sendNow'>;
  readonly id: CoreSyncId;
}

/** Tells what the work of an item waits for, and sends it when its user does not want to wait. */
@Component({
  selector: 'core-waiting-note',
  imports: [CoreNoteComponent, CoreTranslatePipe, IonButton],
  template: `
    <core-note kind="warning">
      <p>{{ (wait() === 'wifi' ? 'core.waitsforwifi' : text()) | translate }}</p>
      @if (isOnline() && wait() && wait() !== 'user') {
        <div class="core-actions">
          <ion-button size="small" [disabled]="send.running()" (click)="send()">
            {{ 'core.settings.synchronizenow' | translate }}
          </ion-button>
        </div>
      }
    </core-note>
  `,
})
export class CoreWaitingNoteComponent {
  readonly item = input.required<CoreWaitingItem>();
  /** Translation key of what the user hears, unless it waits for Wi-Fi. */
  readonly text = input('core.hasdatatosync');

  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();

  protected readonly isOnline = computed(() => this.app.isOnline());
  protected readonly wait = signal<CoreWait | undefined>(undefined);

  protected readonly send = action(async () => {
    const { sync, id } = this.item();
    try {
      await sync.sendNow(id, this.siteId);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
  });

  constructor() {
    effect((onCleanup) => {
      const { sync, id } = this.item();
      // The user may have changed the setting, or what waits, in another page.
      this.page.visible();
      this.app.isNetworkAccessLimited();
      let isCurrent = true;
      onCleanup(() => (isCurrent = false));
      const show = (wait?: CoreWait) => isCurrent && this.wait.set(wait);
      void untracked(() => sync.findWait(id, this.siteId)).then(show, () => show());
    });
  }
}
