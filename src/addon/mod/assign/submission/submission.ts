/*
 * Shows one submission, the user's own or the one that a teacher reads through `submitId`, and
 * lets the learner edit it, copy the previous attempt or hand in. `load` fetches a view and puts
 * it into the `view` signal, from which the computed values follow; they may be read only once
 * there is a view. Copying into a draft and handing in run through `work`, which reports errors,
 * reads again and emits `changed`. Saved and synced events, the return to the page and the waking
 * of the document can lead to a new reading too.
 */
import {
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage, whenPageShows } from '@core/navigation/page';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { CoreSiteClock, followClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isWaiting } from '@core/sync/row-state';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModAssignHelperProvider } from '../assign-helper.service';
import { AUTO_SYNCED, type AssignSubmissionChange, type AssignSynced } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignFeedbackComponent } from '../feedback/feedback';
import { AddonModAssignGradeForm } from '../grading/grade-form';
import { AddonModAssignSubmissionPluginComponent } from '../submission-plugin';
import { readState } from './submission-state';
import { type AssignView, AddonModAssignViews } from './submission-view.service';
import { AddonModAssignSubmissionSync } from './submission-sync.service';

/** A submission: what it holds, what can be done with it, and what came back. */
@Component({
  selector: 'addon-mod-assign-submission',
  imports: [
    AddonModAssignFeedbackComponent,
    AddonModAssignSubmissionPluginComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreSendsByButtonDirective,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
  ],
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
  host: { '(document:visibilitychange)': 'woken()' },
})
export class AddonModAssignSubmissionComponent implements OnInit {
  readonly courseId = input.required<number>();
  readonly moduleId = input.required<number>();
  /** Whose submission a teacher reads. Missing: the user's own. */
  readonly submitId = input<number>();
  /** The number under which a hidden learner appears. */
  readonly blindId = input<number>();
  /** Whether the grade shows first. */
  readonly showGrade = input(false);
  /** The user has handed something in, or begun a new attempt. */
  readonly changed = output<void>();

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(AddonModAssignHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  /**
   * Null where no grade form is provided around this component. Its presence also decides in
   * `load` how answers are read.
   */
  private readonly gradeForm = inject(AddonModAssignGradeForm, { optional: true });
  private readonly nav = inject(CoreNavController);
  private readonly now = followClock();
  private readonly page = inject(CorePage);
  /**
   * Fixed when the component is made, so later readings and actions stay with this site even if
   * another becomes the current one.
   */
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  private readonly siteId = this.site.getId();
  private readonly sync = inject(AddonModAssignSubmissionSync);
  private readonly time = inject(CoreTimeUtilsProvider);
  private readonly uploaderHelper = inject(CoreFileUploaderHelperProvider);
  private readonly views = inject(AddonModAssignViews);
  private readonly submissionComponents = viewChildren(AddonModAssignSubmissionPluginComponent);
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly latest = latest();

  protected readonly reading = new CoreReading(() => this.load());
  readonly loaded = signal(false);
  readonly view = signal<AssignView | undefined>(undefined);
  /** What shows a part reads once, so it is made anew for the records of each reading. */
  protected readonly parts = computed(() => this.view()!.submission.plugins.map((plugin) => ({ plugin })));
  protected readonly isStatementAccepted = signal(false);
  /**
   * The state in the view keeps the time of its reading, so this computes it again as `now` moves.
   * With a due date of 10000 and nothing handed in, 9400 gives 600 seconds without a key, and
   * 10060 gives 60 seconds with the key for overdue.
   */
  protected readonly timeRemaining = computed(() => {
    const view = this.view()!;
    return readState(view.assign, view.lastAttempt, view, this.now()).timeRemaining;
  });
  /**
   * Without a key the bare duration is the text, as for work that is not due yet. Without a due
   * date the seconds count as 0, so whether there is a time at all has to be asked of
   * `timeRemaining`.
   */
  protected readonly timeText = computed(() => {
    const { key, seconds = 0 } = this.timeRemaining() ?? {};
    const duration = this.time.formatTime(seconds);
    return key ? this.lang.instant(key, { $a: duration }) : duration;
  });

  protected readonly isUnsent = computed(() => {
    const { stored } = this.view()!;
    return stored !== undefined && isWaiting(stored);
  });
  /** What the device holds goes further than the site had said. */
  protected readonly isStatusTrue = computed(() => {
    // A stored row that was not refused makes the status untrue when that status is "new", or when
    // it is "draft" and the row hands in. With "submitted" it stays true whatever is stored.
    const { stored, submission } = this.view()!;
    const isOld = submission.status === 'new' || (submission.status === 'draft' && stored?.submitted);
    return !(stored && !isRefused(stored) && isOld);
  });

  protected readonly statusColor = computed(() =>
    this.assignments.getSubmissionStatusColor(this.view()!.submission.status),
  );
  protected readonly gradingStatusTranslationId = computed(() => {
    const { status, gradingstatus } = this.view()!.submission;
    // Work that is not handed in shows a grading status only if it is graded: "draft" with
    // "notgraded" gives nothing, while "draft" with "graded" gives a text.
    const isUnready = status !== 'submitted' && gradingstatus !== 'graded';
    return isUnready ? undefined : this.assignments.getSubmissionGradingStatusTranslationId(gradingstatus);
  });
  protected readonly gradingColor = computed(() =>
    this.assignments.getSubmissionGradingStatusColor(this.view()!.submission.gradingstatus),
  );
  /** Before the work is handed in people ask until when, and afterwards how long it can still change. */
  protected readonly dates = computed(() => {
    const { assign, lastAttempt, state } = this.view()!;
    const extension = lastAttempt?.extensionduedate ?? 0;
    // An extension can only move the closing date later: a cut-off of 1000 becomes 1500 with an
    // extension to 1500, but stays 1000 with one to 800. A cut-off of 0 stays 0 despite an
    // extension.
    const closes = assign.cutoffdate && Math.max(assign.cutoffdate, extension);
    const dates = state.isSubmittedForGrading
      ? [{ key: 'addon.mod_assign.cutoffdate', time: assign.duedate && closes }]
      : [
          { key: 'addon.mod_assign.duedate', time: assign.duedate },
          { key: 'addon.mod_assign.extensionduedate', time: assign.duedate && extension },
        ];
    // A time of 0 is a date that is not set, and it is dropped. Since the cut-off and the
    // extension are tied to the due date by `&&`, an assignment without a due date gives an empty
    // list.
    return dates.filter(({ time }) => time);
  });
  protected readonly maxAttempts = computed(() => {
    const { maxattempts } = this.view()!.assign;
    return maxattempts === AddonModAssignProvider.UNLIMITED_ATTEMPTS
      ? this.lang.instant('addon.mod_assign.unlimitedattempts')
      : maxattempts;
  });

  constructor() {
    const saved = this.events.on(
      AddonModAssignProvider.SUBMISSION_SAVED_EVENT,
      (change) => void this.saved(change),
      this.siteId,
    );
    whenPageShows(() => void this.returned());
    const synced = this.events.on(AUTO_SYNCED, (sent) => void this.synced(sent), this.siteId);
    // The events service outlives this component, so without this its handlers would go on being
    // called for a view that nobody sees.
    this.destroyRef.onDestroy(() => {
      saved.off();
      synced.off();
    });
  }

  ngOnInit(): void {
    // Inputs have their values from here on, which is why this choice and the first reading are
    // not made in the constructor.
    if (this.submitId()) {
      // The user's own is read anew with the activity around it.
      this.reading.followAbsences(() => this.reloadSubmission());
    }
    void this.load();
  }

  /** Reads all that it shows from the site again. What the teacher has entered stays. */
  async reloadSubmission(): Promise<void> {
    const parts = this.submissionComponents().map((part) => part.invalidate());
    // With `allSettled` a part that fails to invalidate does not prevent the reading. The wait
    // matters too: `load` must not start while old answers still count as good.
    await Promise.allSettled([...parts, this.views.invalidate(this.courseId(), this.view(), this.siteId)]);
    await this.load();
  }

  protected readonly goToEdit = action(() =>
    this.nav.push('AddonModAssignEditPage', { moduleId: this.moduleId(), courseId: this.courseId() }),
  );

  protected readonly copyPrevious = action(async () => {
    const { assign, submission, previous } = this.view()!;
    // Needs a view with a `previous` attempt, so the action may be offered only then.
    const copy = () => this.helper.copyPreviousAttempt(assign, submission, previous!, this.siteId);
    // Both callbacks sit in one `then`, so only a failed copy is reported as such, not a failure
    // to open the form. There is no reading again here, because `returned` does that when the user
    // comes back to this page.
    if (!assign.submissiondrafts) {
      // Its user sees the copy before it is handed in.
      await copy().then(
        () => this.goToEdit(),
        (error) => this.domUtils.showErrorModalDefault(error, 'addon.mod_assign.errorcopyprevious', true),
      );
      return;
    }
    await this.work('addon.mod_assign.errorcopyprevious', async () => {
      // A size that cannot be found out becomes -1 instead of an error, so the copy is still
      // possible once the upload is confirmed.
      const size = await this.helper.getSubmissionSizeForCopy(assign, previous!).catch(() => -1);
      await this.uploaderHelper.confirmUploadFile(size, true);
      // Comes after the confirmation, so a rejection there leaves nothing to dismiss. The
      // `finally` removes it before `work` gets to show an error of the copy.
      const loading = this.domUtils.showModalLoading('core.sending', true);
      try {
        await copy();
      } finally {
        loading.dismiss();
      }
    });
  });

  protected readonly submitForGrading = action(async (isAccepted: boolean) => {
    const { assign, submission, submissionStatement } = this.view()!;
    await this.work('addon.mod_assign.errorsubmit', async () => {
      // The statement is empty where drafts are off or the assignment has none, and then nothing
      // has to be accepted. The check comes before the question, so that nobody confirms in vain.
      if (submissionStatement && !isAccepted) {
        throw new CoreError('local', this.lang.instant('addon.mod_assign.acceptsubmissionstatement'));
      }
      const verb = this.lang.instant('addon.mod_assign.submitassignment');
      await this.domUtils.showConfirm(this.lang.instant('addon.mod_assign.confirmsubmission'), undefined, verb);
      // Opened only when the user has confirmed. Because `finally` dismisses it, it does not lie
      // over the error that `work` shows.
      const loading = this.domUtils.showModalLoading('core.sending', true);
      try {
        await this.sync.submitForGrading(assign, submission, isAccepted, this.siteId);
        // A next attempt asks again.
        this.isStatementAccepted.set(false);
      } finally {
        loading.dismiss();
      }
    });
  });

  private async saved({ assignmentId }: AssignSubmissionChange): Promise<void> {
    // The event is heard for the whole site, so changes to other assignments are passed over. So
    // is one that comes before the first view, as there is no assignment to compare yet.
    if (assignmentId === this.view()?.assign.id) {
      await this.load();
      this.tellChanged();
    }
  }

  /** The grade that waited may have left. */
  private async synced({ assignId }: AssignSynced): Promise<void> {
    const { assign, grading } = this.view() ?? {};
    // Only a view with a waiting grade is read again. The learner's own view has no `grading` and
    // is left alone here.
    if (grading?.isWaiting && assignId === assign?.id) {
      await this.reloadSubmission();
    }
  }

  /**
   * What waited may have left when the form of it was opened, what was typed there may be new or discarded, and the site may
   * have said there that the time is up.
   */
  private async returned(): Promise<void> {
    // While there is no view the reading begun in `ngOnInit` is enough. A teacher's view is left
    // to `followAbsences`.
    if (this.view() && !this.submitId()) {
      await this.load();
      this.tellChanged();
    }
  }

  /** A page can be left open for days. */
  protected async woken(): Promise<void> {
    const view = this.view();
    if (document.hidden || !this.page.visible() || !view || this.submitId()) {
      return;
    }
    // Works out the state from the records already at hand, so a page that is woken asks the site
    // for nothing unless the time has made a difference.
    const { timeRemaining, fromDate } = readState(
      view.assign,
      view.lastAttempt,
      view,
      this.clock.timestamp(this.siteId),
    );
    // The seconds are rounded, to whole hours from a day upwards, so small steps do not count:
    // 172900 and 172840 seconds left both give 172800, and nothing is read. `fromDate` drops to 0
    // once submissions are taken, which does lead to a reading.
    if (timeRemaining?.seconds !== view.state.timeRemaining?.seconds || fromDate !== view.state.fromDate) {
      await this.load();
    }
  }

  /** What the site refuses may have changed there, so the view is read again in any case. */
  private async work(defaultError: string, work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      // Not awaited, so the new reading below does not wait until the user has closed the message.
      void this.domUtils.showErrorModalDefault(error, defaultError, true);
      // A cancelled action ends here, without a reading or an event. Success and other errors go
      // on below.
      if (CoreError.isCancelled(error)) {
        return;
      }
    }
    // The reading comes first, so whoever hears `changed` finds this component already up to date.
    await this.reloadSubmission();
    this.tellChanged();
  }

