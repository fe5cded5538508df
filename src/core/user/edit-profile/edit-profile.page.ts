import { Component, inject, input, linkedSignal } from '@angular/core';
import type { SiteAnswer } from '@contract/functions';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreUserProfile, EditProfileData } from '../user.records';
import { CoreUserProvider } from '../user.service';

/** Lets users change their own name, e-mail address and phone number. */
@Component({
  selector: 'page-editprofile',
  imports: [
    CoreCloseButtonComponent,
    CoreInputErrorsComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit-profile.page.html',
})
export class EditprofilePage {
  /** The user's own profile. */
  readonly user = input<CoreUserProfile>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly modal = inject(CoreModal);
  private readonly sites = inject(CoreSitesProvider);
  private readonly users = inject(CoreUserProvider);

  protected readonly editUser = linkedSignal(() => this.cloneUser(this.user()));

  protected readonly close = action(() => this.modal.close());

  protected readonly updateProfile = action(async (data: EditProfileData) => {
    const loading = this.domUtils.showModalLoading('core.user.updatingprofile', true);
    try {
      const { success, message } = await this.send(data).finally(() => loading.dismiss());
      if (success) {
        // The new name shows everywhere as soon as the site's information was read again.
        void this.sites.loadSite(this.sites.getCurrentSiteId());
      }
      await this.domUtils.showAlert('', message);
      if (success) {
        await this.modal.close();
      }
    } catch (error) {
      await this.domUtils.showErrorModal(error);
    }
  });

  protected change(changes: Partial<EditProfileData>): void {
    this.editUser.update((data) => data && { ...data, ...changes });
  }

  /** The site stores city and address along with the rest, and the profile shown may be an old copy. */
  private async send(data: EditProfileData): Promise<SiteAnswer<'core_user_update_profile'>> {
    await this.users.invalidateUserCache(data.userid);
    const user = await this.users.getProfile(data.userid);
    return this.users.updateUserProfile({ ...data, city: user.city, address: readField(user, 'Address') });
  }

  private cloneUser(user?: CoreUserProfile): EditProfileData | undefined {
    const info = this.sites.getCurrentSite()?.getInfo();
    if (!user || !info) {
      return undefined;
    }
    const { firstname, lastname } = info;
    const { id: userid, email, city } = user;
    const [phone, address] = [readField(user, 'Contact'), readField(user, 'Address')];
    return { firstname, lastname, email, phone, city, address, userid };
  }
}

function readField({ customfields }: CoreUserProfile, name: string): string {
  return customfields.findLast(({ shortname }) => shortname === name)?.value ?? '';
}
