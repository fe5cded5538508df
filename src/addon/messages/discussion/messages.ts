import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreMessageComponent } from '@core/components/messages/message';
import { CoreMessageBlockDirective } from '@core/components/messages/message-block';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreSlideInOut } from '@core/directives/animations';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLongPressDirective } from '@core/directives/long-press';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { IonButton } from '@ionic/angular/ion-button';
import type { AddonMessagesMessage } from '../messages.records';

/** A message on its way to the site, or one that has arrived and was not read from there yet. */
export interface AddonMessagesSentMessage extends AddonMessagesMessage {
  readonly sending?: boolean;
}

const LONGEST_BLOCK = 30;

/** The messages of a conversation, with a mark at each day and above the new ones. */
@Component({
  selector: 'addon-messages-list',
  imports: [
    CoreDateFormatPipe,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLongPressDirective,
    CoreMessageBlockDirective,
    CoreMessageComponent,
    CoreRefusedWorkComponent,
    CoreSlideInOut,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './messages.html',
  styles: `
    core-refused-work {
      display: block;
      width: fit-content;
      max-width: min(85%, 34rem);
      margin-block-start: var(--space-3);
      margin-inline-start: auto;
    }
  `,
  // There may be thousands, through which no letter typed below them should have to look.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesListComponent {
  /** Oldest first. */
  readonly messages = input.required<readonly AddonMessagesSentMessage[]>();
  /** The other user. */
  readonly userId = input.required<number>();
  /** Id of the first new one. */
  readonly unreadMessageFrom = input(0);
  readonly showDelete = input(false);
  readonly deleteMessage = output<AddonMessagesMessage>();
  readonly copyMessage = output<AddonMessagesMessage>();
  /** The user has sent a refused message again, or discarded it. */
  readonly settled = output<void>();

  protected readonly openedAt = inject(CoreSiteClock).now();
  protected readonly canBeDeleted = canBeDeleted;
  protected readonly getKey = getKey;
  /** Each begins where it did before, so that what comes above and below leaves it as it is. */
  protected readonly blocks = linkedSignal<
    readonly AddonMessagesSentMessage[],
    readonly (readonly AddonMessagesSentMessage[])[]
  >({
    source: this.messages,
    computation: (messages, before) => {
      const starts = new Set(before?.value.map(([first]) => getKey(first)));
      const blocks: AddonMessagesSentMessage[][] = [];
      for (const message of messages) {
        if (!blocks.length || blocks.at(-1)!.length === LONGEST_BLOCK || starts.has(getKey(message))) {
          blocks.push([]);
        }
        blocks.at(-1)!.push(message);
      }
      return blocks;
    },
  });
  /** The first message of each day. One that waits leaves later, and gets its day then. */
  protected readonly days = computed(() => {
    // Of the message before. To ask each of thousands for its date would hold up whoever types.
    let [start, end] = [0, 0];
    return new Set(
      this.messages().filter(({ timecreated, pending }, index) => {
        const isSameDay = start <= timecreated && timecreated < end;
        if (!isSameDay) {
          start = new Date(timecreated).setHours(0, 0, 0, 0);
          end = new Date(timecreated).setHours(24, 0, 0, 0);
        }
        return !index || (!pending && !isSameDay);
      }),
    );
  });
}

function getKey({ id, timecreated }: AddonMessagesMessage): number | string {
  return id ?? `waiting-${timecreated}`;
}

export function canBeDeleted({ id, pending, sending }: AddonMessagesSentMessage): boolean {
  return !sending && (id !== undefined || pending === true);
}
