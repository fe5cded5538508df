import { Injectable, computed, inject, linkedSignal, signal } from '@angular/core';
import type { AssignmentFeedbackData } from '@contract/assignment';
import { readGrade, writeGrade } from '@core/grades/typed-grades';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CorePage } from '@core/navigation/page';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { keepDraft } from '@core/sync/drafts';
import type { AssignGradeChange, AssignGivenGrade } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate.service';
import type { AssignView } from '../submission/submission-view.service';
import { AddonModAssignGradeSync } from './grade-sync.service';
import type { AssignGradeValues } from './grading.records';

const NOTHING: AssignGradeValues = { grade: '', outcomes: {}, applyToAll: false, addAttempt: false };

/** The form in which one learner is graded. The page that provides it is one for teachers. */
@Injectable()
export class AddonModAssignGradeForm {
  private readonly delegate = inject(AddonModAssignFeedbackDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('AddonModAssignGradeForm');
  private readonly sites = inject(CoreSitesProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly sync = inject(AddonModAssignGradeSync);
  private readonly view = signal<AssignView | undefined>(undefined);
  private readonly saved = linkedSignal(() => this.view()?.grading?.values ?? NOTHING);
  /** What the user has entered since. */
  private readonly changes = signal<Partial<AssignGradeValues>>({});
  private readonly draft;

  readonly canSaveGrades = computed(() => this.view()?.grading?.canSaveGrades ?? false);
  readonly values = computed<AssignGradeValues>(() => ({ ...this.saved(), ...this.changes() }));
  /** The highest one, as people write it. */
  readonly highest = computed(() => writeGrade(this.view()?.assign.gradeInfo.grade ?? 0, this.lang.current()));
  /** Null: no grade. `NaN`: none that can be given. */
  private readonly grade = computed(() => {
    const { scale = [], grade: highest = 0 } = this.view()?.assign.gradeInfo ?? {};
    const typed = this.values().grade.trim();
    const grade = scale.length ? Number(typed) : readGrade(typed, this.lang.current());
    return typed ? (scale.length || grade <= highest ? grade : Number.NaN) : null;
  });
  /** What is wrong with the grade; empty when nothing is. */
  readonly error = computed(() =>
    Number.isNaN(this.grade()) ? this.lang.instant('addon.mod_assign.gradeoutofrange', { $a: this.highest() }) : '',
  );

  constructor() {
    const { moduleId, submitId } = inject(CorePage).params;
    this.draft = keepDraft(this.changes, () => `mod_assign:grade:${String(moduleId)}:${String(submitId)}`);
  }

  /** Shows what was read. What the user has entered stays. */
  show(view: AssignView): void {
    this.view.set(view);
  }

  change(values: Partial<AssignGradeValues>): void {
    this.changes.update((changes) => ({ ...changes, ...values }));
  }

  async reset(): Promise<void> {
    this.changes.set({});
    await this.draft.clear();
  }

  /** Answers whether the grade is saved, on the site or on this device. Else the user knows why. */
  async submit(): Promise<boolean> {
    const view = this.view()!;
    if (this.error()) {
      void this.domUtils.showErrorModal(this.error());
      return false;
    }
    const isUntouched = this.grade() === null && !view.feedback?.gradeddate && !(await this.hasChanges(view));
    if (isUntouched) {
      return true;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.send(view);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_assign.errorsavegrade', true);
      return false;
    } finally {
      loading.dismiss();
    }
    this.saved.set({ ...this.values(), addAttempt: false });
    await this.discard(view).catch((error) => this.logger.error('What was entered is still kept', error));
    const change: AssignGradeChange = { assignmentId: view.assign.id, userId: this.sites.getCurrentSiteUserId() };
    this.events.trigger(AddonModAssignProvider.GRADED_EVENT, change, this.siteId);
    return true;
  }

  async canLeave(): Promise<boolean> {
    const view = this.view();
    if (!view || !(await this.hasChanges(view))) {
      return true;
    }
    const isGivenUp = await isConfirmed(this.domUtils.showConfirm(this.lang.instant('core.confirmcanceledit')));
    if (isGivenUp) {
      await this.discard(view);
    }
    return isGivenUp;
  }

  private async send(view: AssignView): Promise<void> {
    const { outcomes, applyToAll: applytoall, addAttempt: addattempt } = this.values();
    const plugindata: AssignmentFeedbackData = {};
    for (const plugin of view.feedback?.plugins ?? []) {
      await this.delegate.prepareFeedbackPluginData(view.assign.id, view.userId, plugin, plugindata, this.siteId);
    }
    const onlinegradeddate = view.feedback?.gradeddate ?? 0;
    const given: AssignGivenGrade = {
      grade: this.grade(),
      addattempt,
      applytoall,
      outcomes,
      plugindata,
      onlinegradeddate,
    };
    await this.sync.submitGradingForm(view.assign, view.userId, given, this.siteId);
  }

  private async hasChanges({ assign, submission, feedback, userId }: AssignView): Promise<boolean> {
    if (JSON.stringify(this.values()) !== JSON.stringify(this.saved())) {
      return true;
    }
    const answers = (feedback?.plugins ?? []).map((plugin) =>
      this.delegate.hasPluginDraftChanged(assign, submission, plugin, userId).catch(() => true),
    );
    return (await Promise.all(answers)).includes(true);
  }

  private async discard({ assign, feedback, userId }: AssignView): Promise<void> {
    const plugins = feedback?.plugins ?? [];
    await Promise.all([
      this.reset(),
      ...plugins.map((plugin) => this.delegate.discardPluginFeedbackDraft(assign.id, userId, plugin, this.siteId)),
    ]);
  }
}
