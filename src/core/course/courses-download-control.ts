/*
 * Holds the state behind a button that downloads a list of courses. The icon and the badge are
 * derived from the list, from whether the site allows it, from the status of the courses and from
 * a running download. Changes of the list and course status events lead to readStatus, which sets
 * the status signal. The download itself belongs to the helper, so it can go on after the page is
 * gone.
 */
import { DestroyRef, computed, effect, inject, signal } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseHelperProvider } from './course-helper.service';
import { describeProgress } from './download-runs.service';

/** The button that downloads all courses of a list. It is made with the page that shows it. */
export class CoreCoursesDownloadControl {
  /** Empty while there is nothing to offer: the site may not allow it, or the list is too short. */
  readonly icon = computed(() => {
    // A list with one course gets no button, two are enough.
    if (!this.isAllowed() || this.courses().length < 2) {
      return '';
    }
    if (this.run()) {
      return 'spinner';
    }
    const { icon } = this.helper.getCourseStatusIconAndTitleFromStatus(this.status());
    // The status may call for a spinner although no download of this list runs. Pressing would
    // then start one, so the icon still offers it.
    return icon === 'spinner' ? 'cloud-download' : icon;
  });
  /** How far the download is. */
  readonly badge = computed(() => describeProgress(this.run()));

  private readonly coursesProvider = inject(CoreCoursesProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  /**
   * Read at once, so coursesProvider has to be declared above it.
   */
  private readonly isAllowed = signal(!this.coursesProvider.isDownloadCoursesDisabledInSite());
  /**
   * Evaluated only when read, by which time the constructor has set courses.
   */
  private readonly run = computed(() => this.helper.getCoursesDownload(this.courses()));
  private readonly status = signal<CoreDownloadStatus>(CoreConstants.NOT_ON_DEVICE);
  private readonly latest = latest();
  private readonly destroyRef = inject(DestroyRef);

  constructor(private readonly courses: () => readonly CoreCourseRecord[]) {
    const events = inject(CoreEventsProvider);
    const siteId = inject(CoreSitesProvider).getCurrentSiteId();
    const observers = [
      events.on(CoreEventsProvider.COURSE_STATUS_CHANGED, () => void this.readStatus(this.courses()), siteId),
      events.on(
        CoreEventsProvider.SITE_UPDATED,
        () => this.isAllowed.set(!this.coursesProvider.isDownloadCoursesDisabledInSite()),
        siteId,
      ),
    ];
    // Runs at first and again whenever the list changes, as the list is read inside the effect.
    effect(() => void this.readStatus(this.courses()));
    // The events provider outlives the page and would otherwise keep calling this object.
    this.destroyRef.onDestroy(() => observers.forEach((observer) => observer.off()));
  }

  async prefetch(): Promise<void> {
    // A second press during a download neither asks nor starts again.
    if (this.run()) {
      return;
    }
    try {
      await this.helper.confirmAndPrefetchCourses(this.courses());
    } catch (error) {
      // Once the page is gone, a failure is dropped without a dialog.
      if (!this.destroyRef.destroyed) {
        void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
      }
    }
  }

  /** An account that was left meanwhile has no status. */
  private readStatus(courses: readonly CoreCourseRecord[]): Promise<void> {
    return this.latest(
      () => this.helper.determineCoursesStatus(courses),
      (status) => this.status.set(status),
      () => this.status.set(CoreConstants.NOT_ON_DEVICE),
    );
  }
}
