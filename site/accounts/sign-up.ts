/*
 * Takes a sign-up form, checks it, and stores an unconfirmed account that replaces an earlier try
 * of the same user. The account is then confirmed through a mailed address or a code sent to its
 * phone. What the user got wrong comes back as warnings, each tied to a field of the form, and
 * nothing is stored while there are some. Both ways to confirm find the account in `records`, so
 * it has to be stored before either can work.
 */
import type { SignupArgs, SignupProfileField } from '@contract/accounts';
import type { SiteWarning } from '@contract/common';
import type { Account } from '../records/accounts';
import type { SiteState } from '../state';
import { isCaptchaToken, useCaptchaToken } from './captcha';
import { findEmailProblem } from './emails';
import { makeMailAddress } from './mail-keys';
import { send } from './outbox';
import { isStrong } from './passwords';
import { CodeRefused, checkPhoneCode, findByPhone, sendPhoneCode, usePhoneCode } from './phone-codes';

interface SignupAnswer {
  success: boolean;
  warnings: SiteWarning[];
}

const NAMES = ['firstname', 'lastname'] as const;
const USERNAME = /^[\p{Ll}\p{N}_.@-]+$/u;

/**
 * Makes an account that nobody can sign in to before it is confirmed. Until then its user may send the form again, with
 * the same name and password.
 */
export function createAccount(site: SiteState, args: SignupArgs): SignupAnswer {
  // Name and password must both match. Somebody who knows only the name gets no `waiting` account,
  // and is told that the name is taken.
  const waiting = site.records.accounts.find(
    ({ username, password, confirmed }) => !confirmed && username === args.username && password === args.password,
  );
  const warnings = [...findProblems(site, args, waiting)].map(([item, message]) => ({ item, message }));
  if (warnings.length) {
    return { success: false, warnings };
  }
  // Comes after the checks, so a form with mistakes does not cost the user the solved captcha.
  useCaptchaToken(site, args.recaptcharesponse);
  const others = site.records.accounts.filter((other) => other !== waiting);
  const account = makeAccount(site, args, waiting);
  // The account goes to the end of the list even when it replaces an older one.
  // `sendConfirmationCode` relies on this order to find the newest.
  site.records.accounts = [...others, account];
  // Without an e-mail address no mail goes out, and the code by phone remains.
  if (account.email) {
    const address = makeMailAddress(site, account, 'confirm', args.redirect);
    send(site, account.email, `Welcome, ${account.firstname}! Confirm your account here: ${address}`);
  }
  return { success: true, warnings: [] };
}

/** Whether people of that age need their parents to sign up. */
export function isMinor({ settings: { agesofconsent } }: SiteState, age: number, country: string): boolean {
  // '*' holds the age for countries without their own. With an age of 16, a user of 15 is a minor
  // and one of 16 is not.
  return age < (agesofconsent[country] ?? agesofconsent['*']);
}

/** Sends the code, to the newest of the accounts that wait with this number. */
export function sendConfirmationCode(site: SiteState, phone: string): SignupAnswer {
  const account = findByPhone(site, phone, false).at(-1);
  if (!account) {
    return answer(false, 'No account with this phone number waits to be confirmed.');
  }
  sendPhoneCode(site, account);
  return answer(true, 'We sent you a code. It is good for ten minutes.');
}

export function confirmAccount(site: SiteState, phone: string, code: string): SignupAnswer {
  try {
    // Throws for a wrong or expired code, so the lines below run only with a good one. The code is
    // used up before the account is confirmed.
    const account = checkPhoneCode(site, phone, code);
    usePhoneCode(site, account);
    account.confirmed = true;
    return answer(true, 'Your account is confirmed. You can log in now.');
  } catch (error) {
    // Only refusals meant for the user become an answer. Other errors go on to the caller.
    if (error instanceof CodeRefused) {
      return answer(false, error.message);
    }
    throw error;
  }
}

function answer(success: boolean, message: string): SignupAnswer {
  return { success, warnings: [{ item: 'phone', message }] };
}

/**
 * Yields every problem instead of stopping at the first, so that the user can mend the whole form
 * at once.
 */
function* findProblems(
  site: SiteState,
  args: SignupArgs,
  waiting?: Account,
): Generator<[item: string, message: string]> {
  const { records, settings } = site;
  const { username, email, password } = args;
  if (!USERNAME.test(username)) {
    yield ['username', 'A user name has small letters, digits and the signs . _ - @ only.'];
  }
  // The user's own waiting account is passed over, or sending the form again would always fail.
  if (records.accounts.some((account) => account !== waiting && account.username === username)) {
    yield ['username', 'This user name is taken. Please choose another one.'];
  }
  if (!isStrong(password)) {
    yield ['password', `This password is too weak. ${settings.passwordpolicy}`];
  }
  // One warning covers both names, and it stands at the first name even if only the last one is
  // missing.
  if (NAMES.some((name) => settings.namefields.includes(name) && !args[name].trim())) {
    yield ['firstname', 'Please tell us your first and last name.'];
  }
  const emailProblem = email && findEmailProblem(site, email, waiting);
  if (emailProblem) {
    yield ['email', emailProblem];
  }
  for (const field of settings.profilefields) {
    const problem = findFieldProblem(field, readField(args, field));
    if (problem) {
      yield [field.shortname, `${field.name}: ${problem}`];
    }
  }
  // Asked for only when the site has a captcha key, and not again from a user whose account is
  // already waiting.
  if (settings.recaptchapublickey && !waiting && !isCaptchaToken(site, args.recaptcharesponse)) {
    yield ['recaptcharesponse', 'incorrect-captcha-sol'];
  }
}

function findFieldProblem({ required, options, maxlength }: SignupProfileField, value: string): string | undefined {
  // An empty value ends here, so an optional field with a list of options may stay empty.
  if (!value) {
    return required ? 'Please fill this in.' : undefined;
  }
  if (options && !options.includes(value)) {
    return 'Please choose one from the list.';
  }
  return maxlength && value.length > maxlength ? `Please use at most ${maxlength} characters.` : undefined;
}

/**
 * The form puts a prefix before the short name: the field 'Contact' arrives as
 * 'profile_field_Contact'. A field that was not sent reads as empty.
 */
function readField({ customprofilefields }: SignupArgs, { shortname }: SignupProfileField): string {
  return customprofilefields.find(({ name }) => name === `profile_field_${shortname}`)?.value.trim() ?? '';
}

/**
 * A waiting account keeps its id, so keys and codes that hold this id still lead to it. A new one
 * gets the highest id plus one: after 1, 2 and 7 comes 8.
 */
function makeAccount({ records, settings }: SiteState, args: SignupArgs, waiting?: Account): Account {
  const { username, password, firstname, lastname, email, city, country } = args;
  return {
    id: waiting?.id ?? Math.max(...records.accounts.map(({ id }) => id)) + 1,
    username,
    password,
    firstname,
    lastname,
    email,
    city,
    country,
    phone1: '',
    phone2: '',
    address: '',
    url: '',
    interests: '',
    description: '',
    customfields: settings.profilefields.map((field) => ({
      type: field.datatype,
      shortname: field.shortname,
      name: field.name,
      value: readField(args, field),
      description: field.description,
    })),
    confirmed: false,
    deleted: false,
    // The form asks for it.
    policyaccepted: true,
  };
}
