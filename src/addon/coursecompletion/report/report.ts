import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { followProgress } from '@core/course/follow-progress';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import {
  AddonCourseCompletionProvider,
  type AddonCourseCompletionStatus,
  COMPLETION_KEYS,
} from '../course-completion.service';

const REQUIRED: Readonly<Record<number, string>> = {
  1: 'addon.coursecompletion.criteriarequiredall',
  2: 'addon.coursecompletion.criteriarequiredany',
};

/** How far a user is from completing a course; the signed-in user when none is named. What it contains stands above. */
@Component({
  selector: 'addon-course-completion-report',
  imports: [
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreRefresherComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './report.html',
  styleUrl: './report.scss',
})
export class AddonCourseCompletionReportComponent implements OnInit {
  readonly courseId = input.required<number>();
  readonly userId = input<number>();

  private readonly provider = inject(AddonCourseCompletionProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
  private readonly reportedId = computed(() => this.userId() || this.ownId);

  protected readonly content = new CoreContent<AddonCourseCompletionStatus | undefined>(
    () => this.provider.getCompletion(this.courseId(), this.reportedId()),
    undefined,
    'addon.coursecompletion.couldnotloadreport',
  );
  protected readonly completion = this.content.value;
  protected readonly required = computed(() => REQUIRED[this.completion()?.aggregation ?? 0]);
  protected readonly showSelfComplete = computed(
    () => this.reportedId() === this.ownId && (this.completion()?.canselfcomplete ?? false),
  );

  constructor() {
    followProgress(this.content, COMPLETION_KEYS);
  }

  ngOnInit(): void {
    void this.content.load();
  }

  protected refreshCompletion(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.invalidate());
  }

  protected readonly completeCourse = action(async () => {
    const question = this.lang.instant('addon.coursecompletion.confirmcompletecourse');
    const verb = this.lang.instant('addon.coursecompletion.completecourse');
    if (!(await isConfirmed(this.domUtils.showConfirm(question, undefined, verb)))) {
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.provider.markCourseAsSelfCompleted(this.courseId());
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.coursecompletion.couldnotcomplete', true);
    } finally {
      // A refusal can mean that the course is complete already.
      await this.content.load();
      loading.dismiss();
    }
  });

  private invalidate(): Promise<void> {
    return this.provider.invalidateCourseCompletion(this.courseId(), this.reportedId());
  }
}
