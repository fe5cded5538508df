import { Component, type OnInit } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModQuizAccessRuleBase } from './access-rule-base';

@Component({
  selector: 'addon-mod-quiz-access-password',
  imports: [CoreShowPasswordComponent, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    <div class="core-field">
      <label for="addon-mod_quiz-accessrule-password-input">{{ 'addon.mod_quiz.quizpassword' | translate }}</label>
      <core-show-password name="quizpassword">
        <input
          type="password"
          id="addon-mod_quiz-accessrule-password-input"
          name="quizpassword"
          autocomplete="off"
          [formControl]="control"
        />
      </core-show-password>
    </div>
    <p class="core-hint">{{ 'addon.mod_quiz.requirepasswordmessage' | translate }}</p>
  `,
})
export class AddonModQuizAccessPasswordComponent extends AddonModQuizAccessRuleBase implements OnInit {
  protected readonly control = new FormControl('', { nonNullable: true });

  ngOnInit(): void {
    this.form().setControl('quizpassword', this.control);
  }
}
