import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreShowHideAnimation } from '@core/directives/animations';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreUtilsProvider } from '@core/services/utils.service';

/** How long the content fades in, in milliseconds. */
const FADE = 500;

/** Shows a spinner in place of its content until `hideUntil` is true. The class core-loading-center centres it. */
@Component({
  selector: 'core-loading',
  imports: [CoreShowHideAnimation, IonSpinner],
  template: `
    @if (loaded()) {
      <div coreShowHideAnimation [class.core-loading-content]="fadedIn()"><ng-content /></div>
    } @else {
      <div coreShowHideAnimation class="core-loading-container" role="status">
        <ion-spinner aria-hidden="true" color="primary" />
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
  readonly message = input(inject(CoreLangProvider).instant('core.loading'));

  protected readonly loaded = computed(() => this.utils.isTrueOrOne(this.hideUntil()));
  protected readonly wasLoaded = signal(false);
  protected readonly fadedIn = signal(false);

  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    effect(() => {
      if (this.loaded()) {
        setTimeout(() => {
          this.wasLoaded.set(true);
          setTimeout(() => this.fadedIn.set(true), FADE);
        });
      }
    });
  }
}
