import { Component, computed, effect, inject, input, output, viewChild } from '@angular/core';
import type { CoreCourseSectionRecord } from '@core/course/course.records';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreSitePluginsPluginContentComponent } from '../plugin-content';
import { CoreSitePluginsProvider } from '../siteplugins.service';

/** The contents of a course whose format is that of a plug-in. Its template finds the inputs of this component. */
@Component({
  selector: 'core-siteplugins-course-format',
  imports: [CoreSitePluginsPluginContentComponent],
  template: `
    @if (entry(); as entry) {
      <core-site-plugins-plugin-content
        [component]="entry.plugin.component"
        [method]="entry.handlerSchema.method"
        [args]="args()"
        [initResult]="entry.initResult"
        [data]="data()"
      />
    }
  `,
})
export class CoreSitePluginsCourseFormatComponent {
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<readonly CoreCourseSectionRecord[]>();
  readonly downloadEnabled = input(false);
  readonly initialSectionId = input<number | null>();
  readonly initialSectionNumber = input<number>();
  readonly moduleId = input<number>();
  /** For the rows of activities, which tell when the user has ticked one. */
  readonly completionChanged = input<() => void>();
  /** The course has to show in the usual way. */
  readonly failed = output<void>();

  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly content = viewChild(CoreSitePluginsPluginContentComponent);

  protected readonly entry = computed(() => this.plugins.getSitePluginHandler(this.course().format!));
  protected readonly args = computed(() => ({ courseid: this.course().id }));
  protected readonly data = computed(() => ({
    course: this.course(),
    sections: this.sections(),
    downloadEnabled: this.downloadEnabled(),
    initialSectionId: this.initialSectionId(),
    initialSectionNumber: this.initialSectionNumber(),
    moduleId: this.moduleId(),
    completionChanged: this.completionChanged(),
  }));

  constructor() {
    effect(() => {
      if (this.content()?.hasFailed()) {
        this.failed.emit();
      }
    });
  }

  async refreshContent(): Promise<void> {
    await this.content()?.refreshContent(false);
  }
}
