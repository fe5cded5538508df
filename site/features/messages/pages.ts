/*
 * Shows messages in the browser at a single address, behind greet, which supplies the account. The
 * same functions feed these pages and the calls of the app, so both show the same messages in the
 * same order.
 */
import type { Hono } from 'hono';
import { html, raw } from 'hono/html';
import type { Visitor } from '../../course-access';
import { type Markup, page } from '../../pages/layout';
import { greet } from '../../pages/sign-in';
import type { SiteState } from '../../state';
import { conversationsOf, describeMessage, messagesWith } from './conversations';

/** The conversations of the user, or the one with the user whom the address names. */
export function addMessagePages(app: Hono, site: SiteState): void {
  app.on(['GET', 'POST'], '/message/index.php', (context) =>
    greet(site, context, (account) => {
      // Without an id, or with one that is not a number, this is NaN, which like 0 leads to the
      // list of conversations.
      const userid = Number(context.req.query('id'));
      const rows = userid ? listMessages({ site, account }, userid) : listConversations({ site, account });
      return context.html(
        page(
          site,
          'Messages',
          html`<ul>
            ${rows}
          </ul>`,
        ),
      );
    }),
  );
}

function listConversations(visitor: Visitor): Markup[] {
  // Here message.user is the other person, so the link opens the conversation with them.
  return conversationsOf(visitor).map(
    ({ fullname, message }) => html`<li><a href="/message/index.php?id=${message.user}">${fullname}</a></li>`,
  );
}

function listMessages(visitor: Visitor, userid: number): Markup[] {
  const messages = messagesWith(visitor, userid).map((message) => describeMessage(visitor.site, message));
  // The text is already escaped markup from describeMessage and would show its tags if it were
  // escaped again; the name is plain and is escaped here.
  return messages.map(({ userfromfullname, text }) => html`<li>${userfromfullname}: ${raw(text)}</li>`);
}
