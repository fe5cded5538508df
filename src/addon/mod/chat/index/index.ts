/*
 * Shows a chat's description and its next session, and opens the room. `fetchContent` fills the
 * `chat` signal, from which `chatInfo` works out the announcement and `enterChat` takes the title.
 * The button does not depend on the announced time, so the room can be entered between sessions
 * too.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { Chat } from '@contract/chat';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreDates } from '@core/services/dates';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModChatProvider } from '../chat.service';

/** Says when people meet in a chat, and leads in. */
@Component({
  selector: 'addon-mod-chat-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  template: `
    <core-course-module-menu [activity]="this" />
    <core-loading class="core-loading-center" [hideUntil]="loaded()" [reading]="reading">
      <div class="core-column-reading">
        <core-course-module-description
          [description]="description()"
          [component]="component"
          [componentId]="componentId()"
        />
        @if (chatInfo(); as info) {
          <div class="core-group">
            <p class="core-row">
              <core-icon name="time" />
              <span class="core-row-text">{{ 'addon.mod_chat.sessionstart' | translate: { $a: info } }}</span>
            </p>
          </div>
        }
        <ion-button expand="block" [disabled]="enterChat.running()" (click)="enterChat()">
          {{ 'addon.mod_chat.enterchat' | translate }}
        </ion-button>
      </div>
    </core-loading>
  `,
})
export class AddonModChatIndexComponent extends CoreCourseContentIndexBase<Chat> {
  readonly component = AddonModChatProvider.COMPONENT;
  protected readonly activities = inject(AddonModChatProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_chat.errorwhilegettingchatdata';

  private readonly clock = inject(CoreSiteClock);
  private readonly dates = inject(CoreDates);
  private readonly nav = inject(CoreNavController);
  private readonly time = inject(CoreTimeUtilsProvider);

  /**
   * Refreshing needs the network and a first load that has ended; as a computed value it follows
   * both.
   */
  override readonly canRefresh = computed(() => this.loaded() && this.app.isOnline());
  private readonly chat = signal<Partial<Chat>>({});
  /** When the next session begins, unless none is announced. */
  protected readonly chatInfo = computed(() => {
    // The zeros stand in until the record is read, and for a record without these fields. Either
    // way no session is announced.
    const { chattime = 0, schedule = 0 } = this.chat();
    // Seconds would be wrong as soon as they are read.
    const minutes = Math.ceil((chattime - this.clock.timestamp()) / 60);
    // False, and so no announcement, when there is no schedule or the time has come. A session 90
    // seconds ahead gives 1.5, rounded up to 2 minutes, and `formatTime` gets 120 seconds.
    // Rounding up also keeps the last seconds before the start at 1 minute instead of 0.
    return (
      schedule > 0 &&
      minutes > 0 && {
        date: this.dates.date(chattime * 1000).format('LLL'),
        fromnow: this.time.formatTime(minutes * 60),
      }
    );
  });

  /**
   * The instance is the id of the chat itself, which the room needs for its calls. The fixed title
   * serves when no name has been read.
   */
  protected readonly enterChat = action(() =>
    this.nav.push('AddonModChatChatPage', {
      chatId: this.module().instance,
      courseId: this.courseId(),
      title: this.chat().name || 'chat',
    }),
  );

  protected async fetchContent(): Promise<void> {
    const record = await this.readRecord();
    // A record can come without `chattime`. Then only its name is kept, which is enough to title
    // the room, and `chatInfo` announces nothing.
    this.chat.set('chattime' in record ? record : { name: record.name });
  }
}
