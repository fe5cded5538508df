/*
 * Shows a card with a feedback text and, if a teacher is given, that person's picture and name
 * above it. The workshop supplies the course for the picture and the id that goes with the
 * formatted text. Nothing is read or changed here; it all comes through the inputs.
 */
import { Component, input } from '@angular/core';
import type { Markup, Person } from '@contract/common';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreUserPictureComponent } from '@core/user/user-picture';
import type { AddonModWorkshopRecord } from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';

/** What a teacher has told an author or a reviewer. */
@Component({
  selector: 'addon-mod-workshop-teacher-feedback',
  imports: [CoreFormatTextDirective, CoreTranslatePipe, CoreUserPictureComponent],
  template: `
    <div class="core-card">
      @if (teacher(); as teacher) {
        <div class="core-author">
          <core-user-picture
            [userId]="teacher.id"
            [courseId]="workshop().course"
            [src]="teacher.profileimageurl"
            [name]="teacher.fullname"
          />
          <div>
            <strong>{{ 'addon.mod_workshop.feedbackby' | translate: { $a: teacher.fullname } }}</strong>
          </div>
        </div>
      }
      <core-format-text [text]="text()" [component]="component" [componentId]="workshop().cmid" />
    </div>
  `,
})
export class AddonModWorkshopTeacherFeedbackComponent {
  readonly text = input.required<Markup>();
  /**
   * Without a teacher the card shows the text alone.
   */
  readonly teacher = input<Person>();
  readonly workshop = input.required<AddonModWorkshopRecord>();

  /**
   * A template reaches only members of its own class, so the static constant needs this field.
   */
  protected readonly component = AddonModWorkshopProvider.COMPONENT;
}
