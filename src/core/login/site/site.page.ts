import { Component, inject, signal } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigConstants, type CoreDemoSite } from '@core/services/config-constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreLoginHelperProvider } from '../login-helper.service';

/** The first sign-in screen. It checks the site of this build and leads on to the credentials. */
@Component({
  selector: 'page-core-login-site',
  imports: [CoreTranslatePipe, IonButton, IonContent],
  templateUrl: './site.page.html',
  styleUrl: './site.page.scss',
})
export class CoreLoginSitePage {
  private readonly navigation = inject(CoreNavigation);
  private readonly app = inject(CoreAppProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly constants = inject(CoreConfigConstants).values;

  protected readonly nav = inject(CoreNavController);
  protected readonly appName = this.app.getName();
  /** Only when there are several. */
  protected readonly fixedSites = this.constants.sites.length > 1 ? this.constants.sites : [];
  protected readonly displayAsButtons = this.fixedSites.length > 0 && this.constants.multisitesdisplay === 'buttons';
  protected readonly siteUrl = signal(this.constants.sites[0]?.url ?? '');

  readonly connect = action(async (address: string) => {
    this.app.closeKeyboard();
    if (!address) {
      await this.domUtils.showErrorModal('core.login.siteurlrequired', true);
      return;
    }
    if (!this.app.isOnline()) {
      await this.domUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    const demo = this.sites.getDemoSiteData(address);
    const loading = this.domUtils.showModalLoading();
    try {
      if (demo) {
        await this.signIn(demo);
      } else {
        await this.loginHelper.goToCredentials(await this.sites.checkSite(address));
      }
    } catch (error) {
      void (demo ? this.loginHelper.treatUserTokenError(demo.url, error) : this.showLoginIssue(address, error));
    } finally {
      loading.dismiss();
    }
  });

  async showHelp(): Promise<void> {
    await this.navigation.openModal('CoreLoginSiteHelpPage');
  }

  async showLoginIssue(siteUrl: string, error: unknown): Promise<void> {
    const { error: issue, kind } = error instanceof CoreError ? error : {};
    const isMaintenance = kind === 'maintenance';
    await this.navigation.openModal('CoreLoginSiteErrorPage', { siteUrl, issue, isMaintenance });
  }

  private async signIn({ url, username, password }: CoreDemoSite): Promise<void> {
    const { siteUrl, token, privateToken } = await this.sites.getUserToken(url, username, password);
    await this.sites.newSite(siteUrl, token, privateToken);
    await this.loginHelper.goToSiteInitialPage();
  }
}
