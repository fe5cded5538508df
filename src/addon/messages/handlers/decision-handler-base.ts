import { computed, inject, signal } from '@angular/core';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonMessagesProvider } from '../messages.service';

export interface AddonMessagesButton {
  readonly icon: string;
  /** Translation key. */
  readonly title: string;
  readonly class: string;
}

/**
 * A button on the profile of another user, for something that the user has decided about them or not. There is one list
 * of such buttons in the app, that of the profile which shows.
 */
export abstract class AddonMessagesDecisionHandlerBase implements CoreUserProfileHandler {
  abstract readonly name: string;
  abstract readonly priority: number;
  readonly type = 'action';

  /** What the button looks like before the decision, and after it. */
  protected abstract readonly buttons: readonly [AddonMessagesButton, AddonMessagesButton];

  protected readonly domUtils = inject(CoreDomUtilsProvider);
  protected readonly messages = inject(AddonMessagesProvider);
  private readonly sites = inject(CoreSitesProvider);

  private userId?: number;
  /** Missing while it is not known. */
  private readonly isDecided = signal<boolean | undefined>(undefined);
  private readonly spinner = signal(false);

  constructor() {
    inject(CoreEventsProvider).on(
      AddonMessagesProvider.CONTACT_CHANGED_EVENT,
      ({ userId }) => userId === this.userId && this.checkButton(userId),
    );
  }

  isEnabled(): Promise<boolean> {
    return this.messages.isPluginEnabled();
  }

  isEnabledForUser({ id }: CoreUserProfile): boolean {
    return id !== this.sites.getCurrentSiteUserId();
  }

  getDisplayData({ id }: CoreUserProfile): CoreUserProfileDisplayData {
    if (id !== this.userId) {
      this.isDecided.set(undefined);
      this.userId = id;
    }
    void this.checkButton(id);
    const button = computed(() => this.buttons[Number(this.isDecided() ?? false)]);
    return {
      icon: computed(() => button().icon),
      title: computed(() => button().title),
      class: computed(() => button().class),
      hidden: computed(() => this.isDecided() === undefined),
      spinner: this.spinner,
      action: () => this.change(id),
    };
  }

  protected abstract find(userId: number): Promise<boolean>;

  /** May ask the user first. */
  protected abstract decide(userId: number, isDecided: boolean): Promise<void>;

  private async change(userId: number): Promise<void> {
    this.spinner.set(true);
    try {
      await this.decide(userId, !this.isDecided());
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.error', true);
    }
    await this.checkButton(userId);
  }

  private async checkButton(userId: number): Promise<void> {
    this.spinner.set(true);
    const isDecided = await this.find(userId).catch(() => undefined);
    if (userId === this.userId) {
      this.isDecided.set(isDecided);
      this.spinner.set(false);
    }
  }
}
