import { Component, effect, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreCourseHelperProvider, type CorePrefetchProgress } from '../course-helper.service';
import type { CoreCourseSectionRecord } from '../course.records';
import type { CoreDownloadStatus } from '../prefetch.records';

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

  protected readonly statuses = CoreConstants;
  protected readonly status = signal<CoreDownloadStatus>(CoreConstants.IN_PROGRESS);
  protected readonly progress = signal<CorePrefetchProgress | undefined>(undefined);

  constructor() {
    effect(() => void this.readStatus(this.section()));
  }

  protected async prefetch(): Promise<void> {
    try {
      await this.helper.prefetchSection(this.section(), this.courseId(), (progress) => this.progress.set(progress));
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.course.errordownloadingsection', true);
    } finally {
      this.progress.set(undefined);
      await this.readStatus(this.section());
    }
  }

  /** An account that was left meanwhile has no status. */
  private async readStatus(section: CoreCourseSectionRecord): Promise<void> {
    const reading = this.helper.getSectionStatus(section, this.courseId());
    const status = await reading.catch(() => CoreConstants.NO_DOWNLOAD);
    if (section === this.section()) {
      this.status.set(status);
    }
  }
}
