/*
 * Searches the site for courses that match `text` and adds further pages on request. The first
 * page, the later ones and a repeated try all go through `loadMoreResults`, which hands the
 * courses so far and the number of the next page to `load`. Both move on after a success and not
 * before, so whatever is asked next follows on from what is shown. `latest` and `reading` settle
 * what happens when loads overlap or an answer is already known.
 */
import { Component, type OnInit, inject, input, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreCoursesCourseListComponent } from '../course-list/course-list';
import { CoreCoursesProvider } from '../courses.service';

/** The courses that match a text, page by page. */
@Component({
  selector: 'core-courses-search-results',
  imports: [
    CoreCoursesCourseListComponent,
    CoreEmptyBoxComponent,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
  ],
  template: `
    <core-loading placeholder="rows" [hideUntil]="loaded()" [reading]="reading">
      <div role="status">
        <h2 class="core-heading">{{ 'core.courses.totalcoursesearchresults' | translate: { $a: total() } }}</h2>
      </div>
      @if (!total()) {
        <core-empty-box icon="search" [message]="'core.courses.nosearchresults' | translate" />
      }
      <core-courses-course-list [courses]="courses()" />
      @if (canLoadMore()) {
        <core-load-more [load]="loadMoreResults" [reading]="reading" />
      }
    </core-loading>
  `,
})
export class CoreCoursesSearchResultsComponent implements OnInit {
  readonly text = input.required<string>();

  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly latest = latest();
  /** The next one to ask for. */
  private page = 0;

  /**
   * Trying again after a failure asks for the same page, because `page` has not moved.
   * `loadMoreResults` is set further down, which works because it is looked up when the function
   * runs.
   */
  protected readonly reading = new CoreReading(() => this.loadMoreResults());
  protected readonly loaded = signal(false);
  protected readonly courses = signal<readonly OfferedCourse[]>([]);
  protected readonly total = signal(0);
  protected readonly canLoadMore = signal(false);

  /**
   * The content stays hidden behind `loaded` until the first page has been dealt with. Otherwise
   * the total of 0 would show as a search without results.
   */
  async ngOnInit(): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.searching', true);
    await this.loadMoreResults();
    this.loaded.set(true);
    loading.dismiss();
  }

  /**
   * Courses and page are taken together at the moment of the call, so they fit each other even if
   * the load is repeated later.
   */
  protected readonly loadMoreResults = action(() => this.load(this.courses(), this.page));

  /** Adds the page to the courses before it. After a failure the list stays as it was. */
  private load(known: readonly OfferedCourse[], page: number): Promise<void> {
    // A repeated load starts from the same `known` and `page`, so its answer replaces the page
    // instead of adding it a second time. `isLatest` holds it back once a newer load has begun,
    // whose courses it would otherwise overwrite.
    return this.latest(
      (isLatest) =>
        this.reading.knownFirst(
          () => this.coursesProvider.search(this.text(), page),
          () => isLatest() && this.load(known, page),
        ),
      ({ courses, total }) => {
        this.reading.succeeded();
        // Counted from the page of this load, not from the field, so a page that is read twice
        // moves it on by one and not by two.
        this.page = page + 1;
        // A new course of the site may have moved others into the next page.
        this.courses.set([...known, ...courses.filter(({ id }) => !known.some((other) => other.id === id))]);
        this.total.set(total);
        // Uses the list just set, so it has to come after it. An empty page ends the paging even
        // below the total: if a course that moved was skipped as a duplicate, 24 of 25 may be all
        // there is to get, and the button would otherwise never go away.
        this.canLoadMore.set(courses.length > 0 && this.courses().length < total);
      },
      (error) => {
        // Courses, page and total are left untouched, so the next try continues from the same
        // place.
        this.reading.failed(error, 'core.courses.errorsearching');
      },
    );
  }
}
