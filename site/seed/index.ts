import type { UnixSeconds } from '@contract/common';
import type { SiteRecords } from '../records';
import { seedAccounts } from './accounts';
import { seedComments } from './comments';
import { seedCourses } from './courses';
import { SeedFiles } from './files';

/** A small school in the middle of its year. */
export function seedRecords(address: string, now: UnixSeconds): SiteRecords {
  const files = new SeedFiles(address, now);
  const year = seedCourses(files, now);
  return {
    accounts: seedAccounts(files),
    tokens: [],
    signInCodes: [],
    windowKeys: [],
    windowSessions: [],
    phoneCodes: [],
    mailKeys: [],
    outbox: [],
    captchas: [],
    ...year,
    comments: seedComments(year.modules, now),
    files: files.all,
    drafts: [],
    views: [],
  };
}
