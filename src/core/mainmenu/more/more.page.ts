/*
 * Gathers what the More page draws and logs the user out by deleting the account. The menu entries
 * are computed from the delegate's signals, while the user and the site's links are read by
 * `loadSiteInfo`, once at the start and again when the language or the site changes. Logging out
 * runs in a fixed order: the questions, then `forget` behind a loading screen, then `leave`, which
 * replaces the root page.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDeleteQuestion } from '@core/login/delete-question.service';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { CoreMainMenuDelegate } from '../mainmenu-delegate.service';
import type { CoreMainMenuCustomItem } from '../mainmenu.records';
import { CoreMainMenuProvider } from '../mainmenu.service';

/** The user, what found no place in the tab bar, and the way out. */
@Component({
  selector: 'page-core-mainmenu-more',
  imports: [
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonContent,
    IonSpinner,
  ],
  templateUrl: './more.page.html',
})
export class CoreMainMenuMorePage {
  private readonly sites = inject(CoreSitesProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly menu = inject(CoreMainMenuProvider);
  private readonly delegate = inject(CoreMainMenuDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly deleteQuestion = inject(CoreDeleteQuestion);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly pages = inject(CorePageRegistry);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreMainMenuMorePage');

  protected readonly nav = inject(CoreNavController);
  protected readonly hasSettingsPage = this.pages.has('CoreSettingsListPage');
  protected readonly siteInfo = signal(this.sites.getCurrentSite()?.getInfo());
  protected readonly customItems = signal<readonly CoreMainMenuCustomItem[]>([]);
  /**
   * Takes up where the tab bar ends: of six entries the fifth and sixth are rows, and with four or
   * fewer there are none. The menu page cuts the same list at the same constant; with different
   * limits an entry would show twice or nowhere.
   */
  protected readonly handlers = computed(() =>
    this.delegate.getHandlers()().slice(CoreMainMenuProvider.NUM_MAIN_HANDLERS),
  );
  protected readonly handlersLoaded = computed(() => this.delegate.areHandlersLoaded());

  constructor() {
    // A change of language matters whatever the site, while updates are heard only for the site
    // that is current when the page is made.
    const observers = [
      this.events.on(CoreEventsProvider.LANGUAGE_CHANGED, () => this.loadSiteInfo()),
      this.events.on(CoreEventsProvider.SITE_UPDATED, () => this.loadSiteInfo(), this.sites.getCurrentSiteId()),
    ];
    // Without this the events would go on calling `loadSiteInfo` for a page that is gone. `inject`
    // works here because the constructor is an injection context.
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));
    void this.loadSiteInfo();
  }

  /** Forgets the account: this build asks for name and password again at the next start. */
  protected readonly logout = action(async () => {
    // Read once before the first question, so that the question and the deletion are about the
    // same account however long the answers take.
    const siteId = this.sites.getCurrentSiteId();
    // Open pages may send what was typed there. So they are asked last.
    if (!(await this.deleteQuestion.isConfirmed(siteId)) || !(await this.navigation.rootStack().canLeave())) {
      return;
    }
    // Until the last file is gone nothing else of the account may open.
    const loading = this.domUtils.showModalLoading();
    // `forget` may still reject, for example while it leads to the next page. The `finally` takes
    // the loading screen away in that case too.
    try {
      await this.forget(siteId);
    } finally {
      loading.dismiss();
    }
  });

  private async forget(siteId: string): Promise<void> {
    try {
      // The order matters on failure: if the deletion throws, `logout` is skipped and the error is
      // shown before anything else happens.
      await this.sites.deleteSite(siteId);
      await this.sites.logout();
    } catch (error) {
      this.logger.error(`Error deleting site ${siteId}`, error);
      await this.domUtils.showErrorModalDefault(error, 'core.login.errordeletesite', true);
    }
    // Checked after success and failure alike. With no current site the menu has nothing left to
    // stand on, so the user is led out even after an error; while a site is still current, the
    // page stays and logging out can be tried again.
    if (!this.sites.getCurrentSite()) {
      await this.leave();
    }
  }

  private async loadSiteInfo(): Promise<void> {
    const site = this.sites.getCurrentSite();
    if (site) {
      // Set before the wait below, so that the user's details don't have to wait for the links.
      this.siteInfo.set(site.getInfo());
      this.customItems.set(await this.menu.getCustomMenuItems());
    }
  }

  /**
   * Works on the root stack, because `nav` belongs to the tab that holds this page: a new root
   * there would leave the menu around it. `hasSites` is asked after the deletion, so the account
   * just removed does not count.
   */
  private async leave(): Promise<void> {
    if (await this.sites.hasSites()) {
      await this.navigation.rootStack().setRoot('CoreLoginSitesPage');
    } else {
      await this.loginHelper.goToAddSite(true);
    }
  }
}
