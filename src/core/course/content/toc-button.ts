/*
 * A tap on the bookmark button opens the activity's entries in a popover, and the id it closes
 * with goes to openPart, which reads and shows that part. The button stays disabled while the
 * activity has no entries.
 */
import { Component, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePopovers } from '@core/navigation/popovers.service';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import type { CoreCoursePartsIndexBase } from './parts-index-base';

/** Puts the table of contents into the header of the page. */
@Component({
  selector: 'core-course-toc-button',
  imports: [CoreIconComponent, CoreNavBarButtonsComponent, CoreTranslatePipe, IonButton],
  template: `
    <core-navbar-buttons end>
      <ion-button
        fill="clear"
        [attr.aria-label]="'core.course.toc' | translate"
        [disabled]="!activity().parts().length"
        (click)="showToc($event)"
      >
        <core-icon slot="icon-only" name="bookmark" />
      </ion-button>
    </core-navbar-buttons>
  `,
})
export class CoreCourseTocButtonComponent {
  /**
   * None of the three picked members mentions the item or part type, so never and unknown shut out
   * no kind of activity.
   */
  readonly activity =
    input.required<Pick<CoreCoursePartsIndexBase<never, unknown>, 'currentPart' | 'openPart' | 'parts'>>();

  private readonly popovers = inject(CorePopovers);

  protected readonly showToc = action(async (event: Event) => {
    const activity = this.activity();
    // Both signals are read at the tap, so the popover gets plain values.
    const params = { entries: activity.parts(), current: activity.currentPart() };
    const id = await this.popovers.open<string>(
      () => import('./toc').then((m) => m.CoreCourseTocComponent),
      params,
      event,
    );
    // A heading has no id and closes the popover with undefined, which leaves the current part as
    // it is.
    if (id !== undefined) {
      activity.openPart(id);
    }
  });
}
