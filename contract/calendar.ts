import type { PlainText, UnixSeconds, ZeroOne } from './common';

export interface CalendarEvent {
  id: number;
  name: PlainText;
  description: string;
  format: number;
  /** "user", "site", "course", "group", "category", or what an activity calls it, such as "due". */
  eventtype: string;
  courseid: number;
  timestart: UnixSeconds;
  /** Seconds. */
  timeduration: number;
  categoryid: number;
  groupid: number;
  userid: number;
  instance: number;
  modulename: string;
  timemodified: UnixSeconds;
  repeatid: number;
  visible: ZeroOne;
  uuid: string;
  sequence: number;
  subscriptionid: number;
}

export interface CalendarFunctions {
  /** One event is asked for with `eventids` alone. */
  core_calendar_get_calendar_events: {
    args: {
      options?: { userevents: ZeroOne; siteevents: ZeroOne; timestart: UnixSeconds; timeend: UnixSeconds };
      events: { courseids?: number[]; groupids?: number[]; eventids?: number[] };
    };
    answer: { events: CalendarEvent[] };
  };
}
