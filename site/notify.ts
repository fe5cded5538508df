import { md5 } from 'js-md5';
import { escapeHtml } from './escape-html';
import { type NewsKind, processorsFor } from './notification-preferences';
import type { PushMessage } from './push';
import type { Account } from './records/accounts';
import type { Notification } from './records/notifications';
import type { SiteState } from './state';

/** What reaches people on their devices or by e-mail. */
interface Announcement {
  /** Plain text on one line. */
  readonly title: string;
  /** Markup of what a device shows below the title. */
  readonly message: string;
  /** Address of what it is about. */
  readonly url: string;
}

/** What somebody did, and who is told of it. */
export interface News extends Announcement, Pick<Notification, 'useridfrom' | 'courseid' | 'text'> {
  readonly kind: Exclude<NewsKind, 'message'>;
  readonly userids: readonly number[];
}

/** Of what happened long ago only the list tells. */
export type OldNews = Omit<News, 'kind' | 'title' | 'message'>;

/** What is there before the site starts. */
export type SeededSite = Pick<SiteState, 'address' | 'records'>;

/** Whoever was there in the last minutes counts as online. */
const ONLINE = 5 * 60;

/** Nobody is told what they did themselves. */
export function notify(site: SiteState, news: News): void {
  const { notifications } = site.records;
  const { useridfrom, courseid, text, url } = news;
  for (const userid of new Set(news.userids)) {
    const account = site.account(userid);
    if (account && userid !== useridfrom) {
      const id = (notifications.at(-1)?.id ?? 0) + 1;
      notifications.push({ id, userid, useridfrom, courseid, text, url, timecreated: site.now(), timeread: 0 });
      deliver(site, account, news);
    }
  }
}

/** Private messages have a list of their own. */
export function notifyOfMessage(site: SiteState, account: Account, message: Announcement): void {
  deliver(site, account, { ...message, kind: 'message' });
}

/** A learner got a grade. `url` is the page on which they find out more. */
export function newsOfGrade(
  { records }: SeededSite,
  { courseid, name, url, userid }: { courseid: number; name: string; url: string; userid: number },
): News {
  const teacher = records.enrolments.find((own) => own.courseid === courseid && own.role === 'teacher');
  return {
    kind: 'grade',
    title: 'You have a new grade',
    message: `<p>${escapeHtml(name)}</p>`,
    text: `<p>You have a new grade for <strong>${escapeHtml(name)}</strong>.</p>`,
    useridfrom: teacher?.userid ?? 0,
    courseid,
    url,
    userids: [userid],
  };
}

/** To every device on which the user wants to hear of news. */
export function push(site: SiteState, userid: number, { notif, ...texts }: PushMessage, digest?: string): void {
  const account = site.account(userid);
  const additionalData = { site: digest ?? md5(`${site.address}${account?.username}`), notif, foreground: 1 };
  for (const device of site.records.devices.filter((own) => own.userid === userid && own.enable)) {
    site.pushLane.send(device, { ...texts, additionalData });
  }
}

function deliver(
  site: SiteState,
  account: Account,
  { kind, title, message, url }: Announcement & { kind: NewsKind },
): void {
  const isOnline = site.now() - (account.lastaccess ?? 0) < ONLINE;
  const processors = processorsFor({ site, account }, kind, isOnline);
  if (processors.includes('pushlane')) {
    push(site, account.id, { title, message, notif: kind === 'message' ? 0 : 1 });
  }
  if (processors.includes('email')) {
    site.records.outbox.push({ to: account.email, text: `${title}\n${url}`, time: site.now() });
  }
}
