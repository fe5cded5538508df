import { Pipe, type PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';

/** The styles of answers that were marked, with what they tell. */
export const ANSWER_MARKS = {
  'core-question-answer-correct': 'core.question.correct',
  'core-question-answer-incorrect': 'core.question.incorrect',
};

/**
 * What the style of an answer tells the eye, in words:
 *
 *     <input [class]="style" [attr.aria-description]="style | coreAnswerMark" />
 */
@Pipe({ name: 'coreAnswerMark' })
export class CoreAnswerMarkPipe implements PipeTransform {
  private readonly lang = inject(CoreLangProvider);

  transform(style: string): string | undefined {
    return style in ANSWER_MARKS ? this.lang.instant(ANSWER_MARKS[style as keyof typeof ANSWER_MARKS]) : undefined;
  }
}
