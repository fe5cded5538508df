import { Injectable, Signal, inject, signal } from '@angular/core';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreMainMenuEntry, CoreMainMenuHandler } from './mainmenu.records';

/** The entries of the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuDelegate extends CoreDelegateBase<CoreMainMenuHandler> {
  private readonly entries = signal<readonly CoreMainMenuEntry[]>([]);
  private readonly pages = inject(CorePageRegistry);

  constructor() {
    super('CoreMainMenuDelegate', true);
    void this.whenLoaded();
  }

  /** What the current site enables, in the order of the menu. */
  getHandlers(): Signal<readonly CoreMainMenuEntry[]> {
    return this.entries;
  }

  /** Whether `getHandlers` is already the list of the current site. */
  areHandlersLoaded(): boolean {
    return this.loaded();
  }

  /** Where the user begins, as the site has it. */
  getHome(): CoreMainMenuEntry | undefined {
    const home = this.sites.getCurrentSite()?.getInfo()?.userhomepage === 0 ? 'CoreSiteHome' : 'CoreCourses';
    return this.entries().find(({ name }) => name === home) ?? this.entries().at(0);
  }

  /** Has the code of that page here, so that it is drawn together with the menu. What it shows is read meanwhile. */
  async loadHome(): Promise<void> {
    await this.whenLoaded();
    const home = this.getHome();
    if (home) {
      await this.pages.prepare(home.page, home.pageParams);
    }
  }

  protected override handlersChanged(): void {
    const entries = [...this.enabledHandlers().values()].map((handler) =>
      Object.assign(handler.getDisplayData(), { name: handler.name, priority: handler.priority }),
    );
    this.entries.set(entries.sort((one, other) => other.priority - one.priority));
  }
}
