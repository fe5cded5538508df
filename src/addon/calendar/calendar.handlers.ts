/*
 * Connects the calendar with the local notifications: it renews reminders, answers taps on them,
 * and schedules those of all accounts after the first page.
 */
import { inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { AddonCalendarProvider } from './calendar.service';

/** A tapped reminder opens its event in the account from which it comes. */
export function registerReminders(): void {
  const calendar = inject(AddonCalendarProvider);
  const loginHelper = inject(CoreLoginHelperProvider);
  const notifications = inject(CoreLocalNotificationsProvider);
  notifications.registerRenewal(AddonCalendarProvider.COMPONENT, (siteId) => calendar.scheduleSite(siteId));
  notifications.registerClick(
    AddonCalendarProvider.COMPONENT,
    async ({ eventid, siteid }: { eventid?: number; siteid?: string }) => {
      // Both ids come from the `data` that `scheduleEventNotification` puts into a reminder. A tap
      // without them does nothing, nor does one for an account whose calendar is disabled.
      if (eventid && siteid && !(await calendar.isDisabled(siteid))) {
        await loginHelper.redirect('AddonCalendarListPage', { eventId: eventid }, siteid);
      }
    },
  );
  // `inject` is called before the first wait, as the injection context is gone afterwards. The
  // chain is not awaited, so registering does not hold up the start.
  void inject(CoreInitDelegate)
    .afterFirstPage()
    .then(() => calendar.scheduleAllSitesEventsNotifications());
}
