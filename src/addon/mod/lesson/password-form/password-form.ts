/*
 * Shows a single password field and emits its text when the form is submitted; judging the
 * password is left to the parent. The browser's own submit is prevented first, as it would load
 * the page anew. While the parent sets isChecked, the button is disabled, so a second press cannot
 * send the same entry again.
 */
import { Component, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';

/** The password of a lesson: in front of it, and in the modal that asks for it on the way. */
@Component({
  selector: 'addon-mod-lesson-password-form',
  imports: [CoreAutoFocusDirective, CoreIconComponent, CoreShowPasswordComponent, CoreTranslatePipe, IonButton],
  template: `
    <form class="core-form" (submit)="$event.preventDefault(); entered.emit(field.value)">
      <div class="core-field">
        <label for="lesson-password">{{ 'addon.mod_lesson.enterpassword' | translate }}</label>
        <core-show-password name="password">
          <input
            #field
            id="lesson-password"
            name="password"
            type="password"
            autocomplete="off"
            core-auto-focus
            [placeholder]="'core.login.password' | translate"
          />
        </core-show-password>
      </div>
      <ion-button type="submit" expand="block" [disabled]="isChecked()">
        {{ 'addon.mod_lesson.continue' | translate }}<core-icon slot="end" name="arrow-forward" />
      </ion-button>
    </form>
  `,
  styles: ':host { display: block; }',
})
export class AddonModLessonPasswordFormComponent {
  /** Whether the site is looking at what was entered. */
  readonly isChecked = input(false);
  /**
   * Carries the text just as it stands in the field, without trimming; an empty field emits an
   * empty string.
   */
  readonly entered = output<string>();
}
