/*
 * Gives the base class its question, whether the user is a contact, and the calls that change the
 * answer; the base runs decide on a tap, then find again.
 */
import { inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { type AddonMessagesButton, AddonMessagesDecisionHandlerBase } from './decision-handler-base';

/** Makes the user of the profile a contact, or takes them out of the contacts. */
export class AddonMessagesAddContactUserHandler extends AddonMessagesDecisionHandlerBase {
  readonly name = 'AddonMessages:addContact';
  readonly priority = 800;

  /**
   * The base picks by the answer of find: false takes the first, true the second.
   */
  protected readonly buttons: readonly [AddonMessagesButton, AddonMessagesButton] = [
    { icon: 'add', title: 'addon.messages.addcontact', class: 'addon-messages-addcontact-handler' },
    { icon: 'remove', title: 'addon.messages.removecontact', class: 'addon-messages-removecontact-handler' },
  ];

  private readonly lang = inject(CoreLangProvider);

  protected find(userId: number): Promise<boolean> {
    return this.messages.isContact(userId);
  }

  /**
   * Gets the state wanted, not the present one: a tap on a contact passes false.
   */
  protected async decide(userId: number, isContact: boolean): Promise<void> {
    if (isContact) {
      await this.messages.addContact(userId);
    } else {
      // If the confirmation rejects, nothing is removed and the base handles the error.
      const title = this.lang.instant('addon.messages.removecontact');
      await this.domUtils.showConfirm(this.lang.instant('addon.messages.removecontactconfirm'), title, title);
      await this.messages.removeContact(userId);
    }
  }
}
