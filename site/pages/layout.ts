/*
 * Builds the document around every page and the form for signing in. `page` sets title, content
 * and an optional script into one frame with the site's logo; `signInPage` passes its form through
 * it. Plain strings are escaped by the `html` template, while markup goes in as it is, so callers
 * decide with `raw` what counts as markup.
 */
import { html, raw } from 'hono/html';
import type { SiteState } from '../state';

/**
 * Taken from `html` itself, which returns either markup or a promise of it; both can stand inside
 * another template.
 */
export type Markup = ReturnType<typeof html>;

/**
 * `page` inserts this without `raw`, so it gets escaped: quotes, "&" or a ">" selector would reach
 * the browser changed and break their rule.
 */
const STYLE = `
  body { margin: 0; font: 16px/1.5 system-ui, sans-serif; color: #1f2933; background: #eef2f6; }
  header, main { box-sizing: border-box; max-width: 36rem; margin: 0 auto; padding: 1.25rem; }
  header img { display: block; height: 40px; }
  main { background: #fff; border-radius: 12px; }
  h1 { margin: 0 0 .75rem; font-size: 1.5rem; line-height: 1.25; }
  a { color: #1a5394; }
  label { display: block; margin: .75rem 0; }
  input, select { box-sizing: border-box; width: 100%; padding: .6rem; font: inherit; border: 1px solid #7b8794; border-radius: 6px; }
  button { margin-top: .5rem; padding: .6rem 1.5rem; font: inherit; color: #fff; background: #1a5394; border: 0; border-radius: 6px; }
  .cover { width: 100%; border-radius: 8px; }
  .error { color: #a61b1b; }
  .quiet { color: #52606d; }
`;

/** Users have written much of what stands on the pages, so no script runs there but the page's own `script`. */
export function page(
  { settings }: SiteState,
  title: string,
  content: Markup,
  { language = 'en', script = '' } = {},
): Markup {
  // Made anew for each page, so markup written earlier cannot contain it: a script inside a course
  // summary lacks the nonce, and the browser does not run it.
  const nonce = crypto.randomUUID();
  return html`<!doctype html>
    <html lang="${language}">
      <head>
        <meta charset="utf-8" />
        <meta http-equiv="Content-Security-Policy" content="script-src 'nonce-${nonce}'" />
        <meta name="viewport" content="width=device-width" />
        <link rel="icon" href="${settings.compactlogourl ?? 'data:,'}" />
        <title>${title}</title>
        <style>
          ${STYLE}
        </style>
        ${script &&
        html`<script nonce="${nonce}">
          ${raw(script)};
        </script>`}
      </head>
      <body>
        <header><img src="${settings.logourl ?? ''}" alt="${settings.sitename}" /></header>
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </body>
    </html>`;
}

/** Posts the user name and the password to the address that shows it. */
export function signInPage(site: SiteState, title: string, error?: string, username = ''): Markup {
  // After a refusal the user name is filled in again, the password is not.
  const form = html`
    ${error && html`<p class="error" role="alert">${error}</p>`}
    <form method="post">
      <label>User name <input name="username" value="${username}" autocomplete="username" required /></label>
      <label>Password <input name="password" type="password" autocomplete="current-password" required /></label>
      <button>Sign in</button>
    </form>
  `;
  return page(site, title, form);
}
