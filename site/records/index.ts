import type { UnixSeconds } from '@contract/common';
import type { Account, SignInCode, Token, WindowKey, WindowSession } from './accounts';
import type { Course, Enrolment, Module } from './courses';
import type { StoredFile } from './files';

/** One view that a log function recorded. */
export interface View {
  function: string;
  userid: number;
  args: object;
  time: UnixSeconds;
}

/** Everything that the site keeps. It begins with the seed and lives as long as the site runs. */
export interface SiteRecords {
  accounts: Account[];
  tokens: Token[];
  signInCodes: SignInCode[];
  windowKeys: WindowKey[];
  windowSessions: WindowSession[];
  courses: Course[];
  enrolments: Enrolment[];
  modules: Module[];
  files: StoredFile[];
  views: View[];
}
