/*
 * Shows how one user stands in one competency, read either from a learning plan or from a course.
 * The inputs decide the place: a planId wins, then a courseId counts, and with neither the fetch
 * throws. Both answers are brought into one shape, which CoreContent keeps and the template reads.
 * Fetching, invalidating and logging each look at planId first, so a refresh and the log speak of
 * the same place as the data shown. The view is logged once, after the first load, and not again
 * on a refresh.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreError } from '@core/services/error';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCompetencyHelperProvider, toUser } from '../competency-helper.service';
import type {
  AddonCompetencyCourseModule,
  AddonCompetencyEvidence,
  AddonCompetencyUser,
  AddonCompetencyUserCompetency,
  AddonCompetencyUserSummary,
} from '../competency.records';
import { AddonCompetencyProvider } from '../competency.service';
import { AddonCompetencyModulesComponent } from '../parts/modules';
import { AddonCompetencyPathComponent } from '../parts/path';
import { AddonCompetencyRatingComponent } from '../parts/rating';
import { AddonCompetencySummaryLinkComponent } from '../parts/summary-link';
import { AddonCompetencyUserCardComponent } from '../parts/user-card';

/**
 * Common shape of the two answers. fetchCompetency() sets planStatus for a plan and coursemodules
 * for a course, so the two are never set together.
 */
interface Shown extends Pick<AddonCompetencyUserSummary, 'competency' | 'evidence'> {
  readonly usercompetency?: AddonCompetencyUserCompetency;
  /** Somebody else than the signed-in user. */
  readonly user?: AddonCompetencyUser;
  /** In a course. */
  readonly coursemodules?: readonly AddonCompetencyCourseModule[];
  /** In a plan. */
  readonly planStatus?: number;
}

/**
 * Endings of the translation keys that getStatusName() builds: the idle status becomes
 * addon.competency.usercompetencystatus_idle.
 */
const REVIEWS = new Map<number, string>([
  [AddonCompetencyProvider.REVIEW_STATUS_IDLE, 'idle'],
  [AddonCompetencyProvider.REVIEW_STATUS_IN_REVIEW, 'inreview'],
  [AddonCompetencyProvider.REVIEW_STATUS_WAITING_FOR_REVIEW, 'waitingforreview'],
]);

/** What a user can do, in a plan or in a course, and what shows it. */
@Component({
  selector: 'page-addon-competency-competency',
  imports: [
    AddonCompetencyModulesComponent,
    AddonCompetencyPathComponent,
    AddonCompetencyRatingComponent,
    AddonCompetencySummaryLinkComponent,
    AddonCompetencyUserCardComponent,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonContent,
  ],
  templateUrl: './competency.page.html',
  styleUrl: './competency.page.scss',
})
export class AddonCompetencyCompetencyPage implements OnInit {
  readonly competencyId = input.required<number>();
  /** One of the two is there. */
  readonly planId = input<number>();
  readonly courseId = input<number>();
  /** In a course. Missing: the signed-in user. */
  readonly userId = input<number>();

  private readonly competencyProvider = inject(AddonCompetencyProvider);
  private readonly competencyHelperProvider = inject(AddonCompetencyHelperProvider);
  private readonly lang = inject(CoreLangProvider);

  /**
   * The fetch goes in as a function, since Angular sets required inputs after the field
   * initializers have run; reading competencyId() right here would throw.
   */
  protected readonly content = new CoreContent<Shown | undefined>(
    () => this.fetchCompetency(),
    undefined,
    'addon.competency.errorgetcompetency',
  );
  protected readonly competency = this.content.value;

  async ngOnInit(): Promise<void> {
    // The log has to come after the load, because logView() takes the plan's status from the
    // loaded value. A log that fails is dropped, so it neither disturbs the page nor leaves a
    // rejected promise behind.
    await this.content.load();
    await this.logView().catch(() => undefined);
  }

  protected refreshCompetency(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.invalidate());
  }

  /** Key of its text, or the number of a state that the app does not know. */
  protected getStatusName(status: number): string {
    const state = REVIEWS.get(status);
    return state ? `addon.competency.usercompetencystatus_${state}` : String(status);
  }

  /** In the language of the user, where the app has a text for it. */
  protected describe({ descidentifier, desca, description }: AddonCompetencyEvidence): string {
    const key = `addon.competency.${descidentifier}`;
    // The comparison below counts on getting the key itself back when there is no text for it. In
    // that case the evidence's own description is shown. A text that is found gets desca filled in
    // for its $a.
    const text = this.lang.instant(key, { $a: desca });
    return text === key ? description : text;
  }

  private async fetchCompetency(): Promise<Shown> {
    const [competencyId, planId, courseId] = [this.competencyId(), this.planId(), this.courseId()];
    // A truth test, so an id of 0 counts as missing, just like undefined. When both places are
    // given, the course is ignored.
    if (planId) {
      // The userId input is not used here: the request names the plan and the competency, and the
      // user comes back in the summary.
      const { plan, usercompetencysummary } = await this.competencyProvider.getCompetencyInPlan(planId, competencyId);
      return { ...this.prepare(usercompetencysummary), planStatus: plan.status };
    }
    if (!courseId) {
      // Without a place there is nothing to ask for, so the load fails before any request is made.
      throw new CoreError('local', '');
    }
    const data = await this.competencyProvider.getCompetencyInCourse(courseId, competencyId, this.userId());
    return { ...this.prepare(data.usercompetencysummary), coursemodules: data.coursemodules };
  }

  /**
   * Evens out what differs between the two summaries. The rating is taken from usercompetency or,
   * where that is null or undefined, from usercompetencycourse. The user is left out when it is
   * the signed-in one, so a value in user means that somebody else's data is shown.
   */
  private prepare(summary: AddonCompetencyUserSummary): Shown {
    const { competency, usercompetency, usercompetencycourse, user, evidence } = summary;
    return {
      competency,
      usercompetency: usercompetency ?? usercompetencycourse,
      user: this.competencyHelperProvider.isOwn(user.id) ? undefined : toUser(user),
      evidence,
    };
  }

  /**
   * Tests planId first, as fetchCompetency() does. With a different order, a refresh could drop
   * one cached answer and then read the other, stale one.
   */
  private invalidate(): Promise<void> {
    const [competencyId, planId] = [this.competencyId(), this.planId()];
    return planId
      ? this.competencyProvider.invalidateCompetencyInPlan(planId, competencyId)
      : this.competencyProvider.invalidateCompetencyInCourse(this.courseId()!, competencyId);
  }

  private async logView(): Promise<void> {
    const [competencyId, planId, courseId, userId] = [
      this.competencyId(),
      this.planId(),
      this.courseId(),
      this.userId(),
    ];
    if (planId) {
      // Undefined as long as nothing has been loaded, so the status may be missing from the log
      // call.
      const planStatus = this.competency()?.planStatus;
      await this.competencyProvider.logCompetencyInPlanView(planId, competencyId, planStatus, userId);
    } else if (courseId) {
      await this.competencyProvider.logCompetencyInCourseView(courseId, competencyId, userId);
    }
  }
}
