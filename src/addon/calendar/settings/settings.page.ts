/*
 * Binds one reminder chooser to the default notification time of the current site. On opening, the
 * stored time is read into a signal that the chooser shows. A choice travels back the other way:
 * into the signal first, then into storage, then out as an event for that site. Where local
 * notifications are not available, a note takes the chooser's place.
 */
import { Component, type OnInit, inject, signal } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCalendarProvider } from '../calendar.service';
import { AddonCalendarReminderComponent } from '../reminder/reminder';

/** The reminder that every event has for which the user chose no other. */
@Component({
  selector: 'page-addon-calendar-settings',
  imports: [AddonCalendarReminderComponent, CoreNoteComponent, CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  template: `
    <core-page-header>{{ 'core.settings.settings' | translate }}</core-page-header>
    <ion-content>
      <div class="core-column-form">
        @if (notifications.isAvailable()) {
          <addon-calendar-reminder
            label="addon.calendar.defaultnotificationtime"
            [minutes]="defaultTime() ?? 0"
            (minutesChange)="updateDefaultTime($event)"
          />
        } @else {
          <core-note>{{ 'addon.calendar.remindersrefused' | translate }}</core-note>
        }
      </div>
    </ion-content>
  `,
})
export class AddonCalendarSettingsPage implements OnInit {
  private readonly calendar = inject(AddonCalendarProvider);
  private readonly events = inject(CoreEventsProvider);
  /**
   * Taken once, so that reading, saving and the event concern the same site for as long as the
   * page lives.
   */
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();

  protected readonly notifications = inject(CoreLocalNotificationsProvider);
  /** Missing until it was read. */
  protected readonly defaultTime = signal<number | undefined>(undefined);

  async ngOnInit(): Promise<void> {
    const time = await this.calendar.getDefaultNotificationTime(this.siteId);
    // A choice made while the read was pending wins over the stored time. The test is for a
    // missing value, so a chosen 0 is kept, too.
    this.defaultTime.update((chosen) => chosen ?? time);
  }

  protected async updateDefaultTime(minutes: number): Promise<void> {
    this.defaultTime.set(minutes);
    await this.calendar.setDefaultNotificationTime(minutes, this.siteId);
    // Comes after the save: if that rejects, no listener hears of a time that was not stored.
    this.events.trigger(AddonCalendarProvider.DEFAULT_NOTIFICATION_TIME_CHANGED, { time: minutes }, this.siteId);
  }
}
