/*
 * Builds the whole set of records with which a site starts, in an order that matters. Accounts and
 * courses come first, then what the features add, then the grades, which look up modules, and last
 * the notifications, which read everything before them. One `SeedFiles` collects files throughout.
 */
import type { UnixSeconds } from '@contract/common';
import * as features from '../features';
import type { BaseRecords, SiteRecords } from '../records';
import { seedAccounts } from './accounts';
import { School } from './courses';
import { SeedFiles } from './files';
import { seedGrades } from './grades';
import { seedNotifications } from './notifications';

/** A small school in the middle of its year. */
export function seedRecords(address: string, now: UnixSeconds): SiteRecords {
  const files = new SeedFiles(address, now);
  const school = new School(files, now);
  // `files.all` is handed over as the array itself, so a file that a feature adds through the same
  // `SeedFiles` later on still shows up here.
  const records: Omit<BaseRecords, 'gradeCategories' | 'notifications'> = {
    accounts: seedAccounts(files, now),
    tokens: [],
    signInCodes: [],
    windowKeys: [],
    windowSessions: [],
    phoneCodes: [],
    mailKeys: [],
    outbox: [],
    captchas: [],
    ...school.records,
    files: files.all,
    drafts: [],
    views: [],
    preferences: [],
    devices: [],
  };
  // Features without a seed give undefined, which `Object.assign` skips. A key that a feature
  // returns replaces the whole list of that name; lists are not joined.
  const all = Object.assign(records, ...Object.values(features).map(({ seed }) => seed?.(school)));
  const seeded = { ...all, gradeCategories: seedGrades(all) };
  return { ...seeded, notifications: seedNotifications({ address, records: seeded }, now) };
}
