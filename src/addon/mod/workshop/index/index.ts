/*
 * Shows a workshop by phases and runs the tasks of the phase that the user looks at.
 * fetchContent() reads the workshop first, then whatever needs its id side by side, and puts the
 * results into signals. From these and from `selectedPhase` the computed values derive what can be
 * shown and done. Events about submissions or assessments of the same workshop load the content
 * again. Writing a submission opens a page of the app, while other tasks open their link on the
 * site.
 */
import { Component, type OnDestroy, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { CoreSiteVisits } from '@core/sites/site-visits.service';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModWorkshopAssessmentSync } from '../assessment-sync.service';
import { AddonModWorkshopSubmissionSync } from '../submission-sync.service';
import { AddonModWorkshopSubmissionComponent } from '../submission/submission';
import { AddonModWorkshopSubmissionRowComponent } from '../submission/submission-row';
import { AddonModWorkshopHelperProvider } from '../workshop-helper.service';
import { AddonModWorkshopSyncProvider } from '../workshop-sync.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopPhase,
  AddonModWorkshopPhaseTask,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopReportComponent } from './report';
import { AddonModWorkshopTaskComponent } from './task';

/**
 * An assessment that the user is to make, with the submission it is about. `offline` says that
 * findOffline() has listed the assessment's id.
 */
interface AssignedSubmission {
  readonly assessment: { readonly id: number; readonly grade?: number; readonly offline: boolean };
  readonly submission: AddonModWorkshopSubmissionRecord;
}

interface UserGrade {
  /** Translation key. */
  readonly name: string;
  /** HTML. */
  readonly text: string;
  readonly phase: number;
}

const { PHASE_SUBMISSION, PHASE_ASSESSMENT, PHASE_CLOSED, SUBMISSION_CHANGED, ASSESSMENT_SAVED } =
  AddonModWorkshopProvider;
/** What the teacher says in a phase: translation key of its heading, and where it stands. */
const INSTRUCTIONS: Readonly<
  Record<number, readonly [title: string, text: 'instructauthors' | 'instructreviewers' | 'conclusion']>
> = {
  [PHASE_SUBMISSION]: ['addon.mod_workshop.areainstructauthors', 'instructauthors'],
  [PHASE_ASSESSMENT]: ['addon.mod_workshop.areainstructreviewers', 'instructreviewers'],
  [PHASE_CLOSED]: ['addon.mod_workshop.conclusion', 'conclusion'],
};
/** The task that the app does itself. All others are done on the site. */
const SUBMIT = 'submit';

