/*
 * Reads the competencies of a course for one user and, at the same time, that user's profile. The
 * two are kept apart, the competencies in a CoreContent and the profile in a signal, so either may
 * arrive first. A refresh invalidates the entry of the same course and user before both are read
 * again. Opening a competency passes the two ids on, so the next page stays with that course and
 * user.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreRefresherComponent } from '@core/components/refresher';
import { followProgress } from '@core/course/follow-progress';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonCompetencyHelperProvider } from '../competency-helper.service';
import type { AddonCompetencyCourseData, AddonCompetencyUser } from '../competency.records';
import { AddonCompetencyProvider, COMPETENCY_KEYS } from '../competency.service';
import { openCompetency } from '../open-competency';
import { AddonCompetencyModulesComponent } from '../parts/modules';
import { AddonCompetencyPathComponent } from '../parts/path';
import { AddonCompetencyRatingComponent } from '../parts/rating';
import { AddonCompetencySummaryLinkComponent } from '../parts/summary-link';
import { AddonCompetencyUserCardComponent } from '../parts/user-card';

/** What a course teaches, and how far a user has come with it. It fills the page below the header. */
@Component({
  selector: 'addon-competency-course',
  imports: [
    AddonCompetencyModulesComponent,
    AddonCompetencyPathComponent,
    AddonCompetencyRatingComponent,
    AddonCompetencySummaryLinkComponent,
    AddonCompetencyUserCardComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreProgressBarComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './course.html',
  styleUrl: './course.scss',
})
export class AddonCompetencyCourseComponent implements OnInit {
  readonly courseId = input.required<number>();
  /** Missing: the signed-in user. */
  readonly userId = input<number>();

  private readonly competencyProvider = inject(AddonCompetencyProvider);
  private readonly competencyHelperProvider = inject(AddonCompetencyHelperProvider);
  private readonly nav = inject(CoreNavController);

  protected readonly content = new CoreContent<AddonCompetencyCourseData | undefined>(
    () => this.fetchCourseCompetencies(),
    undefined,
    'addon.competency.errornocompetenciesfound',
  );
  protected readonly user = signal<AddonCompetencyUser | undefined>(undefined);
  /**
   * Computed, so the answer follows the userId input when that changes.
   */
  protected readonly isOwn = computed(() => this.competencyHelperProvider.isOwn(this.userId()));

  constructor() {
    // Set up in the constructor and thus before ngOnInit() starts the first load. COMPETENCY_KEYS
    // names the cached answers that matter to this content.
    followProgress(this.content, COMPETENCY_KEYS);
  }

  ngOnInit(): void {
    // Not awaited: the component renders while the load runs, and the result reaches the template
    // through content.
    void this.content.load();
  }

  protected refreshCourseCompetencies(refresher: CoreRefresher): Promise<void> {
    const invalidate = () => this.competencyProvider.invalidateCourseCompetencies(this.courseId(), this.userId());
    return this.content.refresh(refresher, invalidate);
  }

  /**
   * The inputs are read at the moment of opening, so the current ids go along. openCompetency()
   * then chooses between the page with a list beside it and the single page.
   */
  protected readonly openCompetency = action((competencyId: number) =>
    openCompetency(this.nav, competencyId, { courseId: this.courseId(), userId: this.userId() }),
  );

  /** The competencies do not wait for their owner's profile, and show without it when that is not to be had. */
  private fetchCourseCompetencies(): Promise<AddonCompetencyCourseData> {
    // Runs on each load, a refresh included. The empty rejection handler is needed because nobody
    // awaits this promise, and a failure would otherwise surface as an unhandled rejection. After
    // a failed request the signal keeps what it had: undefined at first, later the profile read
    // before.
    void this.competencyHelperProvider.getProfile(this.userId()).then(
      (user) => this.user.set(user),
      () => undefined,
    );
    return this.competencyProvider.getCourseCompetencies(this.courseId(), this.userId());
  }
}
