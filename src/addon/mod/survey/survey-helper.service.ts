/*
 * Turns the questions of the site into form entries and typed answers into HTML. formatQuestions
 * splits the comma lists, then passes statements whose parent is in the list to formatStatement
 * and all others to formatSingle; the names given there tie answers to their entries. The
 * questions passed in are not altered, as each entry is a copy.
 */
import { Injectable, inject } from '@angular/core';
import type { SurveyAnswer, SurveyQuestion } from '@contract/survey';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { AddonModSurveyQuestion } from './survey.records';

/** What a category asks for. Any other type asks for both. */
const FOUND = 1;
const PREFERRED = 2;

/** Turns the questions of the site into the entries of the screen. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyHelperProvider {
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  commaStringToArray(value: string): string[] {
    // Splitting an empty string would give a list with one empty entry, and the question would
    // then pass for a heading.
    return value ? value.split(',') : [];
  }

  /** By their id. */
  getParentQuestions<Question extends Pick<SurveyQuestion, 'id' | 'parent'>>(
    questions: readonly Question[],
  ): ReadonlyMap<number, Question> {
    return new Map(questions.filter(({ parent }) => parent === 0).map((question) => [question.id, question]));
  }

  /** Every answer has an entry of its own, with its name and number: a statement that is rated twice has two. */
  formatQuestions(questions: readonly SurveyQuestion[]): AddonModSurveyQuestion[] {
    const parents = this.getParentQuestions(questions);
    // Counted after flattening and only for entries with a name: headings take no number, and a
    // statement rated twice takes two in a row.
    let count = 0;
    return questions
      .flatMap((question) => {
        const entry = {
          ...question,
          multi: this.commaStringToArray(question.multi),
          options: this.commaStringToArray(question.options),
        };
        const parent = parents.get(question.parent);
        // A question whose parent is not in the list becomes a single one.
        return parent ? this.formatStatement(entry, parent.type) : [this.formatSingle({ ...entry, parent: 0 })];
      })
      .map((entry) => (entry.name ? { ...entry, num: ++count } : entry));
  }

  isText({ multi, parent, type }: AddonModSurveyQuestion): boolean {
    return !multi.length && !parent && type === 0;
  }

  /** What was typed, as HTML. */
  describe(questions: readonly AddonModSurveyQuestion[], answers: readonly SurveyAnswer[]): string {
    const texts = questions.filter((question) => this.isText(question));
    // Answers from lists are left out, as their values are only positions.
    const typed = answers.filter((answer) => texts.some((question) => question.name === answer.name));
    // The values are raw input while the result is HTML, hence the escaping before the tags are
    // added.
    return typed.map(({ value }) => `<p>${this.textUtils.escapeLines(value)}</p>`).join('');
  }

  private formatStatement(question: AddonModSurveyQuestion, ratings: number): AddonModSurveyQuestion[] {
    // A statement has to be answered, whatever the site's own flag says.
    const found = { ...question, required: true, name: `q${question.id}` };
    const preferred = { ...found, name: `qP${question.id}` };
    if (ratings === FOUND || ratings === PREFERRED) {
      return [ratings === FOUND ? found : preferred];
    }
    const say = (key: string) => `${this.lang.instant(key)} ${question.text}`;
    return [
      { ...preferred, text: say('addon.mod_survey.ipreferthat') },
      { ...found, text: say('addon.mod_survey.ifoundthat') },
    ];
  }

  private formatSingle(question: AddonModSurveyQuestion): AddonModSurveyQuestion {
    if (question.multi.length) {
      return question;
    }
    // "Choose" takes place 0, so with "Tea,Milk" the value 1 means Tea and 2 means Milk.
    const options = question.type > 0 ? [this.lang.instant('core.choose'), ...question.options] : question.options;
    return { ...question, options, name: `q${question.id}` };
  }
}
