import { Component, DestroyRef, type OnInit, effect, inject, signal, untracked } from '@angular/core';
import type { SiteNotification } from '@contract/notifications';
import { AddonPushNotificationsDelegate } from '@addon/pushnotifications/pushnotifications-delegate.service';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { CoreUrlLinksPipe } from '@core/pipes/url-links';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserPictureComponent } from '@core/user/user-picture';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonNotificationsActionsComponent } from '../actions/actions';
import { AddonNotificationsProvider } from '../notifications.service';

const { LIST_LIMIT, READ_CHANGED_EVENT, READ_CRON_EVENT } = AddonNotificationsProvider;
/** Mails draw lines with them. */
const DRAWN_LINE = /-{4,}/g;

/** One load: what came, and whether there is more. */
interface Loaded {
  readonly unread: readonly SiteNotification[];
  readonly read: readonly SiteNotification[];
  readonly canLoadMore: boolean;
  readonly isOld: boolean;
}

/** What the site tells the user: the unread first, then the others. Whatever shows here counts as read. */
@Component({
  selector: 'page-addon-notifications-list',
  imports: [
    AddonNotificationsActionsComponent,
    CoreDateDayOrTimePipe,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUrlLinksPipe,
    CoreUserPictureComponent,
    IonContent,
  ],
  templateUrl: './list.page.html',
  styleUrl: './list.page.scss',
  host: { '(document:visibilitychange)': 'catchUp()' },
})
export class AddonNotificationsListPage implements OnInit {
  private readonly app = inject(CoreAppProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly page = inject(CorePage);
  private readonly provider = inject(AddonNotificationsProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly utils = inject(CoreUtilsProvider);
  private unreadCount = 0;
  private readCount = 0;
  private readonly latest = latest();
  /** There may be something newer: the list comes from this device, or news came while nobody saw it. */
  private isOld = false;

  protected readonly reading = new CoreReading(() => this.fetchNotifications());
  protected readonly notifications = signal<readonly SiteNotification[]>([]);
  protected readonly notificationsLoaded = signal(false);
  protected readonly canLoadMore = signal(false);

  protected readonly loadMoreNotifications = action(() => this.fetchNotifications());

  constructor() {
    const observer = this.events.on(READ_CRON_EVENT, () => this.hearNews(), this.siteId);
    const pushes = inject(AddonPushNotificationsDelegate)
      .on('receive')
      .subscribe(({ notif, site }) => {
        if (site === this.siteId && this.utils.isTrueOrOne(notif)) {
          this.hearNews();
        }
      });
    effect(() => {
      this.page.visible();
      this.app.isOnline();
      untracked(() => this.catchUp());
    });
    inject(DestroyRef).onDestroy(() => {
      observer.off();
      pushes.unsubscribe();
    });
  }

  async ngOnInit(): Promise<void> {
    await this.fetchNotifications();
    this.notificationsLoaded.set(true);
  }

  protected async refreshNotifications(refresher?: CoreRefresher): Promise<void> {
    await this.provider.invalidateNotificationsList(this.siteId).catch(() => undefined);
    this.unreadCount = this.readCount = 0;
    await this.fetchNotifications();
    await refresher?.complete();
  }

  protected catchUp(): void {
    if (this.isOld && this.isSeen()) {
      void this.refreshNotifications();
    }
  }

  private hearNews(): void {
    this.isOld = true;
    this.catchUp();
  }

  private isSeen(): boolean {
    return this.page.visible() && !document.hidden;
  }

  /** The next page, or the first one. After a failure the list stays as it was. */
  private fetchNotifications(): Promise<void> {
    const isFirst = !this.unreadCount && !this.readCount;
    return this.latest(
      (isLatest) =>
        this.reading.knownFirst(
          () => this.load(isLatest),
          () => isLatest() && this.refreshNotifications(),
        ),
      (loaded) => {
        if (this.isOld && !isFirst && !loaded.isOld) {
          // The site has counted otherwise since, and this page would leave some out.
          return this.refreshNotifications();
        }
        this.reading.succeeded();
        this.show(loaded, isFirst);
        this.isOld = loaded.isOld || !this.isSeen();
        return this.isSeen() && void this.markNotificationsAsRead(loaded.unread);
      },
      (error) => {
        this.reading.failed(error, 'addon.notifications.errorgetnotifications');
      },
    );
  }

  /** Read ones fill the page when there are not enough unread ones. */
  private async load(isLatest: () => boolean): Promise<Loaded> {
    const first = await this.provider.getUnreadNotifications(this.unreadCount, LIST_LIMIT, this.siteId);
    const loaded = { unread: first.notifications, read: [], canLoadMore: true, isOld: first.isOld };
    const gap = LIST_LIMIT - loaded.unread.length;
    if (gap <= 0 || !isLatest()) {
      return loaded;
    }
    try {
      const next = await this.provider.getReadNotifications(this.readCount, gap, this.siteId);
      const read = next.notifications;
      return { ...loaded, read, canLoadMore: read.length >= gap, isOld: loaded.isOld || next.isOld };
    } catch (error) {
      if (!loaded.unread.length) {
        throw error;
      }
      return { ...loaded, canLoadMore: this.canLoadMore() };
    }
  }

  private show({ unread, read, canLoadMore }: Loaded, isFirst: boolean): void {
    this.unreadCount += unread.length;
    this.readCount += read.length;
    const known = isFirst ? [] : this.notifications();
    // What is new on the site has moved the others into the next page.
    const added = [...unread, ...read].filter(({ id }) => !known.some((other) => other.id === id));
    this.notifications.set([...known, ...added.map((notification) => this.formatText(notification))]);
    this.canLoadMore.set(canLoadMore);
  }

  private async markNotificationsAsRead(unread: readonly SiteNotification[]): Promise<void> {
    if (unread.length) {
      await this.provider.markNotificationsRead(
        unread.map(({ id }) => id),
        this.siteId,
      );
      this.events.trigger(READ_CHANGED_EVENT, {}, this.siteId);
    }
  }

  private formatText(notification: SiteNotification): SiteNotification {
    const text = notification.mobiletext.replace(DRAWN_LINE, '');
    return { ...notification, mobiletext: this.textUtils.replaceNewLines(text, '<br>') };
  }
}
