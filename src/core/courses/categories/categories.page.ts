import { Component, type OnInit, computed, inject, input } from '@angular/core';
import type { CourseCategory, OfferedCourse } from '@contract/courses';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreContent } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCoursesCourseListComponent } from '../course-list/course-list';
import { CoreCoursesProvider } from '../courses.service';

interface Content {
  readonly categories: readonly CourseCategory[];
  readonly courses: readonly OfferedCourse[];
}

const NOTHING: Content = { categories: [], courses: [] };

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
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './categories.page.html',
})
export class CoreCoursesCategoriesPage implements OnInit {
  /** 0 stands above all categories. */
  readonly categoryId = input(0);

  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly nav = inject(CoreNavController);

  protected readonly content = new CoreContent(() => this.read(), NOTHING, 'core.courses.errorloadcategories');
  protected readonly currentCategory = computed(() =>
    this.content.value().categories.find(({ id }) => id === this.categoryId()),
  );
  protected readonly categories = computed(() =>
    this.content.value().categories.filter(({ parent }) => parent === this.categoryId()),
  );
  protected readonly courses = computed(() => this.content.value().courses);
  protected readonly title = computed(
    () => this.currentCategory()?.name ?? this.lang.instant('core.courses.categories'),
  );
  protected readonly searchEnabled = !this.coursesProvider.isSearchCoursesDisabledInSite();

  async ngOnInit(): Promise<void> {
    await this.content.load();
  }

  protected readonly openCategory = action((categoryId: number) =>
    this.nav.push('CoreCoursesCategoriesPage', { categoryId }),
  );

  protected readonly invalidate = () =>
    Promise.allSettled([
      this.coursesProvider.invalidateUserCourses(),
      this.coursesProvider.invalidateCategories(this.categoryId(), true),
      this.coursesProvider.invalidateCoursesByField('category', this.categoryId()),
    ]);

  private async read(): Promise<Content> {
    const id = this.categoryId();
    const [categories, courses] = await Promise.all([
      this.coursesProvider.getCategories(id, true),
      // Above the categories there is only the site home.
      id ? this.coursesProvider.getCoursesByField('category', id) : [],
    ]);
    return { categories, courses };
  }
}
