/*
 * Works out what each account has been told so far, from records that are already there. Three
 * sources give pairs of a time and a piece of news: the features, the teachers' grades and the
 * lessons. These are sorted by time once, then dealt out to the accounts they are meant for, cut
 * to the newest and marked as read or unread.
 */
import type { UnixSeconds } from '@contract/common';
import { escapeHtml } from '../escape-html';
import * as features from '../features';
import type { SiteFeature } from '../features/feature';
import { type OldNews, type SeededSite, newsOfGrade } from '../notify';
import type { Notification } from '../records/notifications';

/** The site forgets what is older than the last so many, of which the newest were not read yet. */
const [KEPT, UNREAD] = [75, 45];
/**
 * In seconds, like the times it is added to and taken from.
 */
const DAY = 24 * 60 * 60;

/** What everybody was told in the last weeks. All other records have to be there. */
export function seedNotifications(site: SeededSite, now: UnixSeconds): Notification[] {
  const news = Object.values<SiteFeature>(features).flatMap((feature) => feature.news?.(site) ?? []);
  // Oldest first. The cut below takes the end of the list for the newest, so it depends on this
  // order.
  const all = [...news, ...newsOfTeachersGrades(site, now), ...newsOfLessons(site, now)].sort(
    ([one], [other]) => one - other,
  );
  const notifications = site.records.accounts.flatMap(({ id: userid }) => {
    // Nobody is told of what they did themselves, even when they are among the receivers.
    const own = all.filter(([, { useridfrom, userids }]) => useridfrom !== userid && userids.includes(userid));
    // `length` is that of the cut list. With 75 kept, the first 30 were read a day after they came
    // and the last 45 have 0, for unread. Somebody with 45 or fewer has read none.
    return own.slice(-KEPT).map(([timecreated, { useridfrom, courseid, text, url }], index, { length }) => {
      const timeread = index < length - UNREAD ? timecreated + DAY : 0;
      return { userid, useridfrom, courseid, text, url, timecreated, timeread };
    });
  });
  // Numbered after the lists of all accounts are joined, so an id is unique across the site and
  // not just for one person.
  return notifications.map((notification, index) => ({ id: index + 1, ...notification }));
}

/** Teachers put their lessons into the course day by day. */
function newsOfLessons({ address, records }: SeededSite, now: UnixSeconds): [UnixSeconds, OldNews][] {
  return records.courses.flatMap(({ id: courseid, fullname }) => {
    const people = records.enrolments.filter((own) => own.courseid === courseid);
    const learners = people.filter(({ role }) => role === 'student').map(({ userid }) => userid);
    const teacher = people.find(({ role }) => role === 'teacher');
    // Labels are left out, so they neither make news nor take up a day.
    const lessons = records.modules.filter((module) => module.courseid === courseid && module.modname !== 'label');
    // Days are counted back from the number of lessons, hidden ones included. Ten visible lessons
    // give news from ten days ago up to yesterday. Names are escaped because the text is markup.
    return lessons
      .filter(({ visible }) => visible)
      .map(({ id, modname, name }, index): [UnixSeconds, OldNews] => [
        now - (lessons.length - index) * DAY,
        {
          useridfrom: teacher?.userid ?? 0,
          courseid,
          text: `<p>New in <strong>${escapeHtml(fullname)}</strong>: ${escapeHtml(name)}</p>`,
          url: `${address}/mod/${modname}/view.php?id=${id}`,
          userids: learners,
        },
      ]);
  });
}

/** A grade a day. */
function newsOfTeachersGrades(site: SeededSite, now: UnixSeconds): [UnixSeconds, OldNews][] {
  // Each item takes its course along, since the nested categories are gone after this.
  const items = site.records.gradeCategories.flatMap(({ courseid, items }) =>
    items.map((item) => ({ ...item, courseid, url: `${site.address}/course/view.php?id=${courseid}` })),
  );
  // The day belongs to the item: all its learners hear of it at the same moment, and an item
  // without grades uses up its day silently. Keys of an object are strings, hence the `Number`.
  return items.flatMap(({ given, ...item }, index) =>
    Object.keys(given).map((userid): [UnixSeconds, OldNews] => [
      now - (index + 1) * DAY,
      newsOfGrade(site, { ...item, userid: Number(userid) }),
    ]),
  );
}
