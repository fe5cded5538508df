import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { CoreWordsComponent } from '@core/components/unsent-work/words';
import { CoreUnsentPlaces } from '@core/course/unsent-places.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { whenPageShows } from '@core/navigation/page';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSeenWork } from '@core/sync/seen-work.service';
import type { CoreUnsentItem } from '@core/sync/sync-base';
import { CoreUnsentList } from '@core/sync/unsent-list.service';
import { IonButton } from '@ionic/angular/ion-button';

/** What the site does not have of the current account. Work on an activity that is gone is found here alone. */
@Component({
  selector: 'core-settings-unsent-list',
  imports: [CoreTranslatePipe, CoreWordsComponent, IonButton],
  template: `
    @if (items().length) {
      <h2 class="core-heading">{{ 'core.notsent' | translate }}</h2>
    }
    @for (item of items(); track $index) {
      <section class="core-card">
        <h3>{{ item.name }}</h3>
        <core-words [words]="item" />
        @if (item.reason; as reason) {
          <p>{{ 'core.refusedwork' | translate: { $a: reason } }}</p>
        } @else if (item.wait === 'wifi') {
          <p>{{ 'core.waitsforwifi' | translate }}</p>
        }
        <div class="core-actions">
          @if (isOnline() && item.wait && item.wait !== 'user') {
            <ion-button size="small" [disabled]="send.running()" (click)="send(item)">
              {{ 'core.settings.synchronizenow' | translate }}
            </ion-button>
          }
          @if (item.openForm || item.activity || item.page) {
            <ion-button size="small" fill="clear" [disabled]="open.running()" (click)="open(item)">
              {{ (item.openForm ? 'core.edit' : 'core.view') | translate }}
            </ion-button>
          }
          @if (!item.openForm) {
            <ion-button size="small" fill="clear" color="danger" [disabled]="discard.running()" (click)="discard(item)">
              {{ 'core.discard' | translate }}
            </ion-button>
          }
        </div>
      </section>
    }
  `,
})
export class CoreSettingsUnsentListComponent {
  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSettingsUnsentListComponent');
  private readonly places = inject(CoreUnsentPlaces);
  private readonly seen = inject(CoreSeenWork);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly unsent = inject(CoreUnsentList);

  protected readonly items = signal<readonly CoreUnsentItem[]>([]);

  protected readonly isOnline = computed(() => this.app.isOnline());

  protected readonly send = action(async (item: CoreUnsentItem) => {
    try {
      await item.sendNow!();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
    await this.read();
  });

  protected readonly open = action((item: CoreUnsentItem) => this.places.open(item));

  protected readonly discard = action(async (item: CoreUnsentItem) => {
    if (await this.domUtils.confirmLoss('core.areyousure', 'core.discard')) {
      await item.discard();
      await this.read();
    }
  });

  constructor() {
    const sent = inject(CoreEventsProvider).on(CoreEventsProvider.WORK_SENT, () => this.read(), this.siteId);
    inject(DestroyRef).onDestroy(() => sent.off());
    // Under another tab its user may have written on.
    whenPageShows(() => void this.read());
  }

  private async read(): Promise<void> {
    try {
      this.items.set(await this.unsent.read(this.siteId));
      this.seen.add(this.items());
    } catch (error) {
      this.logger.error('Unsent work could not be listed', error);
    }
  }
}
