/*
 * Reads an assessment, shows it through the component that its strategy's handler names, and saves
 * what the user changes. `opened` holds the version over which the user types, while
 * `selectedValues`, `feedbackControl`, `files` and `weight` hold what is in the form; the
 * difference between the two decides what is saved, kept as a draft or spared by a new reading. A
 * change of access or assessment runs `fetchAssessment`, then `show`, which fills the form anew or
 * leaves typed work to `goOn`. A save runs `prepareData`, `makeRow` and `submit`, which fetches
 * again and tells other pages.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { FormControl } from '@angular/forms';
import type { Markup } from '@contract/common';
import type { WorkshopAssessmentData } from '@contract/workshop';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreWriting } from '@core/sync/writing';
import { AddonModWorkshopAssessmentSync } from '../assessment-sync.service';
import { WEIGHTS, showGrade } from '../workshop-helper.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopAssessmentSavedData,
  AddonModWorkshopOfflineAssessment,
  AddonModWorkshopRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import {
  AddonModWorkshopAssessmentReader,
  type AddonModWorkshopReadAssessment,
  answerAnew,
} from './assessment-reader.service';
import type { AddonModWorkshopAnswer, AddonWorkshopAssessmentStrategyData } from './strategy.records';

/** An assessment in the form that its workshop's strategy asks for. */
@Component({
  selector: 'addon-mod-workshop-assessment-strategy',
  imports: [
    CoreAttachmentsComponent,
    CoreDynamicComponent,
    CoreFileListComponent,
    CoreFormatTextDirective,
    CoreInputErrorsComponent,
    CoreLoadingComponent,
    CoreMarkRequiredDirective,
    CoreNoteComponent,
    CoreOlderDraftComponent,
    CoreRefusedWorkComponent,
    CoreRichTextEditorComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
  ],
  templateUrl: './assessment-strategy.html',
  styles: ':host { display: block; }',
})
export class AddonModWorkshopAssessmentStrategyComponent {
  readonly workshop = input.required<AddonModWorkshopRecord>();
  /** Comes anew with each reading of the page, which the form follows. */
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  readonly assessmentId = input.required<number>();
  /** The reviewer. */
  readonly userId = input.required<number>();
  readonly strategy = input.required<string>();
  /** Whether the user fills it in. */
  readonly edit = input(false, { transform: booleanAttribute });

  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly events = inject(CoreEventsProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly page = inject(CorePage);
  private readonly reader = inject(AddonModWorkshopAssessmentReader);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  /**
   * Taken once, so that reading, saving and events stay with the site on which the form was
   * opened.
   */
  private readonly siteId = this.site.getId();
  private readonly sync = inject(AddonModWorkshopAssessmentSync);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly workshops = inject(AddonModWorkshopProvider);
  private readonly latest = latest();

  protected readonly component = AddonModWorkshopProvider.COMPONENT;
  protected readonly showGrade = showGrade;
  protected readonly weights = WEIGHTS;
  /**
   * Asks `findChanges` for the row to keep as a draft; undefined means that nothing is typed.
   */
  protected readonly writing = new CoreWriting<AddonModWorkshopOfflineAssessment>(this.sync, () => this.findChanges());
  protected readonly reading = new CoreReading(() => this.fetchAssessment());
  /**
   * Turns true after the first fetch, whether it succeeded or failed, and stays so.
   */
  protected readonly assessmentStrategyLoaded = signal(false);
  /**
   * Undefined until a first reading succeeds. The code that uses `opened()!` relies on running
   * after that.
   */
  protected readonly opened = signal<AddonModWorkshopReadAssessment | undefined>(undefined);
  private readonly handler = computed(() => this.opened()?.handler);
  /**
   * Also true while nothing is opened yet, which keeps `canEdit` false until then.
   */
  protected readonly notSupported = computed(() => this.handler() === undefined);
  protected readonly componentClass = computed(() => this.handler()?.getComponent());
  /** A form in which something is typed stays one: only there the user finds it. */
  private readonly isForm = linkedSignal<boolean, boolean>({
    source: this.edit,
    // When `edit` turns false, a form with typed changes stays a form and an untouched one becomes
    // a view; a view never becomes a form this way. The check is untracked, since otherwise each
    // keystroke would compute this again, and undoing the last change would close the form under
    // the user.
    computation: (edit, previous) => edit || (!!previous?.value && untracked(() => this.hasAssessmentChanged())),
  });
  /** Whether there is a form to save. */
  readonly canEdit = computed(() => this.isForm() && !this.notSupported() && !this.opened()?.isReplaced);

  /**
   * One answer for each criterion, in the order of the form's fields: handlers match the two by
   * place.
   */
  private readonly selectedValues = signal<AddonModWorkshopAnswer[]>([]);
  protected readonly feedbackControl = new FormControl<string | null>(null);
  /** The list changes in place. */
  protected readonly files = signal<CoreFileEntry[]>([]);
  protected readonly weight = signal(1);

  /**
   * Keyed by the name of the field. Each check replaces the whole record, so marks of fields that
   * were filled in since go away.
   */
  protected readonly fieldErrors = signal<Readonly<Record<string, string>>>({});
  /**
   * Can be cleared by itself as soon as the user writes, without touching the marks of the
   * criteria; the next check sets it again.
   */
  protected readonly feedbackError = linkedSignal(() => this.fieldErrors()['feedbackauthor']);
  protected readonly overallFeedkback = computed(() => this.workshop().overallfeedbackmode > 0);
  /**
   * Mode 0 has no feedback at all, 1 offers it and 2 demands it, as `prepareData` enforces.
   */
  protected readonly overallFeedkbackRequired = computed(() => this.workshop().overallfeedbackmode === 2);
  /**
   * A view leaves out feedback that has neither text nor files, while a form shows the empty field
   * to write in. Must not be read before something is opened.
   */
  protected readonly showsFeedback = computed(() => {
    const { original, originalFiles } = this.opened()!;
    return this.overallFeedkback() && (this.canEdit() || original.feedbackauthor !== '' || originalFiles.length > 0);
  });
  protected readonly data = computed<AddonWorkshopAssessmentStrategyData>(() => ({
    workshopId: this.workshop().id,
    assessment: this.opened()!.assessment,
    edit: this.canEdit(),
    selectedValues: this.selectedValues(),
    fieldErrors: this.fieldErrors(),
    strategy: this.strategy(),
  }));

  constructor() {
    // The page can outlive this form. Once destroyed, the form must no longer hold the user back.
    this.page.checkBeforeLeaving(() => this.destroyRef.destroyed || this.writing.mayLeave());
    // Access and assessment are read only to be tracked. The fetch itself is untracked, because it
    // reads signals such as `opened` that it also sets, and would start this effect again and
    // again.
    effect(() => {
      this.access();
      this.assessmentId();
      untracked(() => void this.fetchAssessment());
    });
  }

  /** Whether there is anything that a save would send. */
  hasAssessmentChanged(): boolean {
    // Compares with `original`, which may be a row that waits on the device. Such a row counts as
    // unchanged, and so `saveAssessment` looks at `isStored` as well. A weight of null means that
    // the user may not set one, so it is not compared.
    const opened = this.opened();
    if (!opened?.handler) {
      return false;
    }
    const { handler, original, originalFiles } = opened;
    return (
      handler.hasDataChanged(original.answers, this.selectedValues()) ||
      this.readFeedback(original) !== original.feedbackauthor ||
      this.uploader.areFileListDifferent(this.files(), originalFiles) ||
      (original.weight !== null && this.weight() !== original.weight)
    );
  }

  /** Sends the assessment or keeps it on the device. Answers whether that was done: false when something is missing. */
  async saveAssessment(): Promise<boolean> {
    const opened = this.opened();
    if (!opened || !this.canEdit()) {
      return false;
    }
    try {
      // Comes first, so that missing fields are marked even when nothing has changed.
      const data = await this.prepareData(opened);
      // A row that waits on the device is sent again even if the user changed nothing; otherwise
      // an unchanged assessment causes no call.
      if (data && (this.hasAssessmentChanged() || opened.isStored)) {
        await this.submit({ ...this.makeRow(opened), data });
      }
      // `opened` is read again here because `submit` has fetched meanwhile. If the site turned out
      // to have another version, the user has to choose first, and the save does not count as
      // done.
      return data !== undefined && !this.opened()!.isReplaced;
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_workshop.errorsaveassessment', true);
      // The criteria may be others by now.
      void this.reading.againQuietly();
      return false;
    }
  }

  protected onFeedbackChange(): void {
    this.feedbackError.set('');
  }

  /** The user goes on with what was typed over an earlier version. */
  protected take(typed: AddonModWorkshopOfflineAssessment): void {
    // `fill` lays the typed row over the version now opened, so a save afterwards goes out against
    // that newer version.
    this.fill(typed);
    this.isForm.set(true);
  }

  private fill({ answers, feedbackauthor, attachments, weight }: AddonModWorkshopOfflineAssessment): void {
    // Reads `opened`, which therefore has to be set before this is called.
    const { assessment, original } = this.opened()!;
    // Matches by criterion, not by place. With criteria 7 and 8 in the form and answers typed for
    // 8 and 9, 7 keeps its original answer, 8 gets the typed one and 9 is dropped.
    this.selectedValues.set(answerAnew(original.answers, answers));
    this.feedbackControl.setValue(feedbackauthor || null);
    // Null attachments mean that the files were not touched, so those of the site are shown. The
    // list is copied because it changes in place: sharing it with `opened` would hide every change
    // from the comparison.
    this.files.set([...(attachments === null ? assessment.feedbackattachmentfiles : listFiles(attachments))]);
    // A row has no weight when the user may not set it; then that of the assessment stands.
    this.weight.set(weight ?? assessment.weight);
  }

  /** The user has decided about what the site did not take. */
  protected async settled(): Promise<void> {
    this.tell();
    await this.fetchAssessment();
  }

  private async fetchAssessment(): Promise<void> {
    await this.latest(
      async () => {
        // Someone about to write should begin from the current version, so what the app has stored
        // is dropped first. Once something is opened, this is not repeated.
        if (this.isForm() && !this.opened()) {
          await this.workshops.invalidateContent(this.siteId);
        }
        // Read before the first await, so that one reading does not mix the inputs of two
        // assessments.
        const [workshop, access, strategy, id] = [this.workshop(), this.access(), this.strategy(), this.assessmentId()];
        const read = () => this.reader.read(workshop, access, strategy, id, this.siteId);
        // What was answered comes apart from its version: with one of them old, newer answers would be replaced unseen.
        const opened = await (this.isForm()
          ? this.reading.newOnly(() => this.site.preferNewAnswers(read))
          : this.reading.knownFirst(read));
        // A draft is looked for only when the form is going to be filled anew: what is being typed
        // is newer than any draft.
        return { opened, typed: this.keeps(opened) ? undefined : await this.writing.findTyped(opened.original) };
      },
      ({ opened, typed }) => {
        this.show(opened, typed);
        this.reading.succeeded();
      },
      (error) => this.reading.failed(error, 'addon.mod_workshop.errorgetassessment'),
    );
    this.assessmentStrategyLoaded.set(true);
  }

  /** What is being typed stays, with the version over which it is typed: the site tells when it has a newer one. */
  private keeps({ original, isReplaced }: AddonModWorkshopReadAssessment): boolean {
    // False on the first reading and after a change to another assessment, where nothing in the
    // form is worth keeping.
    const isSame = original.assessmentid === this.opened()?.original.assessmentid;
    return isSame && !isReplaced && this.hasAssessmentChanged();
  }

  private show(opened: AddonModWorkshopReadAssessment, typed?: AddonModWorkshopOfflineAssessment): void {
    // Asked again, since the user may have begun to type while the draft was being looked for.
    if (this.keeps(opened)) {
      this.goOn(this.opened()!, opened);
      return;
    }
    this.opened.set(opened);
    this.fill(typed ?? opened.original);
    // A draft makes a form even where `edit` is false, as otherwise the user could not get at the
    // text.
    if (typed) {
      this.isForm.set(true);
    }
  }

  /** Only other criteria change a form in which something is typed: without them the site takes nothing. */
  private goOn(earlier: AddonModWorkshopReadAssessment, { assessment, original, refused }: typeof earlier): void {
    // Ids 7 and 8 give '7,8'. Order counts too, since answers and fields are matched by place.
    const listCriteria = ({ answers }: typeof original) => String(answers.map(({ dimensionid }) => dimensionid));
    if (listCriteria(original) === listCriteria(earlier.original)) {
      // The earlier version stays with its `known` time, so that a save is still judged by what
      // the user actually saw. Only the refused work is renewed.
      this.opened.set({ ...earlier, refused });
      return;
    }
    // Taken from the controls before `fill` overwrites them.
    const typed = this.makeRow(earlier);
    // The earlier answers are laid onto the new criteria, so a criterion that was added does not
    // count as typed by the user, and one that was removed disappears from both sides of the
    // comparison.
    const answers = answerAnew(original.answers, earlier.original.answers);
    this.opened.set({ ...earlier, assessment, original: { ...earlier.original, answers }, refused });
    this.fill(typed);
  }

  private findChanges(): AddonModWorkshopOfflineAssessment | undefined {
    return this.hasAssessmentChanged() ? this.makeRow(this.opened()!) : undefined;
  }

  /**
   * Builds the row for a draft as well as for a save. `data` stays null here, and `saveAssessment`
   * adds the prepared answers. What is spread from `original` carries over the ids and the version
   * that the user started from.
   */
  private makeRow({
    assessment,
    handler,
    original,
  }: AddonModWorkshopReadAssessment): AddonModWorkshopOfflineAssessment {
    // Copied, as is the list of files, so that typing on does not alter a row that is already
    // being stored or sent.
    const answers = this.selectedValues().map((answer) => ({ ...answer }));
    const files = [...this.files()];
    // Files that wait may have arrived already: the site is told of those that are left.
    const areNew =
      original.attachments !== null || this.uploader.areFileListDifferent(files, assessment.feedbackattachmentfiles);
    return {
      ...original,
      page: this.page.params as AddonModWorkshopOfflineAssessment['page'],
      answers,
      summary: handler?.describeAnswers?.(answers, assessment.form) ?? '',
      data: null,
      feedbackauthor: this.readFeedback(original),
      attachments: areNew ? files : null,
      weight: original.weight === null ? null : this.weight(),
    };
  }

  private readFeedback({ feedbackauthor }: AddonModWorkshopOfflineAssessment): Markup {
    // Text equal to the original is not formatted again: an untouched feedback could otherwise
    // come out different and count as a change. An emptied field gives an empty text, whether the
    // control holds null or not.
    const typed = this.feedbackControl.value ?? '';
    return typed && typed !== feedbackauthor ? this.textUtils.formatHtmlLines(typed) : typed;
  }

  /** What the site gets of the answers. Nothing while something is missing, which is marked, all of it at once. */
  private async prepareData({
    assessment,
    handler,
  }: AddonModWorkshopReadAssessment): Promise<WorkshopAssessmentData | undefined> {
    const missing: Record<string, string> = {};
    // Tags and surrounding spaces are taken off first, since an editor that looks empty may still
    // hold markup.
    if (this.overallFeedkbackRequired() && !this.textUtils.cleanTags(this.feedbackControl.value ?? '').trim()) {
      missing['feedbackauthor'] = this.lang.instant('addon.mod_workshop.mustwritefeedback');
    }
    let data: WorkshopAssessmentData | undefined;
    try {
      data = await handler!.prepareAssessmentData(this.selectedValues(), assessment.form);
    } catch (errors) {
      // The handler rejects with a record of messages by field name when answers are missing. A
      // real error is something else and goes on to `saveAssessment`, which shows it.
      if (errors instanceof Error) {
        throw errors;
      }
      Object.assign(missing, errors);
    }
    // Set even when nothing is missing, which removes the marks of an earlier attempt.
    this.fieldErrors.set(missing);
    if (!Object.keys(missing).length) {
      return data;
    }
    // The marks are drawn with the next rendering, so there is nothing to scroll to before it. The
    // injector is passed because this runs after an await, outside any injection context.
    afterNextRender(() => this.domUtils.scrollToInputError(this.element), { injector: this.injector });
    return undefined;
  }

  private async submit(row: AddonModWorkshopOfflineAssessment): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.writing.submit(row);
      // What was sent becomes the original, so the form counts as unchanged and the fetch may
      // replace it; otherwise `keeps` would hold on to the old version. Plain feedback still in
      // the control also compares as equal, because `readFeedback` formats it in the same way
      // again.
      this.opened.update((opened) => ({ ...opened!, original: row, originalFiles: [...this.files()] }));
      await this.fetchAssessment();
    } finally {
      loading.dismiss();
    }
    // Reached only when the row was sent or stored: an error leaves through `finally` and tells
    // other pages nothing.
    this.tell();
  }

  /** Other pages show the assessment, too. */
  private tell(): void {
    const [workshopId, assessmentId, userId] = [this.workshop().id, this.assessmentId(), this.userId()];
    const change: AddonModWorkshopAssessmentSavedData = { workshopId, assessmentId, userId };
    this.events.trigger(AddonModWorkshopProvider.ASSESSMENT_SAVED, change, this.siteId);
  }
}
