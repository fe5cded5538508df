/*
 * Signs people in with a password and remembers their window in a cookie. `signIn` shows the form,
 * checks what comes back and redirects to wherever `next` says; the launch route and `greet`
 * differ only in the `next` they give it. Both call `rememberWindow` in there, so no cookie is set
 * before the password was right. The window route takes a key instead of a password.
 */
import { type Context, Hono } from 'hono';
import { getCookie, setCookie } from 'hono/cookie';
import { html } from 'hono/html';
import {
  SignInRefused,
  checkPassword,
  checkService,
  findWindowUser,
  makeSignInCode,
  openWindowSession,
  useWindowKey,
} from '../sign-in';
import type { Account } from '../records/accounts';
import type { SiteState } from '../state';
import { page, signInPage } from './layout';

/** Signing in from a browser window, and what belongs to it. */
export function signInPages(site: SiteState): Hono {
  const pages = new Hono();

  pages.on(['GET', 'POST'], '/login/launch', (context) => {
    const { service = '', passport, provider, return: back = '' } = context.req.query();
    const identity = site.settings.identityproviders.find(({ id }) => id === provider);
    // The sign-in code is added to this address, so its origin has to be one of the app's. An
    // empty or broken address fails `canParse` before `new URL` could throw.
    const fromApp = URL.canParse(back) && site.appOrigins.includes(new URL(back).origin);
    // No provider at all is fine and means the school account; one that the settings do not list
    // is refused.
    if (!passport || !fromApp || (provider && !identity)) {
      const hint = html`<p>Please go back to the app and try again.</p>`;
      return context.html(page(site, 'This sign-in is not complete', hint), 400);
    }
    const title = `Sign in with your ${identity?.name ?? 'school account'}`;
    return signIn(site, context, title, (userid) => {
      // Stands first, so that if it throws, there is neither a cookie nor a code. It runs within
      // the `try` of `signIn`, where a `SignInRefused` turns into a message above the form.
      checkService(site, service);
      rememberWindow(site, context, userid);
      const address = new URL(back);
      // `set` keeps the other parameters of the address and replaces a code that is already there.
      address.searchParams.set('code', makeSignInCode(site, userid, service, passport));
      address.searchParams.set('passport', passport);
      return address.href;
    });
  });

  pages.get('/login/window', (context) => {
    const key = useWindowKey(site, context.req.query('key') ?? '');
    if (!key) {
      const hint = html`<p>Please open the page from the app again.</p>`;
      return context.html(page(site, 'This address was used already', hint), 403);
    }
    // Passing the token ties the session to that of the app.
    rememberWindow(site, context, key.userid, key.token);
    return context.redirect(key.url);
  });

  pages.get('/login/forgotten', (context) => {
    const { supportname, supportemail } = site.settings;
    const help = html`
      <p>Your teachers and the ${supportname} can give you a new one. Please come by, or write to us:</p>
      <p><a href="mailto:${supportemail}">${supportemail}</a></p>
    `;
    return context.html(page(site, 'Forgotten your password?', help));
  });
  return pages;
}

/** Shows the form, and once it is filled in rightly goes to the address that `next` gives. */
export async function signIn(
  site: SiteState,
  context: Context,
  title: string,
  next: (userid: number) => string,
): Promise<Response> {
  if (context.req.method !== 'POST') {
    return context.html(signInPage(site, title));
  }
  const { username, password } = await context.req.parseBody<Record<string, string>>();
  try {
    const { id } = checkPassword(site, username, password);
    // With 303 the browser follows with a GET, so the password is not posted on to the next
    // address.
    return context.redirect(next(id), 303);
  } catch (error) {
    if (error instanceof SignInRefused) {
      return context.html(signInPage(site, title, error.message, username));
    }
    // Only refusals are for the user to read; other errors go on to the caller.
    throw error;
  }
}

/**
 * Without the path the cookie would hold only below /login, and the course pages would not get it.
 * `Lax` still sends it when a link from elsewhere opens a page, but not with a form posted from
 * another site.
 */
export function rememberWindow(site: SiteState, context: Context, userid: number, token?: string): void {
  setCookie(context, 'window', openWindowSession(site, userid, token), { httpOnly: true, sameSite: 'Lax', path: '/' });
}

/** Asks who is there before it shows a page. */
export async function greet(
  site: SiteState,
  context: Context,
  show: (account: Account) => Response | Promise<Response>,
): Promise<Response> {
  const account = findWindowUser(site, getCookie(context, 'window'));
  if (account) {
    return show(account);
  }
  // Returns to the address that was asked for. On that second request the cookie is there,
  // `findWindowUser` can find the account, and `show` runs.
  return signIn(site, context, `Sign in to ${site.settings.sitename}`, (userid) => {
    rememberWindow(site, context, userid);
    return context.req.url;
  });
}
