/*
 * Serves the pages behind mailed links, along with a listing of the outbox that `deliver` fills.
 * The two routes with a key take the same path: they look the key up for their own purpose, then
 * its account, and go to `refuseKey` if either is missing. Only after that do they use up the key
 * and change the account. The age route asks for no key and only answers with a page.
 */
import { type Context, Hono } from 'hono';
import { html } from 'hono/html';
import { findMailKey, useMailKey } from '../accounts/mail-keys';
import { changePassword, isStrong } from '../accounts/passwords';
import { isMinor } from '../accounts/sign-up';
import type { SiteState } from '../state';
import { type Markup, page } from './layout';

/** Where the links of the site's mails lead, and the mails themselves. */
export function accountPages(site: SiteState): Hono {
  const pages = new Hono();

  pages.get('/outbox', (context) => {
    // The browser loads the page again every five seconds, so new mails appear without any script.
    context.header('Refresh', '5');
    return context.html(page(site, 'Messages that the site would send', listMessages(site)));
  });

  pages.get('/login/confirm', (context) => {
    const key = findMailKey(site, 'confirm', context.req.query('key'));
    // Without a key there is no account either, so the one check below covers both.
    const account = key && site.account(key.userid);
    if (!account) {
      return refuseKey(site, context);
    }
    // Comes after the check, so a refused link changes nothing.
    useMailKey(site, key);
    account.confirmed = true;
    const { redirect } = key;
    // `canParse` goes first because `new URL` throws on text that is no full address. An origin is
    // scheme, host and port together, so the same host on another port gets the plain page below
    // instead.
    if (redirect && URL.canParse(redirect) && new URL(redirect).origin === new URL(site.address).origin) {
      return context.redirect(redirect);
    }
    return context.html(page(site, 'Your account is confirmed', html`<p>You can log in in the app now.</p>`));
  });

  // The form has no address of its own, so it posts back here with the key still in the query.
  pages.on(['GET', 'POST'], '/login/password', async (context) => {
    const key = findMailKey(site, 'password', context.req.query('key'));
    const account = key && site.account(key.userid);
    if (!account) {
      return refuseKey(site, context);
    }
    const { password = '' } = await context.req.parseBody<Record<string, string>>();
    if (!isStrong(password)) {
      // A first visit shows the rules quietly; after a POST the same rules turn red, because the
      // password did not meet them.
      return context.html(page(site, 'Choose a new password', passwordForm(site, context.req.method === 'POST')));
    }
    // A weak password has returned by now, so the same link can still serve for another try.
    useMailKey(site, key);
    changePassword(site, account, password);
    return context.html(page(site, 'Your password is changed', html`<p>You can log in with it now.</p>`));
  });

  pages.on(['GET', 'POST'], '/login/verify_age_location.php', async (context) => {
    const { age, country = '' } = await context.req.parseBody<Record<string, string>>();
    const { supportname, supportemail } = site.settings;
    // The age arrives as text: "0" counts as an answer and goes on to the check, while a missing
    // or empty one brings the form.
    if (!age) {
      return context.html(page(site, 'Your age and your country', ageForm(site)));
    }
    const isTooYoung = isMinor(site, Number(age), country);
    const hint = isTooYoung
      ? html`<p>You are too young to sign up by yourself. Please ask your parents to write to us:</p>
          <p><a href="mailto:${supportemail}">${supportname}</a></p>`
      : html`<p>You can sign up in the app.</p>`;
    return context.html(page(site, isTooYoung ? 'Please ask your parents' : 'Welcome', hint));
  });
  return pages;
}

/**
 * One answer for a missing key and a missing account, so the page does not tell which it was.
 */
function refuseKey(site: SiteState, context: Context): Response | Promise<Response> {
  const hint = html`<p>It was used already, or it is too old.</p>`;
  return context.html(page(site, 'This link is no longer valid', hint), 403);
}

function listMessages({ records }: SiteState): Markup {
  // `toReversed` copies, so the outbox keeps its order while the newest mail stands on top. Times
  // are in seconds and `Date` wants milliseconds. The group in the pattern makes `split` keep the
  // addresses: a title, a line break and an address give the title, the address and an empty rest,
  // and the address becomes a link.
  const rows = records.outbox.toReversed().map(
    ({ to, text, time }) => html`
      <li>
        <p class="quiet">${to}, ${new Date(time * 1000).toLocaleTimeString('en-GB')}</p>
        <p>
          ${text.split(/(https?:\S+)/).map((part) => (URL.canParse(part) ? html`<a href="${part}">${part}</a>` : part))}
        </p>
      </li>
    `,
  );
  return rows.length
    ? html`<ul>
        ${rows}
      </ul>`
    : html`<p>None yet. They appear here by themselves.</p>`;
}

function passwordForm({ settings }: SiteState, wasWeak: boolean): Markup {
  return html`
    <p class="${wasWeak ? 'error' : 'quiet'}">${settings.passwordpolicy}</p>
    <form method="post">
      <label>New password <input name="password" type="password" autocomplete="new-password" required /></label>
      <button>Save</button>
    </form>
  `;
}

function ageForm({ settings }: SiteState): Markup {
  const names = new Intl.DisplayNames('en', { type: 'region' });
  // The first option is the one chosen beforehand, hence the site's own country. "*" has to go,
  // because `names.of` throws on what is not formed like a region code.
  const countries = [settings.country ?? 'GB', ...Object.keys(settings.agesofconsent).filter((code) => code !== '*')];
  return html`
    <form method="post">
      <label>How old are you? <input name="age" type="number" min="0" required /></label>
      <label>
        Where do you live?
        <select name="country">
          ${countries.map((code) => html`<option value="${code}">${names.of(code)}</option>`)}
          <option value="">Another country</option>
        </select>
      </label>
      <button>Continue</button>
    </form>
  `;
}
