/*
 * Hands a profile field, and the form that it takes part in, to the template of its plug-in. The
 * base component does the showing; `describe` supplies the data and the name.
 */
import { Component, input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { CoreUserProfileFieldRecord } from '@core/user/profile-field.records';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '../base-component';
import { makeControl } from '../make-control';

@Component({ selector: 'core-siteplugins-user-profile-field', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsUserProfileFieldComponent extends CoreSitePluginsBaseComponent {
  readonly field = input<CoreUserProfileFieldRecord>();
  readonly signup = input<unknown>(false);
  readonly edit = input<unknown>(false);
  readonly form = input<FormGroup>();
  readonly registerAuth = input<string>();

  protected describe(): { data: object; name: string } {
    const field = this.field();
    const data = {
      field,
      signup: this.signup(),
      edit: this.edit(),
      form: this.form(),
      registerAuth: this.registerAuth(),
      makeControl,
    };
    // The name has to equal the component that the registration cut the type from: type 'menu'
    // gives 'profilefield_menu'. If `type` is empty, `datatype` takes its place.
    return { data, name: field ? `profilefield_${field.type || field.datatype}` : '' };
  }
}
