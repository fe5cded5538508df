/*
 * Answers which events a user finds in the calendar. The events in `PLANS` are seeded once into
 * the records, while the dates of activities are looked up again at each request. Both are brought
 * into one shape, stored events only after a check that they concern the user, and are then picked
 * by id or by window and kind. Plans name their owners, so courses, groups and categories must be
 * in the records before `seed` runs.
 */
import type { CalendarEvent } from '@contract/calendar';
import type { UnixSeconds } from '@contract/common';
import { z } from 'zod';
import { type DatedActivity, findActivityDates } from '../activity-dates';
import { mayVisit, roleIn } from '../course-access';
import { type UserCall, id } from '../functions/define';
import { LENA, MARTA } from '../seed/course-plans';
import type { KeepingFeature } from './feature';

/** Whose event it is: for the others the field is 0. */
type Owner = Pick<CalendarEvent, 'userid' | 'courseid' | 'groupid' | 'categoryid'>;

/**
 * `type` decides which owner fields count. A group event carries its `courseid` too, because
 * teachers of that course may see it.
 */
interface StoredEvent extends Owner {
  id: number;
  type: 'user' | 'site' | 'course' | 'group' | 'category';
  name: string;
  description: string;
  timestart: UnixSeconds;
  /** Seconds. */
  timeduration: number;
}

interface Plan {
  type: StoredEvent['type'];
  /** Id of the user, else the name of the course, the group or the category. */
  owner?: number | string;
  name: string;
  about?: string;
  /** Days from today, and the time of day. */
  at: readonly [days: number, hours: number, minutes?: number];
  hours?: number;
}

const HOUR = 60 * 60;
const DAY = 24 * HOUR;
const NOBODY: Owner = { userid: 0, courseid: 0, groupid: 0, categoryid: 0 };
const POND = 'Biology: Life in the pond';

/**
 * The place in this list becomes the id, counted from 1: an entry put in the middle shifts the ids
 * after it.
 */
const PLANS: readonly Plan[] = [
  {
    type: 'user',
    owner: LENA,
    name: 'Return the library books',
    about: '<p>All three. The blue one is late.</p>',
    at: [1, 15],
  },
  {
    type: 'course',
    owner: POND,
    name: 'Water samples at the pond',
    about: '<p>We meet at the gate. Bring <strong>boots</strong> and your jar with its label.</p>',
    at: [2, 10, 15],
    hours: 2,
  },
  {
    type: 'group',
    owner: 'North bank',
    name: 'North bank counts frogs',
    about: '<p>Torches are in the lab.</p>',
    at: [4, 19],
    hours: 1,
  },
  { type: 'group', owner: 'South bank', name: 'South bank counts frogs', at: [5, 19], hours: 1 },
  { type: 'user', owner: MARTA, name: 'Order new nets', at: [3, 8] },
  {
    type: 'site',
    name: 'Summer concert in the hall',
    about: '<p>The choir, both bands, and a surprise on the organ. Families are welcome; doors open at six.</p>',
    at: [9, 18, 30],
    hours: 2,
  },
  {
    type: 'category',
    owner: 'Sciences',
    name: 'Science fair: tables and posters',
    about: '<p>Everybody with a project gets a table. Posters hang from Monday on.</p>',
    at: [16, 9],
    hours: 6,
  },
  {
    type: 'course',
    owner: POND,
    name: 'Excursion to the reed lake',
    about: '<p>Back by five. Packed lunch.</p>',
    at: [38, 8],
    hours: 9,
  },
  { type: 'site', name: 'First day of the holidays', at: [67, 0], hours: 24 },
];

