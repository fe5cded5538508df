/*
 * Tells the update manager how calendar data of the previous app is carried over: the events of a
 * site, reminders already shown, and the component name of reminders. Calling it just registers;
 * the callbacks do their work when the manager runs them. It uses inject, so it needs an injection
 * context.
 */
import { inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { EVENTS } from './calendar.records';
import { AddonCalendarProvider } from './calendar.service';

export function registerCalendarUpgrade(): void {
  const notifications = inject(CoreLocalNotificationsProvider);
  const sites = inject(CoreSitesProvider);
  const updates = inject(CoreUpdateManagerProvider);
  const filterFields = EVENTS.columns.map(({ name }) => name);
  updates.registerSiteTableMigration({ name: 'calendar_events', newName: EVENTS.name, filterFields });
  // Reminders that were shown do not come again. Their old ids were made of parts that only the previous app knew.
  updates.registerAppTableMigration({
    name: 'desktop_local_notifications',
    fields: [
      { name: 'at', type: 'date' },
      { name: 'data', type: 'object' },
      { name: 'triggered', type: 'boolean' },
    ],
    filterFields: ['title', 'text', 'at', 'data', 'triggered'],
    complete: ({ data }) => {
      // Missing data gives null for both ids instead of failing.
      const { eventid: id = null, siteid = null } = (data ?? {}) as { eventid?: number; siteid?: string };
      return { id, siteid, component: AddonCalendarProvider.COMPONENT };
    },
  });
  updates.registerLocalNotifComponentMigration('qvaCalendarComponent', AddonCalendarProvider.COMPONENT);
  // Before there was a default, every event had the reminder that became it.
  updates.registerVersionStep(2017, async () => {
    const ids = notifications.isAvailable() ? await sites.getSitesIds() : [];
    for (const id of ids) {
      const database = await sites.getSiteDb(id);
      // Rows holding exactly the default become -1, which follows the default from then on; any
      // other number stays as the user's own choice.
      const old = { notificationtime: AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME };
      await database.updateRecords(EVENTS.name, { notificationtime: -1 }, old);
    }
  });
}