  /** Whoever has left while it was read again has nobody to tell. */
  private tellChanged(): void {
    if (!this.destroyRef.destroyed) {
      this.changed.emit();
    }
  }

  private async load(): Promise<void> {
    const read = () => this.views.read(this.courseId(), this.moduleId(), this.siteId, this.submitId());
    await this.latest(
      // The grade comes apart from its version: with one of them old, a newer one would be replaced unseen.
      () =>
        this.gradeForm ? this.reading.newOnly(() => this.site.preferNewAnswers(read)) : this.reading.knownFirst(read),
      async (view) => {
        // The form gets the view before the signal does. If it fails, the lines below are not
        // reached and the former view stays on screen.
        await this.gradeForm?.show(view);
        // `this.view()` still holds the former reading here, so this has to come before `set`.
        // Only the step from current to outdated selects the first tab; otherwise each further
        // reading would pull the teacher away from the grade again.
        if (view.grading?.isOutdated && !this.view()?.grading?.isOutdated) {
          // Its teacher reads the new work before they send the grade again.
          this.tabs()?.selectTab(0);
        }
        this.view.set(view);
        this.reading.succeeded();
      },
      (error) => this.reading.failed(error, 'addon.mod_assign.errorgetsubmission'),
    );
    // Reached after a failed reading as well, since the error goes to the function above. So
    // `loaded` alone does not promise a view.
    this.loaded.set(true);
  }
}