export const calendarFeature: KeepingFeature<{ calendarEvents: StoredEvent[] }> = {
  functions: {
    core_calendar_get_calendar_events: {
      params: {
        options: z
          .object({ userevents: z.literal([0, 1]), siteevents: z.literal([0, 1]), timestart: id, timeend: id })
          .optional(),
        events: z.object({
          courseids: z.array(id).optional(),
          groupids: z.array(id).optional(),
          eventids: z.array(id).optional(),
        }),
      },
      answer({ options, events: { courseids = [], groupids = [], eventids } }, call) {
        const { records } = call.site;
        // An id tells nothing of its course, so a search by `eventids` has to go through the dates
        // of all courses.
        const everyCourse = records.courses.map((course) => course.id);
        const all = [
          ...records.calendarEvents.filter((event) => concerns(call, event)).map(describe),
          ...findActivityDates(call, eventids ? everyCourse : courseids).map(describeDate),
        ];
        // Ids win over everything else: window, kinds and order in time are not applied. An empty
        // list counts as given and finds nothing.
        if (eventids) {
          return { events: all.filter((event) => eventids.includes(event.id)) };
        }
        const { userevents = 0, siteevents = 0, timestart = 0, timeend = Infinity } = options ?? {};
        // `??` passes on only what the table lacks. A user event with `userevents` 0 stays
        // unwanted and does not fall through, while `course` and activity types such as `close` go
        // by `courseids`.
        const isWanted = ({ eventtype, courseid, groupid }: CalendarEvent) =>
          ({ user: userevents, site: siteevents, group: groupids.includes(groupid), category: 1 })[eventtype] ??
          courseids.includes(courseid);
        // An event that has begun still counts: one from 10:15 to 12:15 is found by a window
        // starting at 12:15, but not by one ending at 10:15.
        return {
          events: all
            .filter((event) => event.timestart < timeend && event.timestart + event.timeduration >= timestart)
            .filter(isWanted)
            .sort((a, b) => a.timestart - b.timestart),
        };
      },
    },
  },

  seed({ now, records: { courses, groups, categories } }) {
    // Midnight in UTC: 200000 gives 200000 - 27200 = 172800. The hours in the plans are therefore
    // UTC too.
    const today = now - (now % DAY);
    // All rows are filled for each plan though one is returned, so `Number` may give NaN in a row
    // nobody reads. A name without a match leaves undefined in place of an id, so plans have to
    // follow a renamed course, group or category.
    const ownerOf = ({ type, owner }: Plan): Partial<Owner> => {
      const group = groups.find(({ name }) => name === owner);
      const owners = {
        user: { userid: Number(owner) },
        site: { courseid: courses[0].id },
        course: { courseid: courses.find(({ fullname }) => fullname === owner)?.id },
        group: { courseid: group?.courseid, groupid: group?.id },
        category: { categoryid: categories.find(({ name }) => name === owner)?.id },
      };
      return owners[type];
    };
    const calendarEvents = PLANS.map((plan, index) => {
      const {
        type,
        name,
        about: description = '',
        at: [days, hours, minutes = 0],
        hours: length = 0,
      } = plan;
      // For `[2, 10, 15]` this is today + 172800 + 36000 + 900 = today + 209700.
      const timestart = today + days * DAY + hours * HOUR + minutes * 60;
      return {
        ...NOBODY,
        ...ownerOf(plan),
        id: index + 1,
        type,
        name,
        description,
        timestart,
        timeduration: length * HOUR,
      };
    });
    return { calendarEvents };
  },
};

/** Whether it is for the user to see. */
function concerns(call: UserCall, { type, userid, courseid, groupid, categoryid }: StoredEvent): boolean {
  const { courses, groups, categories } = call.site.records;
  const isMember = () => groups.some((group) => group.id === groupid && group.userids.includes(call.account.id));
  // Climbs from a course's category through its parents until the event's category is met; a
  // parent of 0 ends the climb. Parents must not form a loop.
  const isBelow = (category: number): boolean =>
    category === categoryid || categories.some(({ id, parent }) => id === category && parent > 0 && isBelow(parent));
  // The rows are functions, so only the check for this type runs. Teachers see the group events of
  // their course without being members.
  return {
    user: () => userid === call.account.id,
    site: () => true,
    course: () => courses.some((course) => course.id === courseid && mayVisit(call, course)),
    group: () => isMember() || roleIn(call, courseid) === 'teacher',
    category: () => courses.some((course) => roleIn(call, course.id) && isBelow(course.category)),
  }[type]();
}

const NO_ACTIVITY = { instance: 0, modulename: '' };

function describe({ type, ...event }: StoredEvent): CalendarEvent {
  return { ...COMMON, ...event, ...NO_ACTIVITY, eventtype: type, uuid: `event-${event.id}` };
}

/**
 * The module's `courseid` comes after `NOBODY` and replaces its zero. Having no duration, a date
 * is found from `timestart` up to, but not including, `timeend`.
 */
function describeDate({ id, type, time, module }: DatedActivity): CalendarEvent {
  const { name, description, courseid, instance, modname: modulename } = module;
  const dated = { eventtype: type, timestart: time, timeduration: 0, uuid: `event-${id}` };
  return { ...COMMON, ...NOBODY, ...dated, id, name, description, courseid, instance, modulename };
}

const COMMON = { format: 1, timemodified: 0, repeatid: 0, visible: 1, sequence: 1, subscriptionid: 0 } as const;
