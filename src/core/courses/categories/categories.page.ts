import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { CourseCategory, OfferedCourse } from '@contract/courses';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import type { CoreRefresher } from '@core/course/resource-index-base';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreReading } from '@core/services/reading';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { CoreCoursesCourseListComponent } from '../course-list/course-list';
import { CoreCoursesProvider } from '../courses.service';

/** One category of courses with those below it. */
@Component({
  selector: 'page-core-courses-categories',
  imports: [
    CoreCoursesCourseListComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonContent,
    IonRefresher,
    IonRefresherContent,
  ],
  templateUrl: './categories.page.html',
})
export class CoreCoursesCategoriesPage implements OnInit {
  /** 0 stands above all categories. */
  readonly categoryId = input(0);

  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly nav = inject(CoreNavController);
  private readonly all = signal<readonly CourseCategory[]>([]);
  private isDestroyed = false;

  protected readonly reading = new CoreReading(() => this.load());
  protected readonly categoriesLoaded = signal(false);
  protected readonly currentCategory = computed(() => this.all().find(({ id }) => id === this.categoryId()));
  protected readonly categories = computed(() => this.all().filter(({ parent }) => parent === this.categoryId()));
  protected readonly courses = signal<readonly OfferedCourse[]>([]);
  protected readonly title = computed(
    () => this.currentCategory()?.name ?? this.lang.instant('core.courses.categories'),
  );
  protected readonly searchEnabled = !this.coursesProvider.isSearchCoursesDisabledInSite();

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isDestroyed = true));
  }

  async ngOnInit(): Promise<void> {
    await this.load();
    this.categoriesLoaded.set(true);
  }

  protected readonly openCategory = action((categoryId: number) =>
    this.nav.push('CoreCoursesCategoriesPage', { categoryId }),
  );

  protected async refreshCategories(refresher: CoreRefresher): Promise<void> {
    await Promise.allSettled([
      this.coursesProvider.invalidateUserCourses(),
      this.coursesProvider.invalidateCategories(this.categoryId(), true),
      this.coursesProvider.invalidateCoursesByField('category', this.categoryId()),
    ]);
    await this.load();
    refresher.complete();
  }

  /** Never fails. What was shown stays when the site cannot be read again. */
  private async load(): Promise<void> {
    const id = this.categoryId();
    try {
      const [categories, courses] = await Promise.all([
        this.coursesProvider.getCategories(id, true),
        // Above the categories there is only the site home.
        id ? this.coursesProvider.getCoursesByField('category', id) : [],
      ]);
      this.reading.succeeded();
      this.all.set(categories);
      this.courses.set(courses);
    } catch (error) {
      if (!this.isDestroyed) {
        this.reading.failed(error, 'core.courses.errorloadcategories');
      }
    }
  }
}
