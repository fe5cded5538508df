import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type OnInit,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreSearchBoxComponent } from '@core/components/forms/search-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent } from '@core/components/more-rows';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreParamsOf } from '@core/navigation/pages';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonMessagesSync } from '../messages-sync.service';
import { AddonMessagesProvider } from '../messages.service';
import { AddonMessagesSearch, ROWS_AT_ONCE } from '../search';

/** After these the list may have changed. */
const CHANGES = [
  AddonMessagesProvider.NEW_MESSAGE_EVENT,
  AddonMessagesProvider.READ_CHANGED_EVENT,
  AddonMessagesProvider.READ_CRON_EVENT,
  AddonMessagesSync.AUTO_SYNCED,
];

interface Row {
  readonly key: string;
  /** Two messages of one user are two rows. */
  readonly params: CoreParamsOf<'AddonMessagesDiscussionPage'> & { readonly message?: number };
  readonly fullname: string;
  readonly profileimageurl: string;
  readonly message: string;
  /** Milliseconds since 1970; 0 or missing: not shown. */
  readonly timecreated?: number;
  readonly unread?: boolean;
}

/** The conversations of the user, the newest first, or the messages that a search has found in them. */
@Component({
  selector: 'addon-messages-discussions',
  imports: [
    CoreDateDayOrTimePipe,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CoreRefresherComponent,
    CoreSearchBoxComponent,
    CoreSplitRowDirective,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './discussions.html',
  styleUrl: './discussions.scss',
  // A letter typed in the conversation that covers the list should not have to look through it.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesDiscussionsComponent implements OnInit {
  private readonly provider = inject(AddonMessagesProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();

  protected readonly discussions = new CoreContent(
    () => this.provider.getDiscussions(this.siteId),
    [],
    'addon.messages.errorwhileretrievingdiscussions',
  );
  protected readonly search = new AddonMessagesSearch((text) => this.provider.searchMessages(text, this.siteId));

  protected readonly rows = computed((): readonly Row[] => {
    const results = this.search.results();
    return results
      ? results.map(({ userid: userId, messageid: message, lastmessage, ...person }) => ({
          ...person,
          key: `${message}`,
          params: { userId, message },
          message: lastmessage,
        }))
      : this.discussions.value().map(({ message: { user, message, timecreated }, ...discussion }) => ({
          ...discussion,
          key: `of ${user}`,
          params: { userId: user },
          message,
          timecreated,
        }));
  });
  /** Something has changed since the list was read. */
  private readonly isOld = signal(false);
  /** How many of them are drawn. */
  protected readonly drawn = linkedSignal({ source: this.search.results, computation: () => ROWS_AT_ONCE });

  constructor() {
    const events = inject(CoreEventsProvider);
    const observers = CHANGES.map((name) => events.on(name, () => this.isOld.set(true), this.siteId));
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));

    // A message that is read at once comes with two events, and the site is asked once.
    effect(() => {
      if (this.isOld()) {
        this.isOld.set(false);
        untracked(() => void this.update());
      }
    });

    // What was read on another device counts as new until the site is asked again.
    const counters = inject(CoreUnreadCounters);
    effect(() => {
      const discussions = this.discussions.value();
      if (discussions.length) {
        void counters.update('AddonMessages', discussions.filter(({ unread }) => unread).length, this.siteId);
      }
    });
  }

  ngOnInit(): void {
    void this.discussions.load();
  }

  protected refreshData(refresher: CoreRefresher): Promise<void> {
    return this.discussions.refresh(refresher, () => this.provider.invalidateDiscussionsCache(this.siteId));
  }

  private async update(): Promise<void> {
    await this.provider.invalidateDiscussionsCache(this.siteId).catch(() => undefined);
    await this.discussions.reading.catchUp();
  }
}
