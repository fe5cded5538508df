/*
 * Wraps the password form in a modal with a header and a close button. What the form emits becomes
 * the result with which the modal closes, so whoever opened it receives the password and has to
 * check it.
 */
import { Component, inject } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModLessonPasswordFormComponent } from '../password-form/password-form';

/** Asks for the password of a lesson, and closes with what was typed. */
@Component({
  selector: 'page-addon-mod-lesson-password-modal',
  imports: [
    AddonModLessonPasswordFormComponent,
    CoreCloseButtonComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  template: `
    <core-page-header>
      {{ 'core.login.password' | translate }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content class="addon-mod_lesson-password-modal">
      <addon-mod-lesson-password-form class="core-column-form" (entered)="submitPassword($event)" />
    </ion-content>
  `,
})
export class AddonModLessonPasswordModalPage {
  private readonly modal = inject(CoreModal);

  /**
   * Passes the text on unchanged, so an empty entry closes with an empty string.
   */
  protected readonly submitPassword = action((password: string) => this.modal.close(password));
  /**
   * Closes without a value, which lets the opener tell leaving from an entry, even from an empty
   * one.
   */
  protected readonly closeModal = action(() => this.modal.close());
}
