import { Component, computed, inject, input } from '@angular/core';
import { CorePopover } from '@core/navigation/popover';
import { action } from '@core/services/action';
import { CoreRadioListComponent } from './radio-list';

interface CourseChoice {
  readonly id: number;
  readonly fullname: string;
}

/** Lets the user choose a course. The popover closes with its record. */
@Component({
  selector: 'core-course-picker-menu-popover',
  imports: [CoreRadioListComponent],
  template: `<core-radio-list [radios]="radios()" [selected]="'' + courseId()" (chosen)="coursePicked($event)" />`,
})
export class CoreCoursePickerMenuPopoverComponent {
  readonly courses = input.required<readonly CourseChoice[]>();
  /** The one that is chosen now. */
  readonly courseId = input<number | string>();

  private readonly popover = inject(CorePopover);

  protected readonly radios = computed(() =>
    this.courses().map(({ id, fullname: text }) => ({ value: String(id), text })),
  );

  protected readonly coursePicked = action((courseId: string) =>
    this.popover.close(this.courses().find(({ id }) => String(id) === courseId)),
  );
}
