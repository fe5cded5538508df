import { DestroyRef, inject, signal } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import type { CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseHelperProvider, type CoreStatusIconAndTitle } from './course-helper.service';
import { CoreCourseProvider } from './course.service';

/** The download button of a course, wherever it stands. It is made with the component that shows it. */
export class CoreCourseDownloadControl {
  readonly enabled = !inject(CoreCoursesProvider).isDownloadCourseDisabledInSite();
  readonly data = signal<CoreStatusIconAndTitle>({ icon: 'spinner', title: 'core.course.downloadcourse' });

  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCourseDownloadControl');
  private isDestroyed = false;

  constructor(private readonly course: () => CoreCourseRecord) {
    const observer = inject(CoreEventsProvider).on<{ courseId: number; status: CoreDownloadStatus }>(
      CoreEventsProvider.COURSE_STATUS_CHANGED,
      ({ courseId, status }) => {
        if (courseId === this.course().id) {
          this.data.set(this.helper.getCourseStatusIconAndTitleFromStatus(status));
        }
      },
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      observer.off();
    });
  }

  /** A download that was broken off with the app counts as not begun. Without an answer the button stays as it is. */
  async readStatus(): Promise<void> {
    const { id } = this.course();
    const running = this.helper.getCourseDownloadPromise(id);
    try {
      const data = await this.helper.getCourseStatusIconAndTitle(id);
      this.data.set(data);
      if (data.icon === 'spinner' && !running) {
        await this.courseProvider.setCoursePreviousStatus(id);
      }
    } catch (error) {
      this.logger.warn('The download status of a course could not be read', error);
    }
    await this.showFailure(running);
  }

  async prefetch(): Promise<void> {
    const before = this.data();
    if (before.icon === 'spinner') {
      return;
    }
    // The site is asked for the size first, and then the user may decline.
    const waiting = { ...before, icon: 'spinner' };
    this.data.set(waiting);
    await this.showFailure(this.helper.prefetchCourse(this.course()));
    if (this.data() === waiting) {
      this.data.set(before);
    }
  }

  /** The download goes on when the user leaves, but then nobody waits for its outcome. */
  private async showFailure(download?: Promise<void>): Promise<void> {
    try {
      await download;
    } catch (error) {
      if (!this.isDestroyed) {
        void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
      }
    }
  }
}