/** A workshop phase by phase: what is to be done in it, and what the user did. */
@Component({
  selector: 'addon-mod-workshop-index',
  imports: [
    AddonModWorkshopReportComponent,
    AddonModWorkshopSubmissionComponent,
    AddonModWorkshopSubmissionRowComponent,
    AddonModWorkshopTaskComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModWorkshopIndexComponent extends CoreCourseActivityIndexBase implements OnDestroy {
  /** Whose submissions a teacher sees first; 0 for all participants. */
  readonly group = input(0);

  readonly component = AddonModWorkshopProvider.COMPONENT;
  protected readonly syncService = inject(AddonModWorkshopSyncProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_workshop.errorgetworkshop';

  private readonly assessmentSync = inject(AddonModWorkshopAssessmentSync);
  private readonly helper = inject(AddonModWorkshopHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  private readonly submissionSync = inject(AddonModWorkshopSubmissionSync);
  private readonly visits = inject(CoreSiteVisits);
  private readonly workshops = inject(AddonModWorkshopProvider);
  /**
   * Kept so that ngOnDestroy() can switch them off, or they would go on loading content for a view
   * that is gone. Events of other workshops are passed over by comparing ids.
   */
  private readonly changeObservers = [SUBMISSION_CHANGED, ASSESSMENT_SAVED].map((event) =>
    this.events.on(event, ({ workshopId }) => workshopId === this.getSyncId() && void this.loadContent(), this.siteId),
  );

  protected readonly workshop = signal<AddonModWorkshopRecord | undefined>(undefined);
  protected readonly access = signal<AddonModWorkshopAccessInfo | undefined>(undefined);
  protected readonly phases = signal<readonly AddonModWorkshopPhase[]>([]);
  protected readonly submission = signal<AddonModWorkshopSubmissionRecord | undefined>(undefined);
  /** The form holds something that was not saved. It can be reached whatever the phase. */
  protected readonly hasDraft = signal(false);
  protected readonly assessments = signal<readonly AssignedSubmission[]>([]);
  /** Those of the user, once the workshop is closed. Each leads to the phase in which it was earned. */
  protected readonly grades = signal<readonly UserGrade[]>([]);
  protected readonly publishedSubmissions = signal<readonly AddonModWorkshopSubmissionRecord[]>([]);

  protected readonly workshopPhases = AddonModWorkshopProvider;
  /**
   * Yields the bare number, so a new reading with the same phase changes nothing for
   * `selectedPhase`. While the workshop stays at 20, a user who looks at 30 remains there; when it
   * moves on to 40, the selection goes to 40 as well. Before the first reading it is 0.
   */
  private readonly workshopPhase = computed(() => this.workshop()?.phase ?? 0);
  /** The user looks at any phase until the workshop goes on to another one. */
  protected readonly selectedPhase = linkedSignal(() => this.workshopPhase());
  /**
   * Undefined as long as no phase with the selected code has been read.
   */
  protected readonly phase = computed(() => this.phases().find(({ code }) => code === this.selectedPhase()));
  /** Translation key. */
  protected readonly switchText = computed(() => `addon.mod_workshop.switchphase${this.selectedPhase()}`);
  protected readonly isCurrent = computed(() => this.selectedPhase() === this.workshopPhase());
  /**
   * Compares the codes as numbers, which relies on later phases having higher codes.
   */
  protected readonly isReached = computed(() => this.selectedPhase() <= this.workshopPhase());
  protected readonly instructions = computed(() => {
    // A phase without an entry gives neither title nor field, and the result is undefined. A text
    // that the teacher left empty gives a falsy result too, so a heading never stands without its
    // text.
    const [title, field] = INSTRUCTIONS[this.selectedPhase()] ?? [];
    const text = field && this.workshop()?.[field];
    return text && { title, text };
  });
  /** Of two versions the user chooses one first. */
  protected readonly isUndecided = computed(() => {
    // The name under which the store keeps the user's own submission for this workshop. Refused
    // work under another key does not hold up writing.
    const own = this.submissionSync.store.nameRow({ workshopid: this.getSyncId() });
    return this.refusedWork().some(({ key, isReplaced }) => isReplaced && key === own);
  });
  protected readonly canWrite = computed(() => {
    // The access information is taken for granted here, so this may be read only after
    // fetchContent() has set it.
    const { creatingsubmissionallowed, modifyingsubmissionallowed } = this.access()!;
    const submission = this.submission();
    // With a submission the right to modify counts, without one the right to create. A submission
    // marked as deleted cannot be edited, even if modifying is allowed.
    const isAllowed = submission ? modifyingsubmissionallowed && !submission.deleted : creatingsubmissionallowed;
    return isAllowed && !this.isUndecided();
  });

  protected readonly selectPhase = action(async () => {
    const params = { selected: this.selectedPhase(), phases: this.phases(), workshopPhase: this.workshopPhase() };
    const code: number | undefined = await this.navigation.openModal('AddonModWorkshopPhaseSelectorPage', params);
    // Undefined means that nothing was chosen, and the selection stays. The test is not for
    // truthiness, so a code of 0 would count as a choice.
    if (code !== undefined) {
      this.selectedPhase.set(code);
    }
  });

  protected readonly editSubmission = action(() => {
    const params = { moduleId: this.module().id, courseId: this.courseId() };
    return this.nav.push('AddonModWorkshopEditSubmissionPage', params);
  });

  /** The user may change there what this screen shows, and even the phase. */
  protected readonly openOnSite = action((address: string) => this.visits.open(address));

  override ngOnDestroy(): void {
    // The base class has its own cleaning up to do, which this override would otherwise replace.
    super.ngOnDestroy();
    this.changeObservers.forEach((observer) => observer.off());
  }

  protected canRun(task: AddonModWorkshopPhaseTask): boolean {
    // Submitting depends on the user's rights and on open decisions, any other task on having a
    // link.
    return task.code === SUBMIT ? this.canWrite() : task.link !== undefined;
  }

  protected isOutside({ code }: AddonModWorkshopPhaseTask): boolean {
    return code !== SUBMIT;
  }

  protected runTask({ code, link }: AddonModWorkshopPhaseTask): void {
    // The link is taken for granted: for a task other than submitting, canRun() has to be true
    // before this is called.
    void (code === SUBMIT ? this.editSubmission() : this.openOnSite(link!));
  }

  protected async fetchContent(): Promise<void> {
    // Has to come first, since the readings below need the workshop's id and course.
    const workshop = await this.workshops.getWorkshop(this.courseId(), this.module().id, this.siteId);
    const { id, course } = workshop;
    // The names stand in the order of the calls below, and the two must change together. If one
    // call fails, the method ends before any signal is set, and the former content stays whole.
    const [access, phases, submission, drafts, assigned, offline, userGrades, published] = await Promise.all([
      this.workshops.getAccess(id, this.siteId),
      this.workshops.getPhases(id, this.siteId),
      this.helper.getUserSubmission(workshop, this.siteId),
      this.submissionSync.getDrafts(id, this.siteId),
      this.workshops.getReviewerAssessments(id, this.siteId),
      this.assessmentSync.findOffline(id, this.siteId),
      this.workshops.getUserGrades(id, this.siteId),
      this.workshops.getPublishedSubmissions(id, this.siteId),
    ]);
    const others = assigned.map((assessment) => assessment.submission);
    // People are added to both lists in one call. The result is taken apart by position, so it
    // must keep the order and the length of what went in.
    const shown = await this.helper.addPeople([...others, ...published], course, this.siteId);
    // Nothing is awaited from here until the workshop is set, so the template never shows a
    // mixture of old and new values.
    this.access.set(access);
    this.phases.set(phases);
    this.submission.set(submission);
    // Even a single draft counts, whatever it holds.
    this.hasDraft.set(drafts.length > 0);
    this.assessments.set(
      assigned.map((assessment, index) => ({
        assessment: { ...assessment, offline: offline.includes(assessment.id) },
        submission: shown[index],
      })),
    );
    // The assigned submissions come first. With 2 assigned and 3 published ones, entries 0 and 1
    // went to the assessments above, and slice(2) leaves the 3 published ones.
    this.publishedSubmissions.set(shown.slice(others.length));
    // A grade without text is left out, so the list may hold none, one or both.
    this.grades.set(
      [
        {
          name: 'addon.mod_workshop.submissiongrade',
          text: userGrades.submissionlongstrgrade,
          phase: PHASE_SUBMISSION,
        },
        { name: 'addon.mod_workshop.gradinggrade', text: userGrades.assessmentlongstrgrade, phase: PHASE_ASSESSMENT },
      ].filter(({ text }) => text),
    );
    this.workshop.set(workshop);
    this.describe(workshop);
  }

  protected invalidateContent(): Promise<void> {
    return this.workshops.invalidateContent(this.siteId);
  }

  protected override logView(): Promise<void> {
    return this.workshops.logView(this.module().instance, this.siteId);
  }

  protected getSyncId(): number {
    // The module's instance is the workshop's id. It is compared with the `workshopId` of events
    // and names the stored row, so it has to be the same number in both places.
    return this.module().instance;
  }
}
