/*
 * Edits one evaluation, of a submission or an assessment, and hands it to the sync service to be
 * sent or kept. Each new workshop input queues a beginning, which reads the current evaluation and
 * what waits on the device, then fills the fields unless the user has changed something. A save
 * builds a whole row from the fields, submits it if it differs from `original`, and begins again
 * from the result. `original` is the shared point of reference: until it is set, nothing counts as
 * changed.
 */
import { Component, DestroyRef, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused } from '@core/sync/row-state';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { WEIGHTS, showGrade } from '../workshop-helper.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopAssessmentSavedData,
  AddonModWorkshopEvaluated,
  AddonModWorkshopOfflineEvaluation,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionChangedData,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopEvaluationSync } from './evaluation-sync.service';

interface GradeChoice {
  readonly label: string;
  /** Empty: the calculated grade counts. */
  readonly value: string;
}

/** Translation keys. */
const TEXTS = {
  submission: {
    override: 'addon.mod_workshop.gradeover',
    calculated: 'addon.mod_workshop.gradecalculated',
    feedback: 'addon.mod_workshop.feedbackauthor',
  },
  assessment: {
    override: 'addon.mod_workshop.gradinggradeover',
    calculated: 'addon.mod_workshop.gradinggradecalculated',
    feedback: 'addon.mod_workshop.feedbackreviewer',
  },
};

