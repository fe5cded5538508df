import { Injectable, inject } from '@angular/core';
import { CoreIcons } from '@core/components/icon-sets/icons.service';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreStoredSites } from '@core/sites/stored-sites.service';

const MAIN_MENU = 'CoreMainMenuPage';

/** Milliseconds that a stored redirect holds. */
export const REDIRECT_AGE = 20_000;

/** Milliseconds after which the user should see that the app is at work. */
const MOMENT = 500;
/** The page of a visitor has all it needs. So they soon have what a start without a network needs, too. */
const VISITORS_HEAD_START = 300;

/** Chooses the first real screen: the main menu for who is signed in, else where that begins. */
@Injectable({ providedIn: 'root' })
export class CoreFirstPage {
  private readonly app = inject(CoreAppProvider);
  private readonly icons = inject(CoreIcons);
  private readonly init = inject(CoreInitDelegate);
  private readonly menu = inject(CoreMainMenuDelegate);
  private readonly pages = inject(CorePageRegistry);
  private readonly sites = inject(CoreSitesProvider);
  private readonly stored = inject(CoreStoredSites);
  private choice?: Promise<CorePageName>;
  private prepared?: CorePageName;
  private isForVisitor = false;

  /** Set when it was known before the app was drawn, so that nothing else is drawn first. */
  get name(): CorePageName | undefined {
    return this.prepared;
  }

  /** Waits a moment for the choice. What takes longer, such as an upgrade, is left to the init page. */
  async prepare(): Promise<void> {
    const { page, timemodified } = this.app.getRedirect();
    // Each page that is closed leaves one. Only after a reload it still counts, and the init page follows it.
    if (!page || !(Date.now() - timemodified < REDIRECT_AGE)) {
      await Promise.race([this.load(), new Promise((resolve) => setTimeout(resolve, MOMENT))]);
    }
  }

  /** Whoever asks while the choice is made gets the same one. */
  choose(): Promise<CorePageName> {
    return (this.choice ??= this.find().finally(() => (this.choice = undefined)));
  }

  /** Called once it has opened, or the page to which a redirect leads. */
  shown(): void {
    this.init.firstPageShown(this.isForVisitor ? VISITORS_HEAD_START : undefined);
  }

  private async load(): Promise<void> {
    try {
      this.prepareMenu().catch(() => undefined);
      const name = await this.choose();
      const menuParts = name === MAIN_MENU ? [this.menu.loadHome(), this.icons.load()] : [];
      await Promise.all([this.pages.load(name), ...menuParts]);
      this.prepared = name;
    } catch {
      // The init page fails in the same way, and tells the user.
    }
  }

  /** While the account of the last session is being opened, the browser has time for the code of its menu. */
  private async prepareMenu(): Promise<void> {
    if (await this.stored.hadSession()) {
      await Promise.all([this.pages.load(MAIN_MENU), this.icons.load()]);
    }
  }

  private async find(): Promise<CorePageName> {
    await this.init.ready();
    if (this.sites.getCurrentSite()?.isLoggedOut()) {
      await this.sites.logout();
    }
    if (this.sites.isLoggedIn()) {
      return MAIN_MENU;
    }
    this.isForVisitor = !(await this.sites.hasSites());
    return this.isForVisitor ? 'CoreLoginSitePage' : 'CoreLoginSitesPage';
  }
}
