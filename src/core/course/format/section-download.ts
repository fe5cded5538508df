import { Component, DestroyRef, computed, effect, inject, input, linkedSignal, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreCourseHelperProvider, type CorePrefetchProgress } from '../course-helper.service';
import type { CoreCourseSectionRecord } from '../course.records';
import { CoreModuleDownloads, type CoreModuleStatusChange } from '../module-downloads.service';

/** In milliseconds. A course that downloads changes many modules in a row, and each reading asks for all of them. */
const PAUSE = 300;

/** Downloads a section, and shows how far that is. */
@Component({
  selector: 'core-course-section-download',
  imports: [CoreIconComponent, CoreTranslatePipe, IonBadge, IonButton, IonSpinner],
  template: `
    @if (progress(); as progress) {
      @if (progress.count < progress.total) {
        <ion-badge>{{ progress.count }} / {{ progress.total }}</ion-badge>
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
  private reading?: Promise<CoreDownloadStatus>;

  protected readonly statuses = CoreConstants;
  protected readonly status = signal<CoreDownloadStatus>(CoreConstants.IN_PROGRESS);
  /** Of the section that shows now. The download of another one goes on meanwhile. */
  protected readonly progress = linkedSignal<number, CorePrefetchProgress | undefined>({
    source: () => this.section().id,
    computation: () => undefined,
  });

  constructor() {
    effect(() => void this.readStatus(this.section()));
    this.followModules();
  }

  protected readonly prefetch = action(async () => {
    if (this.progress()) {
      return;
    }
    const section = this.section();
    const show = (progress?: CorePrefetchProgress) => {
      if (section.id === this.section().id) {
        this.progress.set(progress);
      }
    };
    // The question to the user waits for the size of the section.
    show({ count: 0, total: 0 });
    try {
      await this.helper.prefetchSection(section, this.courseId(), show);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingsection', true);
    } finally {
      show();
      await this.readStatus(this.section());
    }
  });

  /** They also come one by one, with the course, or by a download that goes on since the user chose another section. */
  private followModules(): void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = inject(CoreEventsProvider).on<CoreModuleStatusChange>(
      CoreModuleDownloads.MODULE_STATUS_CHANGED,
      ({ moduleId }) => {
        if (this.moduleIds().has(moduleId)) {
          clearTimeout(timer);
          timer = setTimeout(() => void this.readStatus(this.section()), PAUSE);
        }
      },
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(timer);
      observer.off();
    });
  }

  /** An account that was left meanwhile has no status. */
  private async readStatus(section: CoreCourseSectionRecord): Promise<void> {
    const reading = this.helper.getSectionStatus(section, this.courseId());
    this.reading = reading;
    const status = await reading.catch(() => CoreConstants.NO_DOWNLOAD);
    if (reading === this.reading) {
      this.status.set(status);
    }
  }
}
