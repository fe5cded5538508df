import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  booleanAttribute,
  computed,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreAction } from '@core/services/action';
import type { CoreReading } from '@core/services/reading';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreLoadFailureComponent } from './load-failure';

/**
 * Stands at the end of a list that comes page by page, for as long as there is more, and loads the next page when the
 * end comes near:
 *
 *     @if (canLoadMore()) {
 *       <core-load-more [load]="fetchData" [reading]="reading" />
 *     }
 *
 * When that fails, which the screen tells its `reading`, the reason stands here, and no dialog opens over what the user
 * reads. With `atStart` it stands before the first row of a list that grows upwards.
 */
@Component({
  selector: 'core-load-more',
  imports: [CoreLoadFailureComponent, CoreTranslatePipe, IonSpinner],
  template: `
    <div #end class="end" [class.start]="atStart()"></div>
    @if (next.failure()) {
      <core-load-failure isPart="true" [reading]="next" />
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
  /** That of the screen. Missing where nothing can fail. */
  readonly reading = input<CoreReading>();
  readonly atStart = input(false, { transform: booleanAttribute });

  protected readonly next = {
    failure: computed(() => this.reading()?.endFailure()),
    again: () => this.readOn(),
    againQuietly: () => this.readOn(),
  };
  private readonly end = viewChild.required<ElementRef<HTMLElement>>('end');
  private readonly nearEnd = new IntersectionObserver((entries) => {
    if (entries.at(-1)!.isIntersecting) {
      void this.readOn();
    }
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.nearEnd.disconnect());
    // An observer tells at once where the end is: a page may be too short to fill the screen.
    afterRenderEffect(() => {
      this.nearEnd.disconnect();
      if (!this.load().running() && !this.next.failure()) {
        this.nearEnd.observe(this.end().nativeElement);
      }
    });
  }

  private async readOn(): Promise<void> {
    const reading = this.reading();
    await (reading ? reading.readOn(this.load()) : this.load()());
  }
}
