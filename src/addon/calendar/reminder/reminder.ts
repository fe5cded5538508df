import { Component, computed, inject, input, output } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreHumanDurationPipe } from '@core/pipes/human-duration';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';

/** Minutes before the start of an event. */
const TIMES = [10, 30, 60, 120, 360, 720, 1440];

/** Lets the user choose when a reminder comes, and allow that it comes at all. */
@Component({
  selector: 'addon-calendar-reminder',
  imports: [CoreHumanDurationPipe, CoreTranslatePipe, IonButton],
  templateUrl: './reminder.html',
  host: { class: 'core-form' },
})
export class AddonCalendarReminderComponent {
  /** Translation key. */
  readonly label = input.required<string>();
  /** Minutes; 0 for no reminder, -1 for the default. */
  readonly minutes = input.required<number>();
  /** What the default is, where the user may choose to follow it. */
  readonly defaultMinutes = input<number>();
  readonly minutesChange = output<number>();

  private readonly notifications = inject(CoreLocalNotificationsProvider);

  /** One that an earlier version offered shows, too. */
  protected readonly times = computed(() =>
    [...new Set([...TIMES, this.minutes()])].filter((minutes) => minutes > 0).sort((a, b) => a - b),
  );
  protected readonly mustAllow = computed(() => this.notifications.isAvailable() && !this.notifications.isAllowed());

  protected readonly allow = action(() => this.notifications.allow());

  protected choose(minutes: number): void {
    this.minutesChange.emit(minutes);
    if (minutes) {
      void this.allow();
    }
  }
}
