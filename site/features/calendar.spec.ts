/*
 * Calls the calendar function as several users through `site.control` and compares the names of
 * the events that come back. The last part edits a choice's settings in the records and expects
 * the calendar to follow, as those dates are worked out anew for each request.
 */
import type { CalendarEvent } from '@contract/calendar';
import { createSite } from '../app';
import { CHLOE, LENA, MARTA, SAMIR } from '../seed/course-plans';

const DAY = 24 * 60 * 60;

test('everybody finds what concerns them, and the dates of activities follow their settings', () => {
  const site = createSite();
  const { choices, courses, groups, modules } = site.state.records;
  // Asks for every course and group, so a name missing from the answer was held back by the
  // calendar itself.
  const find = (userid: number, from: number, to: number) => {
    const [timestart, timeend] = [from, to].map((days) => site.state.now() + days * DAY);
    const answer = site.control('act', {
      userid,
      function: 'core_calendar_get_calendar_events',
      args: {
        options: { userevents: 1, siteevents: 1, timestart, timeend },
        events: { courseids: courses.map(({ id }) => id), groupids: groups.map(({ id }) => id) },
      },
    });
    return (answer as { events: CalendarEvent[] }).events.map(({ name }) => name);
  };
  const frogs = (userid: number) => find(userid, 0, 7).filter((name) => name.includes('counts frogs'));

  expect(frogs(CHLOE)).toEqual(['North bank counts frogs']);
  expect(frogs(SAMIR)).toEqual(['South bank counts frogs']);
  expect(frogs(MARTA)).toHaveLength(2);
  expect([LENA, CHLOE].map((userid) => find(userid, 0, 7).includes('Return the library books'))).toEqual([true, false]);

  const walk = 'Which day for the night walk?';
  const { instance } = modules.find(({ name }) => name === walk)!;
  const { settings } = choices.find((choice) => choice.instance === instance)!;
  expect([find(LENA, 7, 14).includes(walk), find(LENA, 14, 30).includes(walk)]).toEqual([true, false]);
  // By its plan the choice closes 9 days from now; 9 + 10 = 19 leaves the window of 7 to 14 and
  // enters that of 14 to 30.
  settings.timeclose += 10 * DAY;
  expect([find(LENA, 7, 14).includes(walk), find(LENA, 14, 30).includes(walk)]).toEqual([false, true]);
});
