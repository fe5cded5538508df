import { Component, inject, input, output } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleComponent } from '@core/course/module/module';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreSiteHomeRowComponent } from './row';

// What a site can have on its front page. Each shows nothing where the site does not offer it.

@Component({
  selector: 'core-sitehome-news',
  imports: [CoreCourseModuleComponent],
  template: `
    @if (module(); as module) {
      <core-course-module
        class="core-sitehome-news"
        [module]="module"
        [courseId]="siteHomeId()"
        (completionChanged)="completionChanged.emit()"
      />
    }
  `,
})
export class CoreSiteHomeNewsComponent {
  /** The news forum. */
  readonly module = input<CoreCourseModuleRecord>();
  readonly siteHomeId = input.required<number>();
  readonly completionChanged = output<void>();
}

@Component({
  selector: 'core-sitehome-categories',
  imports: [CoreSiteHomeRowComponent],
  template: `
    @if (isShown) {
      <core-sitehome-row icon="folder" text="core.courses.categories" page="CoreCoursesCategoriesPage" />
    }
  `,
})
export class CoreSiteHomeCategoriesComponent {
  protected readonly isShown = inject(CoreCoursesProvider).isGetCoursesByFieldAvailable();
}

@Component({
  selector: 'core-sitehome-enrolled-course-list',
  imports: [CoreSiteHomeRowComponent],
  template: `
    @if (isShown) {
      <core-sitehome-row icon="fa-graduation-cap" text="core.courses.mycourses" page="CoreCoursesMyCoursesPage" />
    }
  `,
})
export class CoreSiteHomeEnrolledCourseListComponent {
  protected readonly isShown = !inject(CoreCoursesProvider).isMyCoursesDisabledInSite();
}

@Component({
  selector: 'core-sitehome-all-course-list',
  imports: [CoreSiteHomeRowComponent],
  template: `
    @if (isShown) {
      <core-sitehome-row
        icon="fa-graduation-cap"
        text="core.courses.availablecourses"
        page="CoreCoursesAvailableCoursesPage"
      />
    }
  `,
})
export class CoreSiteHomeAllCourseListComponent {
  protected readonly isShown = inject(CoreCoursesProvider).isGetCoursesByFieldAvailable();
}

@Component({
  selector: 'core-sitehome-course-search',
  imports: [CoreSiteHomeRowComponent],
  template: `
    @if (isShown) {
      <core-sitehome-row icon="search" text="core.courses.searchcourses" page="CoreCoursesSearchPage" />
    }
  `,
})
export class CoreSiteHomeCourseSearchComponent {
  protected readonly isShown = !inject(CoreCoursesProvider).isSearchCoursesDisabledInSite();
}
