import type { SignupProfileField, SignupProfileValue } from '@contract/accounts';
import type { UserCustomField } from '@contract/users';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

/**
 * A profile field that the site has added. One to fill in at the sign-up has a `datatype` and its settings, one of a user
 * a `type` and a value.
 */
export type CoreUserProfileFieldRecord = Pick<SignupProfileField, 'shortname' | 'name' | 'description'> &
  Partial<SignupProfileField & UserCustomField>;

/** What the sign-up sends of a field. */
export type CoreUserProfileFieldData = SignupProfileValue;

/** Shows and edits the profile fields of one type. */
export interface CoreUserProfileFieldHandler extends CoreDelegateHandler {
  readonly type: string;
  /** Takes the inputs `field`, `edit`, `signup`, `form` and `registerAuth`. */
  getComponent(): CoreComponentLoader;
  /** Nothing when the form holds no value for the field. */
  getData(
    field: CoreUserProfileFieldRecord,
    signup: boolean,
    registerAuth: string,
    formValues: Readonly<Record<string, unknown>>,
  ): CoreUserProfileFieldData | undefined | Promise<CoreUserProfileFieldData | undefined>;
}

/** The name of the field's control in a form, and of its value at the site. */
export function getModelName({ shortname }: CoreUserProfileFieldRecord): string {
  return `profile_field_${shortname}`;
}
