/*
 * Shows one survey and sends its answers. fetchContent reads the survey, its questions and the
 * stored answers together and then looks for typed input; signals derived from these decide what
 * the form offers. Each change by the user puts a complete new row into typed, which CoreWriting
 * reads through its callback, and submit hands a filtered row to the same object. Refused answers
 * fill the form as long as nothing is typed.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { SurveyAnswer } from '@contract/survey';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { isRefused, isTaken } from '@core/sync/row-state';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModSurveyHelperProvider } from '../survey-helper.service';
import { AddonModSurveySyncProvider } from '../survey-sync.service';
import type { AddonModSurveyOfflineAnswers, AddonModSurveyQuestion, AddonModSurveyRecord } from '../survey.records';
import { AddonModSurveyProvider } from '../survey.service';

/** The questions of a survey, until they are answered. */
@Component({
  selector: 'addon-mod-survey-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreIconComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreMarkRequiredDirective,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModSurveyIndexComponent extends CoreCourseActivityIndexBase {
  readonly component = AddonModSurveyProvider.COMPONENT;
  protected readonly syncService = inject(AddonModSurveySyncProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_survey.errorgetsurvey';

  private readonly helper = inject(AddonModSurveyHelperProvider);
  private readonly surveys = inject(AddonModSurveyProvider);
  private readonly userId = this.sites.getCurrentSiteUserId();

  protected readonly survey = signal<AddonModSurveyRecord | undefined>(undefined);
  protected readonly questions = signal<readonly AddonModSurveyQuestion[]>([]);
  /**
   * Undefined until the user changes something or a draft is found. A change replaces the whole
   * row and never alters it in place; findTyped relies on that.
   */
  private readonly typed = signal<AddonModSurveyOfflineAnswers | undefined>(undefined);
  private readonly refused = signal<AddonModSurveyOfflineAnswers | undefined>(undefined);
  private readonly writing = new CoreWriting<AddonModSurveyOfflineAnswers>(this.syncService, () => this.typed());
  /**
   * Typed answers replace the refused ones as a whole, and nothing is merged here. That is why the
   * first change has to carry the other refused answers over into the typed row.
   */
  private readonly given = computed(() => (this.typed() ?? this.refused())?.answers ?? []);
  /** By the name of the question: what was typed, or the place of the option in its list. */
  protected readonly answers = computed(
    (): Readonly<Record<string, string>> => Object.fromEntries(this.given().map(({ name, value }) => [name, value])),
  );
  /** The statements of a category, or questions that stand alone. */
  protected readonly groups = computed(() => {
    // A heading with two statements and then two single questions give two groups: the statements
    // join the heading, the first single question opens a group without one, and the second joins
    // that.
    const groups: { heading?: AddonModSurveyQuestion; questions: AddonModSurveyQuestion[] }[] = [];
    for (const question of this.questions()) {
      const last = groups.at(-1);
      if (question.multi.length) {
        groups.push({ heading: question, questions: [] });
      } else if (last && (question.parent || !last.heading)) {
        // A statement joins the last group without a look at which heading it names, so statements
        // have to follow their own heading directly.
        last.questions.push(question);
      } else {
        groups.push({ questions: [question] });
      }
    }
    return groups;
  });
  /**
   * The comparison with false also rules out a survey that is not loaded yet, where the value is
   * undefined.
   */
  protected readonly canAnswer = computed(
    () => this.survey()?.surveydone === false && !this.hasOffline() && this.questions().length > 0,
  );
  /** Refused answers leave with the form then, and not as they were. */
  protected readonly isChanging = computed(() => this.canAnswer() && this.typed() !== undefined);
  /**
   * Headings have no name and hold nothing up. An empty list of questions passes as well, so this
   * does not replace canAnswer.
   */
  protected readonly isValidResponse = computed(() =>
    this.questions().every((question) => !question.name || !question.required || this.isAnswered(question)),
  );

  protected readonly submit = action(() => {
    // Unanswered entries put false into the set, which equals no name. Blank texts, options left
    // at 0 and answers to questions that are no longer listed are thus dropped from the row.
    const answered = new Set(this.questions().map((question) => this.isAnswered(question) && question.name));
    const row = this.makeRow(this.given().filter(({ name }) => answered.has(name)));
    return this.send(async () => {
      // Typed answers are cleared only after this has resolved; if it throws, they stay in the
      // form.
      await this.writing.submit(row);
      this.typed.set(undefined);
    }, 'addon.mod_survey.cannotsubmitsurvey');
  });

  /**
   * Starts from the answers shown, refused ones included, and swaps the entry of this question for
   * a new one at the end. Call it only for entries that have a name.
   */
  protected answer({ name }: AddonModSurveyQuestion, value: string): void {
    const others = this.given().filter((other) => other.name !== name);
    this.typed.set(this.makeRow([...others, { name: name!, value }]));
  }

  protected async fetchContent(): Promise<void> {
    const { id, instance } = this.module();
    const [survey, questions, stored] = await Promise.all([
      this.surveys.getSurvey(this.courseId(), id),
      this.surveys.getQuestions(this.courseId(), instance),
      this.syncService.getStored(this.getSyncId()),
    ]);
    // A stored row that counts as taken makes the survey done, even if the record that was read
    // does not say so.
    this.survey.set({ ...survey, surveydone: survey.surveydone || stored.some(isTaken) });
    this.refused.set(stored.find(isRefused));
    // One that takes no answer shows nothing.
    const takesAnswer = ({ multi, parent, type }: AddonModSurveyQuestion) => multi.length || parent || type >= 0;
    // Formatting comes first because it sets parent to 0 where the parent is not in the list; such
    // a question is then judged by its type like any single one.
    this.questions.set(this.helper.formatQuestions(questions).filter(takesAnswer));
    // Needs the survey and the questions to be set already, as it asks canAnswer.
    await this.findTyped();
    this.describe(survey);
  }

  protected invalidateContent(): Promise<void> {
    return this.surveys.invalidateSurveyData(this.courseId());
  }

  protected override logView(): Promise<void> {
    return this.surveys.logView(this.module().instance);
  }

  protected getSyncId(): string {
    return this.syncService.getSyncId({ surveyid: this.module().instance, userid: this.userId });
  }

  protected isText(question: AddonModSurveyQuestion): boolean {
    return this.helper.isText(question);
  }

  /** What is typed meanwhile stays. */
  private async findTyped(): Promise<void> {
    // The user may type while the draft is being read. Since each change makes a new row, an
    // unchanged reference proves that nothing was typed; otherwise the draft is ignored. If no
    // draft is found, typed is emptied only when the form takes no answers.
    const before = this.typed();
    const typed = await this.writing.findTyped({ surveyid: this.module().instance, userid: this.userId });
    if (this.typed() === before && (typed || !this.canAnswer())) {
      this.typed.set(typed);
    }
  }

  /** Options count from 1: before them stands "Choose". */
  private isAnswered(question: AddonModSurveyQuestion): boolean {
    // Headings have no name, look up an empty key and so count as unanswered.
    const value = this.answers()[question.name ?? '']?.trim();
    // A "0" counts as an answer in a text field, but not in a list, where "1" is the first that
    // does.
    return !!value && (this.isText(question) || Number(value) > 0);
  }

  /**
   * Needs the survey to be loaded. The text is made anew from the answers passed in, so the two
   * agree in each row.
   */
  private makeRow(answers: SurveyAnswer[]): AddonModSurveyOfflineAnswers {
    const { id: surveyid, course: courseid, name } = this.survey()!;
    const text = this.helper.describe(this.questions(), answers);
    return { surveyid, userid: this.userId, courseid, name, answers, text };
  }
}
