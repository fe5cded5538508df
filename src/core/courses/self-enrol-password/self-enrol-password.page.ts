import { Component, inject, signal } from '@angular/core';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** Asks for the key of a course, and closes with it. */
@Component({
  selector: 'page-core-courses-self-enrol-password',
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
      {{ 'core.courses.selfenrolment' | translate }}
      <core-close-button end (click)="close()" />
    </core-page-header>
    <ion-content>
      <form class="core-column-form core-form" (submit)="$event.preventDefault(); submitPassword(password())">
        <div class="core-field">
          <label for="enrolment-key">{{ 'core.courses.password' | translate }}</label>
          <core-show-password name="password">
            <input
              #key
              id="enrolment-key"
              name="password"
              type="password"
              autocomplete="off"
              core-auto-focus="true"
              [placeholder]="'core.courses.password' | translate"
              (input)="password.set(key.value)"
            />
          </core-show-password>
        </div>
        <ion-button type="submit" expand="block" [disabled]="!password()">
          {{ 'core.courses.enrolme' | translate }}
        </ion-button>
      </form>
    </ion-content>
  `,
})
export class CoreCoursesSelfEnrolPasswordPage {
  private readonly modal = inject(CoreModal);

  protected readonly password = signal('');

  /** The keyboard submits an empty field, too. */
  protected readonly submitPassword = action((password: string) => password && this.modal.close(password));
  protected readonly close = action(() => this.modal.close());
}
