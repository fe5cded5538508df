import { Component, computed, inject, input, viewChild } from '@angular/core';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreCourseSectionRecord } from '../course.records';
import { CoreCourseModuleDelegate } from '../module-delegate.service';
import { CoreCourseModuleComponent } from '../module/module';
import { findSingleModule } from './single-activity-format.handler';

/** A course that is one activity shows that activity, or its row while it is closed, which says why. */
@Component({
  selector: 'core-course-format-single-activity',
  imports: [CoreCourseModuleComponent, CoreDynamicComponent, CoreEmptyBoxComponent, CoreTranslatePipe],
  template: `
    @if (module()?.uservisible === false) {
      <core-course-module [module]="module()!" [courseId]="course().id" />
    } @else if (module()) {
      <core-dynamic-component [component]="componentClass()" [data]="data()" />
    } @else {
      <core-empty-box icon="qr-scanner" [message]="'core.course.nocontentavailable' | translate" />
    }
  `,
})
export class CoreCourseFormatSingleActivityComponent {
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<readonly CoreCourseSectionRecord[]>();

  private readonly delegate = inject(CoreCourseModuleDelegate);
  private readonly dynamicComponent = viewChild(CoreDynamicComponent);

  protected readonly module = computed(() => findSingleModule(this.sections()));
  protected readonly componentClass = computed(() => {
    const module = this.module();
    return module && this.delegate.mainComponentFor(this.course(), module);
  });
  protected readonly data = computed(() => ({
    course: this.course(),
    courseId: this.course().id,
    module: this.module(),
  }));

  /** Hands the page's pull-to-refresh on to the activity. */
  async refreshContent(): Promise<void> {
    const activity = this.dynamicComponent()?.instance() as { doRefresh?(): Promise<void> } | undefined;
    await activity?.doRefresh?.();
  }
}
