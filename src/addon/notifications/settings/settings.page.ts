import { Component, type OnInit, computed, inject, signal } from '@angular/core';
import type { NotificationPreferences } from '@contract/notifications';
import {
  AddonMessageOutputDelegate,
  type AddonMessageOutputDisplayData,
} from '@addon/messageoutput/messageoutput-delegate.service';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreCheckedDirective } from '@core/directives/checked';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CorePreferenceChanges } from '@core/settings/preferences/preference-changes';
import { CorePreferenceGroupComponent } from '@core/settings/preferences/preference-group';
import { CoreSettingsHelperProvider } from '@core/settings/settings-helper.service';
import { CoreUserProvider } from '@core/user/user.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonNotificationsProvider } from '../notifications.service';

const { SETTINGS_NOTIFICATION_SOUND } = CoreConstants;
const FIRST_CHOICE = 'pushlane';

/** What the user wants to hear of, and in which way. */
@Component({
  selector: 'page-addon-notifications-settings',
  imports: [
    CoreCheckedDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CorePreferenceGroupComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './settings.page.html',
  styleUrl: './settings.page.scss',
})
export class AddonNotificationsSettingsPage implements OnInit {
  private readonly app = inject(CoreAppProvider);
  private readonly config = inject(CoreConfigProvider);
  private readonly delegate = inject(AddonMessageOutputDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly localNotifications = inject(CoreLocalNotificationsProvider);
  private readonly nav = inject(CoreNavController);
  private readonly provider = inject(AddonNotificationsProvider);
  private readonly settingsHelper = inject(CoreSettingsHelperProvider);
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  private readonly users = inject(CoreUserProvider);

  /** What is read again is for the next time that the page opens. The open one shows what the user has switched. */
  protected readonly changes = new CorePreferenceChanges(
    (siteId) => this.provider.invalidateNotificationPreferences(siteId),
    (siteId) => this.provider.getNotificationPreferences(siteId),
    (siteId, hasFailed) => (hasFailed ? this.reading.againQuietly() : this.provider.getNotificationPreferences(siteId)),
  );
  protected readonly notifPrefsEnabled = this.provider.isNotificationPreferencesEnabled();
  protected readonly reading = new CoreReading(() => this.fetchPreferences());
  protected readonly preferences = signal<NotificationPreferences | undefined>(undefined);
  protected readonly preferencesLoaded = signal(!this.notifPrefsEnabled);
  protected readonly disabled = signal(false);
  protected readonly processorHandlers = signal<readonly AddonMessageOutputDisplayData[]>([]);
  protected readonly currentProcessor = signal('');
  protected readonly components = computed(() =>
    this.settingsHelper
      .getProcessorComponents(this.currentProcessor(), this.preferences()?.components ?? [])
      .map(({ displayname, notifications }) => ({
        displayname,
        // Each processor has records of its own.
        rows: notifications.map((notification) => ({
          label: notification.displayname,
          notification: { ...notification },
        })),
      })),
  );

  protected readonly canChangeSound = computed(() => this.localNotifications.isAvailable() && !this.app.isDesktop());
  /** Missing until it was read. */
  protected readonly notificationSound = signal<boolean | undefined>(undefined);
  /** The browser asks the user only after a tap. */
  protected readonly mustAllow = computed(
    () => this.localNotifications.isAvailable() && !this.localNotifications.isAllowed(),
  );

  async ngOnInit(): Promise<void> {
    const reading = this.config.get(SETTINGS_NOTIFICATION_SOUND, 1);
    void reading.then((sound) => this.notificationSound.update((chosen) => chosen ?? Boolean(sound)));
    if (this.notifPrefsEnabled) {
      await this.changes.waitForEarlier(this.reading);
      await this.fetchPreferences();
      this.preferencesLoaded.set(true);
    }
  }

  protected async refreshPreferences(refresher: CoreRefresher): Promise<void> {
    await this.provider.invalidateNotificationPreferences().catch(() => undefined);
    await this.fetchPreferences();
    await refresher.complete();
  }

  protected readonly disableAll = action(async (disable: boolean) => {
    this.disabled.set(disable);
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.changes.send((siteId) => this.users.updateUserPreferences([], disable, siteId));
    } catch (error) {
      this.disabled.set(!disable);
      void this.domUtils.showErrorModal(error);
    } finally {
      loading.dismiss();
    }
  });

  protected readonly allow = action(() => this.localNotifications.allow());

  protected async changeNotificationSound(enabled: boolean): Promise<void> {
    this.notificationSound.set(enabled);
    await this.config.set(SETTINGS_NOTIFICATION_SOUND, Number(enabled)).catch(() => undefined);
    this.events.trigger(CoreEventsProvider.NOTIFICATION_SOUND_CHANGED, { enabled });
    this.localNotifications.rescheduleAll();
  }

  /** Over both panes, where there are two. */
  protected readonly openExtraPreferences = action(({ page, pageParams }: AddonMessageOutputDisplayData) =>
    (this.splitView?.getMasterNav() ?? this.nav).push(page, pageParams),
  );

  private async fetchPreferences(isWanted = () => true): Promise<void> {
    try {
      const preferences = await this.reading.knownFirst(
        () => this.provider.getNotificationPreferences(),
        () => this.fetchPreferences(() => !this.changes.haveBegun),
      );
      const { processors } = preferences;
      const chosen = this.settingsHelper.getProcessor(processors, this.currentProcessor() || FIRST_CHOICE);
      if (!chosen) {
        throw new CoreError('local', this.lang.instant('addon.notifications.noprocessor'));
      }
      await this.delegate.whenLoaded();
      if (!isWanted()) {
        return;
      }
      this.reading.succeeded();
      this.currentProcessor.set(chosen.name);
      this.disabled.set(preferences.disableall);
      this.preferences.set(preferences);
      const supported = processors.filter(
        ({ name, hassettings }) => hassettings && this.delegate.hasHandler(name, true),
      );
      this.processorHandlers.set(supported.map((processor) => this.delegate.getDisplayData(processor)));
    } catch (error) {
      this.reading.failed(error, 'core.errorloadingcontent');
    }
  }
}
