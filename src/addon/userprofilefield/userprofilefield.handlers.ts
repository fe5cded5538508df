/*
 * Registers a handler for each profile field type and turns form values into the data for the
 * site. Each row of one table pairs a type with its lazily loaded component and a write function,
 * and the loop wraps the row in a handler.
 */
import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { formatHtmlLines } from '@core/services/html-lines';
import { CoreUserProfileFieldDelegate } from '@core/user/profile-field-delegate.service';
import { getModelName } from '@core/user/profile-field.records';

interface FieldType {
  readonly type: string;
  readonly component: CoreComponentLoader;
  /** What the site takes for the value of the control; nothing for a value that says nothing. */
  readonly write: (value: unknown) => string | undefined;
}

const FIELD_TYPES: readonly FieldType[] = [
  {
    type: 'checkbox',
    component: () => import('./checkbox').then((m) => m.AddonUserProfileFieldCheckboxComponent),
    // An unticked box is an answer too, so it is sent and not left out.
    write: (checked) => (checked ? '1' : '0'),
  },
  {
    type: 'datetime',
    component: () => import('./datetime').then((m) => m.AddonUserProfileFieldDatetimeComponent),
    // findMoment gives milliseconds, while the value is sent in seconds.
    write: (day) => (day ? String(findMoment(day) / 1000) : undefined),
  },
  {
    type: 'menu',
    component: () => import('./menu').then((m) => m.AddonUserProfileFieldMenuComponent),
    write: writeText,
  },
  {
    type: 'text',
    component: () => import('./text').then((m) => m.AddonUserProfileFieldTextComponent),
    write: writeText,
  },
  {
    type: 'textarea',
    component: () => import('./textarea').then((m) => m.AddonUserProfileFieldTextareaComponent),
    write: (value) => formatHtmlLines(writeText(value)),
  },
];

export function registerUserProfileFieldHandlers(): void {
  const delegate = inject(CoreUserProfileFieldDelegate);
  for (const { type, component, write } of FIELD_TYPES) {
    delegate.registerHandler({
      name: `AddonUserProfileField_${type}`,
      type,
      isEnabled: () => true,
      getComponent: () => component,
      getData: (field, _signup, _registerAuth, formValues) => {
        const name = getModelName(field);
        // A control missing from the form sends nothing, while one that holds null still goes
        // through write.
        const value = name in formValues ? write(formValues[name]) : undefined;
        // Compared with undefined because an empty text is a value to send.
        return value === undefined ? undefined : { type, name, value };
      },
    });
  }
}

/** It is that day on this device, and nearly everywhere else: noon, or earlier where the day ends before that. */
function findMoment(day: unknown): number {
  // The text with Z is in UTC, the other in local time. At UTC+14 the day ends at 09:59 UTC, so
  // that is taken; at UTC+9 it ends at 14:59 UTC, and noon stands.
  return Math.min(Date.parse(`${day}T12:00Z`), Date.parse(`${day}T23:59`));
}

/** A control that was emptied holds null. */
function writeText(value: unknown): string {
  return String(value ?? '');
}
