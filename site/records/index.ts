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
import type { Category, Completion, Course, CourseEntrance, CourseGroup, Enrolment, Module, Section } from './courses';
import type { DraftArea, StoredFile } from './files';
import type { GradeCategory } from './grades';
import type { Device, Notification, Preference } from './notifications';

/** One view that a log function recorded. */
export interface View {
  function: string;
  userid: number;
  args: object;
  time: UnixSeconds;
}

/** What the site itself stands on. */
export interface BaseRecords {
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
  gradeCategories: GradeCategory[];
  files: StoredFile[];
  drafts: DraftArea[];
  views: View[];
  notifications: Notification[];
  preferences: Preference[];
  devices: Device[];
}

/** Everything that the site keeps. It begins with the seed and lives as long as the site runs. Features add their lists. */
export interface SiteRecords extends BaseRecords {}
