import type { LessonPageView } from '@contract/lesson';
import type { AddonModLessonHelperProvider, AddonModLessonQuestionForm } from '../lesson-helper.service';
import type {
  AddonModLessonPageButton,
  AddonModLessonPageValues,
  AddonModLessonQuestion,
  AddonModLessonTypedAnswer,
} from '../lesson.records';

/** A page of a lesson as its learner has it before them, with what they typed there. */
export class AddonModLessonShownPage {
  readonly pageContent: string;
  readonly pageButtons: readonly AddonModLessonPageButton[];
  /** Both belong to a question. */
  readonly question?: AddonModLessonQuestion;
  readonly questionForm?: AddonModLessonQuestionForm;
  /** What the form held when the question was shown. */
  private originalData?: AddonModLessonPageValues;

  constructor(
    readonly id: number,
    readonly pageData: LessonPageView,
    private readonly helper: AddonModLessonHelperProvider,
  ) {
    const found = helper.getQuestionFromPageData(pageData);
    this.pageContent = helper.getPageContentsFromPageData(pageData);
    this.pageButtons = found ? [] : helper.getPageButtonsFromHtml(pageData.pagecontent);
    this.question = found?.question;
    this.questionForm = found?.form;
    this.originalData = found && this.readForm();
  }

  /** Whether nothing leads on from here. */
  get isDeadEnd(): boolean {
    return !this.question && !this.pageButtons.length;
  }

  fillForm(data: AddonModLessonPageValues): void {
    this.helper.fillForm(this.question!, this.questionForm!, data);
  }

  /** What waits on the device is no draft. */
  noteWaiting(data = this.readForm()): void {
    this.originalData = data;
  }

  /** In a review only of which page it is: the site has the answers. */
  readAnswer(isReviewing = false): AddonModLessonTypedAnswer {
    const data = isReviewing ? this.helper.prepareQuestionData(this.question!, {}) : this.readForm();
    return { pageid: this.id, data, text: isReviewing ? '' : this.helper.describeAnswer(this.question!, data) };
  }

  /** Nothing while the form is as it came. */
  readTyped(): AddonModLessonTypedAnswer | undefined {
    const hasChanged = this.question && JSON.stringify(this.readForm()) !== JSON.stringify(this.originalData);
    return hasChanged ? this.readAnswer() : undefined;
  }

  private readForm(): AddonModLessonPageValues {
    return this.helper.prepareQuestionData(this.question!, this.questionForm!.getRawValue());
  }
}
