/*
 * Shows one submission with its assessments and lets the user edit, delete, assess or evaluate it.
 * Opening the page, pulling to refresh and events about the same workshop lead to
 * `fetchSubmission`, which puts the result of a whole read into `shown`. The lists and permissions
 * are computed from that signal, and several of them need it to be set already. Deleting and
 * undoing go through the sync service and then trigger an event, which comes back to the listeners
 * of this page and reloads it. A read that finds no submission leaves the page.
 */
import {
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreAutoSynced } from '@core/sync/road';
import { GONE } from '@core/sync/row-state';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModWorkshopAssessmentComponent } from '../assessment/assessment';
import { AddonModWorkshopAssessmentSync } from '../assessment-sync.service';
import { AddonModWorkshopAssessmentStrategyComponent } from '../assessment-strategy/assessment-strategy';
import { AddonModWorkshopEvaluationComponent } from '../evaluation/evaluation';
import { AddonModWorkshopEvaluationSync } from '../evaluation/evaluation-sync.service';
import { AddonModWorkshopTeacherFeedbackComponent } from '../evaluation/teacher-feedback';
import { AddonModWorkshopSubmissionSync } from '../submission-sync.service';
import { AddonModWorkshopHelperProvider, canAddFeedback } from '../workshop-helper.service';
import {
  AUTO_SYNCED,
  type AddonModWorkshopAccessInfo,
  type AddonModWorkshopEvaluated,
  type AddonModWorkshopListedAssessment,
  type AddonModWorkshopRecord,
  type AddonModWorkshopSubmissionChangedData,
  type AddonModWorkshopSubmissionRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopSubmissionComponent } from './submission';

/**
 * Names of the events that the constructor listens to. The first is also the one that `tellChange`
 * triggers.
 */
const { SUBMISSION_CHANGED, ASSESSMENT_SAVED } = AddonModWorkshopProvider;

/**
 * The result of one complete read. It is replaced as a whole, so its parts belong to the same
 * moment.
 */
interface ShownSubmission {
  readonly workshop: AddonModWorkshopRecord;
  readonly access: AddonModWorkshopAccessInfo;
  /** With what waits on the device. */
  readonly submission: AddonModWorkshopSubmissionRecord;
  /** What the site did not take of the user's own one. */
  readonly refused: readonly CoreRefusedWork[];
  /** What the user says of it. */
  readonly ownAssessment?: AddonModWorkshopListedAssessment;
  /** By others. */
  readonly reviewedby: readonly AddonModWorkshopListedAssessment[];
  /**
   * By one and the same reviewer, which is why their list is marked with `isOfOne`.
   */
  readonly reviewerof: readonly AddonModWorkshopListedAssessment[];
}

interface AssessmentList {
  /** Translation key. */
  readonly title: string;
  readonly assessments: readonly AddonModWorkshopListedAssessment[];
  /** All by the same reviewer. */
  readonly isOfOne?: boolean;
}

