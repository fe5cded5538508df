/*
 * Makes a type of profile field known from the entry of a plug-in. Its component is loaded only
 * when the field is to be drawn.
 */
import { inject } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@core/user/profile-field-delegate.service';
import { getModelName } from '@core/user/profile-field.records';
import type { CoreSitePluginRegister } from '../siteplugins.records';

export const registerUserProfileFieldHandler: CoreSitePluginRegister = (entry, registrar) => {
  const type = entry.plugin.component.replace('profilefield_', '');
  return registrar.registerComponentInitHandler(entry, inject(CoreUserProfileFieldDelegate), (name) => ({
    name,
    type,
    isEnabled: () => true,
    getComponent: () => () => import('./site-profile-field').then((m) => m.CoreSitePluginsUserProfileFieldComponent),
    getData(field, _signup, _registerAuth, formValues) {
      const control = getModelName(field);
      // A field that the form lacks gives undefined, while one present with null gives an empty
      // string. Other values become text: 5 turns into '5'.
      return control in formValues ? { type, name: control, value: String(formValues[control] ?? '') } : undefined;
    },
  }));
};
