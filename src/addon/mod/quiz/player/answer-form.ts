import { findFormNames } from '@core/question/question-texts';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';

/** Knows which questions of a page the user has answered: what their fields held when they came is no answer. */
export class QuizAnswerForm {
  private readonly first = new Map<string, string | undefined>();
  private readonly names: ReadonlyMap<QuizQuestionRecord, ReadonlySet<string>>;
  private readonly answered = new Set<QuizQuestionRecord>();
  private readonly observer = new MutationObserver(() => this.look());

  /** @param form it shows the questions. Some of their fields come later, with the code of their type */
  constructor(
    private readonly form: HTMLFormElement,
    questions: readonly QuizQuestionRecord[],
    private readonly read: () => QuizAnswers,
  ) {
    this.names = new Map(questions.map((question) => [question, findFormNames(question)]));
    this.look();
    this.observer.observe(form, { childList: true, subtree: true });
  }

  close(): void {
    this.observer.disconnect();
  }

  /** One that was answered and then put back counts, too. */
  findAnswered(): QuizQuestionRecord[] {
    const answers = this.read();
    const changed = [...this.first].filter(([name, value]) => answers[name] !== value);
    for (const [question, names] of this.names) {
      if (changed.some(([name]) => names.has(name))) {
        this.answered.add(question);
      }
    }
    return [...this.answered];
  }

  private look(): void {
    const answers = this.read();
    for (const { name } of this.form.elements as Iterable<Element> as Iterable<HTMLInputElement>) {
      if (!this.first.has(name)) {
        this.first.set(name, answers[name]);
      }
    }
  }
}
