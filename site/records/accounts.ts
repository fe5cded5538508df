import type { UnixSeconds } from '@contract/common';
import type { UserProfile } from '@contract/users';

export interface Account extends Omit<UserProfile, 'fullname' | 'profileimageurl' | 'roles'> {
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  /** Missing: the theme's default picture. */
  pictureurl?: string;
  /** Missing: never. */
  lastaccess?: UnixSeconds;
  /** An unconfirmed account cannot sign in. */
  confirmed: boolean;
  deleted: boolean;
  policyaccepted: boolean;
}

export interface Token {
  token: string;
  privatetoken: string;
  /** Opens files, and nothing else. */
  filekey: string;
  userid: number;
  service: string;
}

/** Brings a sign-in from a browser window back to the app. */
export interface SignInCode {
  code: string;
  passport: string;
  userid: number;
  service: string;
  expires: UnixSeconds;
}

/** Sent by SMS. Serves one confirmation or one new password. */
export interface PhoneCode {
  /** As `plainPhone` writes it. */
  phone: string;
  code: string;
  userid: number;
  /** How often a wrong code was sent in its place. */
  failures: number;
  expires: UnixSeconds;
}

/** Stands in the address that a mail brings. */
export interface MailKey {
  key: string;
  userid: number;
  purpose: 'confirm' | 'password';
  /** Where the window goes on afterwards. */
  redirect?: string;
  expires: UnixSeconds;
}

/** An SMS or a mail that the site would send. */
export interface SentMessage {
  to: string;
  text: string;
  code?: string;
  time: UnixSeconds;
}

/** A question for people. The right answer gives the token that the sign-up sends along. */
export interface CaptchaChallenge {
  id: string;
  terms: readonly [number, number];
  token?: string;
  expires: UnixSeconds;
}

/** Signs a browser window in. */
export interface WindowKey {
  key: string;
  userid: number;
  /** The one that asked for it. */
  token: string;
  url: string;
  expires: UnixSeconds;
}

/** A browser window that is signed in. */
export interface WindowSession {
  id: string;
  userid: number;
  /** The app's, when it has opened the window: the session ends with it. Missing: somebody signed in there. */
  token?: string;
}
