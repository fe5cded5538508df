/*
 * Passes each request about a question to the enabled handler of its type and falls back to a
 * default when there is no handler, or when it lacks the optional method. Handlers may still be
 * loading, so CoreQuestionProvider awaits whenLoaded() before it uses this class.
 */
import { Injectable, inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreQuestionHandler, CoreQuestionProgress, QuizAnswers, QuizQuestionRecord } from './question.records';

/** The types of questions that the app can show. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionDelegate extends CoreDelegateBase<CoreQuestionHandler> {
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  constructor() {
    super('CoreQuestionDelegate');
  }

  getComponentForQuestion(question: QuizQuestionRecord): CoreComponentLoader | undefined {
    return this.findHandler(question.type)?.getComponent(question);
  }

  /** Of these types, those that the app cannot show. */
  getUnsupportedQuestions(types: readonly string[]): string[] {
    return types.filter((type) => !this.findHandler(type));
  }

  /**
   * Without a handler that restores, the same question object comes back, without the answers.
   */
  restore(question: QuizQuestionRecord, answers: QuizAnswers): QuizQuestionRecord {
    return this.findHandler(question.type)?.restore?.(question, answers) ?? question;
  }

  /** Why the question can only be answered in a browser; nothing for the others. */
  getPreventSubmitMessage(question: QuizQuestionRecord): string | undefined {
    const handler = this.findHandler(question.type);
    // A missing handler always gives a message. A handler without this method, or without a
    // reason, gives undefined, which means that the question can be answered here.
    const key = handler ? handler.getPreventSubmitMessage?.(question) : 'core.question.errorquestionnotsupported';
    return key && this.lang.instant(key, { $a: question.type });
  }

  /**
   * Undefined stands for an unknown type or one with nothing to answer; CoreQuestionProvider keeps
   * such answers as complete.
   */
  getProgress(question: QuizQuestionRecord, answers: QuizAnswers): CoreQuestionProgress | undefined {
    return this.findHandler(question.type)?.getProgress?.(question, answers);
  }

  /** What was answered, as people read it: HTML. */
  describe(question: QuizQuestionRecord, answers: QuizAnswers): string {
    const { type, number, seqCheck, behaviourCertaintyOptions: [certainty] = [] } = question;
    // The sequence check and the certainty are fields of the form, too, but not part of the
    // answer. Without certainty options no second name is left out.
    const typed = Object.entries(answers).filter(([name]) => name !== seqCheck.name && name !== certainty?.name);
    // Typed values are escaped because the result is HTML: "a" and "b" become "a, b". An empty
    // text from a handler counts and stops this fallback.
    const text =
      this.findHandler(type)?.describe?.(question, answers) ??
      typed.map(([, value]) => this.textUtils.escapeLines(value)).join(', ');
    return `<strong>${this.lang.instant('core.question.questionno', { $a: number })}</strong><br>${text}`;
  }

  /**
   * Questions carry the bare type and handlers the prefixed one: "match" finds "qtype_match".
   */
  private findHandler(type: string): CoreQuestionHandler | undefined {
    return [...this.enabledHandlers().values()].find((handler) => handler.type === `qtype_${type}`);
  }
}
