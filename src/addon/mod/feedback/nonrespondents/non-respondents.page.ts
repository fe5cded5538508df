/*
 * Lists the participants of a group who have not answered, page by page. `missing` holds the pages
 * read so far and the chosen group; the users, the total and whether more can be loaded are all
 * computed from those pages. Opening starts in `ngOnInit`.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModFeedbackProvider } from '../feedback.service';
import { AddonModFeedbackGroupPages, joinRows } from '../group-pages';

/** Who has not answered yet. */
@Component({
  selector: 'page-addon-mod-feedback-nonrespondents',
  imports: [
    CoreCourseGroupSelectorComponent,
    CoreExternalContentDirective,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './non-respondents.page.html',
})
export class AddonModFeedbackNonRespondentsPage implements OnInit {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly group = input(0);

  private readonly feedbacks = inject(AddonModFeedbackProvider);

  /**
   * The first function reads one page for a group, the second drops what is cached. Both read
   * `module` only when they are called, as a required input has no value yet while fields are set
   * up.
   */
  protected readonly missing = new AddonModFeedbackGroupPages(
    (group, page) => this.feedbacks.getNonRespondents(this.module().instance, group, page),
    () => this.feedbacks.invalidateResponsesAnalysisData(this.module().instance),
  );
  /**
   * `userid` is the key by which the rows of all pages are joined.
   */
  protected readonly users = computed(() =>
    joinRows(
      this.missing.pages().map(({ users }) => users),
      ({ userid }) => userid,
    ),
  );
  /**
   * The last page has the newest count; before the first page it is 0.
   */
  protected readonly total = computed(() => this.missing.pages().at(-1)?.total ?? 0);
  /**
   * With 20 users of 45 there is more to load. An empty last page ends the list even if the total
   * was never reached, otherwise loading would go on without end.
   */
  protected readonly canLoadMore = computed(
    () => !!this.missing.pages().at(-1)?.users.length && this.users().length < this.total(),
  );

  ngOnInit(): void {
    void this.missing.open(this.module().id, this.group());
  }
}
