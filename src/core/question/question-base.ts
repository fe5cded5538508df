import { Directive, inject, input, output } from '@angular/core';
import type { MultichoiceOption } from '@contract/questions';
import { type CoreLogger, CoreLoggerProvider } from '@core/services/logger.service';
import type { QuestionBehaviourButton, QuizQuestionRecord } from './question.records';

/**
 * The base of the components that show a question. Their fields have the form names that the question gives, since the
 * page reads the answers from its form. Types with much in common prepare themselves with one of the methods below,
 * which give the question up when it lacks what they show.
 */
@Directive()
export abstract class CoreQuestionBaseComponent<Type extends QuizQuestionRecord = QuizQuestionRecord> {
  readonly question = input.required<Type>();
  readonly component = input<string>();
  readonly componentId = input<number>();
  readonly attemptId = input<number>();
  readonly offlineEnabled = input(false);
  readonly buttonClicked = output<QuestionBehaviourButton>();
  readonly onAbort = output<void>();

  protected readonly logger: CoreLogger;

  protected constructor(className: string) {
    this.logger = inject(CoreLoggerProvider).getInstance(className);
  }

  protected initMultichoiceComponent(): void {
    this.require('options', 'optionsName');
  }

  protected initInputTextComponent(): void {
    this.require('input');
  }

  protected initCalculatedComponent(): void {
    this.initInputTextComponent();
  }

  protected initMatchComponent(): void {
    this.require('rows');
  }

  /** The style of an answer that was marked. */
  protected classOf(isCorrect: MultichoiceOption['isCorrect']): string {
    return { 1: 'core-question-answer-correct', 0: 'core-question-answer-incorrect' }[isCorrect!] ?? '';
  }

  /** Tells the page that the question cannot be shown. */
  protected giveUp(missing: string): void {
    this.logger.warn(`Question ${this.question().slot} lacks ${missing}`);
    this.onAbort.emit();
  }

  private require(...fields: string[]): void {
    const missing = fields.filter((field) => !(this.question() as unknown as Record<string, unknown>)[field]);
    if (missing.length) {
      this.giveUp(missing.join(' and '));
    }
  }
}
