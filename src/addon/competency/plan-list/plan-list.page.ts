/*
 * Lists the learning plans of a user inside a split view, and can open one of them right away. The
 * list loads through CoreContent from ngOnInit(), while the plan named by planId is pushed once
 * the view exists; neither waits for the other. Loading and invalidating use the same userId, so a
 * refresh drops the very list that it reads again.
 */
import { AfterViewInit, Component, type OnInit, inject, input, numberAttribute, viewChild } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonCompetencyPlan } from '../competency.records';
import { AddonCompetencyProvider } from '../competency.service';

/** The learning plans of a user; those of the signed-in user when none is named. */
@Component({
  selector: 'page-addon-competency-planlist',
  imports: [
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './plan-list.page.html',
})
export class AddonCompetencyPlanListPage implements OnInit, AfterViewInit {
  readonly userId = input<number>();
  /** A plan to show at once. */
  readonly planId = input(undefined, { transform: numberAttribute });

  private readonly competencyProvider = inject(AddonCompetencyProvider);
  private readonly split = viewChild.required(CoreSplitViewComponent);

  protected readonly plans = new CoreContent<AddonCompetencyPlan[]>(
    () => this.competencyProvider.getLearningPlans(this.userId()),
    [],
    'addon.competency.errorgetplans',
  );

  ngOnInit(): void {
    void this.plans.load();
  }

  /**
   * The split view is found by a required view query, which throws when read before the view is
   * there. That rules out ngOnInit() for this step.
   */
  ngAfterViewInit(): void {
    const planId = this.planId();
    // numberAttribute turns the string 12 into the number 12, and text that is no number into NaN.
    // NaN, 0 and a missing id are all falsy, so the list then shows without an opened plan.
    if (planId) {
      void this.split().push('AddonCompetencyPlanPage', { planId });
    }
  }

  protected refreshLearningPlans(refresher: CoreRefresher): Promise<void> {
    return this.plans.refresh(refresher, () => this.competencyProvider.invalidateLearningPlans(this.userId()));
  }
}
