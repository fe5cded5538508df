import { Component, DestroyRef, type OnInit, inject, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import type { CoreRefresher } from '@core/course/resource-index-base';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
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
    CoreTranslatePipe,
    IonContent,
    IonRefresher,
    IonRefresherContent,
  ],
  template: `
    <core-page-header>{{ 'core.courses.availablecourses' | translate }}</core-page-header>
    <ion-content>
      <ion-refresher slot="fixed" [disabled]="!coursesLoaded()" (ionRefresh)="refreshCourses($event.target)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />
      </ion-refresher>
      <core-loading placeholder="rows" [hideUntil]="coursesLoaded()" [reading]="reading">
        <div class="core-column">
          @if (courses().length) {
            <core-courses-course-list [courses]="courses()" />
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
  private isDestroyed = false;

  protected readonly reading = new CoreReading(() => this.loadCourses());
  protected readonly courses = signal<readonly OfferedCourse[]>([]);
  protected readonly coursesLoaded = signal(false);

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isDestroyed = true));
  }

  async ngOnInit(): Promise<void> {
    await this.loadCourses();
    this.coursesLoaded.set(true);
  }

  protected async refreshCourses(refresher: CoreRefresher): Promise<void> {
    await Promise.allSettled([
      this.coursesProvider.invalidateUserCourses(),
      this.coursesProvider.invalidateCoursesByField(),
    ]);
    await this.loadCourses();
    refresher.complete();
  }

  /** Never fails. The courses that were shown stay when the site cannot be read again. */
  private async loadCourses(): Promise<void> {
    try {
      const courses = await this.coursesProvider.getCoursesByField();
      this.reading.succeeded();
      this.courses.set(courses.filter(({ id }) => id !== this.siteHomeId));
    } catch (error) {
      if (!this.isDestroyed) {
        this.reading.failed(error, 'core.courses.errorloadcourses');
      }
    }
  }
}
