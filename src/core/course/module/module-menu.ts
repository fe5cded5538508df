/*
 * Builds the entries of the header menu from the state of one activity and passes taps back to it.
 * Each entry appears only while its condition holds, so a missing address, a missing status icon
 * or a size of 0 leaves its entry out. Refreshing and synchronising take the same path through
 * `doRefresh` and differ in the flag for errors. The priorities run from 900 down to 400 in steps
 * of 100, which leaves numbers free for entries that an activity's own menu adds between them.
 */
import { Component, computed, input } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreBytesToSizePipe } from '@core/pipes/bytes-to-size';
import { action } from '@core/services/action';
import { CoreCourseActivityIndexBase } from '../activity-index-base';
import type { CoreCourseResourceIndexBase } from '../resource-index-base';

/**
 * Puts the entries that all activities have into the menu of the page's header. An activity with more entries adds them
 * in a menu of its own, which joins this one.
 */
@Component({
  selector: 'core-course-module-menu',
  imports: [
    CoreBytesToSizePipe,
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreNavBarButtonsComponent,
    CoreTranslatePipe,
  ],
  template: `
    <core-navbar-buttons end>
      <core-context-menu>
        @if (activity().externalUrl(); as url) {
          <core-context-menu-item
            iconAction="open"
            [priority]="900"
            [content]="'core.openinbrowser' | translate"
            [href]="url"
          />
        }
        @if (activity().description() || activity().attachments().length) {
          <core-context-menu-item
            iconAction="arrow-forward"
            [priority]="800"
            [content]="'core.moduleintro' | translate"
            (action)="activity().expandDescription()"
          />
        }
        @if (activity().canRefresh()) {
          <core-context-menu-item
            [priority]="700"
            [content]="refreshText() | translate"
            [iconAction]="activity().refreshIcon()"
            [closeOnClick]="false"
            (action)="refresh($event)"
          />
        }
        @if (synchronised(); as activity) {
          <core-context-menu-item
            [priority]="600"
            [content]="'core.settings.synchronizenow' | translate"
            [iconAction]="activity.syncIcon()"
            [closeOnClick]="false"
            (action)="refresh($event, true)"
          />
        }
        @if (activity().prefetchStatusIcon(); as icon) {
          <core-context-menu-item
            [priority]="500"
            [content]="activity().prefetchText() | translate"
            [iconAction]="icon"
            [closeOnClick]="false"
            (action)="activity().prefetch($event)"
          />
        }
        @if (activity().size(); as size) {
          <core-context-menu-item
            iconDescription="cube"
            iconAction="trash"
            [priority]="400"
            [content]="size | coreBytesToSize"
            (action)="activity().removeFiles()"
          />
        }
      </core-context-menu>
    </core-navbar-buttons>
  `,
})
export class CoreCourseModuleMenuComponent {
  readonly activity = input.required<CoreCourseResourceIndexBase>();
  /** Translation key, for an activity whose menu can hold that of a page beside it. */
  readonly refreshText = input('core.refresh');

  /**
   * Gives the activity itself instead of a flag, so that the template's `as activity` has the
   * narrower type. `instanceof` needs the class at run time, which is why this base is imported as
   * a value and the other only as a type. While `isOnline` is false the result is undefined, even
   * with offline work waiting.
   */
  protected readonly synchronised = computed(() => {
    const activity = this.activity();
    return activity instanceof CoreCourseActivityIndexBase &&
      activity.loaded() &&
      activity.isOnline() &&
      activity.hasOffline()
      ? activity
      : undefined;
  });
  /**
   * Both entries stay open on a click and hand over a callback as `$event`, which goes on as the
   * second argument of `doRefresh`. The first argument belongs to the pull gesture and is
   * undefined here. `showErrors` is true from the synchronise entry and undefined from the refresh
   * entry.
   */
  protected readonly refresh = action((done: () => void, showErrors?: boolean) =>
    this.activity().doRefresh(undefined, done, showErrors),
  );
}
