import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  booleanAttribute,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreAction } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/**
 * Stands at the end of a list that comes page by page, for as long as there is more, and loads the next page when the
 * end comes near:
 *
 *     @if (canLoadMore()) {
 *       <core-load-more [load]="fetchData" [failed]="hasFailed()" />
 *     }
 *
 * With `atStart` it stands before the first row of a list that grows upwards.
 */
@Component({
  selector: 'core-load-more',
  imports: [CoreTranslatePipe, IonButton, IonSpinner],
  template: `
    <div #end class="end" [class.start]="atStart()"></div>
    @if (failed() && !load().running()) {
      <ion-button fill="clear" (click)="load()()">{{ 'core.tryagain' | translate }}</ion-button>
    } @else {
      <ion-spinner [attr.aria-label]="'core.loading' | translate" />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      min-height: var(--touch);
    }
    /* Reaches up over the last rows, so that it comes into sight before they end. */
    .end {
      position: absolute;
      bottom: 0;
      width: 100%;
      height: 1000px;
      visibility: hidden;
      pointer-events: none;
    }
    .start {
      top: 0;
      bottom: auto;
    }
  `,
})
export class CoreLoadMoreComponent {
  readonly load = input.required<CoreAction<[]>>();
  /** After a failure the user decides when to try again. */
  readonly failed = input(false);
  readonly atStart = input(false, { transform: booleanAttribute });

  private readonly end = viewChild.required<ElementRef<HTMLElement>>('end');
  private readonly nearEnd = new IntersectionObserver((entries) => {
    if (entries.at(-1)!.isIntersecting) {
      void this.load()();
    }
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.nearEnd.disconnect());
    // An observer tells at once where the end is: a page may be too short to fill the screen.
    afterRenderEffect(() => {
      this.nearEnd.disconnect();
      if (!this.load().running() && !this.failed()) {
        this.nearEnd.observe(this.end().nativeElement);
      }
    });
  }
}
