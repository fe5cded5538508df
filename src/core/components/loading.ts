import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreLangProvider } from '@core/lang/lang.service';
import type { CoreReading } from '@core/services/reading';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreLoadFailureComponent } from './load-failure';

/** How long after the content its last class comes, in milliseconds. */
const SETTLING = 500;

/**
 * Stands in place of its content until `hideUntil` is true. Short waits show nothing. With a `placeholder`, longer ones
 * show the outline of what comes, in its size; otherwise a spinner, which the class core-loading-center centres.
 * A screen that reads from the site hands over its `reading`, which stands in for content that did not come.
 */
@Component({
  selector: 'core-loading',
  imports: [CoreLoadFailureComponent, IonSpinner],
  template: `
    @if (loaded() && reading()?.failure()) {
      <core-load-failure [reading]="reading()!" />
    } @else if (loaded()) {
      <div [class.core-loading-content]="settled()"><ng-content /></div>
    } @else {
      <div class="core-loading-container" role="status">
        @if (placeholder(); as shape) {
          <div [class]="['placeholder', shape]">
            @for (part of parts; track part) {
              <div></div>
            }
          </div>
        } @else {
          <ion-spinner aria-hidden="true" color="primary" />
        }
        @if (message()) {
          <p>{{ message() }}</p>
        }
      </div>
    }
  `,
  styleUrl: './loading.scss',
  host: { '[class.core-loading-loaded]': 'wasLoaded()' },
})
export class CoreLoadingComponent {
  readonly hideUntil = input<unknown>(false);
  readonly reading = input<CoreReading>();
  readonly message = input(inject(CoreLangProvider).instant('core.loading'));
  readonly placeholder = input<'cards' | 'rows' | 'text'>();

  protected readonly parts = [1, 2, 3, 4, 5, 6];
  protected readonly loaded = computed(
    () => this.utils.isTrueOrOne(this.hideUntil()) && (this.reading()?.isAnswered() ?? true),
  );
  protected readonly wasLoaded = signal(false);
  protected readonly settled = signal(false);

  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    effect(() => {
      if (this.loaded()) {
        setTimeout(() => {
          this.wasLoaded.set(true);
          setTimeout(() => this.settled.set(true), SETTLING);
        });
      }
    });
  }
}
