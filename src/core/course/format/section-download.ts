import { Component, DestroyRef, computed, effect, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreCourseHelperProvider } from '../course-helper.service';
import type { CoreCourseSectionRecord } from '../course.records';
import { describeProgress } from '../download-runs.service';
import { CoreModuleDownloads } from '../module-downloads.service';

/** In milliseconds. A course that downloads changes many modules in a row, and each reading asks for all of them. */
const PAUSE = 300;

/** Downloads a section, and shows how far that is. */
@Component({
  selector: 'core-course-section-download',
  imports: [CoreIconComponent, CoreTranslatePipe, IonBadge, IonButton, IonSpinner],
  template: `
    @if (run()) {
      @if (badge(); as badge) {
        <ion-badge>{{ badge }}</ion-badge>
      }
      <ion-spinner [attr.aria-label]="'core.downloading' | translate" />
    } @else {
      @switch (status()) {
        @case (statuses.IN_PROGRESS) {
          <ion-spinner [attr.aria-label]="'core.downloading' | translate" />
        }
        @case (statuses.DOWNLOADED) {
          <ion-button fill="clear" [attr.aria-label]="'core.refresh' | translate" (click)="prefetch()">
            <core-icon slot="icon-only" name="refresh" />
          </ion-button>
        }
        @case (statuses.NO_DOWNLOAD) {}
        @default {
          <ion-button fill="clear" [attr.aria-label]="'core.download' | translate" (click)="prefetch()">
            <core-icon slot="icon-only" name="cloud-download" />
          </ion-button>
        }
      }
    }
  `,
  styles: ':host { display: flex; align-items: center; min-height: 44px; }',
})
export class CoreCourseSectionDownloadComponent {
  readonly section = input.required<CoreCourseSectionRecord>();
  readonly courseId = input.required<number>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly moduleIds = computed(() => new Set(this.section().modules?.map(({ id }) => id)));
  private readonly destroyRef = inject(DestroyRef);
  private readonly latest = latest();

  protected readonly statuses = CoreConstants;
  protected readonly status = signal<CoreDownloadStatus>(CoreConstants.IN_PROGRESS);
  protected readonly run = computed(() => this.helper.getSectionDownload(this.section(), this.courseId()));
  protected readonly badge = computed(() => describeProgress(this.run()));

  constructor() {
    effect(() => void this.readStatus(this.section()));
    this.followModules();
  }

  /** Does not wait for the end, so that the user can go on to another section and download that too. */
  protected readonly prefetch = action(() => {
    if (!this.run()) {
      void this.download(this.section());
    }
  });

  private async download(section: CoreCourseSectionRecord): Promise<void> {
    try {
      await this.helper.prefetchSection(section, this.courseId());
    } catch (error) {
      if (!this.destroyRef.destroyed) {
        void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingsection', true);
      }
    }
    await this.readStatus(this.section());
  }

  /** They also come one by one, with the course, or by a download that goes on since the user chose another section. */
  private followModules(): void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = inject(CoreEventsProvider).on(
      CoreModuleDownloads.MODULE_STATUS_CHANGED,
      ({ moduleId }) => {
        if (this.moduleIds().has(moduleId)) {
          clearTimeout(timer);
          timer = setTimeout(() => void this.readStatus(this.section()), PAUSE);
        }
      },
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    this.destroyRef.onDestroy(() => {
      clearTimeout(timer);
      observer.off();
    });
  }

  /** An account that was left meanwhile has no status. */
  private readStatus(section: CoreCourseSectionRecord): Promise<void> {
    return this.latest(
      () => this.helper.getSectionStatus(section, this.courseId()),
      (status) => this.status.set(status),
      () => this.status.set(CoreConstants.NO_DOWNLOAD),
    );
  }
}
