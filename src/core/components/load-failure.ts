import { Component, DestroyRef, type Signal, booleanAttribute, computed, inject, input } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreReading, CoreReadingFailure } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { NetworkReturn } from '@platform/network-return';
import { CoreEmptyBoxComponent } from './empty-box';

interface CoreFailedReading extends Pick<CoreReading, 'again' | 'againQuietly'> {
  readonly failure: Signal<CoreReadingFailure | undefined>;
}

/**
 * Stands in place of what could not be read from the site, and says why. Reads again when the user wants it, and by
 * itself when the network is back or the user has signed in again.
 */
@Component({
  selector: 'core-load-failure',
  imports: [CoreEmptyBoxComponent, CoreTranslatePipe, IonButton],
  template: `
    <core-empty-box [icon]="isPart() ? '' : 'cloud-offline'" [message]="'core.notloaded' | translate">
      <p role="status">{{ reason() }}</p>
      <ion-button [disabled]="tryAgain.running()" (click)="tryAgain()">{{ 'core.tryagain' | translate }}</ion-button>
    </core-empty-box>
  `,
})
export class CoreLoadFailureComponent {
  readonly reading = input.required<CoreFailedReading>();
  /** Whether there is other content beside it. */
  readonly isPart = input(false, { transform: booleanAttribute });

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly reason = computed(() => {
    const failure = this.reading().failure();
    const text = this.domUtils.getErrorText(failure?.error) || this.lang.instant(failure?.defaultError ?? '');
    return this.textUtils.cleanTags(text);
  });
  protected readonly tryAgain = action(async () => {
    if (this.reading().failure()?.error instanceof TypeError) {
      // An answer that the screen could not read would come again, from this device.
      await this.sites.getCurrentSite()?.invalidateWsCacheForKeyStartingWith('');
    }
    await this.reading().again();
  });

  constructor() {
    const gone = new AbortController();
    const signedIn = inject(CoreEventsProvider).on(
      CoreEventsProvider.SITE_UPDATED,
      () => void this.reading().againQuietly(),
      this.sites.getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => {
      gone.abort();
      signedIn.off();
    });
    void this.followNetwork(gone.signal);
  }

  private async followNetwork(gone: AbortSignal): Promise<void> {
    const network = new NetworkReturn();
    while (!gone.aborted) {
      await network.wait(gone);
      // What the site refuses it would refuse again.
      if (CoreError.isSilence(this.reading().failure()?.error)) {
        await this.reading().againQuietly();
      }
    }
  }
}
