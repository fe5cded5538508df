/*
 * Renders courses, activities, participants and profiles as simple pages. Each route looks up its
 * records and hands `show` a course, which may be missing, with a title and a function for the
 * content. `show` has `greet` find the account, checks that it may visit the course, and only then
 * calls that function. The routes accept POST because the sign-in form posts to the address of the
 * page it stands in for.
 */
import { type Context, Hono } from 'hono';
import { html, raw } from 'hono/html';
import { mayVisit } from '../course-access';
import { outcome } from '../failure';
import { findUser, participantsOf } from '../functions/users';
import type { Account } from '../records/accounts';
import type { Course } from '../records/courses';
import type { SiteState } from '../state';
import { type Markup, page } from './layout';
import { greet } from './sign-in';

/** Plain pages of courses and activities, for what the app leaves to the browser. */
export function itemPages(site: SiteState): Hono {
  const pages = new Hono();

  pages.on(['GET', 'POST'], '/course/view.php', (context) => {
    const course = findCourse(site, Number(context.req.query('id')));
    // Without a course the id is undefined and matches no module; the empty list is never shown,
    // as `show` refuses first.
    const modules = site.records.modules.filter(({ courseid }) => courseid === course?.id);
    const rows = modules.map(
      ({ id, modname, name }) => html`<li><a href="/mod/${modname}/view.php?id=${id}">${name}</a></li>`,
    );
    return show(
      site,
      context,
      course,
      course?.fullname,
      () =>
        html`${raw(course?.summary ?? '')}
          <ul>
            ${rows}
          </ul>`,
    );
  });

  pages.on(['GET', 'POST'], '/mod/:modname/view.php', (context) => {
    const { modname } = context.req.param();
    const id = Number(context.req.query('id'));
    // Both parts of the address have to fit: the id of a quiz under the name of another activity
    // finds nothing.
    const module = site.records.modules.find((candidate) => candidate.id === id && candidate.modname === modname);
    const course = findCourse(site, module?.courseid);
    const link = html`<p><a href="/course/view.php?id=${course?.id}">${course?.fullname}</a></p>`;
    // A course is found here only through a module, and `show` calls the function only with a
    // course. That is why `module!` holds inside.
    return show(site, context, course, module?.name, (account) => {
      // More than one feature can add to the page of an activity. Those without a page for this
      // `modname` give undefined, which the template leaves out.
      const more = site.features.map(({ pages }) => pages?.[modname]?.({ site, account }, module!));
      return html`${link}${raw(module?.description ?? '')}${more}`;
    });
  });

  pages.on(['GET', 'POST'], '/user/index.php', (context) => {
    const course = findCourse(site, Number(context.req.query('id')));
    const rows = participantsOf(site, course?.id).map(
      ({ id, firstname, lastname }) =>
        html`<li><a href="/user/view.php?id=${id}&course=${course?.id}">${firstname} ${lastname}</a></li>`,
    );
    return show(
      site,
      context,
      course,
      `Participants of ${course?.fullname}`,
      () =>
        html`<ul>
          ${rows}
        </ul>`,
    );
  });

  // Matches both view.php and profile.php under /user/.
  pages.on(['GET', 'POST'], '/user/:page{(view|profile)\\.php}', (context) => {
    const userid = Number(context.req.query('id'));
    // A missing course gives NaN, which like 0 falls back to the site home.
    const courseid = Number(context.req.query('course')) || site.settings.sitehomeid;
    return show(site, context, findCourse(site, courseid), 'Profile', (account) => {
      const answer = outcome(() => findUser({ site, account }, userid, courseid));
      // Whatever carries a `kind` is taken for a refusal, and anything else for the account to
      // show.
      if ('kind' in answer) {
        return html`<p>You may not see this profile.</p>`;
      }
      const { firstname, lastname, description } = answer as Account;
      return html`<h2>${firstname} ${lastname}</h2>
        ${raw(description)}`;
    });
  });
  return pages;
}

/**
 * An undefined id or NaN equals no course id, so callers may pass on what they failed to find.
 */
function findCourse({ records }: SiteState, courseid?: number): Course | undefined {
  return records.courses.find(({ id }) => id === courseid);
}

/** Only those who may come into the course see its pages. */
function show(
  site: SiteState,
  context: Context,
  course: Course | undefined,
  title = '',
  content: (account: Account) => Markup,
): Promise<Response> {
  return greet(site, context, (account) => {
    // A missing course and a closed one get the same 404, so nobody learns from it which courses
    // exist.
    if (!course || !mayVisit({ site, account }, course)) {
      const hint = html`<p>It does not exist, or you are not in its course.</p>`;
      return context.html(page(site, 'You cannot open this page', hint), 404);
    }
    const who = html`<p class="quiet">Signed in as ${account.firstname} ${account.lastname}</p>`;
    return context.html(page(site, title, html`${content(account)}${who}`));
  });
}
