import { Component, computed, input, numberAttribute } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';

/** A percentage as a bar and a number. Shows nothing below 0. */
@Component({
  selector: 'core-progress-bar',
  imports: [CoreTranslatePipe],
  template: `
    @if (progress() >= 0) {
      <label>
        <progress max="100" [value]="progress()"></progress>
        {{ 'core.percentagenumber' | translate: { $a: number() } }}
      </label>
    }
  `,
  styleUrl: './progress-bar.scss',
})
export class CoreProgressBarComponent {
  readonly progress = input.required({ transform: numberAttribute });
  /** The number to print, the rounded progress unless something else is given. */
  readonly text = input<number | string | undefined>();

  protected readonly number = computed(() => this.text() ?? Math.round(this.progress()));
}
