/*
 * Runs a chat room on top of an `AddonModChatSession`, which keeps the messages while the page
 * decides when to ask for them and how many to draw. The page enters first (log in, poll once, set
 * `loaded`), and until then the timer's ticks fetch nothing. From there on the timer, a sent
 * message, a finished sync and the page showing again all lead to `fetchMessagesInterval`.
 * Messages flow from the session's signals through `rows` to `shown`, and what the user wrote goes
 * through `own` until the site's messages contain it. The timer runs only between showing and
 * leaving, and stops after a failure that the user is told of.
 */
import { Component, DestroyRef, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreSendMessageFormComponent, giveBack } from '@core/components/forms/send-message-form';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { type CoreMessageAuthor, CoreMessageComponent } from '@core/components/messages/message';
import { CoreMessageListComponent } from '@core/components/messages/message-list';
import { CoreRefusedWorkComponent } from '@core/components/unsent-work/refused-work';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage, whenPageShows } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { type CoreLoadingHandle, CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { keepDraft } from '@core/sync/drafts';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import type { AddonModChatOfflineMessage } from '../chat-offline.service';
import { AddonModChatSync } from '../chat-sync.service';
import { AddonModChatProvider } from '../chat.service';
import type { AddonModChatUsersResult } from '../users/users.page';
import { describeMessages } from './describe-messages';
import { AddonModChatSession } from './session';

/** In milliseconds. A dialog closes the keyboard, so it comes only to those who would wonder. */
const PATIENCE = 500;
/** A room keeps all that was ever written there. So many messages are drawn first, and each time that the user nears the top. */
const MESSAGES_AT_ONCE = 50;

/** A chat room, in which the user reads and writes. */
@Component({
  selector: 'page-addon-mod-chat-chat',
  imports: [
    CoreDateFormatPipe,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreMessageComponent,
    CoreMessageListComponent,
    CorePageHeaderComponent,
    CoreRefusedWorkComponent,
    CoreSendMessageFormComponent,
    CoreTranslatePipe,
    IonButton,
    IonFooter,
  ],
  templateUrl: './chat.page.html',
  styleUrl: './chat.page.scss',
})
export class AddonModChatChatPage implements OnInit {
  readonly chatId = input.required<number>();
  readonly courseId = input.required<number>();
  readonly title = input('');

  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly list = viewChild(CoreMessageListComponent);
  private readonly logger = inject(CoreLoggerProvider).getInstance('AddonModChatChatPage');
  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  private readonly page = inject(CorePage);
  /**
   * The inputs are handed over as signals and not as values, because a required input has no value
   * yet while the fields are being set up. The session calls `inject()` itself, so it has to be
   * created here, in an injection context, and after the inputs are declared.
   */
  private readonly session = new AddonModChatSession(this.chatId, this.courseId, this.title);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  private readonly sync = inject(AddonModChatSync);
  /**
   * A signal, so that `isPolling` changes with it.
   */
  private readonly timer = signal<ReturnType<typeof setInterval> | undefined>(undefined);

  protected readonly loaded = signal(false);
  protected readonly isOnline = computed(() => this.app.isOnline());
  protected readonly isPolling = computed(() => this.timer() !== undefined);
  private readonly rows = computed(() => describeMessages(this.session.messages(), this.site.getUserId()));
  /** How many of the first ones are not drawn yet. */
  protected readonly hidden = signal(0);
  protected readonly shown = computed(() => this.rows().slice(this.hidden()));
  protected readonly refused = this.session.refused;
  /** What the user has said, and no answer has brought yet. */
  protected readonly own = computed(() => {
    // A row can be in `said` and among the fetched messages at once, when a poll brings it before
    // the session drops it. Without the filter it would show twice.
    const said = this.session.said().filter((row) => !this.session.hasCome(row));
    // A row that was never tried cannot have reached the site, so a message there with the same
    // text is another one and must not hide it. Only a tried row, whose answer may have been lost,
    // is compared.
    const waiting = this.session.waiting().filter((row) => !row.tried || !this.session.hasCome(row));
    const show = (isWaiting: boolean) => (row: AddonModChatOfflineMessage) => ({
      ...row,
      isWaiting,
      text: this.sync.describe(row).text,
    });
    return [...said.map(show(false)), ...waiting.map(show(true))];
  });
  protected readonly author: CoreMessageAuthor = {
    fullname: this.site.getInfo()?.fullname ?? '',
    picture: this.site.getInfo()?.userpictureurl,
  };
  protected readonly newMessage = signal('');
  private readonly draft = keepDraft(
    this.newMessage,
    () => this.sync.store.nameDraft({ chatid: this.chatId() }),
    giveBack,
    {
      write: (message) => {
        // A draft is packed as a whole offline row, though only its message is read back. The time
        // is 0 because the draft has not been sent, and its name depends on the chat id alone.
        const place = { chatid: this.chatId(), courseid: this.courseId(), name: this.title() };
        return this.sync.packDraft({ ...place, message, timecreated: 0 }, this.site.getId());
      },
      read: (draft) => this.sync.unpackDraft(draft, this.site.getId()).message,
    },
  );

  constructor() {
    const observer = inject(CoreEventsProvider).on(
      AddonModChatSync.AUTO_SYNCED,
      ({ id }) => id === this.chatId() && this.catchUp(),
      this.site.getId(),
    );
    whenPageShows(
      () => {
        // Starting the timer before the room is entered does no harm, as its ticks return early
        // until `loaded` is set.
        this.startPolling();
        // What failed while the page was out of sight is tried again.
        void (this.loaded() ? this.catchUp() : this.enter());
      },
      () => this.stopPolling(),
    );
    inject(DestroyRef).onDestroy(() => {
      this.stopPolling();
      observer.off();
    });
  }

  ngOnInit(): void {
    void this.enter();
  }

  private readonly enter = action(async () => {
    // Tells which step failed: the text is swapped once the login has succeeded.
    let defaultError = 'addon.mod_chat.errorwhileconnecting';
    try {
      await this.session.login();
      defaultError = 'addon.mod_chat.errorwhileretrievingmessages';
      await this.session.poll();
      // Of 120 messages the first 70 stay hidden and the last 50 are drawn; of 30 none is hidden,
      // as the count must not fall below 0.
      this.hidden.set(Math.max(0, this.rows().length - MESSAGES_AT_ONCE));
    } catch (error) {
      // Out of sight, a failure neither shows a dialog nor leaves the page. `loaded` stays false,
      // so the page enters again the next time it shows.
      if (this.page.visible()) {
        void this.domUtils.showErrorModalDefault(error, defaultError, true);
        await this.nav.pop();
      }
      return;
    }
    this.loaded.set(true);
    await this.showUnsent();
  });

  /**
   * From 70 hidden messages this goes to 20 and then to 0, where it stays.
   */
  protected readonly showPrevious = action(() => this.hidden.update((count) => Math.max(0, count - MESSAGES_AT_ONCE)));

  protected readonly showChatUsers = action(async () => {
    const params = { chatId: this.chatId() };
    const result: AddonModChatUsersResult | undefined = await this.navigation.openModal(
      'AddonModChatUsersPage',
      params,
    );
    if (result?.talkTo) {
      const start = `To ${result.talkTo}: `;
      // Whatever is already written stays behind the address, and choosing the same person twice
      // does not address them twice.
      this.newMessage.update((text) => (text.startsWith(start) ? text : start + text));
    } else if (result?.beepTo) {
      void this.send(() => this.session.beep(result.beepTo!));
    }
  });

  protected readonly reconnect = action(async () => {
    const loading = this.domUtils.showModalLoading();
    // The timer starts again only after one fetch has gone well. That fetch answers false instead
    // of throwing, so the dialog below is dismissed either way.
    if (await this.fetchMessagesInterval()) {
      this.startPolling();
    }
    loading.dismiss();
  });

  protected sendMessage(text: string): void {
    if (this.app.isOnline()) {
      void this.send(() => this.session.sendMessage(text), text);
    } else {
      this.draft.giveBack(text);
    }
  }

  /** @param text comes back to the composer when it could be neither sent nor kept */
  private async send(work: () => Promise<void>, text = ''): Promise<void> {
    let loading: CoreLoadingHandle | undefined;
    // If the work takes 300 ms, the timer is cleared before it fires and no dialog appears. If it
    // takes 800 ms, the dialog shows from 500 ms until the end.
    const timer = setTimeout(() => (loading = this.domUtils.showModalLoading('core.sending', true)), PATIENCE);
    try {
      await work();
      // Not awaited, so that the dialog goes when the message has left and not when the next
      // messages have come.
      void this.catchUp();
    } catch (error) {
      this.app.closeKeyboard();
      this.draft.giveBack(text);
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhilesendingmessage', true);
    }
    clearTimeout(timer);
    loading?.dismiss();
  }

  /** What the user has said has arrived, or waits, or was refused. */
  protected async catchUp(): Promise<void> {
    // `poll()` hands a running request to whoever asks, and that one may have begun before the
    // message was sent. Waiting for its end makes the next line start a new request.
    await this.session.endPolling();
    await this.fetchMessagesInterval();
    await this.showUnsent();
  }

  private async showUnsent(): Promise<void> {
    await this.session.readUnsent();
    // The rows are read even when the page is out of sight, but warnings wait until somebody can
    // see them.
    if (this.page.visible()) {
      void this.sync.showWarnings(this.chatId(), this.site.getId());
    }
  }

  private startPolling(): void {
    // A second interval would overwrite the handle of the first, which could then no longer be
    // cleared.
    if (!this.isPolling()) {
      this.timer.set(setInterval(() => void this.fetchMessagesInterval(), AddonModChatProvider.POLL_INTERVAL));
    }
  }

  private stopPolling(): void {
    if (this.isPolling()) {
      this.logger.debug('Cancelling polling for messages');
      clearInterval(this.timer());
      this.timer.set(undefined);
    }
  }

  /** Answers whether it went well. Of a failure the user is told, unless the network is gone: it goes on with that. */
  private async fetchMessagesInterval(): Promise<boolean> {
    this.logger.debug('Polling for messages');
    // Being offline does not stop the timer, so fetching resumes by itself with the first tick
    // after the network is back.
    if (!this.app.isOnline() || !this.loaded()) {
      return false;
    }
    try {
      // Counts all rows, hidden ones included. When 120 grow to 400, the first 350 become hidden;
      // when they grow to 125, `hidden` stays and the five are drawn below the others.
      const before = this.rows().length;
      if (await this.session.poll()) {
        const { length } = this.rows();
        if (length - before > MESSAGES_AT_ONCE) {
          // One of those who are there can write thousands, with which the browser would be busy for minutes.
          this.hidden.set(length - MESSAGES_AT_ONCE);
        }
        this.list()?.scrollToBottom();
      }
      return true;
    } catch (error) {
      if (this.app.isOnline() && this.page.visible()) {
        // Otherwise each tick would bring another dialog while the failure lasts. `reconnect` or
        // showing the page again starts the timer anew.
        this.stopPolling();
        void this.domUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhileretrievingmessages', true);
      }
      return false;
    }
  }
}
