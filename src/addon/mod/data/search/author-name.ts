/*
 * Binds one text input to the control that the form has under the given name, with a translated
 * label as its placeholder and its name for screen readers.
 */
import { Component, input } from '@angular/core';
import { type FormGroup, ReactiveFormsModule } from '@angular/forms';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';

/** A name of authors in the search form that a site has laid out. */
@Component({
  selector: 'addon-mod-data-author-name',
  imports: [CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @let label = labels[name()] | translate;
    <div class="core-field" [formGroup]="form()">
      <input type="text" [formControlName]="name()" [placeholder]="label" [attr.aria-label]="label" />
    </div>
  `,
})
export class AddonModDataAuthorNameComponent {
  /**
   * The form must have a control of this name before the input renders, and labels a text for it.
   */
  readonly name = input.required<string>();
  readonly form = input.required<FormGroup>();

  protected readonly labels: Readonly<Record<string, string>> = {
    firstname: 'addon.mod_data.authorfirstname',
    lastname: 'addon.mod_data.authorlastname',
  };
}
