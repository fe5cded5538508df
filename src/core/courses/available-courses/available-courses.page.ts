import { Component, type OnInit, inject } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreContent } from '@core/services/content';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCoursesCourseListComponent } from '../course-list/course-list';
import { CoreCoursesProvider } from '../courses.service';

/** Every course of the site that the user may see. */
@Component({
  selector: 'page-core-courses-available-courses',
  imports: [
    CoreCoursesCourseListComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  template: `
    <core-page-header>{{ 'core.courses.availablecourses' | translate }}</core-page-header>
    <ion-content>
      <core-refresher [disabled]="!courses.loaded()" (pulled)="courses.refresh($event, invalidate)" />
      <core-loading placeholder="rows" [hideUntil]="courses.loaded()" [reading]="courses.reading">
        <div class="core-column">
          @if (courses.value().length) {
            <core-courses-course-list [courses]="courses.value()" />
          } @else {
            <core-empty-box icon="fa-graduation-cap" [message]="'core.courses.nocourses' | translate" />
          }
        </div>
      </core-loading>
    </ion-content>
  `,
})
export class CoreCoursesAvailableCoursesPage implements OnInit {
  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly siteHomeId = inject(CoreSitesProvider).getCurrentSiteHomeId();

  protected readonly courses = new CoreContent(() => this.readCourses(), [], 'core.courses.errorloadcourses');

  async ngOnInit(): Promise<void> {
    await this.courses.load();
  }

  protected readonly invalidate = () =>
    Promise.allSettled([this.coursesProvider.invalidateUserCourses(), this.coursesProvider.invalidateCoursesByField()]);

  private async readCourses(): Promise<readonly OfferedCourse[]> {
    const courses = await this.coursesProvider.getCoursesByField();
    return courses.filter(({ id }) => id !== this.siteHomeId);
  }
}
