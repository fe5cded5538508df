import { Component, type OnInit } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModQuizAccessRuleBase } from './access-rule-base';

@Component({
  selector: 'addon-mod-quiz-access-offline-attempts',
  imports: [CoreTranslatePipe],
  template: `
    <h2>{{ 'core.settings.synchronization' | translate }}</h2>
    <p>{{ 'addon.mod_quiz.confirmcontinueoffline' | translate: { $a: quiz().syncTimeReadable } }}</p>
  `,
})
export class AddonModQuizAccessOfflineAttemptsComponent extends AddonModQuizAccessRuleBase implements OnInit {
  ngOnInit(): void {
    this.form().setControl('confirmdatasaved', new FormControl(1));
  }
}
