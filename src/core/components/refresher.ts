import { Component, effect, inject, input, output, signal } from '@angular/core';
import { CoreMissingFiles } from '@core/directives/missing-files.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreRefresher } from '@core/services/content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';

/** How long after the content it comes, in milliseconds: it has many parts, and nobody sees them before a pull. */
const REST = 300;

/**
 * Lets the user pull the screen down to read it anew. Stands in an `ion-content`:
 *
 *     <core-refresher [disabled]="!content.loaded()" (pulled)="refreshData($event)" />
 */
@Component({
  selector: 'core-refresher',
  imports: [CoreTranslatePipe, IonRefresher, IonRefresherContent],
  template: `
    @if (isMade()) {
      <ion-refresher #refresher slot="fixed" [disabled]="disabled()" (ionRefresh)="pull(refresher)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />
      </ion-refresher>
    }
  `,
  styles: ':host { display: contents; }',
  host: { slot: 'fixed' },
})
export class CoreRefresherComponent {
  readonly disabled = input(false);
  /** Whoever listens completes the refresher once the new content shows. */
  readonly pulled = output<CoreRefresher>();

  protected readonly isMade = signal(false);
  private readonly files = inject(CoreMissingFiles);

  constructor() {
    effect(() => {
      if (!this.disabled()) {
        setTimeout(() => this.isMade.set(true), REST);
      }
    });
  }

  protected pull(refresher: CoreRefresher): void {
    this.pulled.emit(refresher);
    void this.files.tryAgain();
  }
}
