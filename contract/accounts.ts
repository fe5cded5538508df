import type { NoArgs, SiteWarning, UnixSeconds, ZeroOne } from './common';

/** What came of a step towards a new password. What `notice` means depends on `status`. */
export interface AuthStatus {
  status: string;
  notice: string;
}

/** A field that the site adds to the sign-up form. */
export interface SignupProfileField {
  id: number;
  categoryid: number;
  categoryname: string;
  shortname: string;
  name: string;
  datatype: string;
  description: string;
  required: ZeroOne;
  options?: string[];
  inputType?: string;
  maxlength?: number;
  min?: UnixSeconds;
  max?: UnixSeconds;
}

export interface SignupSettings {
  /** Names of the fields for the user's name, in the order of the form. */
  namefields: string[];
  passwordpolicy?: string;
  sitepolicy?: string;
  recaptchapublickey?: string;
  defaultcity?: string;
  country?: string;
  profilefields: SignupProfileField[];
}

export interface SignupProfileValue {
  type: string;
  /** "profile_field_" and the short name. */
  name: string;
  value: string;
}

/**
 * Has three uses: with the account's data and an empty `phone` and `otp` it makes an unconfirmed account; with `phone`
 * alone it sends a code by SMS; with both it confirms the account.
 */
export interface SignupArgs {
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  email: string;
  city: string;
  country: string;
  customprofilefields: SignupProfileValue[];
  phone: string;
  otp: string;
  /** Where the mail that confirms the account leads to. */
  redirect?: string;
  recaptcharesponse?: string;
  recaptchachallengehash?: string;
}

/** Called without a token. */
export interface OpenAccountFunctions {
  auth_email_get_signup_settings: { args: NoArgs; answer: SignupSettings };
  auth_email_signup_user: { args: SignupArgs; answer: { success: boolean; warnings: SiteWarning[] } };
  core_auth_is_age_digital_consent_verification_enabled: { args: NoArgs; answer: { status: boolean } };
  core_auth_is_minor: { args: { age: number; country: string }; answer: { status: boolean } };
  core_auth_check_password_reset: { args: NoArgs; answer: { status: boolean } };
  core_auth_start_password_reset: {
    /** One of them is empty. */
    args: { username: string; email: string };
    answer: AuthStatus & { warnings: SiteWarning[]; error?: string };
  };
  core_auth_start_phone_reset: { args: { phone: string }; answer: AuthStatus };
  core_auth_check_phone_code: { args: { phone: string; code: string }; answer: AuthStatus };
  core_auth_update_password: {
    args: { userid: number; password: string; phone: string; code: string };
    answer: AuthStatus;
  };
  core_auth_get_token: {
    args: { code: string; passport: string };
    answer: { token: string; privatetoken: string; siteurl: string };
  };
}
