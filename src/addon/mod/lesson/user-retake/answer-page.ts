/*
 * Prepares one page of a learner's attempt for the template, from the `page` input alone. Both
 * computed values follow that input, and `buttons` builds on `answerdata`, so they cannot
 * disagree.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { LessonAnswerPage } from '@contract/lesson';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModLessonHelperProvider } from '../lesson-helper.service';
import { LESSON_COMPONENT } from '../lesson-sync.service';

/** One page of a lesson, and what a learner answered there. */
@Component({
  selector: 'addon-mod-lesson-answer-page',
  imports: [CoreFormatTextDirective, CoreTranslatePipe],
  templateUrl: './answer-page.html',
  styleUrl: './answer-page.scss',
})
export class AddonModLessonAnswerPageComponent {
  readonly page = input.required<LessonAnswerPage>();
  readonly componentId = input.required<number>();

  protected readonly component = LESSON_COMPONENT;
  private readonly lessonHelper = inject(AddonModLessonHelperProvider);

  /**
   * An empty list of answers counts as no answer data at all, which leaves the template a single
   * case to test.
   */
  protected readonly answerdata = computed(() => {
    const { answerdata } = this.page();
    return answerdata?.answers?.length ? answerdata : undefined;
  });
  /**
   * Only content pages have buttons; other pages give an empty list. The first cell of each answer
   * holds the HTML that the helper reads, and `String` turns a cell of another type into text
   * first.
   */
  protected readonly buttons = computed(() => {
    const cells = this.page().isContent ? (this.answerdata()?.answers ?? []) : [];
    return cells.map(([cell]) => this.lessonHelper.getContentPageAnswerDataFromHtml(String(cell)));
  });
}