/** The form in which a teacher evaluates a submission or an assessment. */
@Component({
  selector: 'addon-mod-workshop-evaluation',
  imports: [
    CoreMarkRequiredDirective,
    CoreOlderDraftComponent,
    CoreRefusedWorkComponent,
    CoreRichTextEditorComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './evaluation.html',
})
export class AddonModWorkshopEvaluationComponent {
  /** Comes anew with each reading of the page, which the form follows while nothing is typed. */
  readonly workshop = input.required<AddonModWorkshopRecord>();
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  readonly item = input.required<AddonModWorkshopEvaluated>();
  /** The grade that the site has worked out. */
  readonly calculated = input<number>();
  /** The site has the evaluation, or it waits on the device. */
  readonly saved = output<void>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly gradesHelper = inject(CoreGradesHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  /**
   * Taken once, so that the readings and events of this form stay with the site on which it was
   * opened.
   */
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly sync = inject(AddonModWorkshopEvaluationSync);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  /** One beginning after the other: each may hold what waits. */
  private begun: Promise<void> = Promise.resolve();

  protected readonly component = AddonModWorkshopProvider.COMPONENT;
  protected readonly showGrade = showGrade;
  protected readonly weights = WEIGHTS;
  /**
   * findChanges() reads fields that are declared further down, so the callback may run only after
   * construction.
   */
  protected readonly writing = new CoreWriting<AddonModWorkshopOfflineEvaluation>(this.sync, () => this.findChanges());
  protected readonly refused = signal<readonly CoreRefusedWork[]>([]);
  /** With what the form began. */
  protected readonly original = signal<AddonModWorkshopOfflineEvaluation | undefined>(undefined);
  protected readonly evaluationGrades = signal<readonly GradeChoice[]>([]);
  protected readonly published = signal(false);
  protected readonly weight = signal(1);
  protected readonly grade = signal('');
  protected readonly text = new FormControl<string | null>(null);
  protected readonly texts = computed(() => TEXTS[this.item().kind]);

  constructor() {
    const destroyRef = inject(DestroyRef);
    // Once the form is destroyed it no longer holds the page back. Until then `writing` decides.
    inject(CorePage).checkBeforeLeaving(() => destroyRef.destroyed || this.writing.mayLeave());
    effect(() => {
      // Read only so that the effect depends on it. begin() runs untracked, or the signals it
      // reads, such as the chosen grade, would start it again with each change.
      this.workshop();
      untracked(() => void this.begin());
    });
  }

  /** Whether there is anything that a save would send. */
  hasChanged(): boolean {
    return this.findChanges() !== undefined;
  }

  protected readonly save = action(async () => {
    // Without changes, a refused row is sent once more, so the same button serves to try again.
    // With neither there is nothing to send, and `saved` is emitted at once.
    const changed = this.findChanges() ?? this.findRefused();
    if (!changed || (await this.submit(changed))) {
      this.saved.emit();
    }
  });

  protected fill({ published, weight, grade, text }: AddonModWorkshopOfflineEvaluation): void {
    this.published.set(published);
    this.weight.set(weight);
    this.grade.set(grade);
    this.text.setValue(text);
  }

  /** The user has decided about what the site did not take. */
  protected async settled(): Promise<void> {
    // The form begins anew after the decision, since both `refused` and the version to start from
    // may differ now.
    this.tell();
    await this.begin();
  }

  private begin(): Promise<void> {
    // The catch belongs to the chain: a rejected promise left in `begun` would keep each later
    // openForm() from running. It also means that begin() resolves after a failure, which the user
    // has then been shown.
    this.begun = this.begun
      .then(() => this.openForm())
      .catch((error) => void this.domUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true));
    return this.begun;
  }

  private async openForm(): Promise<void> {
    // Both are read before the first await, so that open() and readEvaluation() get a pair that
    // belongs together even if an input changes meanwhile.
    const [workshop, item] = [this.workshop(), this.item()];
    // What the user has changed goes before a new reading. On the first run `original` is
    // undefined, so this is false and the form opens.
    if (this.hasChanged()) {
      return;
    }
    const opened = await this.writing.open({ ...item, workshopid: workshop.id });
    if (!opened) {
      return;
    }
    const { waiting } = opened;
    const current = await this.sync.readEvaluation(workshop, item, this.siteId);
    const refused = await this.sync.getRefusedHere(current, this.siteId);
    const isNewer = refused.some(({ isReplaced }) => isReplaced);
    // A refused row keeps what was written but takes `known` from the current evaluation. A
    // waiting row that was not refused is used as it stands.
    const seen = waiting && isRefused(waiting) ? { ...waiting, known: current.known } : waiting;
    // What waits goes before the current evaluation, unless some refused work is marked as
    // replaced: then the form starts from the current one.
    const original = seen && !isNewer ? seen : current;
    const choices = await this.makeChoices(original);
    const typed = await this.writing.findTyped(original);
    this.refused.set(refused);
    // Asked again, because the user may have changed something during the awaits above. If `typed`
    // fills the fields, `original` still holds the row without it, so the difference counts as a
    // change at once.
    if (!this.hasChanged()) {
      this.evaluationGrades.set(choices);
      this.original.set(original);
      this.fill(typed ?? original);
    }
  }

  /** Grades that were given on the site may lie between two choices. */
  private async makeChoices({ grade }: AddonModWorkshopOfflineEvaluation): Promise<readonly GradeChoice[]> {
    const { cmid, grade: forWork, gradinggrade } = this.workshop();
    const none = this.lang.instant('addon.mod_workshop.notoverridden');
    const highest = this.item().kind === 'submission' ? forWork : gradinggrade;
    const menu = await this.gradesHelper.makeGradesMenu(highest, cmid, none, -1);
    // The entry for no override is asked for with -1 and becomes the empty string. Others become
    // decimal text: 80 gives '80'.
    const choices = menu.map(({ label, value }) => ({ label, value: value < 0 ? '' : String(value) }));
    // Strings are compared. With a menu of whole numbers a grade of '72.5' finds no match and is
    // added as a choice of its own; otherwise the form would hold a value that its list does not
    // offer.
    return choices.some(({ value }) => value === grade) ? choices : [...choices, { label: grade, value: grade }];
  }

  /** What the site has refused is sent again as it stands. A newer version stands in its place. */
  private findRefused(): AddonModWorkshopOfflineEvaluation | undefined {
    // save() asks this only after findChanges() found nothing, so `original` is also what the form
    // holds.
    return this.refused().some(({ isReplaced }) => !isReplaced) ? this.original() : undefined;
  }

  private findChanges(): AddonModWorkshopOfflineEvaluation | undefined {
    const original = this.original();
    if (!original) {
      return undefined;
    }
    const typed = this.text.value ?? '';
    // Only text that differs is formatted. Formatting untouched text could alter it, and the form
    // would count as changed though nobody typed.
    const text = typed && typed !== original.text ? this.textUtils.formatHtmlLines(typed) : typed;
    const row = { ...original, published: this.published(), weight: this.weight(), grade: this.grade(), text };
    // The spread keeps the order of the keys in `original` and replaces values in place, so equal
    // content gives equal JSON. A weight set from 1 to 2 and back to 1 is no change.
    return JSON.stringify(row) === JSON.stringify(original) ? undefined : row;
  }

  /** Answers whether it is done with that. Else the user knows why, and the form holds it still. */
  private async submit(row: AddonModWorkshopOfflineEvaluation): Promise<boolean> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.writing.submit(row);
      // Must come before begin(), which would otherwise find the sent values as changes and return
      // early. The editor may still hold unformatted text, but findChanges() formats it again
      // before it compares.
      this.original.set(row);
      await this.begin();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_workshop.errorsaveevaluation', true);
      // After a failed submit `original` is still the former row, so the fields keep counting as
      // changed and can be saved again.
      return false;
    } finally {
      loading.dismiss();
    }
    this.tell();
    // If the new beginning has found refused work, the answer is false and `saved` is not emitted,
    // so the user can decide about it here.
    return !this.refused().length;
  }

  /** Other pages show it, too. */
  private tell(): void {
    // The item's id is that of an assessment only for the other kind, so the submission event
    // carries the workshop alone.
    const { kind, itemid: assessmentId } = this.item();
    const { id: workshopId } = this.workshop();
    if (kind === 'submission') {
      const change: AddonModWorkshopSubmissionChangedData = { workshopId };
      this.events.trigger(AddonModWorkshopProvider.SUBMISSION_CHANGED, change, this.siteId);
    } else {
      const userId = this.sites.getCurrentSiteUserId();
      const change: AddonModWorkshopAssessmentSavedData = { workshopId, assessmentId, userId };
      this.events.trigger(AddonModWorkshopProvider.ASSESSMENT_SAVED, change, this.siteId);
    }
  }
}
