import type { UnixSeconds } from '@contract/common';
import type { Notification } from './records/notifications';
import type { SiteState } from './state';

/** What somebody did, and who is told of it. */
export interface News extends Pick<Notification, 'useridfrom' | 'courseid' | 'text' | 'url'> {
  readonly userids: readonly number[];
}

/** What is there before the site starts. */
export type SeededSite = Pick<SiteState, 'address' | 'records'>;

/** Nobody is told what they did themselves. */
export function notify(site: SiteState, { userids, ...news }: News, timecreated: UnixSeconds = site.now()): void {
  const { notifications } = site.records;
  for (const userid of new Set(userids)) {
    if (userid !== news.useridfrom && site.account(userid)) {
      notifications.push({ ...news, id: (notifications.at(-1)?.id ?? 0) + 1, userid, timecreated, timeread: 0 });
    }
  }
}

/** A learner got a grade. `url` is the page on which they find out more. */
export function newsOfGrade(
  { records }: SeededSite,
  { courseid, name, url, userid }: { courseid: number; name: string; url: string; userid: number },
): News {
  const teacher = records.enrolments.find((own) => own.courseid === courseid && own.role === 'teacher');
  const text = `<p>You have a new grade for <strong>${name}</strong>.</p>`;
  return { useridfrom: teacher?.userid ?? 0, courseid, text, url, userids: [userid] };
}
