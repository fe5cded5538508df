import { Component, computed, inject, input, model, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreAutoRowsDirective } from '@core/directives/auto-rows';
import { CoreKeepKeyboardDirective } from '@core/directives/keep-keyboard';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import { Device } from '@platform/device';
import { CoreInputErrorsComponent } from './input-errors';

/** The key went to the program that makes letters of several keys. */
const OF_INPUT_METHOD = 229;

/** What the composer holds once a text has come back to it that was not sent. */
export function giveBack(text: string, writtenSince: string): string {
  return [text, writtenSince].filter((part) => part.trim()).join('\n');
}

/** Writes messages at the bottom of a conversation. */
@Component({
  selector: 'core-send-message-form',
  imports: [
    CoreAutoFocusDirective,
    CoreAutoRowsDirective,
    CoreIconComponent,
    CoreInputErrorsComponent,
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
  /** The characters that the site takes. */
  readonly longest = input(Infinity);
  /** Whether to begin to write at once. */
  readonly showKeyboard = input<unknown>(false);
  /** The message, as typed. */
  readonly onSubmit = output<string>();
  /** The form has another height. */
  readonly onResize = output<void>();

  private readonly device = inject(Device);

  protected readonly canSend = computed(() => this.message().trim() !== '' && this.message().length <= this.longest());

  /** On a computer. An on-screen keyboard has no other key for a new line. */
  protected sendWithEnter(event: Event): void {
    const { shiftKey, isComposing, keyCode } = event as KeyboardEvent;
    // Enter also ends the choice of a letter that takes several keys. Safari tells so by the code of the key only.
    if (!this.device.isMobile && !shiftKey && !isComposing && keyCode !== OF_INPUT_METHOD) {
      this.submitForm(event);
    }
  }

  protected submitForm(event: Event): void {
    event.preventDefault();
    if (this.canSend()) {
      const text = this.message();
      this.message.set('');
      this.onSubmit.emit(text);
    }
  }
}
