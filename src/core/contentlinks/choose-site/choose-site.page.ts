import { Component, type OnInit, inject, input, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreSiteListComponent } from '@core/components/site-list';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { type CoreSiteListEntry, CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreContentLinksDelegate } from '../content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '../content-links-helper.service';
import type { CoreContentLinksAction } from '../content-links.records';

/** Asks in which of several accounts a link opens. */
@Component({
  selector: 'page-core-content-links-choose-site',
  imports: [
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSiteListComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './choose-site.page.html',
  styleUrl: './choose-site.page.scss',
})
export class CoreContentLinksChooseSitePage implements OnInit {
  readonly url = input<string>();

  private readonly delegate = inject(CoreContentLinksDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly sitesProvider = inject(CoreSitesProvider);
  private action?: CoreContentLinksAction;

  protected readonly sites = signal<readonly CoreSiteListEntry[]>([]);
  protected readonly loaded = signal(false);

  async ngOnInit(): Promise<void> {
    const url = this.url();
    if (!url) {
      await this.leave();
      return;
    }
    try {
      this.action = this.linksHelper.getFirstValidAction(await this.delegate.getActionsFor(url));
      this.sites.set(this.action ? await this.sitesProvider.getSites(this.action.sites) : []);
    } catch {
      // Without a list there is nothing to choose from either.
    }
    this.loaded.set(true);
    if (!this.sites().length) {
      void this.domUtils.showErrorModal('core.contentlinks.errornosites', true);
      await this.leave();
    }
  }

  protected readonly choose = action(async (siteId: string) => {
    try {
      await this.action?.action(siteId, this.navCtrl);
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  });

  protected readonly leave = action(async () => {
    await this.loginHelper.leaveSite();
  });
}
