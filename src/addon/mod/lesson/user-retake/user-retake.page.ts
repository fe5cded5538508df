/*
 * Shows one attempt of a learner at a lesson and lets the user switch to another. `load()` reads
 * the lesson, then the learner's report, then one attempt, because each step needs something from
 * the one before. `changeRetake` replaces only the attempt and leaves the lesson and the learner
 * as they are. Both share `selectedRetake`, by which `load()` also notices that the user has moved
 * on while it was waiting.
 */
import { Component, type OnInit, inject, input, signal } from '@angular/core';
import type { Lesson } from '@contract/lesson';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonModLessonReportStudent, AddonModLessonRetakeData } from '../lesson.records';
import { AddonModLessonProvider } from '../lesson.service';
import { AddonModLessonAnswerPageComponent } from './answer-page';

/** Every answer of a learner, retake by retake. */
@Component({
  selector: 'page-addon-mod-lesson-user-retake',
  imports: [
    AddonModLessonAnswerPageComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreProgressBarComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonContent,
  ],
  templateUrl: './user-retake.page.html',
  styleUrl: './user-retake.page.scss',
})
export class AddonModLessonUserRetakePage implements OnInit {
  readonly lessonId = input.required<number>();
  readonly courseId = input.required<number>();
  /** Missing: the signed-in user. */
  readonly userId = input<number>();
  /** The number of the one to show first; else the last one. */
  readonly retake = input<number>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lessonProvider = inject(AddonModLessonProvider);
  private readonly sites = inject(CoreSitesProvider);

  protected readonly lesson = signal<Lesson | undefined>(undefined);
  protected readonly student = signal<AddonModLessonReportStudent | undefined>(undefined);
  protected readonly selectedRetake = signal<number | undefined>(undefined);
  protected readonly shown = signal<AddonModLessonRetakeData | undefined>(undefined);
  protected readonly loaded = signal(false);
  protected readonly reading = new CoreReading(() => this.load());

  ngOnInit(): void {
    // Inputs have no values yet while the fields are being set up, so the copy is made here. It
    // comes before `load()`, which takes the wanted number from `selectedRetake`.
    this.selectedRetake.set(this.retake());
    void this.load();
  }

  protected readonly changeRetake = action(async (number: number) => {
    const earlier = this.selectedRetake();
    this.loaded.set(false);
    // Set before the read starts, so that a `load()` still under way sees the new choice and drops
    // its own result.
    this.selectedRetake.set(number);
    try {
      this.shown.set(await this.reading.knownFirst(() => this.readRetake(number)));
    } catch (error) {
      // `shown` still holds the earlier attempt, so going back to its number makes the two agree
      // again.
      this.selectedRetake.set(earlier);
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_lesson.errorgetattempt', true);
    }
    // Reached after success and failure alike; otherwise a failed change would leave the page
    // waiting.
    this.loaded.set(true);
  });

  protected readonly doRefresh = action(async (refresher: CoreRefresher) => {
    // A failure to invalidate is swallowed, so the refresh still goes on to read.
    await this.lessonProvider.invalidateLessonData(this.courseId(), this.lessonId()).catch(() => undefined);
    await this.load();
    refresher.complete();
  });

  /** Never fails: shows the user what went wrong. */
  private async load(): Promise<void> {
    // Remembered before the first wait, to be compared with the selection once the data is there.
    const wanted = this.selectedRetake();
    try {
      const { lesson, student, chosen, retake } = await this.reading.knownFirst(async () => {
        const lesson = await this.lessonProvider.fetchLessonInCourse(this.courseId(), this.lessonId());
        const student = await this.lessonProvider.fetchStudentReport(lesson.id, this.findUserId());
        const { attempts } = student;
        // With attempts 0, 1 and 2, a wanted 1 gives attempt 1, while undefined or 9 matches
        // nothing and gives the last, 2. An empty list has no last one: reading `chosen.try` then
        // throws, and the read fails.
        const chosen = attempts.find((attempt) => attempt.try === wanted) ?? attempts.at(-1)!;
        return { lesson, student, chosen, retake: await this.readRetake(chosen.try) };
      });
      // Going on would put the older number back over the newer choice. `changeRetake` sets
      // `shown` and `loaded` itself, so nothing is left to do here.
      if (wanted !== this.selectedRetake()) {
        // The user has chosen another one meanwhile.
        return;
      }
      this.lesson.set(lesson);
      this.student.set(student);
      // May differ from `wanted`, for example when no number was given, so the selection is set to
      // the attempt that is really shown.
      this.selectedRetake.set(chosen.try);
      this.shown.set(retake);
      this.reading.succeeded();
    } catch (error) {
      this.reading.failed(error, 'addon.mod_lesson.cannotfindattempt');
    }
    this.loaded.set(true);
  }

  private readRetake(number: number): Promise<AddonModLessonRetakeData> {
    return this.lessonProvider.fetchUserRetake(this.lessonId(), number, this.findUserId());
  }

  /**
   * Falls back only when no id was passed, so the report and the attempt are both read for the
   * same learner.
   */
  private findUserId(): number {
    return this.userId() ?? this.sites.getCurrentSiteUserId();
  }
}
