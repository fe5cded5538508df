import { DestroyRef, type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import type { Lesson, LessonRetakeStart } from '@contract/lesson';
import { CorePage } from '@core/navigation/page';
import { CoreError } from '@core/services/error';
import type { CoreReading } from '@core/services/reading';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreWriting } from '@core/sync/writing';
import { AddonModLessonHelperProvider } from '../lesson-helper.service';
import { AddonModLessonPasswordPrompt } from '../lesson-password-prompt.service';
import { AddonModLessonSyncProvider } from '../lesson-sync.service';
import type {
  AddonModLessonEolData,
  AddonModLessonOfflineRetake,
  AddonModLessonProcessPageResult,
  AddonModLessonTypedAnswer,
} from '../lesson.records';
import { AddonModLessonProvider, type LessonStartOptions } from '../lesson.service';
import { AddonModLessonShownPage } from './shown-page';

/** A retake while it is played, or gone through again: its page, what is said to the answer there, and its end. */
export class AddonModLessonPlayedRetake {
  /** What the site said when it began. */
  readonly start = signal<LessonRetakeStart | undefined>(undefined);
  readonly eolData = signal<AddonModLessonEolData | undefined>(undefined);
  readonly processData = signal<AddonModLessonProcessPageResult | undefined>(undefined);
  /** It stays when the end, or what is said to its answer, shows in its place. */
  readonly lastPage = signal<AddonModLessonShownPage | undefined>(undefined);
  readonly shownPage = computed(() => (this.eolData() || this.processData() ? undefined : this.lastPage()));
  /** What the site says of the page comes before what it said of the lesson. */
  readonly messages = computed(() => [
    ...(this.shownPage()?.pageData.messages ?? []),
    ...(this.start()?.messages ?? []),
  ]);

  private readonly clock = inject(CoreSiteClock);
  private readonly destroyRef = inject(DestroyRef);
  private readonly lessonHelper = inject(AddonModLessonHelperProvider);
  private readonly lessonProvider = inject(AddonModLessonProvider);
  private readonly lessonSync = inject(AddonModLessonSyncProvider);
  private readonly page = inject(CorePage);
  private readonly passwordPrompt = inject(AddonModLessonPasswordPrompt);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  /** What stands in the form of the page. */
  readonly writing = new CoreWriting<AddonModLessonOfflineRetake>(this.lessonSync, () => this.readTyped());
  /** It stays while the retake is gone through again. */
  private readonly end = linkedSignal(() => this.knownEnd());
  private row!: AddonModLessonOfflineRetake;
  private release?: () => void;

  constructor(
    private readonly reading: CoreReading,
    private readonly isReviewing: Signal<boolean>,
    private readonly knownEnd: Signal<AddonModLessonEolData | undefined>,
  ) {
    this.destroyRef.onDestroy(() => this.release?.());
  }

  /** What waits from earlier is sent first: nothing leaves while this page holds the lesson. */
  async hold(lesson: Lesson): Promise<void> {
    if (!this.release) {
      await this.lessonProvider.sendWaiting(lesson, this.siteId);
      this.release = this.destroyRef.destroyed ? undefined : this.lessonSync.hold(lesson.id);
    }
  }

  letGo(): void {
    this.writing.close();
    this.release?.();
    this.release = undefined;
  }

  /** Nothing when its learner has gone back meanwhile. */
  async begin(lesson: Lesson, wishes: LessonStartOptions): Promise<LessonRetakeStart | undefined> {
    const options = { ...wishes, review: this.isReviewing() };
    const start = await this.ask(lesson.id, () => this.lessonProvider.startRetake(lesson, options, this.siteId));
    const place = `${this.siteId} ${lesson.id}`;
    if (this.destroyRef.destroyed) {
      if (start.endTime && !lesson.retake) {
        this.lessonSync.unseen.set(place, start);
      }
      return undefined;
    }
    this.lessonSync.unseen.delete(place);
    this.row = makeRow(lesson, start.retake, start.starttime);
    this.start.set(start);
    this.page.keepParams({ review: options.review, started: start, isOver: false, pageId: start.pageid });
    return start;
  }

  async goTo(pageId: number): Promise<void> {
    const [only, ...others] = this.processData()?.buttons ?? [];
    if (pageId === this.lastPage()?.id && pageId === only?.pageId && !others.length) {
      // Nothing was answered, or only a part, which stays in the form.
      this.processData.set(undefined);
    } else if (pageId !== AddonModLessonProvider.LESSON_EOL) {
      await this.loadPage(pageId);
    } else if (!this.isReviewing()) {
      await this.finishRetake(false);
    } else if (this.end()) {
      this.showEnd();
    } else {
      await this.page.stack.remove(this.page);
    }
  }

