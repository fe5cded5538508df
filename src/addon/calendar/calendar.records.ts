import type { CalendarEvent } from '@contract/calendar';
import type { CoreTableSchema } from '@core/services/database';

/** An event with what the pages show beside it. */
export interface AddonCalendarEvent extends CalendarEvent {
  /** Name of an icon for its kind, or for an activity the address of its picture. */
  icon?: string;
  /** Only the dates of activities have it. */
  moduleIcon?: string;
  moduleName?: string;
}

/** A row of `EVENTS`. */
export interface AddonCalendarStoredEvent extends CalendarEvent {
  /** Minutes before the start; 0 for no reminder, -1 or nothing to follow the account's default. */
  notificationtime: number | null;
}

/** All events that were read, with the reminders that the user chose for them. */
export const EVENTS: CoreTableSchema = {
  name: 'addon_calendar_events',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'name', type: 'TEXT' },
    { name: 'description', type: 'TEXT' },
    { name: 'format', type: 'INTEGER' },
    { name: 'eventtype', type: 'TEXT' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'timestart', type: 'INTEGER' },
    { name: 'timeduration', type: 'INTEGER' },
    { name: 'categoryid', type: 'INTEGER' },
    { name: 'groupid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'instance', type: 'INTEGER' },
    { name: 'modulename', type: 'TEXT' },
    { name: 'timemodified', type: 'INTEGER' },
    { name: 'repeatid', type: 'INTEGER' },
    { name: 'visible', type: 'INTEGER' },
    { name: 'uuid', type: 'TEXT' },
    { name: 'sequence', type: 'INTEGER' },
    { name: 'subscriptionid', type: 'INTEGER' },
    { name: 'notificationtime', type: 'INTEGER' },
  ],
};
