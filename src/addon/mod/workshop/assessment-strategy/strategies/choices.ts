/*
 * Shows the options of one criterion as radio buttons and hands the choice to the surrounding
 * form. It keeps no state: the checked button, the message and whether the buttons are enabled are
 * all read from the form's signals, so a choice travels to the form and comes back as a new
 * rendering.
 */
import { Component, computed, input } from '@angular/core';
import type { Markup } from '@contract/common';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import type { AddonModWorkshopStrategyFormBase } from './form-base';

/** The answers to a criterion of which one is chosen. */
@Component({
  selector: 'addon-mod-workshop-choices',
  imports: [CoreFormatTextDirective, CoreInputErrorsComponent, CoreMarkRequiredDirective],
  template: `
    <fieldset class="core-choices" [attr.aria-label]="form().fields()[index()].dimtitle">
      @if (legend(); as legend) {
        <legend [core-mark-required]="form().edit()">{{ legend }}</legend>
      }
      @for (option of options(); track option.value) {
        <label>
          <input
            type="radio"
            [name]="key()"
            [disabled]="!form().edit()"
            [checked]="option.value === form().answers()[index()][name()]"
            (change)="choose(option.value)"
          />
          <core-format-text [text]="option.text" />
        </label>
      }
    </fieldset>
    <core-input-errors [errorText]="form().errors()[key()]" />
  `,
  styles: 'legend { font-size: var(--text-small); }',
})
export class AddonModWorkshopChoicesComponent {
  /**
   * The whole form is passed in, since both its signals and its `answer` method are used.
   */
  readonly form = input.required<AddonModWorkshopStrategyFormBase>();
  readonly index = input.required<number>();
  /** The field of the answer that holds the chosen value. */
  readonly name = input.required<string>();
  /**
   * Values are compared strictly with the stored answer, so both must be numbers.
   */
  readonly options = input.required<readonly { readonly value: number; readonly text: Markup }[]>();
  /**
   * Without it there is no required mark here either; the criterion's heading can carry that
   * instead.
   */
  readonly legend = input<string>();

  /**
   * Groups the radio buttons and finds the message, as in "chosenlevelid_2". `name` must therefore
   * equal what the handler calls `asked`.
   */
  protected readonly key = computed(() => `${this.name()}_${this.index()}`);

  protected choose(value: number): void {
    this.form().answer(this.index(), { [this.name()]: value });
  }
}
