import type { MobilePlugin, PublicConfig } from '@contract/site';
import type { CoreTableSchema } from '@core/services/database';

/** One stored site and user, as lists show it. */
export interface CoreSiteListEntry {
  id: string;
  siteUrl: string;
  fullName: string;
  siteName: string;
  avatar: string;
}

export interface CoreLoginSiteCheckResult extends Pick<MobilePlugin, 'code' | 'warning'> {
  siteUrl: string;
  service: string;
  config?: PublicConfig;
}

export interface CoreLoginTokenResult {
  token: string;
  siteUrl: string;
  privateToken: string;
}

/** What the site misses in the user's profile, for the dialogs. */
export interface CoreIncompleteProfile {
  /** Translation key. */
  error: string;
  params: { $a: string };
}

/** A row of `SITES_TABLE`. The tokens lie encrypted in the table and are plain in memory. */
export interface CoreSiteRow {
  id: string;
  siteUrl: string;
  token: string;
  /** JSON, as `config`. */
  info: string | null;
  privateToken: string;
  config: string | null;
  loggedOut: number;
}

export const SITES_TABLE: CoreTableSchema = {
  name: 'sites',
  columns: [
    { name: 'id', type: 'TEXT', primaryKey: true },
    { name: 'siteUrl', type: 'TEXT', notNull: true },
    { name: 'token', type: 'TEXT' },
    { name: 'info', type: 'TEXT' },
    { name: 'privateToken', type: 'TEXT' },
    { name: 'config', type: 'TEXT' },
    { name: 'loggedOut', type: 'INTEGER' },
  ],
};

/** Holds one row, with the id 1, while a site is current. */
export const CURRENT_SITE_TABLE: CoreTableSchema = {
  name: 'current_site',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'siteId', type: 'TEXT', notNull: true, unique: true },
  ],
};

/** A session that the account has left here. It waits until the site has heard of that. */
export interface LeftSession {
  /** That of the call which ends it. */
  readonly callid: string;
  readonly siteId: string;
  readonly siteUrl: string;
  /** Encrypted in the table, as those of accounts. */
  readonly token: string;
  /** Milliseconds since 1970. */
  readonly left: number;
}

export const LEFT_SESSIONS: CoreTableSchema = {
  name: 'left_sessions',
  columns: [
    { name: 'callid', type: 'TEXT', primaryKey: true },
    { name: 'siteId', type: 'TEXT' },
    { name: 'siteUrl', type: 'TEXT' },
    { name: 'token', type: 'TEXT' },
    { name: 'left', type: 'INTEGER' },
  ],
};

/** Accounts that have left the device, while something of them may still lie here. */
export const LEFT_ACCOUNTS: CoreTableSchema = {
  name: 'left_accounts',
  columns: [{ name: 'id', type: 'TEXT', primaryKey: true }],
};
