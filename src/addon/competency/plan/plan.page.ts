/*
 * Shows one learning plan with its status and competencies, and its owner's profile once that is
 * there. The plan is read first because it names the owner; the profile follows on its own and
 * lands in a separate signal. The status name is derived from the loaded plan, and opening a
 * competency passes the planId on. A refresh invalidates the plan's entry before reading it again.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreRefresherComponent } from '@core/components/refresher';
import { followProgress } from '@core/course/follow-progress';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCompetencyHelperProvider } from '../competency-helper.service';
import type { AddonCompetencyPlanData, AddonCompetencyUser } from '../competency.records';
import { AddonCompetencyProvider, COMPETENCY_KEYS } from '../competency.service';
import { openCompetency } from '../open-competency';
import { AddonCompetencyRatingComponent } from '../parts/rating';
import { AddonCompetencyUserCardComponent } from '../parts/user-card';

/**
 * Endings of the translation keys that statusName builds. Plan and review statuses share this map,
 * so their numbers have to differ: with two equal keys, the later entry would replace the earlier
 * one.
 */
const STATES = new Map<number, string>([
  [AddonCompetencyProvider.STATUS_DRAFT, 'draft'],
  [AddonCompetencyProvider.STATUS_ACTIVE, 'active'],
  [AddonCompetencyProvider.STATUS_COMPLETE, 'complete'],
  [AddonCompetencyProvider.REVIEW_STATUS_IN_REVIEW, 'inreview'],
  [AddonCompetencyProvider.REVIEW_STATUS_WAITING_FOR_REVIEW, 'waitingforreview'],
]);

/** A learning plan: how far its owner is, and in which competencies. */
@Component({
  selector: 'page-addon-competency-plan',
  imports: [
    AddonCompetencyRatingComponent,
    AddonCompetencyUserCardComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreProgressBarComponent,
    CoreRefresherComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './plan.page.html',
})
export class AddonCompetencyPlanPage implements OnInit {
  readonly planId = input.required<number>();

  private readonly competencyProvider = inject(AddonCompetencyProvider);
  private readonly competencyHelperProvider = inject(AddonCompetencyHelperProvider);
  private readonly nav = inject(CoreNavController);

  protected readonly content = new CoreContent<AddonCompetencyPlanData | undefined>(
    () => this.fetchLearningPlan(),
    undefined,
    'addon.competency.errorgetplan',
  );
  /**
   * The same signal under a shorter name, so statusName and the template follow each load without
   * copying anything.
   */
  protected readonly plan = this.content.value;
  protected readonly user = signal<AddonCompetencyUser | undefined>(undefined);
  protected readonly statusName = computed(() => {
    // Until a plan is loaded its status counts as draft, so there is a name from the start. The
    // draft status gives addon.competency.planstatusdraft, without an underscore before the
    // ending; a status outside the map gives its bare number.
    const status = this.plan()?.plan.status ?? AddonCompetencyProvider.STATUS_DRAFT;
    const state = STATES.get(status);
    return state ? `addon.competency.planstatus${state}` : String(status);
  });

  constructor() {
    // Comes before the first load, which ngOnInit() starts.
    followProgress(this.content, COMPETENCY_KEYS);
  }

  ngOnInit(): void {
    void this.content.load();
  }

  protected refreshLearningPlan(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.competencyProvider.invalidateLearningPlan(this.planId()));
  }

  /**
   * Only the plan is named as the place, without a user: the plan itself tells whose it is.
   */
  protected readonly openCompetency = action((competencyId: number) =>
    openCompetency(this.nav, competencyId, { planId: this.planId() }),
  );

  /** The plan does not wait for its owner's profile, and shows without it when that is not to be had. */
  private async fetchLearningPlan(): Promise<AddonCompetencyPlanData> {
    // Has to be awaited before the profile is asked for, since the owner's id is part of the
    // answer. If this read fails, no profile is requested and the error goes to content.
    const data = await this.competencyProvider.getLearningPlan(this.planId());
    // Nobody awaits this promise, so the empty handler keeps a failure from becoming an unhandled
    // rejection. The user signal then stays as it was.
    void this.competencyHelperProvider.getProfile(data.plan.userid).then(
      (user) => this.user.set(user),
      () => undefined,
    );
    return data;
  }
}
