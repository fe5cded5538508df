/*
 * Shows the user's courses with a filter, a download control and a way to the search. The list and
 * its filter live in `CoreOwnCourses`; the page starts the loading and derives what it shows
 * through computed signals. Whether the search is on offer is read at creation and again at each
 * update of the site.
 */
import { Component, DestroyRef, type OnInit, computed, inject, signal } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import {
  type CoreContextMenuDone,
  CoreContextMenuItemComponent,
} from '@core/components/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCoursesDownloadControl } from '@core/course/courses-download-control';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCoursesProvider } from '../courses.service';
import { CoreCoursesFilterComponent } from '../courses-filter';
import { CoreCoursesCoursesProgressComponent } from '../course-progress/courses-progress';
import { CoreOwnCourses } from '../own-courses';

const SEARCH_PAGE = 'CoreCoursesSearchPage';

/** The courses of the user. */
@Component({
  selector: 'page-core-courses-my-courses',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCoursesCoursesProgressComponent,
    CoreCoursesFilterComponent,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './my-courses.page.html',
})
export class CoreCoursesMyCoursesPage implements OnInit {
  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly navCtrl = inject(CoreNavController);

  protected readonly own = new CoreOwnCourses('core.courses.errorloadcourses');
  /**
   * Computed from the list and whatever signals `find` reads, so the shown courses follow without
   * being set by hand.
   */
  protected readonly filteredCourses = computed(() => this.own.find(this.own.courses()));
  protected readonly canFilter = computed(() => this.own.canFilter(this.own.courses()));
  /**
   * The initial value calls `canSearch`, which uses `coursesProvider`, so that field must stay
   * above this one.
   */
  protected readonly searchEnabled = signal(this.canSearch());
  /**
   * Gets the signal itself and not its present value, so it can follow courses that are loaded
   * later. It is the whole list, not the filtered one.
   */
  protected readonly download = new CoreCoursesDownloadControl(this.own.courses);

  constructor() {
    // The switch is not a signal, so its value has to be copied again when the site changes. The
    // calls to `inject` have to stay in the constructor, as they need the injection context.
    const observer = inject(CoreEventsProvider).on(
      CoreEventsProvider.SITE_UPDATED,
      () => this.searchEnabled.set(this.canSearch()),
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    // Without this the observer would hold on to the page and go on setting its signal after it is
    // gone.
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  ngOnInit(): void {
    // Not awaited: the page is drawn before the courses have come.
    void this.own.load();
  }

  protected readonly switchFilter = action(async (closeMenu: CoreContextMenuDone) => {
    // The filter changes only once the menu has closed; if closing fails, it stays as it was.
    await closeMenu();
    this.own.switchFilter();
  });

  protected readonly openSearch = action(() => this.navCtrl.push(SEARCH_PAGE));

  private canSearch(): boolean {
    return !this.coursesProvider.isSearchCoursesDisabledInSite();
  }
}
