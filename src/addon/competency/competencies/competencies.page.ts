/*
 * Lists competencies in a split view and opens the details of one of them beside the list. The
 * inputs decide where the rows come from: a plan id wins, otherwise the course and user count.
 * Loading, invalidating and the parameters of the detail page all make that same choice and have
 * to stay in step. Both sources are brought to one row shape before the template gets them.
 */
import { AfterViewInit, Component, type OnInit, computed, inject, input, viewChild } from '@angular/core';
import type { PlainText } from '@contract/common';
import type { Competency } from '@contract/competencies';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonCompetencyPlace, AddonCompetencyUserCompetency } from '../competency.records';
import { AddonCompetencyProvider } from '../competency.service';
import { AddonCompetencyRatingComponent } from '../parts/rating';

interface List {
  /** Of the plan. */
  readonly name?: PlainText;
  /**
   * The rating is taken from usercompetency in a plan and from usercompetencycourse in a course.
   */
  readonly rows: readonly { readonly competency: Competency; readonly rating?: AddonCompetencyUserCompetency }[];
}

const COMPETENCY_PAGE = 'AddonCompetencyCompetencyPage';

/** The competencies of a plan or a course, with one of them beside the list. */
@Component({
  selector: 'page-addon-competency-competencies',
  imports: [
    AddonCompetencyRatingComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './competencies.page.html',
})
export class AddonCompetencyCompetenciesPage implements OnInit, AfterViewInit {
  /** The one that shows first. */
  readonly competencyId = input.required<number>();
  /** One of the two is there. */
  readonly planId = input<number>();
  readonly courseId = input<number>();
  /** In a course. Missing: the signed-in user. */
  readonly userId = input<number>();

  private readonly competencyProvider = inject(AddonCompetencyProvider);
  private readonly split = viewChild.required(CoreSplitViewComponent);

  protected readonly competencyPage = COMPETENCY_PAGE;
  /**
   * A plan id drops course and user: with planId 1 and courseId 2 the place is { planId: 1 }. A
   * plan id of 0 counts as missing.
   */
  private readonly place = computed((): AddonCompetencyPlace => {
    const planId = this.planId();
    return planId ? { planId } : { courseId: this.courseId(), userId: this.userId() };
  });
  protected readonly content = new CoreContent<List>(
    () => this.fetchCompetencies(),
    { rows: [] },
    'addon.competency.errornocompetenciesfound',
  );
  /**
   * Adds to each row what its detail page needs, such as { competencyId: 7, planId: 1 } for
   * competency 7 in plan 1. Follows both the loaded rows and the place.
   */
  protected readonly competencies = computed(() =>
    this.content.value().rows.map((row) => ({ ...row, params: this.paramsOf(row.competency.id) })),
  );

  ngOnInit(): void {
    void this.content.load();
  }

  ngAfterViewInit(): void {
    // The split view is a view child, which cannot be read before the view was created, so this
    // cannot move to ngOnInit. It does not wait for the list, as the id comes from the input.
    void this.split().push(COMPETENCY_PAGE, this.paramsOf(this.competencyId()));
  }

  protected refreshCompetencies(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.invalidate());
  }

  private paramsOf(competencyId: number) {
    return { competencyId, ...this.place() };
  }

  private async fetchCompetencies(): Promise<List> {
    const planId = this.planId();
    if (planId) {
      const { plan, competencies } = await this.competencyProvider.getLearningPlan(planId);
      const rows = competencies.map(({ competency, usercompetency }) => ({ competency, rating: usercompetency }));
      return { name: plan.name, rows };
    }
    // Relies on a course id being there whenever the plan id is missing. An undefined user falls
    // to the provider's default, the signed-in one.
    const { competencies } = await this.competencyProvider.getCourseCompetencies(this.courseId()!, this.userId());
    return {
      rows: competencies.map(({ competency, usercompetencycourse }) => ({ competency, rating: usercompetencycourse })),
    };
  }

  /**
   * Has to choose by the same test as fetchCompetencies; otherwise a pull would drop one cache
   * entry and read another.
   */
  private invalidate(): Promise<void> {
    const planId = this.planId();
    return planId
      ? this.competencyProvider.invalidateLearningPlan(planId)
      : this.competencyProvider.invalidateCourseCompetencies(this.courseId()!, this.userId());
  }
}
