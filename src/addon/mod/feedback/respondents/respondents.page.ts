/*
 * Lists the responses of a group in two parts, those with a name and those without. Both parts are
 * cut from the same pages in `responses`, so one more page can lengthen either of them. `makeList`
 * builds each part with its own total and its own answer to whether more can follow. A part whose
 * total is 0 does not show at all.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonModFeedbackAttempt, AddonModFeedbackResponsesAnalysis } from '../feedback.records';
import { AddonModFeedbackProvider } from '../feedback.service';
import { AddonModFeedbackGroupPages, joinRows } from '../group-pages';

/** Who answered, and the responses without a name, with one of them beside the list. */
@Component({
  selector: 'page-addon-mod-feedback-respondents',
  imports: [
    CoreCourseGroupSelectorComponent,
    CoreDateFormatPipe,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './respondents.page.html',
})
export class AddonModFeedbackRespondentsPage implements OnInit {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly group = input(0);

  private readonly feedbacks = inject(AddonModFeedbackProvider);

  /**
   * Both functions read the inputs only when called, which is after Angular has set them. The data
   * dropped before a new reading is the same that the page of non-respondents drops.
   */
  protected readonly responses = new AddonModFeedbackGroupPages(
    (group, page) => this.feedbacks.getResponsesAnalysis(this.module().instance, group, page),
    () => this.feedbacks.invalidateResponsesAnalysisData(this.module().instance),
  );
  /** Each page of the site holds some of both. */
  protected readonly lists = computed(() =>
    [
      this.makeList('non_anonymous_entries', 'totalattempts', 'attempts'),
      this.makeList('anonymous_entries', 'totalanonattempts', 'anonattempts'),
    ].filter(({ total }) => total),
  );

  /**
   * The earliest point at which the required `module` can be read.
   */
  ngOnInit(): void {
    void this.responses.open(this.module().id, this.group());
  }

  /** An empty page ends the list, whatever the site has counted. */
  private makeList(title: string, total: 'totalattempts' | 'totalanonattempts', rows: 'attempts' | 'anonattempts') {
    // Read inside the computed `lists`, so each new page makes both parts anew.
    const pages = this.responses.pages();
    // Undefined before the first page has come; both totals are then 0 and `lists` is empty.
    const last: AddonModFeedbackResponsesAnalysis | undefined = pages.at(-1);
    // Rows are joined by the id of the attempt, not of the user.
    const attempts = joinRows<AddonModFeedbackAttempt>(
      pages.map((page) => page[rows]),
      ({ id }) => id,
    );
    // Each part looks at its own rows of the last page. If that page holds 10 named attempts and
    // no anonymous ones, the anonymous part is finished, while the named one goes on as long as it
    // has fewer rows than its total.
    return {
      title: `addon.mod_feedback.${title}`,
      total: last?.[total] ?? 0,
      attempts,
      canLoadMore: !!last?.[rows].length && attempts.length < last[total],
    };
  }
}
