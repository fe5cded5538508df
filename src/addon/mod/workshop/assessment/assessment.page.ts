import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreUserPictureComponent } from '@core/user/user-picture';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModWorkshopAssessmentStrategyComponent } from '../assessment-strategy/assessment-strategy';
import { AddonModWorkshopEvaluationComponent } from '../evaluation/evaluation';
import { AddonModWorkshopEvaluationSync } from '../evaluation/evaluation-sync.service';
import { AddonModWorkshopTeacherFeedbackComponent } from '../evaluation/teacher-feedback';
import { AddonModWorkshopGradesComponent, type AddonModWorkshopShownGrade } from '../submission/grades';
import { AddonModWorkshopHelperProvider, hasWeight, showGrade } from '../workshop-helper.service';
import {
  AUTO_SYNCED,
  type AddonModWorkshopAccessInfo,
  type AddonModWorkshopAssessmentPeople,
  type AddonModWorkshopAssessmentRecord,
  type AddonModWorkshopEvaluated,
  type AddonModWorkshopRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';

interface ShownAssessment {
  readonly workshop: AddonModWorkshopRecord;
  readonly access: AddonModWorkshopAccessInfo;
  readonly assessment: AddonModWorkshopAssessmentRecord & AddonModWorkshopAssessmentPeople;
}

/** What somebody has said of a submission, and what the teacher says of that. */
@Component({
  selector: 'page-addon-mod-workshop-assessment',
  imports: [
    AddonModWorkshopAssessmentStrategyComponent,
    AddonModWorkshopEvaluationComponent,
    AddonModWorkshopGradesComponent,
    AddonModWorkshopTeacherFeedbackComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserPictureComponent,
    IonContent,
  ],
  templateUrl: './assessment.page.html',
})
export class AddonModWorkshopAssessmentPage implements OnInit {
  readonly moduleId = input.required<number>();
  readonly courseId = input.required<number>();
  readonly assessmentId = input.required<number>();

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly evaluationSync = inject(AddonModWorkshopEvaluationSync);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(AddonModWorkshopHelperProvider);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly workshops = inject(AddonModWorkshopProvider);
  private readonly latest = latest();

  protected readonly hasWeight = hasWeight;
  protected readonly reading = new CoreReading(() => this.fetchAssessmentData());
  protected readonly loaded = signal(false);
  protected readonly shown = signal<ShownAssessment | undefined>(undefined);
  protected readonly title = computed(() => this.shown()?.workshop.name ?? '');
  protected readonly isAssessed = computed(() => showGrade(this.shown()!.assessment.grade));
  protected readonly grades = computed<readonly AddonModWorkshopShownGrade[]>(() => {
    const { workshop, access, assessment } = this.shown()!;
    const { grade, gradinggrade, gradinggradeover } = assessment;
    const given = { name: 'addon.mod_workshop.submissiongradeof', highest: workshop.grade, grade };
    const state = showGrade(gradinggradeover) ? 'replaced' : undefined;
    const [calculated, override] = ['addon.mod_workshop.gradinggradeof', 'addon.mod_workshop.gradinggradeover'];
    const forAssessing: readonly AddonModWorkshopShownGrade[] = [
      { name: calculated, highest: workshop.gradinggrade, grade: gradinggrade, state },
      { name: override, grade: gradinggradeover, state: 'replacing' },
    ];
    return [given, ...(access.canviewallsubmissions ? forAssessing : [])];
  });
  protected readonly evaluating = computed(() => canEvaluate(this.shown()!.access));
  protected readonly item = computed<AddonModWorkshopEvaluated>(() => {
    const { id: itemid, reviewer } = this.shown()!.assessment;
    return { kind: 'assessment', itemid, about: reviewer?.fullname ?? '' };
  });

  constructor() {
    const reload = ({ id }: CoreAutoSynced) => id === this.shown()?.workshop.id && void this.fetchAssessmentData();
    const observer = this.events.on(AUTO_SYNCED, reload, this.siteId);
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await this.fetchAssessmentData();
    this.loaded.set(true);
  }

  protected async refreshAssessment(refresher: CoreRefresher): Promise<void> {
    await this.workshops.invalidateContent(this.siteId);
    this.events.trigger(AddonModWorkshopProvider.ASSESSMENT_INVALIDATED, undefined, this.siteId);
    await this.fetchAssessmentData();
    refresher.complete();
  }

  protected leave(): Promise<void> {
    return this.courseHelper.returnToModule(this.page, this.moduleId(), this.siteId, this.courseId());
  }

  private fetchAssessmentData(): Promise<void> {
    return this.latest(
      () => this.reading.knownFirst(() => this.readAssessment()),
      (shown) => {
        this.shown.set(shown);
        this.reading.succeeded();
      },
      (error) => this.reading.failed(error, 'addon.mod_workshop.errorgetassessment'),
    );
  }

  private async readAssessment(): Promise<ShownAssessment> {
    const workshop = await this.workshops.getWorkshop(this.courseId(), this.moduleId(), this.siteId);
    const access = await this.workshops.getAccess(workshop.id, this.siteId);
    if (canEvaluate(access)) {
      await this.reading.afterSending(this.evaluationSync.bringUpToDate(workshop.id, this.siteId));
    }
    const online = await this.workshops.getAssessment(this.assessmentId(), this.siteId);
    const [assessment] = await this.helper.addReviewers([online], this.courseId(), this.siteId);
    return { workshop, access, assessment };
  }
}

function canEvaluate({ canallocate, canoverridegrades }: AddonModWorkshopAccessInfo): boolean {
  return canallocate || canoverridegrades;
}
