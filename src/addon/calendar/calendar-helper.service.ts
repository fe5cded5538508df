import { Injectable, inject } from '@angular/core';
import { CoreCourseProvider } from '@core/course/course.service';
import type { AddonCalendarEvent } from './calendar.records';

/** By `eventtype`. Any other event is a date of an activity. */
const EVENTICONS = new Map([
  ['course', 'fa-university'],
  ['group', 'people'],
  ['site', 'globe'],
  ['user', 'person'],
  ['category', 'fa-cubes'],
]);

@Injectable({ providedIn: 'root' })
export class AddonCalendarHelperProvider {
  private readonly course = inject(CoreCourseProvider);

  /** Gives the record its icons. */
  formatEventData(event: AddonCalendarEvent): void {
    event.icon = EVENTICONS.get(event.eventtype);
    if (!event.icon) {
      event.icon = event.moduleIcon = this.course.getModuleIconSrc(event.modulename);
    }
  }
}
