/*
 * Offers a button for each neighbour that is given, and emits its number when pressed. It loads
 * nothing itself: the parent has to act on the number and pass new neighbours in. The automatic
 * margin keeps the next button at the far end, even when it stands alone.
 */
import { Component, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';

/** Leads to the page or the entry before and after the one that shows. */
@Component({
  selector: 'addon-mod-data-neighbours',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    @if (previous() !== undefined) {
      <ion-button fill="outline" (click)="chosen.emit(previous()!)">
        <core-icon slot="start" name="arrow-back" />
        {{ 'core.previous' | translate }}
      </ion-button>
    }
    @if (next() !== undefined) {
      <ion-button class="next" fill="outline" (click)="chosen.emit(next()!)">
        {{ 'core.next' | translate }}
        <core-icon slot="end" name="arrow-forward" />
      </ion-button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--space-2);
    }

    .next {
      margin-inline-start: auto;
    }
  `,
})
export class AddonModDataNeighboursComponent {
  /**
   * Undefined hides the button. 0 does not, as it is the number of the first page.
   */
  readonly previous = input<number>();
  readonly next = input<number>();
  readonly chosen = output<number>();
}
