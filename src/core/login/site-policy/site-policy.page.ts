import { Component, OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreAfterSignIn } from '../after-sign-in.service';
import { CoreLoginHelperProvider } from '../login-helper.service';

/** Addresses of pages, which a frame shows, in contrast to files such as a PDF. */
const PAGE = /(\/[^./]*|\.(html?|php))$/i;

/** The site answers nothing more until the user accepts its policy. */
@Component({
  selector: 'page-core-login-site-policy',
  imports: [
    CoreIframeComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './site-policy.page.html',
  styleUrl: './site-policy.page.scss',
})
export class CoreLoginSitePolicyPage implements OnInit {
  /** The page to open once the policy is accepted, in place of the site's initial page. */
  readonly pageName = input<CorePageName>();
  readonly pageParams = input<CorePageParams>();
  /** An address of the site to open then. */
  readonly urlToOpen = input<string>();

  private readonly sites = inject(CoreSitesProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly afterSignIn = inject(CoreAfterSignIn);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  protected readonly policyLoaded = signal(false);
  protected readonly sitePolicy = signal('');
  protected readonly showInline = computed(() => {
    const address = this.sitePolicy();
    return address.startsWith(location.protocol) && URL.canParse(address) && PAGE.test(new URL(address).pathname);
  });

  async ngOnInit(): Promise<void> {
    const site = this.sites.getCurrentSite();
    // The policy may be newer than what is stored of the site.
    const config = site && (await this.sites.getSiteConfig(site).catch(() => undefined));
    this.sitePolicy.set((config ?? site?.getStoredConfig())?.['sitepolicy'] ?? '');
    this.policyLoaded.set(true);
  }

  readonly accept = action(async () => {
    try {
      const site = await this.sites.getSite();
      await site.write('core_site_mark_policy_accepted', {});
      if (this.sites.isCurrentSite(site)) {
        await this.afterSignIn.goOn(
          { pageName: this.pageName(), pageParams: this.pageParams(), urlToOpen: this.urlToOpen() },
          site.getInfo()?.username,
        );
      }
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.login.errorpolicy', true);
    }
  });

  readonly cancel = action(async () => {
    await this.loginHelper.leaveSite();
  });
}
