/*
 * Lets the base class show and switch whether a user is blocked: find reads the state, decide
 * changes it, and the base reads it anew afterwards, even when decide has failed.
 */
import { inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type AddonMessagesButton, AddonMessagesDecisionHandlerBase } from './decision-handler-base';

/** Blocks the user of the profile, whose messages the site then refuses, or lets them write again. */
export class AddonMessagesBlockContactUserHandler extends AddonMessagesDecisionHandlerBase {
  readonly name = 'AddonMessages:blockContact';
  readonly priority = 600;

  /**
   * Order matters: find answering false shows the first, to block, and true the second.
   */
  protected readonly buttons: readonly [AddonMessagesButton, AddonMessagesButton] = [
    { icon: 'close-circle', title: 'addon.messages.blockcontact', class: 'addon-messages-blockcontact-handler' },
    {
      icon: 'checkmark-circle',
      title: 'addon.messages.unblockcontact',
      class: 'addon-messages-unblockcontact-handler',
    },
  ];

  private readonly lang = inject(CoreLangProvider);

  protected find(userId: number): Promise<boolean> {
    return this.messages.isBlocked(userId);
  }

  /**
   * For a user not yet blocked the base passes true, the opposite of what find gave.
   */
  protected async decide(userId: number, isBlocked: boolean): Promise<void> {
    if (isBlocked) {
      // Asked before blocking only; a rejection skips the call below.
      const title = this.lang.instant('addon.messages.blockcontact');
      await this.domUtils.showConfirm(this.lang.instant('addon.messages.blockcontactconfirm'), title, title);
      await this.messages.blockContact(userId);
    } else {
      await this.messages.unblockContact(userId);
    }
  }
}
