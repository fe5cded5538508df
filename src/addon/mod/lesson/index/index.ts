/*
 * Shows a lesson with what its user can do there: start or resume it, review a finished retake,
 * enter a password or see the report. fetchContent reads the lesson, the access and the state of
 * the sync service into signals. The actions work from these signals, so they need a load that has
 * finished. Start and review both go through play, which opens the player and notes that it did;
 * pageEntered uses that note to load again when the user is back.
 */
import { Component, computed, inject, input, signal, viewChild } from '@angular/core';
import type { Lesson, LessonAccess, LessonRetakeStart } from '@contract/lesson';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModLessonSite } from '../lesson-site.service';
import { AddonModLessonSyncProvider } from '../lesson-sync.service';
import type { AddonModLessonEolData, AddonModLessonFinishedRetake } from '../lesson.records';
import { AddonModLessonProvider, type LessonStartOptions } from '../lesson.service';
import { AddonModLessonPasswordFormComponent } from '../password-form/password-form';
import { AddonModLessonReportComponent } from '../report/report';

/** From where a lesson is played, and where its teacher sees how the class did. */
@Component({
  selector: 'addon-mod-lesson-index',
  imports: [
    AddonModLessonPasswordFormComponent,
    AddonModLessonReportComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
})
export class AddonModLessonIndexComponent extends CoreCourseActivityIndexBase {
  /** The group whose report shows first. */
  readonly group = input<number>();
  /** "report" shows the reports first. */
  readonly action = input<string>();

  readonly component = AddonModLessonProvider.COMPONENT;
  protected readonly syncService = inject(AddonModLessonSyncProvider);

  private readonly lessons = inject(AddonModLessonProvider);
  private readonly lessonSite = inject(AddonModLessonSite);
  private readonly navCtrl = inject(CoreNavController);
  private readonly report = viewChild(AddonModLessonReportComponent);
  /**
   * Set by play and cleared on the next entry, so that a return from the player loads again and
   * other entries do not.
   */
  private hasPlayed = false;

  protected readonly lesson = signal<Lesson | undefined>(undefined);
  protected readonly access = signal<LessonAccess | undefined>(undefined);
  protected readonly retakeToReview = signal<AddonModLessonFinishedRetake | undefined>(undefined);
  /** It goes on where it is open, whatever the site says of what was left. */
  protected readonly isPlayed = signal(false);
  /** So does what its user has not seen yet. */
  protected readonly unseen = signal<LessonRetakeStart | undefined>(undefined);
  /**
   * The report is the tab with index 1. Another action, or none, gives 0.
   */
  protected readonly selectedTab = computed(() => (this.action() === 'report' ? 1 : 0));
  /**
   * Reads the access without a check for undefined, so it may only be evaluated once fetchContent
   * has set it.
   */
  protected readonly mayPlay = computed(() => !this.access()!.preventMessages.length && !this.access()!.askPassword);

  /**
   * Resuming takes the page last seen from the access. Otherwise the unseen start gives the page,
   * and pageId is undefined when there is none. The unseen start goes along in both cases.
   */
  protected readonly start = action((resumes: boolean) =>
    this.play({ pageId: resumes ? this.access()!.lastpageseen : this.unseen()?.pageid, started: this.unseen() }),
  );
  /**
   * Needs retakeToReview to be set, as its page and end data are read without a check.
   */
  protected readonly review = action(() => {
    const { pageid: pageId, eolData } = this.retakeToReview()!;
    return this.play({ pageId, review: true, end: eolData });
  });
  protected readonly submitPassword = action(async (password: string) => {
    try {
      await this.lessons.checkLessonPassword(this.lesson()!.id, password);
    } catch (error) {
      // A failed check ends here with a message, so the content loads again only after a password
      // has passed.
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_lesson.loginfail', true);
      return;
    }
    await this.loadContent();
  });

  /** What was done in the player shows, and what waits from there is sent. */
  protected override pageEntered(): void {
    if (this.hasPlayed) {
      this.hasPlayed = false;
      void this.loadContent(false, true);
    }
  }

  protected async fetchContent(refresh: boolean): Promise<void> {
    const { id: moduleId, instance } = this.module();
    // It is here then once the lesson is known.
    this.lessonSite.readAccess(instance).catch(() => undefined);
    const [lesson, finished] = await Promise.all([
      this.lessons.fetchLessonOfModule(this.courseId(), moduleId),
      this.syncService.readRetakeFinishedInSync(instance),
    ]);
    // Needs the lesson, so it waits for it. The early read above swallows its own failure, but a
    // failure here rejects the load before any of the signals below has changed.
    const access = await this.lessons.fetchAccessSummary(lesson);
    this.lesson.set(lesson);
    this.access.set(access);
    this.isPlayed.set(this.syncService.isPlayed({ lessonid: instance, retake: access.retake }, this.siteId));
    // The start that is kept may belong to another retake, so it counts only if the numbers agree:
    // one kept for retake 1 is dropped when the access says 2.
    const unseen = this.syncService.unseen.get(`${this.siteId} ${instance}`);
    this.unseen.set(unseen?.retake === access.retake ? unseen : undefined);
    this.retakeToReview.set(finished);
    // Without refresh there is nothing to wait for. With it, the report loads again too, if its
    // component is in the view.
    await (refresh && this.report()?.load());
    this.describe(lesson);
  }

  protected invalidateContent(): Promise<void> {
    return this.lessons.invalidateLessonData(this.courseId(), this.module().instance);
  }

  protected override logView(): Promise<void> {
    return this.lessons.logView(this.module().instance);
  }

  protected getSyncId(): number {
    return this.module().instance;
  }

  private async play(place: LessonStartOptions & { readonly end?: AddonModLessonEolData }): Promise<void> {
    // Set before the push is awaited, so the note stands whenever the user comes back.
    this.hasPlayed = true;
    const { id: lessonId } = this.lesson()!;
    await this.navCtrl.push('AddonModLessonPlayerPage', { lessonId, courseId: this.courseId(), ...place });
  }
}
