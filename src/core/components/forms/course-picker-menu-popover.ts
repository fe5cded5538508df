import { Component, inject, input } from '@angular/core';
import { CorePopover } from '@core/navigation/popover';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';

interface CourseChoice {
  readonly id: number;
  readonly fullname: string;
}

/** Lets the user choose a course. The popover closes with its record. */
@Component({
  selector: 'core-course-picker-menu-popover',
  imports: [IonItem, IonRadio, IonRadioGroup],
  template: `
    <ion-radio-group [value]="'' + courseId()" (ionChange)="coursePicked($event.detail.value)">
      @for (course of courses(); track course.id) {
        <ion-item lines="none">
          <ion-radio [value]="'' + course.id">{{ course.fullname }}</ion-radio>
        </ion-item>
      }
    </ion-radio-group>
  `,
  // A radio that is drawn before its text comes hides the place for it.
  styles: 'ion-radio::part(label) { display: block; white-space: normal }',
})
export class CoreCoursePickerMenuPopoverComponent {
  readonly courses = input.required<readonly CourseChoice[]>();
  /** The one that is chosen now. */
  readonly courseId = input<number | string>();

  private readonly popover = inject(CorePopover);

  protected async coursePicked(courseId: string): Promise<void> {
    await this.popover.close(this.courses().find(({ id }) => String(id) === courseId));
  }
}
