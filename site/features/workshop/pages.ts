/*
 * Lets teachers switch the phase of a workshop or allocate its assessments from plain web pages.
 * Both routes hand their change to one shared function, which has the visitor signed in, checks
 * the role, runs the change on the opened workshop and then reads the workshop again to report its
 * phase.
 */
import { html } from 'hono/html';
import type { Context, Hono } from 'hono';
import { outcome } from '../../failure';
import { page } from '../../pages/layout';
import { greet } from '../../pages/sign-in';
import { openModule } from '../../course-access';
import type { SiteState } from '../../state';
import { ALLOCATION_PAGE, SWITCH_PAGE, allocate, phasesOf, switchPhase, titleOf } from './phases';
import type { OpenWorkshop } from './records';
import { isTeacher, readWorkshop } from './rights';

/** What teachers do in a browser. Signing in posts to the same addresses. */
export function addWorkshopPages(app: Hono, site: SiteState): void {
  app.on(['GET', 'POST'], SWITCH_PAGE, (context) =>
    teach(site, context, (workshop) => {
      // A missing parameter gives NaN, which matches no code, so nothing is switched and the page
      // just reports the phase as it is.
      const phase = Number(context.req.query('phase'));
      if (phasesOf(workshop).some(({ code }) => code === phase)) {
        switchPhase(workshop, phase);
      }
    }),
  );
  app.on(['GET', 'POST'], ALLOCATION_PAGE, (context) => teach(site, context, allocate));
}

/** Does it, and shows the workshop as it is then. */
function teach(site: SiteState, context: Context, work: (workshop: OpenWorkshop) => void): Promise<Response> {
  return greet(site, context, (account) => {
    const visitor = { site, account };
    const read = () => readWorkshop(visitor, openModule(visitor, Number(context.req.query('id'))));
    const opened = outcome(read);
    if ('kind' in opened || !isTeacher(opened as OpenWorkshop)) {
      const hint = html`<p>Only the teachers of this workshop can do that.</p>`;
      return context.html(page(site, 'You cannot open this page', hint), 403);
    }
    work(opened as OpenWorkshop);
    // The opened workshop is a copy of the settings, so its phase is still the old one after a
    // switch; only a second read shows the new one.
    const now = read();
    const address = `/mod/workshop/view.php?id=${now.module.id}`;
    const content = html`<p>This workshop is at “${titleOf(now)}” now.</p>
      <p><a href="${address}">See what it is about</a></p>`;
    return context.html(page(site, now.module.name, content));
  });
}
