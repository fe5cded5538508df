import { refuse } from './failure';
import type { Account, Token, WindowKey, WindowSession } from './records/accounts';
import type { SiteState } from './state';

/** The service that tokens are made for while the site has no plug-in with one of its own. */
export const APP_SERVICE = 'mobile_app';

const CODE_SECONDS = 300;
const KEY_SECONDS = 60;

export class SignInRefused extends Error {
  constructor(
    readonly errorcode: string,
    message: string,
  ) {
    super(message);
  }
}

export function checkPassword({ records }: SiteState, username: string, password: string): Account {
  const name = username.trim().toLowerCase();
  const account = records.accounts.find((candidate) => candidate.username === name && !candidate.deleted);
  if (account?.password !== password) {
    throw new SignInRefused('invalidlogin', 'That user name and password do not match. Please try again.');
  }
  if (!account.confirmed) {
    throw new SignInRefused('notconfirmed', 'Your account is not confirmed yet. Please confirm it first.');
  }
  return account;
}

export function checkService({ settings }: SiteState, service: string): void {
  if (service !== APP_SERVICE && service !== settings.service) {
    throw new SignInRefused('servicenotavailable', 'This site does not offer the service that the app asks for.');
  }
}

export function makeToken({ records }: SiteState, userid: number, service: string): Token {
  const token = { token: secret(), privatetoken: secret(), filekey: secret(), userid, service };
  records.tokens.push(token);
  return token;
}

/** The file key and the windows that the token has signed in know it no more either. */
export function endToken({ records, pushLane }: SiteState, { token }: Token): void {
  records.tokens = records.tokens.filter((own) => own.token !== token);
  pushLane.hangUp(token);
}

export function makeSignInCode(site: SiteState, userid: number, service: string, passport: string): string {
  const code = secret();
  site.records.signInCodes.push({ code, passport, userid, service, expires: site.now() + CODE_SECONDS });
  return code;
}

/** The first try uses a code up, whatever comes of it. */
export function useSignInCode(site: SiteState, code: string, passport: string): Token {
  const found = take(site.records.signInCodes, (candidate) => candidate.code === code);
  if (found?.passport !== passport || found.expires < site.now()) {
    refuse('invalidkey', 'This sign-in is no longer valid. Please sign in again.');
  }
  return makeToken(site, found.userid, found.service);
}

export function makeWindowKey(site: SiteState, { token, userid }: Token, url: string): string {
  const key = secret();
  site.records.windowKeys.push({ key, userid, token, url, expires: site.now() + KEY_SECONDS });
  return key;
}

export function useWindowKey(site: SiteState, key: string): WindowKey | undefined {
  const found = take(site.records.windowKeys, (candidate) => candidate.key === key);
  return found && found.expires >= site.now() && isLive(site, found) ? found : undefined;
}

/** Signs a browser window in; gives what its cookie holds. */
export function openWindowSession({ records }: SiteState, userid: number, token?: string): string {
  const id = secret();
  records.windowSessions.push({ id, userid, token });
  return id;
}

/** Who is signed in in the browser window with that cookie. */
export function findWindowUser(site: SiteState, cookie?: string): Account | undefined {
  const session = site.records.windowSessions.find(({ id }) => id === cookie);
  return session && isLive(site, session) ? site.account(session.userid) : undefined;
}

/** What the app has begun with a token ends with it. */
function isLive({ records }: SiteState, { token }: Pick<WindowSession, 'token'>): boolean {
  return token === undefined || records.tokens.some((own) => own.token === token);
}

/** Removes the item from the list and gives it. */
export function take<Item>(list: Item[], matches: (item: Item) => boolean): Item | undefined {
  const index = list.findIndex(matches);
  return index < 0 ? undefined : list.splice(index, 1)[0];
}

export function secret(): string {
  return crypto.randomUUID().replaceAll('-', '');
}
