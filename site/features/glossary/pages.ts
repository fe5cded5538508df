/*
 * Serves the web page of one glossary entry. After sign-in the entry is looked up for that
 * account, approved if a teacher asked for it, and then drawn, so the page already shows the new
 * state.
 */
import type { Hono } from 'hono';
import { html, raw } from 'hono/html';
import { roleIn } from '../../course-access';
import { outcome } from '../../failure';
import { page } from '../../pages/layout';
import { greet } from '../../pages/sign-in';
import type { SiteState } from '../../state';
import { openEntry } from './entries';

/** An entry, which teachers approve there. Signing in posts to the same address. */
export function addGlossaryPages(app: Hono, site: SiteState): void {
  app.on(['GET', 'POST'], '/mod/glossary/showentry.php', (context) =>
    greet(site, context, (account) => {
      const { eid, approve } = context.req.query();
      const visitor = { site, account };
      // A refusal comes back as an object with a "kind", a success as an array, which has no such
      // key. Whatever the kind, the answer is a 404.
      const opened = outcome(() => openEntry(visitor, Number(eid)));
      if ('kind' in opened) {
        return context.html(page(site, 'You cannot open this page', html`<p>There is no such entry.</p>`), 404);
      }
      const [{ module }, entry] = opened as ReturnType<typeof openEntry>;
      const isTeacher = roleIn(visitor, module.courseid) === 'teacher';
      // Any non-empty value counts, even "0", as it is a string. Approving again moves
      // timemodified again.
      if (approve && isTeacher) {
        Object.assign(entry, { approved: 1, timemodified: site.now() });
      }
      const link = html`<p><a href="?eid=${entry.id}&approve=1">Approve</a></p>`;
      // The definition is markup, so raw keeps it from being escaped.
      const content = html`${raw(entry.definition)} ${!entry.approved && isTeacher ? link : ''}`;
      return context.html(page(site, entry.concept, content));
    }),
  );
}
