import { NgComponentOutlet } from '@angular/common';
import { Component, OnInit, computed, inject, input, linkedSignal } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { type CoreEarlierPage, CoreNavController } from '@core/navigation/nav-controller';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreIonTabComponent, CoreIonTabsComponent } from '../ion-tabs/ion-tabs';
import { CoreMainMenuDelegate } from '../mainmenu-delegate.service';
import type { CoreMainMenuEntry } from '../mainmenu.records';
import { CoreMainMenuProvider } from '../mainmenu.service';
import { CoreLateNotice } from '../unsent-notice/late-notice.service';

/** What a tab shows first: its own page, or what was open there before a reload. */
interface TabStart {
  readonly page: CorePageName;
  readonly params?: CorePageParams;
  readonly earlier: readonly CoreEarlierPage[];
}

interface MenuTab {
  readonly entry: CoreMainMenuEntry;
  readonly start: TabStart;
}

const MORE_PAGE = 'CoreMainMenuMorePage';

/** The page that a signed-in site opens on. */
@Component({
  selector: 'page-core-mainmenu',
  imports: [CoreIonTabComponent, CoreIonTabsComponent, CoreTranslatePipe, NgComponentOutlet],
  templateUrl: './menu.page.html',
})
export class CoreMainMenuPage implements OnInit {
  /** A page to show at once. */
  readonly redirectPage = input<CorePageName>();
  readonly redirectParams = input<CorePageParams>();
  /** Where the user goes back to from there. */
  readonly earlierPages = input<readonly CoreEarlierPage[]>([]);

  private readonly sites = inject(CoreSitesProvider);
  private readonly delegate = inject(CoreMainMenuDelegate);
  private readonly nav = inject(CoreNavController);

  protected readonly showTabs = this.sites.isLoggedIn();
  protected readonly unsentNotice = inject(CoreLateNotice).component;
  protected readonly more = computed(() => this.startWith(MORE_PAGE));

  /** Nothing until the handlers are known. */
  protected readonly tabs = linkedSignal<readonly CoreMainMenuEntry[] | undefined, readonly MenuTab[] | undefined>({
    source: () => (this.delegate.areHandlersLoaded() ? this.delegate.getHandlers()() : undefined),
    computation: (entries, previous) => (entries ? this.makeTabs(entries, previous?.value) : previous?.value),
  });

  /** That of the page to show, which may be the hidden one before the others; else the user's home. */
  protected readonly initialTab = computed(() => {
    const tabs = this.tabs() ?? [];
    const wanted = this.wantedTab();
    if (wanted) {
      return [...tabs.map(({ entry }) => entry.page), MORE_PAGE].indexOf(wanted) + 1;
    }
    const home = this.delegate.getHome();
    return Math.max(
      0,
      tabs.findIndex(({ entry }) => entry.name === home?.name),
    );
  });

  async ngOnInit(): Promise<void> {
    if (!this.showTabs) {
      await this.nav.setRoot('CoreLoginInitPage');
    }
  }

  /** An entry that was there before keeps its tab, and with it the pages opened there. */
  private makeTabs(entries: readonly CoreMainMenuEntry[], known?: readonly MenuTab[]): MenuTab[] {
    return entries.slice(0, CoreMainMenuProvider.NUM_MAIN_HANDLERS).map((entry) => {
      const { page, pageParams: params } = entry;
      const start = known ? { page, params, earlier: [] } : this.startWith(page, params);
      return known?.find((tab) => isSame(tab.entry, entry)) ?? { entry, start };
    });
  }

  private startWith(page: CorePageName, params?: CorePageParams): TabStart {
    const [earlier, redirectPage] = [this.earlierPages(), this.redirectPage()];
    if (!redirectPage || page !== this.wantedTab()) {
      return { page, params, earlier: [] };
    }
    const own = earlier.length ? {} : params;
    return { page: redirectPage, params: { ...own, ...this.redirectParams() }, earlier };
  }

  /** The first page of the tab in which the page to show was opened. */
  private wantedTab(): CorePageName | undefined {
    return this.earlierPages().at(0)?.name ?? this.redirectPage();
  }
}

function isSame(one: CoreMainMenuEntry, other: CoreMainMenuEntry): boolean {
  return one.title === other.title && one.icon === other.icon;
}
