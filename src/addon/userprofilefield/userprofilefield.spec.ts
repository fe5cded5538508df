/*
 * Checks profile fields in a form and on their own, through the delegate that finds their
 * components and gathers their data. The same list of fields is drawn by a small sign-up form and
 * handed to the delegate, so controls, errors and sent values can be compared.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormRecord } from '@angular/forms';
import { CoreUserProfileFieldComponent } from '@core/user/profile-field';
import { CoreUserProfileFieldDelegate } from '@core/user/profile-field-delegate.service';
import { type CoreUserProfileFieldRecord, getModelName } from '@core/user/profile-field.records';
import { MemoryDevice } from '@testing/memory-device';
import { userProfileFieldFeature } from './userprofilefield.feature';

/**
 * The spread comes last, so more can override the description and the required mark.
 */
const field = (datatype: string, shortname: string, more: Partial<CoreUserProfileFieldRecord> = {}) =>
  ({ datatype, shortname, name: shortname, description: 'employee', required: 1, ...more }) as const;

/**
 * Nothing handles 'map' until the last test registers it, so these seven fields make six controls.
 */
const FIELDS: readonly CoreUserProfileFieldRecord[] = [
  field('text', 'Contact', { maxlength: 5 }),
  field('text', 'hidden', { description: 'not employee' }),
  field('menu', 'colour', { description: 'not employee' }),
  field('map', 'place'),
  field('checkbox', 'news', { description: '' }),
  field('datetime', 'born', { description: '', min: Date.UTC(1990, 0, 2) / 1000 }),
  field('datetime', 'left', { description: '', required: 0 }),
];

@Component({
  imports: [CoreUserProfileFieldComponent],
  template: `
    @for (field of fields; track field.shortname) {
      <core-user-profile-field edit="true" [signup]="signup()" [field]="field" [form]="form" />
    }
  `,
})
class Signup {
  readonly signup = signal(false);
  readonly fields = FIELDS;
  readonly form = new FormRecord({});
}

let delegate: CoreUserProfileFieldDelegate;

/** The components are loaded with the first field of their type. */
function whenDrawn(check: () => void): Promise<void> {
  // Each try has to tick by itself; a failed check throws, and waitFor tries again.
  const draw = () => {
    TestBed.tick();
    check();
  };
  return vi.waitFor(draw);
}

beforeEach(() => {
  new MemoryDevice().startApp([userProfileFieldFeature]);
  delegate = TestBed.inject(CoreUserProfileFieldDelegate);
});

test('a form takes what is shown and the values of hidden fields, and a sign-up shows all that the site requires', async () => {
  // The handlers come by a dynamic import, so the delegate must have loaded before any field is
  // drawn.
  await delegate.whenLoaded();
  const fixture = TestBed.createComponent(Signup);
  const { form, signup } = fixture.componentInstance;
  await whenDrawn(() => expect(Object.keys(form.controls)).toHaveLength(6));
  // The place field has no control, and the optional chaining drops it from the list.
  const invalid = () => FIELDS.map(getModelName).filter((name) => form.get(name)?.invalid);
  // The fields hidden and colour are required but not drawn, so they have no validators yet. The
  // unticked news box fails because it must be true.
  expect(invalid()).toEqual(['profile_field_Contact', 'profile_field_news', 'profile_field_born']);

  // Six characters are one too many. The lower limit is 2 January 1990 in UTC, perhaps the day
  // before in local time, and the date given lies before both.
  form.patchValue({ profile_field_Contact: '123456', profile_field_news: true, profile_field_born: '1989-12-31' });
  expect(invalid()).toEqual(['profile_field_Contact', 'profile_field_born']);
  form.patchValue({ profile_field_Contact: '12345', profile_field_born: '2001-02-03' });
  expect(form.valid).toBe(true);

  const data = await delegate.getDataForFields(FIELDS, true, '', form.value);
  // The date left empty is missing here, whereas an empty text or menu is sent as ''.
  expect(data).toEqual([
    { type: 'text', name: 'profile_field_Contact', value: '12345' },
    { type: 'text', name: 'profile_field_hidden', value: '' },
    { type: 'menu', name: 'profile_field_colour', value: '' },
    { type: 'checkbox', name: 'profile_field_news', value: '1' },
    { type: 'datetime', name: 'profile_field_born', value: expect.any(String) },
  ]);
  // Date takes milliseconds. The zones reach from UTC-10 to UTC+9, and the moment must fall on 3
  // February in all of them.
  const born = new Date(Number(data.at(-1)!.value) * 1000);
  for (const timeZone of ['Pacific/Honolulu', 'America/New_York', 'Asia/Tokyo']) {
    expect(born.toLocaleDateString('en-GB', { timeZone })).toBe('03/02/2001');
  }

  signup.set(true);
  // Signing up draws the required fields that were hidden, and their empty controls now fail. The
  // other controls are kept with their values, so they stay valid.
  await whenDrawn(() => expect(invalid()).toEqual(['profile_field_hidden', 'profile_field_colour']));
  expect(fixture.nativeElement.textContent).toMatch(/hidden.*colour/s);
});

test.each([
  ['checkbox', { value: undefined }, 'core.yes'],
  ['checkbox', { value: '0' }, 'core.no'],
  ['text', { value: '0999' }, '0999'],
  ['text', { value: '0999', description: '' }, ''],
])('a %s field with %o shows "%s"', async (type, values, shown) => {
  await delegate.whenLoaded();
  const fixture = TestBed.createComponent(CoreUserProfileFieldComponent);
  // The type stands under type here and under datatype in FIELDS; both must lead to the handler.
  fixture.componentRef.setInput('field', { type, name: 'Field', shortname: 'f', description: 'employee', ...values });
  const element: HTMLElement = fixture.nativeElement;
  await whenDrawn(() => expect(element.querySelector(`addon-user-profile-field-${type}`)).not.toBeNull());
  await whenDrawn(() => expect(element.textContent).toContain(shown));
  // Any text contains '', so the last row needs this check: its component loads but draws not even
  // the name.
  expect(element.textContent.includes('Field')).toBe(shown !== '');
});

test('a value that cannot be given fails with its error', async () => {
  // Now the place field has a handler, whose rejection must come through unchanged. Signup only
  // fills the slot for a component, as nothing is drawn here.
  delegate.registerHandler({
    name: 'Map',
    type: 'map',
    isEnabled: () => true,
    getComponent: () => async () => Signup,
    getData: async () => Promise.reject({ error: 'No such place.' }),
  });
  await expect(delegate.getDataForFields(FIELDS, true, '', {})).rejects.toEqual({ error: 'No such place.' });
});
