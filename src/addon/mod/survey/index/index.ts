import { Component, computed, inject, signal } from '@angular/core';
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
import { keepDraft } from '@core/sync/drafts';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModSurveyHelperProvider } from '../survey-helper.service';
import { AddonModSurveySyncProvider } from '../survey-sync.service';
import type { AddonModSurveyQuestion, AddonModSurveyRecord } from '../survey.records';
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
  /** By the name of the question: what was typed, or the place of the option in its list. */
  protected readonly answers = signal<Readonly<Record<string, string>>>({});
  private readonly draft = keepDraft(this.answers, () => `survey:${this.module().instance}`);
  /** The statements of a category, or questions that stand alone. */
  protected readonly groups = computed(() => {
    const groups: { heading?: AddonModSurveyQuestion; questions: AddonModSurveyQuestion[] }[] = [];
    for (const question of this.questions()) {
      const last = groups.at(-1);
      if (question.multi.length) {
        groups.push({ heading: question, questions: [] });
      } else if (last && (question.parent || !last.heading)) {
        last.questions.push(question);
      } else {
        groups.push({ questions: [question] });
      }
    }
    return groups;
  });
  protected readonly canAnswer = computed(
    () => this.survey()?.surveydone === false && !this.hasOffline() && this.questions().length > 0,
  );
  protected readonly isValidResponse = computed(() =>
    this.questions().every((question) => !question.name || !question.required || this.isAnswered(question)),
  );

  protected readonly submit = action(() => {
    const { id: surveyid, course: courseid, name } = this.survey()!;
    const answered = this.questions().filter((question) => this.isAnswered(question));
    const answers = answered.map((question) => ({ name: question.name!, value: this.answers()[question.name!] }));
    const row = { surveyid, courseid, name, answers, userid: this.userId };
    return this.send(async () => {
      await this.syncService.submit(row);
      await this.draft.clear();
    }, 'addon.mod_survey.cannotsubmitsurvey');
  });

  protected answer({ name }: AddonModSurveyQuestion, value: string): void {
    this.answers.update((answers) => ({ ...answers, [name!]: value }));
  }

  protected async fetchContent(): Promise<void> {
    const { id, instance } = this.module();
    const [survey, questions] = await Promise.all([
      this.surveys.getSurvey(this.courseId(), id),
      this.surveys.getQuestions(this.courseId(), instance),
    ]);
    this.survey.set(survey);
    // One that takes no answer shows nothing.
    const takesAnswer = ({ multi, parent, type }: AddonModSurveyQuestion) => multi.length || parent || type >= 0;
    this.questions.set(this.helper.formatQuestions(questions).filter(takesAnswer));
    this.description.set(survey.intro);
    this.dataRetrieved.emit(survey);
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

  protected isText({ multi, parent, type }: AddonModSurveyQuestion): boolean {
    return !multi.length && !parent && type === 0;
  }

  /** Options count from 1: before them stands "Choose". */
  private isAnswered(question: AddonModSurveyQuestion): boolean {
    const value = this.answers()[question.name ?? '']?.trim();
    return !!value && (this.isText(question) || Number(value) > 0);
  }
}
