/*
 * Answers the calls made without a token: sign-up, password reset, and the exchange of a sign-in
 * code for a token. Each handler passes its checked arguments on to the account modules and shapes
 * the result. The reset by phone takes several calls: one starts it, one checks the code and tells
 * the user id, and the last checks the code again before it changes the password. A refused code
 * is an ordinary answer there, not a failure.
 */
import type { AuthStatus } from '@contract/accounts';
import { z } from 'zod';
import { changePassword, isStrong, startPasswordReset, startPhoneReset } from '../accounts/passwords';
import { CodeRefused, checkPhoneCode, usePhoneCode } from '../accounts/phone-codes';
import { confirmAccount, createAccount, isMinor, sendConfirmationCode } from '../accounts/sign-up';
import { refuse } from '../failure';
import { type SiteSettings, pick } from '../settings';
import { useSignInCode } from '../sign-in';
import { type OpenHandlers, id, text, title } from './define';

const signupFunctions = {
  auth_email_get_signup_settings: {
    params: {},
    answer(_, { settings }) {
      // Ends the call unless sign-up is open, so no settings are given out otherwise.
      checkSignup(settings);
      const policies = pick(settings, ['passwordpolicy', 'sitepolicy', 'recaptchapublickey']);
      return { ...policies, ...pick(settings, ['namefields', 'defaultcity', 'country', 'profilefields']) };
    },
  },
  auth_email_signup_user: {
    params: {
      username: text,
      password: text,
      firstname: title,
      lastname: title,
      email: text,
      city: text,
      country: text,
      customprofilefields: z.array(z.strictObject({ type: text, name: text, value: text })),
      phone: text,
      otp: text,
      redirect: text.optional(),
      recaptcharesponse: text.optional(),
      recaptchachallengehash: text.optional(),
    },
    answer(args, site) {
      checkSignup(site.settings);
      // The arguments choose the step: no phone creates the account directly, a phone without otp
      // sends a code, and a phone with otp confirms the account.
      if (!args.phone) {
        return createAccount(site, args);
      }
      return args.otp ? confirmAccount(site, args.phone, args.otp) : sendConfirmationCode(site, args.phone);
    },
  },
  core_auth_is_age_digital_consent_verification_enabled: {
    params: {},
    // A site that leaves this unset counts as having the verification switched on.
    answer: (_, { settings }) => ({ status: settings.agedigitalconsentverification ?? true }),
  },
  core_auth_is_minor: {
    params: { age: z.int().nonnegative(), country: text },
    answer: ({ age, country }, site) => ({ status: isMinor(site, age, country) }),
  },
} satisfies OpenHandlers;

const passwordFunctions = {
  core_auth_check_password_reset: {
    params: {},
    answer: (_, site) => ({ status: site.offered().includes('core_auth_start_password_reset') }),
  },
  core_auth_start_password_reset: {
    params: { username: text, email: text },
    answer: (args, site) => startPasswordReset(site, args),
  },
  core_auth_start_phone_reset: {
    params: { phone: text },
    answer: ({ phone }, site) => startPhoneReset(site, phone),
  },
  core_auth_check_phone_code: {
    params: { phone: text, code: text },
    answer: ({ phone, code }, site) =>
      withCode(() => {
        // The notice is JSON text such as {"userid":7}; core_auth_update_password asks for that
        // same id.
        const { id: userid } = checkPhoneCode(site, phone, code);
        return { status: 'codefound', notice: JSON.stringify({ userid }) };
      }),
  },
  core_auth_update_password: {
    params: { userid: id, password: text, phone: text, code: text },
    answer: ({ userid, password, phone, code }, site) =>
      withCode(() => {
        const account = checkPhoneCode(site, phone, code);
        // The code alone determines the account, so the id sent along must agree with it before
        // anything is changed.
        if (account.id !== userid) {
          throw new CodeRefused('This code is for another account.');
        }
        // Stands before usePhoneCode, so that after a weak password the user can try again with
        // the same code.
        if (!isStrong(password)) {
          const notice = `This password is too weak. ${site.settings.passwordpolicy}`;
          return { status: 'weakpassword', notice };
        }
        usePhoneCode(site, account);
        changePassword(site, account, password);
        return { status: 'changepassword', notice: 'Your password is changed. You can log in with it now.' };
      }),
  },
} satisfies OpenHandlers;

export const accountFunctions = {
  ...signupFunctions,
  ...passwordFunctions,
  core_auth_get_token: {
    params: { code: text, passport: text },
    answer({ code, passport }, site) {
      const { token, privatetoken } = useSignInCode(site, code, passport);
      return { token, privatetoken, siteurl: site.address };
    },
  },
} satisfies OpenHandlers;

/**
 * Any value but 'email' is refused, an unset one too.
 */
function checkSignup({ registerauth }: SiteSettings): void {
  if (registerauth !== 'email') {
    refuse('nopermission', 'Nobody can sign up by themselves at the moment. Please ask the school office.');
  }
}

/**
 * Turns only CodeRefused into an answer, with its message as the notice; other errors go on to the
 * caller. The work must be synchronous, as a later rejection would not reach this catch.
 */
function withCode(work: () => AuthStatus): AuthStatus {
  try {
    return work();
  } catch (error) {
    if (error instanceof CodeRefused) {
      return { status: 'coderefused', notice: error.message };
    }
    throw error;
  }
}
