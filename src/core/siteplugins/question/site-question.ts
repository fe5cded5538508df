import { Component, Directive, type OnChanges, type SimpleChanges, input } from '@angular/core';
import type { QuestionComponentInputs, QuizQuestionRecord } from '@core/question/question.records';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '../base-component';

/** What a plug-in shows of a question. Its template finds what the app's own types and behaviours get. */
@Directive()
abstract class SiteQuestionBase extends CoreSitePluginsBaseComponent implements OnChanges {
  readonly question = input<QuizQuestionRecord>();
  readonly component = input<string>();
  readonly componentId = input<number>();
  readonly attemptId = input<number>();
  readonly offlineEnabled = input(false);
  readonly buttonClicked = input<QuestionComponentInputs['buttonClicked']>();
  readonly onAbort = input<QuestionComponentInputs['onAbort']>();

  /** One that was marked meanwhile comes as another record, and is shown anew. */
  ngOnChanges({ question }: SimpleChanges): void {
    if (question && !question.firstChange) {
      this.ngOnInit();
      this.compiled()?.restart();
    }
  }

  protected describe(): { data: object; name: string } {
    const question = this.question();
    const data = {
      question,
      component: this.component(),
      componentId: this.componentId(),
      attemptId: this.attemptId(),
      offlineEnabled: this.offlineEnabled(),
      buttonClicked: this.buttonClicked(),
      onAbort: this.onAbort(),
    };
    return { data, name: question ? this.nameHandler(question) : '' };
  }

  protected abstract nameHandler(question: QuizQuestionRecord): string;
}

@Component({ selector: 'core-siteplugins-question', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsQuestionComponent extends SiteQuestionBase {
  protected nameHandler({ type }: QuizQuestionRecord): string {
    return `qtype_${type}`;
  }
}

@Component({ selector: 'core-siteplugins-question-behaviour', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsQuestionBehaviourComponent extends SiteQuestionBase {
  protected nameHandler({ preferredBehaviour }: QuizQuestionRecord): string {
    return `qbehaviour_${preferredBehaviour}`;
  }
}