/** A submission with what was said of it, and what its author, a reviewer or a teacher can do with it. */
@Component({
  selector: 'page-addon-mod-workshop-submission-page',
  imports: [
    AddonModWorkshopAssessmentComponent,
    AddonModWorkshopAssessmentStrategyComponent,
    AddonModWorkshopEvaluationComponent,
    AddonModWorkshopSubmissionComponent,
    AddonModWorkshopTeacherFeedbackComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreRefusedWorkComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './submission.page.html',
})
export class AddonModWorkshopSubmissionPage implements OnInit {
  readonly moduleId = input.required<number>();
  readonly courseId = input.required<number>();
  /** 0: the user's own one, which the site does not have yet. */
  readonly submissionId = input.required<number>();
  /** That of the user, who makes or reads it here. Without one the page lists all that there are. */
  readonly assessmentId = input<number>();

  private readonly assessmentSync = inject(AddonModWorkshopAssessmentSync);
  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly evaluationSync = inject(AddonModWorkshopEvaluationSync);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(AddonModWorkshopHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly submissionSync = inject(AddonModWorkshopSubmissionSync);
  private readonly workshops = inject(AddonModWorkshopProvider);
  /**
   * Read once when the page is created. Reads, sends and events use this id, so they stay with
   * that site even if another becomes the current one.
   */
  private readonly siteId = this.sites.getCurrentSiteId();
  protected readonly userId = this.sites.getCurrentSiteUserId();
  private readonly latest = latest();

  protected readonly reading = new CoreReading(() => this.fetchSubmission());
  protected readonly loaded = signal(false);
  /**
   * Undefined until the first read has succeeded. Whatever reads it with `!` must not run before
   * that.
   */
  protected readonly shown = signal<ShownSubmission | undefined>(undefined);
  /**
   * Can be read before anything is loaded, unlike the computed values below, and is empty until
   * then.
   */
  protected readonly title = computed(() => this.shown()?.workshop.name ?? '');
  protected readonly strategy = viewChild(AddonModWorkshopAssessmentStrategyComponent);
  private readonly evaluation = viewChild(AddonModWorkshopEvaluationComponent);
  /**
   * Starts as the `assessmentId` of the page, but can be set from here when the user opens their
   * own assessment. A new value of the input replaces what was set.
   */
  protected readonly assessing = linkedSignal(() => this.assessmentId());
  /**
   * Leaves out empty lists, so no title stands alone. With no assessment by the user, two by
   * others and none given, one list of two remains.
   */
  protected readonly lists = computed<readonly AssessmentList[]>(() => {
    const { ownAssessment, reviewedby, reviewerof } = this.shown()!;
    const lists: readonly AssessmentList[] = [
      { title: 'addon.mod_workshop.yourassessment', assessments: ownAssessment ? [ownAssessment] : [] },
      { title: 'addon.mod_workshop.receivedgrades', assessments: reviewedby },
      { title: 'addon.mod_workshop.givengrades', assessments: reviewerof, isOfOne: true },
    ];
    return lists.filter(({ assessments }) => assessments.length);
  });
  /** What a teacher evaluates here. */
  protected readonly evaluated = computed<AddonModWorkshopEvaluated | undefined>(() => {
    // Needs `shown` to be set. The result names the submission as the thing to evaluate, or is
    // undefined for those who may not add feedback.
    const { workshop, access, submission } = this.shown()!;
    const { id: itemid, title: about } = submission;
    return canAddFeedback(workshop, access) ? { kind: 'submission', itemid, about } : undefined;
  });
  /** Of two versions the user chooses one first. */
  protected readonly canEdit = computed(() => {
    const { submission, refused, access } = this.shown()!;
    // Refused work that was replaced on the site leaves two versions. Editing stays closed until
    // `refused` has no such entry any more, even where the site allows changes.
    const isReplaced = refused.some((work) => work.isReplaced);
    return submission.authorid === this.userId && access.modifyingsubmissionallowed && !isReplaced;
  });

  constructor() {
    // Events about other workshops are ignored. Before the first read `shown` is undefined, so no
    // id matches and the event does not start a second read beside the first.
    const reload = ({ id }: CoreAutoSynced) => id === this.shown()?.workshop.id && void this.fetchSubmission();
    // These events carry the id as `workshopId`, the sync event as `id`. This turns one form into
    // the other so that both share `reload`.
    const change = ({ workshopId: id }: AddonModWorkshopSubmissionChangedData) => reload({ id });
    const observers = [
      this.events.on(AUTO_SYNCED, reload, this.siteId),
      ...[SUBMISSION_CHANGED, ASSESSMENT_SAVED].map((event) => this.events.on(event, change, this.siteId)),
    ];
    // The events service outlives the page. Without this the listeners would go on reading for a
    // page that is gone.
    inject(DestroyRef).onDestroy(() => {
      observers.forEach((observer) => observer.off());
    });
  }

  async ngOnInit(): Promise<void> {
    await this.fetchSubmission();
    // Tells only that the first read is over. `shown` can still be undefined, as when no
    // submission was found.
    this.loaded.set(true);
  }

  protected async refreshSubmission(refresher: CoreRefresher): Promise<void> {
    // Has to come before the read, which could otherwise be answered with what was stored earlier.
    await this.workshops.invalidateContent(this.siteId);
    await this.fetchSubmission();
    refresher.complete();
  }

  protected readonly editSubmission = action(() =>
    this.nav.push('AddonModWorkshopEditSubmissionPage', { moduleId: this.moduleId(), courseId: this.courseId() }),
  );

  protected readonly deleteSubmission = action(async () => {
    // Taken before the question is asked. A reload behind the dialog may change `shown`, but what
    // gets deleted is what the user saw when tapping.
    const { workshop, submission } = this.shown()!;
    if (await this.domUtils.confirmLoss('addon.mod_workshop.submissiondeleteconfirm', 'core.delete')) {
      await this.change(() => this.submissionSync.deleteSubmission(workshop, submission, this.siteId));
    }
  });

  protected readonly undoDeleteSubmission = action(() => {
    const { workshop, submission } = this.shown()!;
    return this.change(() => this.submissionSync.undoDeleteSubmission(workshop, submission, this.siteId));
  });

  /** Stays while something is typed in the other form. */
  protected readonly saveAssessment = action(async () => {
    // Needs the assessment form to be there. Saving comes first, and the evaluation is looked at
    // only if that succeeded. With unsaved input in the evaluation the assessment is saved all the
    // same, and just the leaving is put off.
    if ((await this.strategy()!.saveAssessment()) && !this.evaluation()?.hasChanged()) {
      await this.leave();
    }
  });

  /** Whoever assesses the submission, too, goes on with that. */
  protected async evaluationSaved(): Promise<void> {
    // Without an assessment form `strategy()` is undefined, which counts as not editing, so the
    // page closes.
    if (!this.strategy()?.edit()) {
      await this.leave();
    }
  }

  /** What the user has typed in this page stays there. */
  protected gotoOwnAssessment(assessmentId: number): void {
    // Switches the page over without opening a new one. The id goes to the parameters of the page
    // as well, so that they match what is shown.
    this.assessing.set(assessmentId);
    this.page.keepParams({ assessmentId });
  }

  private leave(): Promise<void> {
    return this.courseHelper.returnToModule(this.page, this.moduleId(), this.siteId, this.courseId());
  }

  /** Every page that shows the submission hears of it, this one too. */
  protected tellChange(): void {
    // Needs `shown`, so it can be called only after a successful read. The reload is not started
    // here but by the listener in the constructor.
    const change: AddonModWorkshopSubmissionChangedData = { workshopId: this.shown()!.workshop.id };
    this.events.trigger(SUBMISSION_CHANGED, change, this.siteId);
  }

  /**
   * Runs `work` behind a loading message and shows its error instead of passing it on, so callers
   * need not catch anything.
   */
  private async change(work: () => Promise<unknown>): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await work();
    } catch (error) {
      // Not awaited, so the loading message goes away at once and not only when the user has
      // closed the error.
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_workshop.errorsave', true);
    } finally {
      loading.dismiss();
    }
    // Also after a failure, since the work may have changed the row on the device before it
    // failed. Undoing a deletion, for one, saves the kept row before it sends it.
    this.tellChange();
  }

  /**
   * The one way in which `shown` gets its value. A found submission is put there, none leads back
   * to the module, and an error is reported while `shown` keeps what it had.
   */
  private fetchSubmission(): Promise<void> {
    return this.latest(
      () => this.reading.knownFirst(() => this.readSubmission()),
      async (shown) => {
        if (shown) {
          this.shown.set(shown);
          this.reading.succeeded();
        } else {
          // `shown` is not emptied first: what is computed from it would fail while the page is
          // still on screen.
          await this.leave();
        }
      },
      async (error) => {
        // Comes before the error is reported, so that the drafts are already given back when the
        // user reads why.
        await this.giveBack(error);
        this.reading.failed(error, 'addon.mod_workshop.errorgetsubmission');
      },
    );
  }

  /** Where the form cannot open, since somebody else assesses the submission now, the workshop shows what was typed. */
  private async giveBack(error: unknown): Promise<void> {
    const assessmentid = this.assessing();
    // Three things must hold: the page is about an assessment, nothing was shown yet, and the site
    // itself said no. After a mere connection failure the drafts stay as they are, and once
    // something is shown the typed text is still in the form.
    if (assessmentid && !this.shown() && CoreError.isRefusal(error)) {
      await this.workshops.invalidateContent(this.siteId);
      // Keeps the message of the site but marks the error as `GONE`, and the drafts are refused
      // with that.
      const gone = new CoreError('refused', error.message, GONE);
      await this.assessmentSync.refuseDrafts({ assessmentid }, gone, this.page, this.siteId);
    }
  }

  /** Nothing once the user's own one was deleted. */
  private async readSubmission(): Promise<ShownSubmission | undefined> {
    // The order matters: access is asked for with the id of the workshop, and both are needed to
    // tell whether the user evaluates here.
    const workshop = await this.workshops.getWorkshop(this.courseId(), this.moduleId(), this.siteId);
    const access = await this.workshops.getAccess(workshop.id, this.siteId);
    if (canAddFeedback(workshop, access)) {
      // Waiting evaluations are dealt with before the submission is read, so the read can already
      // contain their grades.
      await this.reading.afterSending(this.evaluationSync.bringUpToDate(workshop.id, this.siteId));
    }
    const submission = await this.findSubmission(workshop);
    if (!submission) {
      return undefined;
    }
    const isOwn = submission.authorid === this.userId;
    // Refused work is looked up only for the author. For others the list is empty, not undefined,
    // so `canEdit` can search it without a check.
    const refused = isOwn ? await this.submissionSync.getRefused(workshop.id, this.siteId) : [];
    return { workshop, access, submission, refused, ...(await this.findAssessments(submission)) };
  }

  private async findAssessments({ workshopid, reviewedby, reviewerof }: AddonModWorkshopSubmissionRecord) {
    // Both lists go through one lookup of people and are cut apart again by length, so the result
    // must keep order and number. With 2 received and 3 given, the first 2 are received and the
    // other 3 given. The offline lookups run at the same time.
    const [people, ...waiting] = await Promise.all([
      this.helper.addReviewers([...reviewedby, ...reviewerof], this.courseId(), this.siteId),
      this.assessmentSync.findOffline(workshopid, this.siteId),
      this.evaluationSync.findOffline(workshopid, 'assessment', this.siteId),
    ]);
    // Joins the ids from both stores. An assessment counts as offline if its own text or a
    // teacher's evaluation of it waits on the device.
    const offline = waiting.flat();
    const shown = people.map((listed) => ({ ...listed, offline: offline.includes(listed.assessmentid) }));
    const received = shown.slice(0, reviewedby.length);
    // The user's own assessment is taken out of the received ones, so it does not show in two
    // lists. It is undefined if the user has not reviewed this submission.
    return {
      ownAssessment: received.find(({ reviewerid }) => reviewerid === this.userId),
      reviewedby: received.filter(({ reviewerid }) => reviewerid !== this.userId),
      reviewerof: shown.slice(reviewedby.length),
    };
  }

  /** Nothing once the user's own one was deleted. */
  private async findSubmission(
    workshop: AddonModWorkshopRecord,
  ): Promise<AddonModWorkshopSubmissionRecord | undefined> {
    const own = await this.helper.getUserSubmission(workshop, this.siteId);
    // An id of 0 means the user's own one. The second test matters after a deletion: opened with
    // 12, the page finds no own submission any more, yet knows from `shown` that 12 was the
    // user's. It then returns nothing, and does not ask the site for 12.
    const isOwn = !this.submissionId() || this.shown()?.submission.authorid === this.userId;
    if (isOwn || own?.id === this.submissionId()) {
      return own;
    }
    // Reached only for the work of somebody else. `addPeople` works on lists, so the one
    // submission goes in as a list of one and is taken out again.
    const submission = await this.workshops.getSubmission(this.submissionId(), this.siteId);
    return (await this.helper.addPeople([submission], this.courseId(), this.siteId))[0];
  }
}
