import { z } from 'zod';
import { refuse } from '../failure';
import type { SiteState } from '../state';
import { type SiteHandlers, id } from './define';

export const notificationFunctions = {
  core_notification_get_notifications: {
    params: { read: z.boolean(), from: id, limit: z.int().positive() },
    answer({ read, from, limit }, { site, account }) {
      const own = site.records.notifications
        .filter(({ userid, timeread }) => userid === account.id && timeread > 0 === read)
        .sort((one, other) => other.timecreated - one.timecreated || other.id - one.id);
      return {
        notifications: own.slice(from, from + limit).map(({ userid: _, text, url, ...notification }) => ({
          ...notification,
          ...senderOf(site, notification.useridfrom),
          mobiletext: text,
          contexturl: url,
        })),
        total: own.length,
      };
    },
  },
  core_notification_mark_notification_read: {
    params: { notificationid: id },
    answer({ notificationid }, { site, account }) {
      const found = site.records.notifications.find((own) => own.id === notificationid && own.userid === account.id);
      if (!found) {
        refuse('notfound', 'There is no such notification.');
      }
      found.timeread ||= site.now();
      return { status: true };
    },
  },
} satisfies SiteHandlers;

/** Also of somebody who has left the school. */
function senderOf(site: SiteState, userid: number): { userfromfullname: string; profileimageurlfrom: string } {
  const sender = site.records.accounts.find((account) => account.id === userid);
  return {
    userfromfullname: sender ? `${sender.firstname} ${sender.lastname}` : '',
    profileimageurlfrom: sender?.pictureurl ?? '',
  };
}
