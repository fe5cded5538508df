import type { UnixSeconds } from '@contract/common';
import type {
  Account,
  CaptchaChallenge,
  MailKey,
  PhoneCode,
  SentMessage,
  SignInCode,
  Token,
  WindowKey,
  WindowSession,
} from './accounts';
import type { Comment } from './comments';
import type { Category, Completion, Course, CourseEntrance, CourseGroup, Enrolment, Module, Section } from './courses';
import type { DraftArea, StoredFile } from './files';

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
  phoneCodes: PhoneCode[];
  mailKeys: MailKey[];
  outbox: SentMessage[];
  captchas: CaptchaChallenge[];
  categories: Category[];
  courses: Course[];
  enrolments: Enrolment[];
  entrances: CourseEntrance[];
  sections: Section[];
  modules: Module[];
  completions: Completion[];
  groups: CourseGroup[];
  files: StoredFile[];
  drafts: DraftArea[];
  comments: Comment[];
  views: View[];
}
