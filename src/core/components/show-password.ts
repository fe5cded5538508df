import { Component, ElementRef, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreKeepKeyboardDirective } from '@core/directives/keep-keyboard';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreIconComponent } from './icon';

/** Phones would correct a password in sight like any text, and some browsers send it away to have its spelling checked. */
const NO_WRITING_AIDS = { autocapitalize: 'none', autocorrect: 'off', spellcheck: 'false' };

/** Wraps a password input and adds a button that shows what was typed. */
@Component({
  selector: 'core-show-password',
  imports: [CoreIconComponent, CoreKeepKeyboardDirective, CoreTranslatePipe, IonButton],
  template: `
    <ng-content />
    <ion-button
      fill="clear"
      inButton="true"
      [core-keep-keyboard]="selector()"
      [attr.aria-label]="(shown() ? 'core.hidepassword' : 'core.showpassword') | translate"
      (click)="toggle()"
    >
      <core-icon slot="icon-only" [name]="shown() ? 'eye-off' : 'eye'" />
    </ion-button>
  `,
  styleUrl: './show-password.scss',
})
export class CoreShowPasswordComponent {
  /** Name of the wrapped input. */
  readonly name = input.required<string>();

  protected readonly shown = signal(false);
  protected readonly selector = computed(() => `[name="${this.name()}"]`);

  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  protected toggle(): void {
    this.shown.update((shown) => !shown);
    const field = this.element.querySelector<HTMLInputElement>(this.selector());
    if (field) {
      Object.entries(NO_WRITING_AIDS).forEach(([name, value]) => field.setAttribute(name, value));
      field.type = this.shown() ? 'text' : 'password';
    }
  }
}
