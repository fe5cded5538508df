import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import type { Lesson, LessonMenuPage, LessonMessage, LessonPageView, LessonRetakeStart } from '@contract/lesson';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreTimerComponent } from '@core/components/timer';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreReading } from '@core/services/reading';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModLessonHelperProvider, type AddonModLessonQuestionForm } from '../lesson-helper.service';
import { AddonModLessonPasswordPrompt } from '../lesson-password-prompt.service';
import { AddonModLessonSyncProvider } from '../lesson-sync.service';
import type {
  AddonModLessonEolData,
  AddonModLessonOfflineRetake,
  AddonModLessonPageButton,
  AddonModLessonPageValues,
  AddonModLessonProcessPageResult,
  AddonModLessonQuestion,
} from '../lesson.records';
import { AddonModLessonProvider } from '../lesson.service';
import type { LessonMenuPlayer } from '../menu-modal/menu-modal.page';
import { AddonModLessonEndComponent } from './end';
import { AddonModLessonQuestionComponent } from './question';

const MENU = 'AddonModLessonMenuModalPage';

/** Plays one retake of a lesson page by page, or goes through a finished one again. */
@Component({
  selector: 'page-addon-mod-lesson-player',
  imports: [
    AddonModLessonEndComponent,
    AddonModLessonQuestionComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreProgressBarComponent,
    CoreTimerComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './player.page.html',
  styleUrl: './player.page.scss',
})
export class AddonModLessonPlayerPage implements OnInit, LessonMenuPlayer {
  readonly lessonId = input.required<number>();
  readonly courseId = input.required<number>();
  /** Whether a finished retake is gone through again. */
  readonly review = input(false);
  /** The page to begin with. */
  readonly pageId = input<number>();
  /** What the site said when the retake began. A reload brings it back, without a network too. */
  readonly started = input<LessonRetakeStart>();
  /** Whether a reload finds the retake finished, so that another one would begin. */
  readonly isOver = input(false);

  readonly component = AddonModLessonProvider.COMPONENT;
  protected readonly LESSON_EOL = AddonModLessonProvider.LESSON_EOL;

  private readonly clock = inject(CoreSiteClock);
  private readonly column = viewChild<ElementRef<HTMLElement>>('column');
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly injector = inject(Injector);
  private readonly lessonHelper = inject(AddonModLessonHelperProvider);
  private readonly lessonProvider = inject(AddonModLessonProvider);
  private readonly lessonSync = inject(AddonModLessonSyncProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly passwordPrompt = inject(AddonModLessonPasswordPrompt);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly writing = new CoreWriting<AddonModLessonOfflineRetake>(this.lessonSync, () => this.readTyped());

  readonly lesson = signal<Lesson | undefined>(undefined);
  readonly lessonPages = signal<readonly LessonMenuPage[]>([]);
  readonly loadingMenu = signal(false);
  readonly eolData = signal<AddonModLessonEolData | undefined>(undefined);
  readonly currentPage = linkedSignal(() => this.pageId());
  protected readonly loaded = signal(false);
  protected readonly reading = new CoreReading(() => this.start());
  protected readonly isReviewing = linkedSignal(() => this.review());
  protected readonly messages = signal<readonly LessonMessage[]>([]);
  protected readonly canManage = signal(false);
  protected readonly retake = signal(0);
  protected readonly endTime = signal(0);
  protected readonly pageData = signal<LessonPageView | undefined>(undefined);
  protected readonly pageContent = signal('');
  protected readonly question = signal<AddonModLessonQuestion | undefined>(undefined);
  protected readonly questionForm = signal<AddonModLessonQuestionForm | undefined>(undefined);
  protected readonly pageButtons = signal<readonly AddonModLessonPageButton[]>([]);
  protected readonly processData = signal<AddonModLessonProcessPageResult | undefined>(undefined);

  /** Nowhere leads on before the retake has begun. */
  protected readonly hasMenu = computed(
    () => Boolean(this.lesson()?.displayMenu || this.lesson()?.mediaFile) && Boolean(this.pageData() || this.eolData()),
  );
  protected readonly isPageShown = computed(() => !this.eolData() && !this.processData() && !!this.pageData());
  protected readonly showRetake = computed(() => !this.isReviewing() && Boolean(this.lesson()?.retake));
  /** A page from which nothing leads on. */
  protected readonly isDeadEnd = computed(() => !this.question() && !this.pageButtons().length);
  protected readonly frame = computed(() => {
    const { slideshow, width, height } = this.lesson()!;
    return slideshow ? { width: `${width}px`, minHeight: `${height}px` } : {};
  });

  private row?: AddonModLessonOfflineRetake;
  /** What the form held when the question was shown. */
  private originalData?: AddonModLessonPageValues;
  private release?: () => void;
  private isDestroyed = false;
  private isSending = false;
  private lastWork = Promise.resolve();

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayClose());
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.release?.();
    });
  }

  ngOnInit(): void {
    void (this.isOver() ? this.leave() : this.start());
  }

  protected readonly openMenu = action(async () => {
    const menu = this.navigation.openModal(MENU, { page: this });
    await this.fetchMenu();
    await menu;
  });

  protected readonly buttonClicked = action(({ data, content }: AddonModLessonPageButton) =>
    this.processPage(data, content, true),
  );

  protected readonly submitQuestion = action(() => {
    const question = this.question()!;
    if (this.isReviewing()) {
      // The site has the answers.
      return this.processPage(this.lessonHelper.prepareQuestionData(question, {}), '');
    }
    const data = this.readForm()!;
    return this.processPage(data, this.lessonHelper.describeAnswer(question, data));
  });

  /** @param isAnswered whether the page that shows is done with */
  readonly changePage = action(async (pageId: number, isAnswered = false) => {
    if (this.eolData()) {
      await this.reviewLesson(pageId);
    } else if (isAnswered || (await this.writing.mayClose())) {
      await this.playOn(() => this.goTo(pageId));
    }
  });

  protected readonly reviewLesson = action((pageId: number) => {
    this.isReviewing.set(true);
    return this.work(() => this.startRetake(pageId));
  });

  protected readonly leave = action(() => this.page.stack.remove(this.page));

  /** The countdown is gone then, and cannot end twice. Whoever was writing an essay hands in what there is of it. */
  protected timeUp(): void {
    const essay = this.readEssay(this.endTime());
    this.endTime.set(0);
    void this.navigation.closeModal(MENU);
    void this.playOn(() => this.handIn(essay));
  }

  /** Never fails: shows the user what went wrong. */
  private start(): Promise<void> {
    return this.inTurn(async () => {
      this.loaded.set(false);
      if (await this.fetchLessonData()) {
        this.lessonSync.deleteRetakeFinishedInSync(this.lessonId(), this.siteId).catch(() => undefined);
      }
      this.loaded.set(true);
    });
  }

  private async fetchLessonData(): Promise<boolean> {
    try {
      const started = this.started();
      const lesson = await this.reading.knownFirst(
        () => this.lessonProvider.fetchLessonInCourse(this.courseId(), this.lessonId(), this.siteId),
        () => undefined,
      );
      this.lesson.set(lesson);
      await this.reading.newOnly(() => this.block(lesson));
      // The retake may have gone on elsewhere while the app was closed. Else the site says with its beginning which it is.
      await (started && this.lessonProvider.invalidateLessonData(this.courseId(), lesson.id, this.siteId));
      const read = () => this.lessonProvider.fetchAccessSummary(lesson, this.siteId);
      const reading = started ? this.reading.newOnly(read) : this.reading.knownFirst(read, () => undefined);
      const { canManage, retake } = await reading;
      this.canManage.set(canManage);
      if (this.isDestroyed) {
        // The time of a retake that nobody sees would run.
        return false;
      }
      const isOver = !!started && started.retake < retake;
      // Another one would begin, also where one against the clock is open under another tab.
      if (!this.isReviewing() && (isOver || !(await this.writing.open({ lessonid: this.lessonId(), retake })))) {
        await this.page.stack.remove(this.page);
        return false;
      }
      await this.startRetake(this.currentPage()).catch((error) => this.endLate(error, retake));
      this.reading.succeeded();
      return true;
    } catch (error) {
      // What waits is sent before the next try.
      this.writing.close();
      this.release?.();
      this.release = undefined;
      if (!this.isDestroyed) {
        this.reading.failed(error, 'core.course.errorgetmodule');
      }
      return false;
    }
  }

  /** What waits from earlier is sent first: nothing leaves while this page holds the lesson. */
  private async block(lesson: Lesson): Promise<void> {
    if (!this.release) {
      await this.lessonProvider.sendWaiting(lesson, this.siteId);
      this.release = this.isDestroyed ? undefined : this.lessonSync.hold(lesson.id);
    }
  }

  private async startRetake(pageId?: number): Promise<void> {
    const lesson = this.lesson()!;
    const options = { pageId, review: this.isReviewing(), started: this.started() };
    const begin = () => this.reading.newOnly(() => this.lessonProvider.startRetake(lesson, options, this.siteId));
    const start = await begin().catch(async (error) => {
      if (this.isDestroyed || !isRefusedAs(error, 'invalidpassword')) {
        throw error;
      }
      await this.passwordPrompt.ask(lesson.id, this.siteId);
      return begin();
    });
    const place = `${this.siteId} ${lesson.id}`;
    if (this.isDestroyed) {
      if (start.endTime && !lesson.retake) {
        this.lessonSync.unseen.set(place, start);
      }
      return;
    }
    this.lessonSync.unseen.delete(place);
    this.row = this.makeRow(start.retake, start.starttime);
    this.retake.set(start.retake);
    this.messages.set(start.messages);
    // It has begun, also when the page does not come.
    this.currentPage.set(start.pageid);
    this.page.keepParams({ review: this.isReviewing(), started: start, isOver: false, pageId: start.pageid });
    if (!this.isReviewing()) {
      if (!(await this.writing.open(this.row))) {
        return this.page.stack.remove(this.page);
      }
      // Without it the lesson only needs its network all the time.
      void this.lessonProvider.fetchOfflineData(lesson.id, this.siteId).catch(() => undefined);
      void this.fetchMenu();
    }
    this.endTime.set(start.endTime);
    await this.loadPage(start.pageid);
    await (pageId && this.showOutcome());
  }

  /** The time may have run out while the app was closed. */
  private async endLate(error: unknown, retake: number): Promise<void> {
    if (!isRefusedAs(error, 'timeover')) {
      throw error;
    }
    this.row = this.makeRow(retake, this.clock.timestamp());
    await this.loadPage(this.currentPage()!).catch(() => undefined);
    await this.handIn(this.readEssay(this.started()?.endTime));
  }

  private readEssay(endTime = Infinity): AddonModLessonOfflineRetake | undefined {
    const essay = this.question()?.template === 'essay' ? this.readTyped() : undefined;
    return essay && { ...essay, outoftime: true, timemodified: Math.min(endTime, this.clock.timestamp()) };
  }

  private async handIn(essay?: AddonModLessonOfflineRetake): Promise<void> {
    await (essay && this.lessonProvider.submitLessonPage(essay, false, this.siteId).catch(() => undefined));
    await this.finishRetake(true);
  }

  private makeRow(retake: number, timemodified: number): AddonModLessonOfflineRetake {
    const { id: lessonid, name } = this.lesson()!;
    const courseid = this.courseId();
    return { lessonid, retake, courseid, name, finished: false, outoftime: false, timemodified };
  }

  private async goTo(pageId: number): Promise<void> {
    if (pageId === this.currentPage() && this.processData()?.buttons?.length === 1) {
      // Nothing was answered, or only a part, which stays in the form.
      this.processData.set(undefined);
    } else if (pageId !== this.LESSON_EOL) {
      await this.loadPage(pageId);
    } else if (this.isReviewing()) {
      await this.page.stack.remove(this.page);
    } else {
      await this.finishRetake(false);
    }
  }

  private async loadPage(pageId: number): Promise<void> {
    const data = await this.reading.newOnly(() =>
      this.lessonProvider.fetchPageForRetake(this.row!, pageId, this.isReviewing(), this.siteId),
    );
    const found = this.lessonHelper.getQuestionFromPageData(data);
    this.processData.set(undefined);
    this.eolData.set(undefined);
    this.currentPage.set(pageId);
    this.page.keepParams({ pageId });
    this.pageData.set(data);
    this.pageContent.set(this.lessonHelper.getPageContentsFromPageData(data));
    this.pageButtons.set(found ? [] : this.lessonHelper.getPageButtonsFromHtml(data.pagecontent));
    this.question.set(found?.question);
    this.questionForm.set(found?.form);
    this.originalData = this.readForm();
    await this.takeDraft();
  }

  /** What waits of this page, and what was typed there before the app was closed. */
  private async takeDraft(): Promise<void> {
    const question = this.question();
    if (!question || this.isReviewing()) {
      return;
    }
    const pageid = this.currentPage()!;
    const fill = (data: AddonModLessonPageValues) => this.lessonHelper.fillForm(question, this.questionForm()!, data);
    const waiting = await this.lessonSync.findUnanswered(this.row!, pageid, this.siteId);
    if (waiting) {
      fill(waiting.data);
      this.originalData = this.readForm();
    }
    const draft = await this.writing.findTyped({ ...this.row!, typed: { pageid, data: {}, text: '' } });
    if (draft) {
      fill(draft.typed!.data);
    }
  }

  /** Whoever answered the page before the app was closed, or left while it was sent, need not answer it again. */
  private async showOutcome(): Promise<void> {
    if (!this.isReviewing() && !this.readTyped()) {
      this.processData.set(await this.lessonProvider.findOutcome(this.row!, this.currentPage()!, this.siteId));
    }
  }

  private async processPage(data: AddonModLessonPageValues, text: string, isPressed = false): Promise<void> {
    await this.playOn(async () => {
      if (!this.isPageShown()) {
        // A second tap came before the outcome of the first one was drawn.
        return;
      }
      const typed = { pageid: this.currentPage()!, data, text, isPressed };
      const row = { ...this.row!, timemodified: this.clock.timestamp(), typed };
      const submit = () => this.lessonProvider.submitLessonPage(row, this.isReviewing(), this.siteId);
      const result = await this.reading.newOnly(submit).catch((error) => {
        // What waits on the device is no draft.
        this.originalData = CoreError.isSilence(error) ? data : this.originalData;
        throw error;
      });
      if (result.newpageid === undefined) {
        this.processData.set(result);
      } else {
        await this.goTo(result.newpageid);
      }
    });
  }

  private async finishRetake(outOfTime: boolean): Promise<void> {
    const end = this.reading.newOnly(() => this.lessonProvider.endRetake(this.row!, outOfTime, this.siteId));
    this.eolData.set(await end);
    this.processData.set(undefined);
    this.endTime.set(0);
    this.page.keepParams({ isOver: true });
    // It leaves as soon as the site is reached, also while its end shows.
    this.writing.close();
    this.release?.();
  }

  /** Never fails. Without a network the pages are those of the last time. */
  private async fetchMenu(): Promise<void> {
    if (!this.lesson()!.displayMenu || this.lessonPages().length || this.loadingMenu()) {
      return;
    }
    this.loadingMenu.set(true);
    this.lessonPages.set(await this.lessonProvider.fetchMenuPages(this.lessonId(), this.siteId).catch(() => []));
    this.loadingMenu.set(false);
  }

  /** What was begun before the end, such as an answer when the time runs out, changes nothing after it. */
  private playOn(step: () => Promise<unknown>): Promise<void> {
    return this.work(async () => void (this.eolData() ?? (await step())));
  }

  /** Shows that the page is at work, and what went wrong. What the form holds is on its way meanwhile. */
  private work(work: () => Promise<unknown>): Promise<void> {
    const run = async () => {
      this.loaded.set(false);
      this.isSending = true;
      await this.writing.whileStored(work).catch((error) => this.showFailure(error));
      this.isSending = false;
      this.loaded.set(true);
      if (!this.isDestroyed) {
        // It tells those who don't see it what has come.
        afterNextRender(() => this.column()?.nativeElement.focus({ preventScroll: true }), { injector: this.injector });
      }
    };
    return this.inTurn(run);
  }

  /** The time may run out while a page or an answer is on its way. */
  private inTurn(run: () => Promise<void>): Promise<void> {
    this.lastWork = this.lastWork.then(run);
    return this.lastWork;
  }

  /** A retake that was finished elsewhere takes nothing any more. */
  private async showFailure(error: unknown): Promise<void> {
    if (!this.isDestroyed) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_lesson.errorfinishattempt', true);
    }
    if (isRefusedAs(error, 'finished')) {
      await this.page.stack.remove(this.page);
    }
  }

  private readForm(): AddonModLessonPageValues | undefined {
    const question = this.question();
    return question && this.lessonHelper.prepareQuestionData(question, this.questionForm()!.getRawValue());
  }

  /** Nothing while the form is as it came, or not on the screen. */
  private readTyped(): AddonModLessonOfflineRetake | undefined {
    const data = this.isPageShown() && !this.isReviewing() && !this.isSending ? this.readForm() : undefined;
    if (!data || JSON.stringify(data) === JSON.stringify(this.originalData)) {
      return undefined;
    }
    const text = this.lessonHelper.describeAnswer(this.question()!, data);
    return { ...this.row!, typed: { pageid: this.currentPage()!, data, text } };
  }
}

function isRefusedAs(error: unknown, code: string): boolean {
  return error instanceof CoreError && error.errorcode === code;
}
