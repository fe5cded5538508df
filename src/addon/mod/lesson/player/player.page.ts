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
import type { Lesson, LessonMenuPage, LessonRetakeStart } from '@contract/lesson';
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
import { CoreTurns } from '@core/services/turns';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModLessonSyncProvider, STILL_OPEN } from '../lesson-sync.service';
import type { AddonModLessonEolData, AddonModLessonPageButton, AddonModLessonTypedAnswer } from '../lesson.records';
import { AddonModLessonProvider } from '../lesson.service';
import type { LessonMenuPlayer } from '../menu-modal/menu-modal.page';
import { AddonModLessonEndComponent } from './end';
import { AddonModLessonPlayedRetake } from './played-retake';
import { AddonModLessonQuestionComponent } from './question';
import type { AddonModLessonShownPage } from './shown-page';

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
  /** What that retake came to. */
  readonly end = input<AddonModLessonEolData>();
  /** The page to begin with. */
  readonly pageId = input<number>();
  /** What the site said when the retake began. A reload brings it back, without a network too. */
  readonly started = input<LessonRetakeStart>();
  /** Whether a reload finds the retake finished, or none that has begun, so that another one would begin. */
  readonly isOver = input(false);

  readonly component = AddonModLessonProvider.COMPONENT;
  protected readonly LESSON_EOL = AddonModLessonProvider.LESSON_EOL;

  private readonly column = viewChild<ElementRef<HTMLElement>>('column');
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly injector = inject(Injector);
  private readonly lessonProvider = inject(AddonModLessonProvider);
  private readonly lessonSync = inject(AddonModLessonSyncProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  /** The time may run out while a page or an answer is on its way. */
  private readonly turns = new CoreTurns();

  protected readonly reading = new CoreReading(
    () => this.start(),
    () => this.page.params['isOver'] === true,
  );
  protected readonly isReviewing = linkedSignal(() => this.review());
  protected readonly played = new AddonModLessonPlayedRetake(this.reading, this.isReviewing, this.end);
  private readonly writing = this.played.writing;
  readonly lesson = signal<Lesson | undefined>(undefined);
  readonly lessonPages = signal<readonly LessonMenuPage[]>([]);
  readonly loadingMenu = signal(false);
  readonly eolData = this.played.eolData;
  /** A retake has begun also when its page does not come. */
  readonly currentPage = computed(() => this.played.lastPage()?.id ?? this.played.start()?.pageid ?? this.pageId());
  protected readonly loaded = signal(false);
  protected readonly canManage = signal(false);
  protected readonly endTime = signal(0);

  /** Nowhere leads on before the retake has begun. */
  protected readonly hasMenu = computed(
    () =>
      Boolean(this.lesson()?.displayMenu || this.lesson()?.mediaFile) &&
      Boolean(this.played.lastPage() || this.eolData()),
  );
  /** Nothing where there is only one, or none has begun here. */
  protected readonly retake = computed(() =>
    !this.isReviewing() && this.lesson()?.retake ? this.played.start()?.retake : undefined,
  );
  protected readonly frame = computed(() => {
    const { slideshow, width, height } = this.lesson()!;
    return slideshow ? { width: `${width}px`, minHeight: `${height}px` } : {};
  });

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
  }

  ngOnInit(): void {
    if (this.isOver()) {
      void this.leave();
      return;
    }
    this.page.keepParams({ isOver: !this.review() && !this.started() });
    void this.start();
  }

  protected readonly openMenu = action(async () => {
    const menu = this.navigation.openModal(MENU, { page: this });
    await this.fetchMenu();
    await menu;
  });

  protected readonly buttonClicked = action(
    (page: AddonModLessonShownPage, { data, content }: AddonModLessonPageButton) =>
      this.processPage({ pageid: page.id, data, text: content, isPressed: true }),
  );

  protected readonly submitQuestion = action((page: AddonModLessonShownPage) =>
    this.processPage(page.readAnswer(this.isReviewing())),
  );

  /** @param isAnswered whether the page that shows is done with */
  readonly changePage = action(async (pageId: number, isAnswered = false) => {
    if (this.eolData()) {
      await this.reviewLesson(pageId);
    } else if (isAnswered || (await this.writing.mayClose())) {
      await this.playOn(() => this.played.goTo(pageId));
    }
  });

  protected readonly reviewLesson = action((pageId: number) => {
    this.isReviewing.set(true);
    return this.work(() => this.startRetake(pageId));
  });

  protected readonly leave = action(() => this.page.stack.remove(this.page));

  /** The countdown is gone then, and cannot end twice. Whoever was writing an essay hands in what there is of it. */
  protected timeUp(): void {
    // What is on its way is handed in already.
    const essay = this.turns.isTaken() ? undefined : this.played.readEssay(this.endTime());
    this.endTime.set(0);
    void this.navigation.closeModal(MENU);
    void this.playOn(() => this.played.finishRetake(true, essay));
  }

  /** Never fails: shows the user what went wrong. */
  private start(): Promise<void> {
    return this.turns.take(async () => {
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
      await this.reading.newOnly(() => this.played.hold(lesson));
      // The retake may have gone on elsewhere while the app was closed. Else the site says with its beginning which it is.
      await (started && this.lessonProvider.invalidateLessonData(this.courseId(), lesson.id, this.siteId));
      const read = () => this.lessonProvider.fetchAccessSummary(lesson, this.siteId);
      const reading = started ? this.reading.newOnly(read) : this.reading.knownFirst(read, () => undefined);
      const { canManage, retake } = await reading;
      this.canManage.set(canManage);
      if (this.destroyRef.destroyed) {
        // The time of a retake that nobody sees would run.
        return false;
      }
      const isOver = !!started && started.retake < retake;
      // Another one would begin, also where one against the clock is open under another tab.
      if (!this.isReviewing() && (isOver || !(await this.writing.open({ lessonid: lesson.id, retake })))) {
        await this.page.stack.remove(this.page);
        return false;
      }
      await this.startRetake(this.currentPage()).catch((error) => this.endLate(error, retake));
      this.reading.succeeded();
      return true;
    } catch (error) {
      // What waits is sent before the next try.
      this.played.letGo();
      if (!this.destroyRef.destroyed) {
        this.reading.failed(error, 'core.course.errorgetmodule');
      }
      return false;
    }
  }

  private async startRetake(pageId?: number): Promise<void> {
    const lesson = this.lesson()!;
    const start = await this.played.begin(lesson, { pageId, started: this.started() });
    if (!start) {
      return;
    }
    if (!this.isReviewing()) {
      if (!(await this.writing.open({ lessonid: lesson.id, retake: start.retake }))) {
        return this.page.stack.remove(this.page);
      }
      // Without it the lesson only needs its network all the time.
      void this.lessonProvider.fetchOfflineData(lesson.id, this.siteId).catch(() => undefined);
      void this.fetchMenu();
    }
    this.endTime.set(start.endTime);
    await this.played.loadPage(start.pageid);
    await (pageId && this.played.showOutcome());
  }

  /** The time may have run out while the app was closed. */
  private async endLate(error: unknown, retake: number): Promise<void> {
    if (!CoreError.hasCode(error, 'timeover')) {
      throw error;
    }
    await this.played.finishLate(this.lesson()!, retake, this.currentPage()!, this.started()?.endTime);
  }

  private processPage(typed: AddonModLessonTypedAnswer): Promise<void> {
    return this.playOn(() => this.played.processPage(typed));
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
    return this.turns.take(async () => {
      this.loaded.set(false);
      await this.writing.whileStored(() => work().catch((error) => this.showFailure(error)));
      this.loaded.set(true);
      if (!this.destroyRef.destroyed) {
        // It tells those who don't see it what has come.
        afterNextRender(() => this.column()?.nativeElement.focus({ preventScroll: true }), { injector: this.injector });
      }
    });
  }

  /** A retake that was finished elsewhere takes nothing any more. What keeps one open waits for its user before the lesson. */
  private async showFailure(error: unknown): Promise<void> {
    if (!this.destroyRef.destroyed) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_lesson.errorfinishattempt', true);
    }
    if (CoreError.isRefusal(error, ['finished', STILL_OPEN])) {
      await this.page.stack.remove(this.page);
    }
  }
}
