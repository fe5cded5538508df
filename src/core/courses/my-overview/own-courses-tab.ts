/*
 * Sorts the user's courses into three groups by their dates and shows the selected one, with a
 * filter and a download for it. `CoreOwnCourses` reads the courses and keeps them up to date; from
 * there on all is derived by signals: courses, then groups, then the selected group, then what the
 * filter leaves of it. Choosing another group therefore reads nothing, it just changes `selected`.
 * Loading begins in `ngOnInit`.
 */
import { Component, type OnInit, computed, inject, signal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCoursesDownloadControl } from '@core/course/courses-download-control';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreCoursesCoursesProgressComponent } from '../course-progress/courses-progress';
import { CoreCoursesFilterComponent } from '../courses-filter';
import { CoreOwnCourses } from '../own-courses';
import { type CoreCourseGroup, courseGroupOf, sortByName } from './course-groups';

/**
 * Each `name` is also the key under which the groups and the download controls are found. The
 * first entry is the one selected at the start.
 */
const GROUPS: readonly { name: CoreCourseGroup; title: string; empty: string }[] = [
  { name: 'inprogress', title: 'core.courses.inprogress', empty: 'core.courses.nocoursesinprogress' },
  { name: 'future', title: 'core.courses.future', empty: 'core.courses.nocoursesfuture' },
  { name: 'past', title: 'core.courses.past', empty: 'core.courses.nocoursespast' },
];

/** The user's courses: those in progress, those to come, and those that are over. */
@Component({
  selector: 'core-courses-own-courses-tab',
  imports: [
    CoreCoursesCoursesProgressComponent,
    CoreCoursesFilterComponent,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './own-courses-tab.html',
  styleUrl: './own-courses-tab.scss',
})
export class CoreCoursesOwnCoursesTabComponent implements OnInit {
  private readonly clock = inject(CoreSiteClock);

  protected readonly groups = GROUPS;
  /**
   * Has to be made in a field or the constructor, since it injects its services and ties its
   * observers to the life of this component.
   */
  protected readonly own = new CoreOwnCourses('core.courses.errorgetmyoverview');
  private readonly courses = computed(() => {
    // The time is taken once, so that all three groups are judged by the same moment and a course
    // cannot fall between two of them or into both.
    const now = this.clock.timestamp();
    const courses = sortByName(this.own.courses());
    const inGroup = (group: CoreCourseGroup) => courses.filter((course) => courseGroupOf(course, now) === group);
    return { inprogress: inGroup('inprogress'), future: inGroup('future'), past: inGroup('past') };
  });
  protected readonly selected = signal(GROUPS[0]);
  protected readonly selectedCourses = computed(() => this.courses()[this.selected().name]);
  protected readonly filteredCourses = computed(() => this.own.find(this.selectedCourses()));
  /**
   * Counts the group before the filter is applied. Counted afterwards, a search that leaves two of
   * eight courses would make the number fall below the limit of six.
   */
  protected readonly canFilter = computed(() => this.own.canFilter(this.selectedCourses()));
  /** Each group has its own, so that a download goes on while the user looks at another one. */
  private readonly prefetchCoursesData = {
    inprogress: new CoreCoursesDownloadControl(() => this.courses().inprogress),
    future: new CoreCoursesDownloadControl(() => this.courses().future),
    past: new CoreCoursesDownloadControl(() => this.courses().past),
  };
  /**
   * Switches between controls that live as long as the component; it does not make a new one for
   * the group.
   */
  protected readonly download = computed(() => this.prefetchCoursesData[this.selected().name]);

  ngOnInit(): void {
    void this.own.load();
  }

  protected selectedChanged(name: string): void {
    // `name` must be one of `GROUPS`. Any other would put undefined into `selected`, and the
    // signals that read its name would throw.
    this.selected.set(GROUPS.find((group) => group.name === name)!);
  }
}
