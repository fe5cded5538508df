import { Component, type OnInit, computed, inject, linkedSignal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCheckedDirective } from '@core/directives/checked';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CorePreferenceChanges } from '@core/settings/preferences/preference-changes';
import { CorePreferenceGroupComponent } from '@core/settings/preferences/preference-group';
import { CoreUserProvider } from '@core/user/user.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonMessagesProvider } from '../messages.service';

/** Who may write to the user, and in which way they hear of it. */
@Component({
  selector: 'page-addon-messages-settings',
  imports: [
    CoreCheckedDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CorePreferenceGroupComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  template: `
    <core-page-header>{{ 'addon.messages.messagepreferences' | translate }}</core-page-header>
    <ion-content>
      <core-refresher [disabled]="!preferences.loaded()" (pulled)="refreshPreferences($event)" />
      <core-loading placeholder="rows" [hideUntil]="preferences.loaded()" [reading]="preferences.reading">
        <div class="core-column">
          <div class="core-group">
            <label class="core-row">
              <span class="core-row-text">{{ 'addon.messages.blocknoncontacts' | translate }}</span>
              <input
                #toggle
                type="checkbox"
                role="switch"
                [coreChecked]="blockNonContactsState()"
                [disabled]="blockNonContacts.running()"
                (change)="blockNonContacts(toggle.checked)"
              />
            </label>
          </div>
          @for (kind of kinds(); track kind.displayname) {
            <core-preference-group
              [title]="kind.displayname"
              [rows]="kind.rows"
              [disabled]="!!preferences.value()?.disableall"
              [changes]="changes"
            />
          }
        </div>
      </core-loading>
    </ion-content>
  `,
})
export class AddonMessagesSettingsPage implements OnInit {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly provider = inject(AddonMessagesProvider);
  private readonly users = inject(CoreUserProvider);

  protected readonly preferences = new CoreContent(
    () => this.provider.getMessagePreferences(),
    undefined,
    'core.errorloadingcontent',
  );
  protected readonly changes = new CorePreferenceChanges(
    (siteId) => this.provider.invalidateMessagePreferences(siteId),
    (siteId) => this.provider.getMessagePreferences(siteId),
    // What was known before the change would switch it back.
    () => this.preferences.reading.againQuietly(),
  );
  protected readonly blockNonContactsState = linkedSignal(() => this.preferences.value()?.blocknoncontacts ?? false);
  protected readonly kinds = computed(() =>
    (this.preferences.value()?.components ?? []).flatMap(({ notifications }) =>
      notifications.map((notification) => ({
        displayname: notification.displayname,
        rows: notification.processors.map((currentProcessor) => ({
          label: currentProcessor.displayname,
          notification: { ...notification, currentProcessor },
        })),
      })),
    ),
  );

  /** The settings of notifications switch off those of messages, too. */
  async ngOnInit(): Promise<void> {
    await this.changes.waitForEarlier(this.preferences.reading);
    await this.provider.invalidateMessagePreferences().catch(() => undefined);
    await this.preferences.load();
  }

  protected refreshPreferences(refresher: CoreRefresher): Promise<void> {
    return this.preferences.refresh(refresher, () => this.provider.invalidateMessagePreferences());
  }

  protected readonly blockNonContacts = action(async (block: boolean) => {
    this.blockNonContactsState.set(block);
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.changes.send((siteId) =>
        this.users.updateUserPreference('message_blocknoncontacts', block ? 1 : 0, siteId),
      );
    } catch (error) {
      this.blockNonContactsState.set(!block);
      void this.domUtils.showErrorModal(error);
    } finally {
      loading.dismiss();
    }
  });
}
