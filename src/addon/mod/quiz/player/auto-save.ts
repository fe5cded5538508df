/*
 * Polls a source for its answers and, once one differs from what was last seen, arms a single
 * timer that saves them after the source's period. A save that fails or leaves something unsent
 * arms the timer again, unless the time is nearly over. The handle of the running interval also
 * tells a save whether the process was stopped or restarted while it was under way.
 */
import { Injectable, type OnDestroy, inject, signal } from '@angular/core';
import { CorePopovers } from '@core/navigation/popovers.service';
import type { QuizAnswers } from '@core/question/question.records';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { AddonModQuizConnectionErrorComponent } from '../connection-error/connection-error';

/** What is watched, and how it is saved. */
export interface QuizAutoSaveSource {
  /** Seconds between a change and its save. 0: nothing is saved. */
  readonly period: number;
  getAnswers(): QuizAnswers;
  /** Answers whether the site has them. */
  save(): Promise<boolean>;
  isTimeNearlyOver(): boolean;
}

const FIRST_CHECK = 2500;

/** Saves the answers of the page that provides it some time after they changed, and warns when that fails. */
@Injectable()
export class AddonModQuizAutoSave implements OnDestroy {
  static readonly CHECK_CHANGES_INTERVAL = 5000;

  /** Whether the last save failed. */
  readonly hasError = signal(false);

  private readonly logger = inject(CoreLoggerProvider).getInstance('AddonModQuizAutoSave');
  private readonly popovers = inject(CorePopovers);
  private previousAnswers: QuizAnswers = {};
  private autoSaveTimeout?: ReturnType<typeof setTimeout>;
  private loadPreviousAnswersTimeout?: ReturnType<typeof setTimeout>;
  private checkChangesInterval?: ReturnType<typeof setInterval>;
  private isPopoverShown = false;

  ngOnDestroy(): void {
    this.stopCheckChangesProcess();
  }

  startCheckChangesProcess(source: QuizAutoSaveSource): void {
    // A running process keeps its first source. Another one takes over only after a stop.
    if (this.checkChangesInterval || !source.period) {
      return;
    }
    void this.popovers.prepare();
    // Compared with an empty record, any field that has a value counts as changed at the first
    // check.
    this.previousAnswers = {};
    const check = () => this.checkChanges(source);
    this.loadPreviousAnswersTimeout = setTimeout(check, FIRST_CHECK);
    this.checkChangesInterval = setInterval(check, AddonModQuizAutoSave.CHECK_CHANGES_INTERVAL);
  }

  /** Nothing is saved or shown from now on, whatever is still under way. */
  stopCheckChangesProcess(): void {
    clearTimeout(this.loadPreviousAnswersTimeout);
    clearInterval(this.checkChangesInterval);
    this.checkChangesInterval = undefined;
    this.cancelAutoSave();
  }

  cancelAutoSave(): void {
    clearTimeout(this.autoSaveTimeout);
    this.autoSaveTimeout = undefined;
  }

  async showAutoSaveError(event: Event): Promise<void> {
    if (this.isPopoverShown) {
      return;
    }
    this.isPopoverShown = true;
    const load = async () => AddonModQuizConnectionErrorComponent;
    await this.popovers.open(load, { hasError: this.hasError }, event);
    this.isPopoverShown = false;
  }

  hideAutoSaveError(): void {
    this.hasError.set(false);
  }

  /** The first one may find what was typed before it. */
  private checkChanges(source: QuizAutoSaveSource): void {
    // Nothing needs comparing while a save is pending, as it reads the answers afresh: with a
    // period of 60, a change found at 10 s is sent at 70 s, with all that was typed until then.
    if (this.autoSaveTimeout) {
      return;
    }
    const answers = source.getAnswers();
    const previous = this.previousAnswers;
    this.previousAnswers = answers;
    if (Object.entries(answers).some(([name, value]) => previous[name] !== value)) {
      this.setAutoSaveTimer(source);
    }
  }

  private setAutoSaveTimer(source: QuizAutoSaveSource): void {
    if (!this.autoSaveTimeout && !source.isTimeNearlyOver()) {
      this.autoSaveTimeout = setTimeout(() => void this.save(source), source.period * 1000);
    }
  }

  private async save(source: QuizAutoSaveSource): Promise<void> {
    // After a stop the field is undefined, after a restart it holds another handle. In both cases
    // a late result must neither arm a timer nor show an error.
    const checking = this.checkChangesInterval;
    // The timer that has just fired still has its handle here, which would block the next checks
    // and a retry.
    this.cancelAutoSave();
    // Taken before the wait, so that what is typed during the save differs at the next check.
    this.previousAnswers = source.getAnswers();
    try {
      const isThere = await source.save();
      this.hideAutoSaveError();
      if (!isThere && checking === this.checkChangesInterval) {
        this.setAutoSaveTimer(source);
      }
    } catch (error) {
      if (checking !== this.checkChangesInterval) {
        return;
      }
      this.logger.warn('Error auto-saving data.', error);
      this.hasError.set(true);
      this.setAutoSaveTimer(source);
    }
  }
}
