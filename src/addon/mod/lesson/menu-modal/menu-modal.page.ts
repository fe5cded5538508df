import { Component, type Signal, computed, inject, input } from '@angular/core';
import type { Lesson, LessonMenuPage } from '@contract/lesson';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { AddonModLessonEolData } from '../lesson.records';

/** What the menu shows of the player, and what it asks of it. */
export interface LessonMenuPlayer {
  readonly component: string;
  readonly lesson: Signal<Lesson | undefined>;
  readonly lessonPages: Signal<readonly LessonMenuPage[]>;
  readonly loadingMenu: Signal<boolean>;
  readonly eolData: Signal<AddonModLessonEolData | undefined>;
  readonly currentPage: Signal<number | undefined>;
  changePage(pageId: number): unknown;
}

/** Lists the pages of a lesson, to jump to any of them, with the sound or film that belongs to it. */
@Component({
  selector: 'page-addon-mod-lesson-menu-modal',
  imports: [
    CoreCloseButtonComponent,
    CoreFileComponent,
    CoreFormatTextDirective,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './menu-modal.page.html',
  styleUrl: './menu-modal.page.scss',
})
export class AddonModLessonMenuModalPage {
  readonly page = input.required<LessonMenuPlayer>();

  private readonly modal = inject(CoreModal);

  protected readonly lesson = computed(() => this.page().lesson()!);
  protected readonly pages = computed(() =>
    this.page()
      .lessonPages()
      .filter(({ display, displayinmenublock }) => display && displayinmenublock),
  );
  /** Nothing at the end of the lesson. */
  protected readonly current = computed(() => (this.page().eolData() ? undefined : this.page().currentPage()));

  /** What is over can only be gone through again, if at all. */
  protected readonly canOpen = computed(() => !this.page().eolData() || !!this.page().eolData()!['reviewlesson']);

  protected readonly closeModal = action(() => this.modal.close());

  /** The player is asked once the menu is gone: what it shows then belongs to it. */
  protected readonly loadPage = action(async (pageId: number) => {
    await this.modal.close();
    this.page().changePage(pageId);
  });
}
