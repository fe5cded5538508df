import { Component, inject, input, signal } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { TabOwner } from '@platform/tab-owner';

/** Milliseconds that the other tab may take to save its work. */
const PATIENCE = 5000;

/** Covers the app while it is open in another tab. */
@Component({
  selector: 'core-other-tab',
  imports: [CoreTranslatePipe, IonButton],
  template: `
    <main>
      @if (done()) {
        <h1>{{ 'core.othertab.done' | translate }}</h1>
        <p>{{ 'core.othertab.doneinfo' | translate }}</p>
      } @else {
        <h1>{{ 'core.othertab.open' | translate }}</h1>
        <p role="status">{{ (silent() ? 'core.othertab.silent' : 'core.othertab.openinfo') | translate }}</p>
        @if (!silent()) {
          <ion-button [disabled]="taking()" (click)="takeOver()">{{ 'core.othertab.usehere' | translate }}</ion-button>
        }
      }
    </main>
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      z-index: 30000;
      display: grid;
      place-items: center;
      background: var(--ground);
    }
    main {
      max-width: 24rem;
      padding: var(--space-4);
      text-align: center;
    }
    h1 {
      margin-bottom: var(--space-3);
      font-size: var(--text-heading);
    }
  `,
})
export class OtherTab {
  /** Whether this tab has only brought something to the other one. */
  readonly done = input.required<boolean>();

  protected readonly taking = signal(false);
  /** The other tab does not answer. The app goes on here once that one is closed. */
  protected readonly silent = signal(false);
  private readonly tabOwner = inject(TabOwner);

  protected readonly takeOver = action(async () => {
    this.taking.set(true);
    setTimeout(() => this.silent.set(true), PATIENCE);
    await this.tabOwner.takeOver();
  });
}
