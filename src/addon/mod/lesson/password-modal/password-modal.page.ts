import { Component, inject } from '@angular/core';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** Asks for the password of a lesson, and closes with what was typed. */
@Component({
  selector: 'page-addon-mod-lesson-password-modal',
  imports: [
    CoreAutoFocusDirective,
    CoreCloseButtonComponent,
    CorePageHeaderComponent,
    CoreShowPasswordComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>
      {{ 'core.login.password' | translate }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content class="addon-mod_lesson-password-modal">
      <form class="core-column-form core-form" (submit)="$event.preventDefault(); submitPassword(field.value)">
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
        <ion-button type="submit" expand="block">{{ 'addon.mod_lesson.continue' | translate }}</ion-button>
      </form>
    </ion-content>
  `,
})
export class AddonModLessonPasswordModalPage {
  private readonly modal = inject(CoreModal);

  protected readonly submitPassword = action((password: string) => this.modal.close(password));
  protected readonly closeModal = action(() => this.modal.close());
}
