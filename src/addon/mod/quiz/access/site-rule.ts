import { Component, input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '@core/siteplugins/base-component';
import { makeControl } from '@core/siteplugins/make-control';
import type { QuizAttemptRecord, QuizRecord } from '../quiz.records';

/** What a rule of the site's own asks before an attempt. */
@Component({ selector: 'core-siteplugins-quiz-access-rule', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsQuizAccessRuleComponent extends CoreSitePluginsBaseComponent {
  readonly rule = input('');
  readonly quiz = input<QuizRecord>();
  readonly attempt = input<QuizAttemptRecord>();
  readonly prefetch = input(false);
  readonly siteId = input<string>();
  readonly form = input<FormGroup>();

  protected describe(): { data: object; name: string } {
    const data = {
      rule: this.rule(),
      quiz: this.quiz(),
      attempt: this.attempt(),
      prefetch: this.prefetch(),
      siteId: this.siteId(),
      form: this.form(),
      makeControl,
    };
    return { data, name: this.rule() };
  }
}
