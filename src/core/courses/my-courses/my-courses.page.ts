import { Component, type OnDestroy, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import {
  type CoreContextMenuDone,
  CoreContextMenuItemComponent,
} from '@core/components/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCoursesDownloadControl } from '@core/course/courses-download-control';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import type { CoreRefresher } from '@core/course/resource-index-base';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { CoreCoursesProvider } from '../courses.service';
import type { CoreEnrolledCourseRecord } from '../courses.records';
import { CoreCoursesCourseProgressComponent } from '../course-progress/course-progress';

const SEARCH_PAGE = 'CoreCoursesSearchPage';
/** With fewer courses the user sees them all without a filter. */
const MANY = 6;

/** The courses of the user. */
@Component({
  selector: 'page-core-courses-my-courses',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCoursesCourseProgressComponent,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    IonSearchbar,
  ],
  templateUrl: './my-courses.page.html',
  styleUrl: './my-courses.page.scss',
})
export class CoreCoursesMyCoursesPage implements OnInit, OnDestroy {
  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly options = inject(CoreCourseOptionsDelegate);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly searchbar = viewChild(IonSearchbar);
  private isDestroyed = false;
  private loads = 0;
  private updates = 0;

  protected readonly courses = signal<readonly CoreEnrolledCourseRecord[]>([]);
  protected readonly filter = signal('');
  protected readonly filteredCourses = computed(() => {
    const wanted = this.filter().trim().toLowerCase();
    return this.courses().filter(({ fullname }) => fullname.toLowerCase().includes(wanted));
  });
  protected readonly showFilter = signal(false);
  protected readonly coursesLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.fetchCourses());
  protected readonly searchEnabled = signal(this.canSearch());
  protected readonly download = new CoreCoursesDownloadControl(this.courses);
  protected readonly canFilter = computed(() => this.courses().length >= MANY);

  private readonly observers = [
    this.events.on(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, () => void this.fetchCourses(), this.siteId),
    this.events.on(CoreCourseProvider.COMPLETION_CHANGED, () => void this.updateProgress(), this.siteId),
    this.events.on(CoreEventsProvider.SITE_UPDATED, () => this.searchEnabled.set(this.canSearch()), this.siteId),
  ];

  async ngOnInit(): Promise<void> {
    await this.fetchCourses();
    this.coursesLoaded.set(true);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
  }

  protected async refreshCourses(refresher: CoreRefresher): Promise<void> {
    await Promise.allSettled([
      this.coursesProvider.invalidateUserCourses(),
      this.options.clearAndInvalidateCoursesOptions(),
      this.coursesProvider.invalidateCoursesByField(
        'ids',
        this.courses()
          .map(({ id }) => id)
          .join(),
      ),
    ]);
    await this.fetchCourses();
    refresher.complete();
  }

  protected readonly switchFilter = action(async (closeMenu: CoreContextMenuDone) => {
    this.filter.set('');
    this.showFilter.update((shown) => !shown);
    await closeMenu();
    // The button that opened the menu gets the focus first.
    setTimeout(() => void this.searchbar()?.setFocus());
  });

  protected readonly openSearch = action(() => this.navCtrl.push(SEARCH_PAGE));

  /** Never fails. After a failure the courses that were shown stay. */
  private async fetchCourses(): Promise<void> {
    const load = ++this.loads;
    try {
      const courses = await this.readCourses();
      if (load === this.loads) {
        this.reading.succeeded();
        this.courses.set(courses);
        this.filter.set('');
      }
    } catch (error) {
      if (!this.isDestroyed) {
        this.reading.failed(error, 'core.courses.errorloadcourses');
      }
    }
  }

  private async updateProgress(): Promise<void> {
    const update = ++this.updates;
    const courses = await this.coursesProvider.getUserCourses().catch(() => []);
    if (update === this.updates) {
      this.courses.update((shown) =>
        shown.map((course) => ({ ...course, ...courses.find(({ id }) => id === course.id) })),
      );
    }
  }

  private async readCourses(): Promise<readonly CoreEnrolledCourseRecord[]> {
    const courses = await this.coursesProvider.getUserCourses();
    const ids = courses.map(({ id }) => id);
    const [offered, options] = await Promise.all([
      ids.length && this.coursesProvider.isGetCoursesByFieldAvailable()
        ? this.coursesProvider.getCoursesByField('ids', ids.join())
        : [],
      this.coursesProvider.canGetAdminAndNavOptions()
        ? this.coursesProvider.getCoursesAdminAndNavOptions(ids)
        : undefined,
    ]);
    return courses.map((course) => ({
      ...course,
      imageThumb: offered.find(({ id }) => id === course.id)?.overviewfiles[0]?.fileurl ?? false,
      navOptions: options?.navOptions[course.id],
      admOptions: options?.admOptions[course.id],
    }));
  }

  private canSearch(): boolean {
    return !this.coursesProvider.isSearchCoursesDisabledInSite();
  }
}