  async loadPage(pageId: number): Promise<void> {
    const data = await this.ask(this.row.lessonid, () =>
      this.lessonProvider.fetchPageForRetake(this.row, pageId, this.isReviewing(), this.siteId),
    );
    const page = new AddonModLessonShownPage(pageId, data, this.lessonHelper);
    this.processData.set(undefined);
    this.eolData.set(undefined);
    this.lastPage.set(page);
    this.page.keepParams({ pageId });
    await (page.question && !this.isReviewing() && this.takeDraft(page));
  }

  /** Whoever answered the page before the app was closed, or left while it was sent, need not answer it again. */
  async showOutcome(): Promise<void> {
    if (!this.isReviewing() && !this.readTyped()) {
      this.processData.set(await this.lessonProvider.findOutcome(this.row, this.lastPage()!.id, this.siteId));
    }
  }

  async processPage(typed: AddonModLessonTypedAnswer): Promise<void> {
    if (typed.pageid !== this.shownPage()?.id) {
      // A second tap came before the outcome of the first one was drawn.
      return;
    }
    const row = { ...this.row, timemodified: this.clock.timestamp(), typed };
    const submit = () => this.lessonProvider.submitLessonPage(row, this.isReviewing(), this.siteId);
    const result = await this.ask(row.lessonid, submit).catch((error) => {
      if (CoreError.isSilence(error)) {
        this.lastPage()!.noteWaiting(typed.data);
      }
      throw error;
    });
    if (result.newpageid === undefined) {
      this.processData.set(result);
    } else {
      await this.goTo(result.newpageid);
    }
  }

  /** @param essay what was written when the time ran out */
  async finishRetake(outOfTime: boolean, essay?: AddonModLessonOfflineRetake): Promise<void> {
    await (essay && this.lessonProvider.submitLessonPage(essay, false, this.siteId).catch(() => undefined));
    const end = await this.ask(this.row.lessonid, () =>
      this.lessonProvider.endRetake(this.row, outOfTime, this.siteId),
    );
    this.end.set(end);
    this.showEnd();
    this.page.keepParams({ isOver: true, end });
    // It leaves as soon as the site is reached, also while its end shows.
    this.letGo();
  }

  /** For one whose time ran out while the app was closed. */
  async finishLate(lesson: Lesson, retake: number, pageId: number, endTime?: number): Promise<void> {
    this.row = makeRow(lesson, retake, this.clock.timestamp());
    await this.loadPage(pageId).catch(() => undefined);
    await this.finishRetake(true, this.readEssay(endTime));
  }

  /** Nothing while the form is as it came, or not on the screen. */
  readTyped(): AddonModLessonOfflineRetake | undefined {
    const typed = this.isReviewing() ? undefined : this.shownPage()?.readTyped();
    return typed && { ...this.row, typed };
  }

  /** As it is handed in when the time runs out. */
  readEssay(endTime = Infinity): AddonModLessonOfflineRetake | undefined {
    const essay = this.lastPage()?.question?.template === 'essay' ? this.readTyped() : undefined;
    return essay && { ...essay, outoftime: true, timemodified: Math.min(endTime, this.clock.timestamp()) };
  }

  private showEnd(): void {
    this.eolData.set(this.end());
    this.processData.set(undefined);
  }

  /** The lesson may have another password since its learner typed one. */
  private async ask<Answer>(lessonId: number, call: () => Promise<Answer>): Promise<Answer> {
    try {
      return await this.reading.newOnly(call);
    } catch (error) {
      if (this.destroyRef.destroyed || !CoreError.hasCode(error, 'invalidpassword')) {
        throw error;
      }
      await this.passwordPrompt.ask(lessonId, this.siteId);
      return this.reading.newOnly(call);
    }
  }

  /** What waits of the page, and what was typed there before the app was closed. */
  private async takeDraft(page: AddonModLessonShownPage): Promise<void> {
    const waiting = await this.lessonSync.findUnanswered(this.row, page.id, this.siteId);
    if (waiting) {
      page.fillForm(waiting.data);
      page.noteWaiting();
    }
    const draft = await this.writing.findTyped({ ...this.row, typed: { pageid: page.id, data: {}, text: '' } });
    if (draft) {
      page.fillForm(draft.typed!.data);
    }
  }
}

function makeRow(
  { id: lessonid, course: courseid, name }: Lesson,
  retake: number,
  timemodified: number,
): AddonModLessonOfflineRetake {
  return { lessonid, retake, courseid, name, finished: false, outoftime: false, timemodified };
}
