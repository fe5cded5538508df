/*
 * Offers a course for a price and enrols whoever takes it. Both routes run inside `greet`, so
 * their handlers always have an account, and both look the offer up with `findOffer`. The form on
 * the first page posts to the second route, which adds the enrolment and leads on to the course.
 */
import { Hono } from 'hono';
import { html, raw } from 'hono/html';
import { roleIn } from '../course-access';
import type { SiteState } from '../state';
import { page } from './layout';
import { greet } from './sign-in';

/** Where the user pays for a course. The page of the payment leads on to the course. */
export function enrolmentPages(site: SiteState): Hono {
  const pages = new Hono();
  // A hidden course counts as none. Without a course there is no way in either, since no entrance
  // has an undefined course id.
  const findOffer = (courseid: number) => {
    const { courses, entrances } = site.records;
    const course = courses.find(({ id, visible }) => id === courseid && visible);
    return { course, way: entrances.find((other) => other.courseid === course?.id && other.type === 'paypal') };
  };

  // POST is needed too: the sign-in form that `greet` may show posts to this same address.
  pages.on(['GET', 'POST'], '/enrol/index.php', (context) =>
    greet(site, context, () => {
      const { course, way } = findOffer(Number(context.req.query('id')));
      if (!course) {
        return context.html(page(site, 'There is no such course', html``), 404);
      }
      const pay = html`
        <form method="post" action="/enrol/paypal/return.php?id=${course.id}">
          <button>Pay ${way?.price} with PayPal</button>
        </form>
      `;
      const hint = html`<p>You can join this course in the app.</p>`;
      // The summary is markup, so `raw` keeps the template from escaping it.
      return context.html(page(site, course.fullname, html`${raw(course.summary)}${way ? pay : hint}`));
    }),
  );

  pages.post('/enrol/paypal/return.php', (context) =>
    greet(site, context, (account) => {
      const { course, way } = findOffer(Number(context.req.query('id')));
      if (!course || !way) {
        return context.html(page(site, 'There is nothing to pay here', html``), 404);
      }
      // Whoever has a role already keeps it: a teacher does not become a student, and a form sent
      // twice adds no second enrolment.
      if (!roleIn({ site, account }, course.id)) {
        site.records.enrolments.push({ courseid: course.id, userid: account.id, role: 'student' });
      }
      const next = `/course/view.php?id=${course.id}`;
      // Moves on by itself after two seconds; the link is for those who do not want to wait.
      const thanks = html`
        <p>You have paid ${way.price}. <a href="${next}">Go to the course</a></p>
        <meta http-equiv="refresh" content="2;url=${next}" />
      `;
      return context.html(page(site, 'Thank you', thanks));
    }),
  );
  return pages;
}
