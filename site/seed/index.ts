import type { UnixSeconds } from '@contract/common';
import type { SiteRecords } from '../records';
import { seedAccounts } from './accounts';
import { seedCourses } from './courses';
import { SeedFiles } from './files';

/** A small school in the middle of its year. */
export function seedRecords(address: string, now: UnixSeconds): SiteRecords {
  const files = new SeedFiles(address, now);
  return {
    accounts: seedAccounts(files),
    tokens: [],
    signInCodes: [],
    windowKeys: [],
    windowSessions: [],
    ...seedCourses(files, now),
    files: files.all,
    views: [],
  };
}
