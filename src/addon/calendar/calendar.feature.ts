/*
 * Declares what the calendar brings to the app: its pages, its table in the database of a site,
 * its entry in the main menu, and what it registers for reminders and upgrades.
 */
import { inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { EVENTS } from './calendar.records';
import { AddonCalendarMainMenuHandler } from './mainmenu.handler';

export const calendarFeature = {
  pages: {
    AddonCalendarEventPage: () => import('./event/event.page').then((m) => m.AddonCalendarEventPage),
    AddonCalendarListPage: () => import('./list/list.page').then((m) => m.AddonCalendarListPage),
    AddonCalendarSettingsPage: () => import('./settings/settings.page').then((m) => m.AddonCalendarSettingsPage),
  },
  siteTables: [EVENTS],
  // The menu handler is imported statically, so it can be registered without waiting. The
  // functions under `handlers` are loaded on demand instead.
  register: () => inject(CoreMainMenuDelegate).registerHandler(new AddonCalendarMainMenuHandler()),
  handlers: {
    CoreLocalNotificationsProvider: () => import('./calendar.handlers').then((m) => m.registerReminders),
    CoreUpdateManagerProvider: () => import('./calendar.upgrade').then((m) => m.registerCalendarUpgrade),
  },
} satisfies CoreFeature;
