/*
 * Shows the content of a field whose options can be combined, or offers each option with a box to
 * tick. What is ticked is held twice: the boxes read a signal, and the form has a control. The two
 * are filled when the form is prepared, and each click changes the signal first and then copies it
 * to the control.
 */
import { Component, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModDataFieldBaseComponent } from './field-base';

/** Any of several options. */
@Component({
  selector: 'addon-mod-data-field-checkbox',
  imports: [CoreFormatTextDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (isShowOrListMode()) {
      <core-format-text class="core-inline" [text]="value()?.content" />
    } @else {
      <div class="core-choices" role="group" [attr.aria-label]="field().name">
        @for (option of field().options; track $index) {
          <label>
            <input type="checkbox" [checked]="chosen().includes(option)" (change)="choose(option)" />
            <span>{{ option }}</span>
          </label>
        }
        @if (!isEditMode()) {
          <label>
            <input type="checkbox" [formControl]="allRequired()" />
            <span>{{ 'addon.mod_data.selectedrequired' | translate }}</span>
          </label>
        }
      </div>
    }
  `,
})
export class AddonModDataFieldCheckboxComponent extends AddonModDataFieldBaseComponent {
  /** Of what is offered. The control keeps the others, until the user chooses anew. */
  protected readonly chosen = signal<readonly string[]>([]);
  protected readonly allRequired = signal(new FormControl());

  protected override init(): void {
    super.init();
    // A control without a value begins as '', which becomes an empty list here.
    const chosen: readonly string[] = this.control().value || [];
    this.chosen.set(chosen.filter((option) => this.field().options?.includes(option)));
    if (!this.isEditMode()) {
      this.allRequired.set(this.addControl('_allreq'));
    }
  }

  protected choose(option: string): void {
    const isChosen = this.chosen().includes(option);
    // The list is replaced, not changed in place, so that the signal notices. With A and B ticked,
    // a click on A leaves [B], and another gives [B, A].
    this.chosen.update((chosen) => (isChosen ? chosen.filter((other) => other !== option) : [...chosen, option]));
    this.control().setValue(this.chosen());
  }
}
