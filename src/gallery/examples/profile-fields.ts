/*
 * Shows profile fields in two ways: first as inputs that share one form, then as values the way a
 * profile shows them. Both lists are fixed and spread the same base entry, and the template passes
 * edit and form only for the first list. A captcha with its own small model stands between the
 * two.
 */
import { Component, signal } from '@angular/core';
import { FormRecord } from '@angular/forms';
import type { SignupProfileField } from '@contract/accounts';
import { CoreRecaptchaComponent } from '@core/components/recaptcha/recaptcha';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreUserProfileFieldComponent } from '@core/user/profile-field';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * Entries spread this first, so what they name after it wins: the field "secret" replaces the
 * description with its own.
 */
const BASE = { id: 1, categoryid: 1, categoryname: 'About you', description: 'employee', required: 1 } as const;

/**
 * The shortname is the track key in the template, so it has to be unique within the list. Dates
 * are in seconds, while Date.UTC gives milliseconds: the latest birthday is 1577923200, the start
 * of 2 January 2020 in UTC. The last entry has a made-up type, to show what becomes of a field
 * like that.
 */
const FIELDS: readonly SignupProfileField[] = [
  { ...BASE, shortname: 'Contact', name: 'Contact Number', datatype: 'text', inputType: 'tel', maxlength: 8 },
  { ...BASE, shortname: 'type', name: 'I am a', datatype: 'menu', options: ['Learner', 'Parent'] },
  { ...BASE, shortname: 'secret', name: 'Hidden', datatype: 'text', description: 'not employee' },
  { ...BASE, shortname: 'born', name: 'Birthday', datatype: 'datetime', min: 0, max: Date.UTC(2020, 0, 2) / 1000 },
  { ...BASE, shortname: 'news', name: 'Send me the newsletter', datatype: 'checkbox' },
  { ...BASE, shortname: 'wishes', name: 'What would you like to learn?', datatype: 'textarea' },
  { ...BASE, shortname: 'map', name: 'Nobody knows this type', datatype: 'map' },
];

/**
 * Values are strings whatever the type: the birthday is "1304337600", noon UTC on 2 May 2011, and
 * the unticked checkbox is "0".
 */
const VALUES = [
  { ...BASE, type: 'text', shortname: 'Contact', name: 'Contact Number', value: '+44 20 7946 0103' },
  { ...BASE, type: 'text', shortname: 'secret', name: 'Hidden', value: 'Hidden', description: '' },
  { ...BASE, type: 'datetime', shortname: 'born', name: 'Birthday', value: String(Date.UTC(2011, 4, 2, 12) / 1000) },
  { ...BASE, type: 'checkbox', shortname: 'news', name: 'Newsletter', value: '0' },
  { ...BASE, type: 'textarea', shortname: 'wishes', name: 'Wishes', value: '<p>To <b>draw</b> maps.</p>' },
];

/** Fields that a site adds to the profile: to fill in, then as they show on a profile. */
@Component({
  selector: 'page-profile-fields-example',
  imports: [CorePageHeaderComponent, CoreRecaptchaComponent, CoreUserProfileFieldComponent, IonContent],
  template: `
    <core-page-header>Profile fields</core-page-header>
    <ion-content class="ion-padding">
      <div class="fields">
        @for (field of fields; track field.shortname) {
          <core-user-profile-field edit="true" [field]="field" [form]="form" />
        }
        <core-recaptcha publicKey="key" [model]="captcha" />
        @for (field of values; track field.shortname) {
          <core-user-profile-field [field]="field" />
        }
      </div>
    </ion-content>
  `,
  styles: '.fields { display: flex; flex-direction: column; gap: 16px }',
})
export class ProfileFieldsExample {
  protected readonly fields = FIELDS;
  protected readonly values = VALUES;
  /**
   * A FormRecord can take controls under names that are not known beforehand, and it starts
   * without any.
   */
  protected readonly form = new FormRecord({});
  protected readonly captcha = { recaptcharesponse: signal('') };
}
