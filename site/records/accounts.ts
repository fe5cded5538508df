import type { UnixSeconds } from '@contract/common';
import type { UserProfile } from '@contract/users';

export interface Account extends Omit<UserProfile, 'fullname' | 'profileimageurl' | 'roles'> {
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  /** Missing: the theme's default picture. */
  pictureurl?: string;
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

/** Signs a browser window in. */
export interface WindowKey {
  key: string;
  userid: number;
  url: string;
  expires: UnixSeconds;
}

/** A browser window that is signed in. */
export interface WindowSession {
  id: string;
  userid: number;
}
