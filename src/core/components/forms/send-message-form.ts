import { Component, computed, input, model, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreAutoRowsDirective } from '@core/directives/auto-rows';
import { CoreKeepKeyboardDirective } from '@core/directives/keep-keyboard';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';

/** Writes messages at the bottom of a conversation. */
@Component({
  selector: 'core-send-message-form',
  imports: [
    CoreAutoFocusDirective,
    CoreAutoRowsDirective,
    CoreIconComponent,
    CoreKeepKeyboardDirective,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './send-message-form.html',
  styleUrl: './send-message-form.scss',
})
export class CoreSendMessageFormComponent {
  /** What is being written. Bound both ways, a refused message can come back here. */
  readonly message = model('');
  readonly placeholder = input('');
  /** Whether to begin to write at once. */
  readonly showKeyboard = input<unknown>(false);
  /** The message, as typed. */
  readonly onSubmit = output<string>();
  /** The form has another height. */
  readonly onResize = output<void>();

  protected readonly isEmpty = computed(() => !this.message().trim());

  protected submitForm(event: Event): void {
    event.preventDefault();
    if (!this.isEmpty()) {
      const text = this.message();
      this.message.set('');
      this.onSubmit.emit(text);
    }
  }
}
