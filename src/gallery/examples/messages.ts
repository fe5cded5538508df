/*
 * Shows a conversation that grows at both ends: older messages come in pages at the front,
 * received and sent ones join at the back. The ids are consecutive numbers, and the text, side and
 * time of a made-up message follow from its id. Messages sent with the form stay marked as
 * waiting, since the template marks own messages with an id above 4.
 */
import { Component, computed, signal } from '@angular/core';
import { CoreSendMessageFormComponent } from '@core/components/forms/send-message-form';
import { CoreMessageComponent } from '@core/components/messages/message';
import { CoreMessageListComponent } from '@core/components/messages/message-list';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';

const TEXTS = [
  'Did you hear the frogs last night?',
  'Yes!',
  'I sat on the bank from eight to nine and wrote down all I heard: frogs, a train, frogs, a dog, frogs.',
  'Then we need the count for Thursday.<br>Could you bring the jar, too?',
];
const PAGE = 20;
const FIRST = -60;
const MINUTE = 60_000;
/**
 * Months count from 0, so 4 is May, and noon is that of the device's time zone. Message 1 gets
 * 12:01, message -19 gets 11:41.
 */
const NOON = new Date(2026, 4, 14, 12).getTime();

interface Example {
  readonly id: number;
  readonly text: string;
  readonly isMine: boolean;
}

/** A conversation, to which the buttons add. */
@Component({
  selector: 'page-messages-example',
  imports: [
    CoreFormatTextDirective,
    CoreMessageComponent,
    CoreMessageListComponent,
    CorePageHeaderComponent,
    CoreSendMessageFormComponent,
    IonButton,
    IonFooter,
  ],
  template: `
    <core-page-header>
      Marta Lindqvist
      <ion-button end fill="clear" (click)="add('Message ' + (last() + 1), false)">Receive</ion-button>
    </core-page-header>
    <core-message-list #list label="Marta Lindqvist" [loadPrevious]="canLoadMore() ? loadPrevious : undefined">
      @for (message of messages(); track message.id) {
        @if (message.id === 1) {
          <p class="core-message-note">14 May 2026</p>
        }
        <core-message
          [isMine]="message.isMine"
          [isWaiting]="message.isMine && message.id > 4"
          [time]="noon + message.id * minute"
          [author]="message.id === 4 ? { fullname: 'Marta Lindqvist' } : undefined"
        >
          <core-format-text [text]="message.text" />
        </core-message>
      }
    </core-message-list>
    <ion-footer>
      <core-send-message-form placeholder="New message" (onSubmit)="add($event, true); list.scrollToBottom()" />
    </ion-footer>
  `,
})
export class MessagesExample {
  protected readonly noon = NOON;
  protected readonly minute = MINUTE;
  protected readonly messages = signal(range(1, TEXTS.length));
  /**
   * The list starts with four messages and none is ever removed, so there is a last one.
   */
  protected readonly last = computed(() => this.messages().at(-1)!.id);
  /**
   * The first id goes from 1 to -19, -39, -59 and -79. As -59 is still above -60, a fourth page
   * comes before loading ends.
   */
  protected readonly canLoadMore = computed(() => this.messages()[0].id > FIRST);

  protected readonly loadPrevious = action(async () => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    // The new page ends right before the first id, which keeps the ids unique for the template's
    // track: before 1 come -19 to 0.
    this.messages.update((messages) => [...range(messages[0].id - PAGE, messages[0].id - 1), ...messages]);
  });

  protected add(text: string, isMine: boolean): void {
    // The signal still holds the old list while this callback runs, so last() is the id before the
    // new one.
    this.messages.update((messages) => [...messages, { id: this.last() + 1, text, isMine }]);
  }
}

/**
 * Both ends are included: range(1, 4) makes four messages.
 */
function range(from: number, to: number): readonly Example[] {
  return Array.from({ length: to - from + 1 }, (_, row) => {
    const id = from + row;
    // The remainder is negative for ids below 1, which at() counts from the end: id 0 gives -1,
    // the last text. In the opening four, 2 and 3 are mine.
    return { id, text: TEXTS.at((id - 1) % TEXTS.length)!, isMine: id % 4 === 2 || id % 4 === 3 };
  });
}
