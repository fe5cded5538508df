import { DestroyRef, computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseHelperProvider } from './course-helper.service';
import { CoreCourseProvider } from './course.service';
import { describeProgress } from './download-runs.service';

/** The download button of a course, wherever it stands. It is made with the component that shows it. */
export class CoreCourseDownloadControl {
  readonly enabled = !inject(CoreCoursesProvider).isDownloadCourseDisabledInSite();
  /** Icon and title. */
  readonly data = computed(() => {
    const status = this.run() ? CoreConstants.IN_PROGRESS : this.status();
    return this.helper.getCourseStatusIconAndTitleFromStatus(status);
  });
  /** How far the download is. */
  readonly badge = computed(() => describeProgress(this.run()));

  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCourseDownloadControl');
  private readonly run = computed(() => this.helper.getCourseDownload(this.course().id));
  private readonly status = linkedSignal<CoreDownloadStatus>(() => this.known() ?? CoreConstants.IN_PROGRESS);

  /** @param known the status where the course was read with it, so that the button is right when it is drawn */
  constructor(
    private readonly course: () => CoreCourseRecord,
    private readonly known: Signal<CoreDownloadStatus | undefined> = signal(undefined),
  ) {
    const observer = inject(CoreEventsProvider).on(
      CoreEventsProvider.COURSE_STATUS_CHANGED,
      ({ courseId, status }) => {
        if (Number(courseId) === this.course().id) {
          this.status.set(status);
        }
      },
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    this.destroyRef.onDestroy(() => observer.off());
  }

  /** Without an answer the button stays as it is. */
  async readStatus(): Promise<void> {
    const running = this.run();
    try {
      if (!this.known()) {
        this.status.set(await this.courseProvider.getCourseStatus(this.course().id));
      }
      if (!running && !this.run()) {
        await this.correctStatus();
      }
    } catch (error) {
      this.logger.warn('The download status of a course could not be read', error);
    }
    await this.showFailure(running?.done);
  }

  async prefetch(): Promise<void> {
    if (this.data().icon !== 'spinner') {
      await this.showFailure(this.helper.prefetchCourse(this.course()));
    }
  }

  /** A download that was broken off with the app counts as not begun, and the site may have changed something since. */
  private async correctStatus(): Promise<void> {
    const { id } = this.course();
    if (this.status() === CoreConstants.IN_PROGRESS) {
      await this.courseProvider.setCoursePreviousStatus(id);
    }
    if (this.status() !== CoreConstants.NOT_ON_DEVICE) {
      await this.init.afterFirstPage();
      await this.helper.updateCourseStatus(id);
    }
  }

  /** The download goes on when the user leaves, but then nobody waits for its outcome. */
  private async showFailure(download?: Promise<void>): Promise<void> {
    try {
      await download;
    } catch (error) {
      if (!this.destroyRef.destroyed) {
        void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
      }
    }
  }
}
