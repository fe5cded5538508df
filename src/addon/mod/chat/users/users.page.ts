/*
 * Lists who is in a chat and lets the user pick somebody to address or to call. The page does
 * neither itself: it closes with the choice, and whoever opened it acts on that. `fetchUsers` runs
 * once at the start and again whenever `reading` asks for it, and reports to `reading` how it
 * went.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { Person } from '@contract/common';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModChatProvider } from '../chat.service';

/** What the user wants from somebody in the chat. */
export interface AddonModChatUsersResult {
  /** Full name of whom to address. */
  readonly talkTo?: string;
  /** Id of whom to call. */
  readonly beepTo?: number;
}

/** Who is in a chat. Closes with an `AddonModChatUsersResult`, or with nothing. */
@Component({
  selector: 'page-addon-mod-chat-users',
  imports: [
    CoreCloseButtonComponent,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './users.page.html',
  styleUrl: './users.page.scss',
})
export class AddonModChatUsersPage implements OnInit {
  readonly chatId = input.required<number>();

  private readonly app = inject(CoreAppProvider);
  private readonly chats = inject(AddonModChatProvider);
  private readonly modal = inject(CoreModal);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;

  /**
   * Holds the way to fetch again, so a repeated attempt takes the same path as the first one.
   */
  protected readonly reading = new CoreReading(() => this.fetchUsers());
  protected readonly users = signal<readonly Person[]>([]);
  protected readonly usersLoaded = signal(false);
  protected readonly isOnline = computed(() => this.app.isOnline());

  protected readonly close = action((result?: AddonModChatUsersResult) => this.modal.close(result));

  ngOnInit(): void {
    void this.fetchUsers();
  }

  protected isOther({ id }: Person): boolean {
    // The id is made a number first, because a strict comparison of a text with a number is never
    // equal, and users would then count as somebody other than themselves.
    return Number(id) !== this.site.getUserId();
  }

  private async fetchUsers(): Promise<void> {
    try {
      const siteId = this.site.getId();
      // The list is asked for with a session id, which `inSession` hands to the callback.
      const { users } = await this.chats.inSession(this.chatId(), siteId, (id) => this.chats.getChatUsers(id, siteId));
      this.users.set(users);
      this.reading.succeeded();
    } catch (error) {
      // The list of an earlier fetch stays as it was, since `users` is set only after a success.
      this.reading.failed(error, 'addon.mod_chat.errorwhilegettingchatusers');
    }
    // Set after a failure too, or the page would go on waiting for a list that does not come.
    this.usersLoaded.set(true);
  }
}
