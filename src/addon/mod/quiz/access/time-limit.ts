import { Component } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModQuizAccessRuleBase } from './access-rule-base';

@Component({
  selector: 'addon-mod-quiz-access-time-limit',
  imports: [CoreTranslatePipe],
  template: `
    <h2>{{ 'addon.mod_quiz.confirmstartheader' | translate }}</h2>
    <p>{{ 'addon.mod_quiz.confirmstart' | translate: { $a: quiz().readableTimeLimit } }}</p>
  `,
})
export class AddonModQuizAccessTimeLimitComponent extends AddonModQuizAccessRuleBase {}
