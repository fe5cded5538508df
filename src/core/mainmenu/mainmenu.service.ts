import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readCustomMenuItems } from './custom-menu-items';
import type { CoreMainMenuCustomItem } from './mainmenu.records';

@Injectable({ providedIn: 'root' })
export class CoreMainMenuProvider {
  /** So many handlers get a tab; the others stand on the More page. */
  static readonly NUM_MAIN_HANDLERS = 4;

  private readonly sites = inject(CoreSitesProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly config = inject(CoreConfigConstants);

  /** The links that the site's administrator has added, with their labels in the current language. */
  async getCustomMenuItems(siteId?: string): Promise<CoreMainMenuCustomItem[]> {
    const site = await this.sites.getSite(siteId);
    const stored: unknown = site.getStoredConfig('tool_mobile_custommenuitems');
    if (typeof stored !== 'string') {
      return [];
    }
    return readCustomMenuItems(stored, await this.lang.getCurrentLanguage(), this.config.values.default_lang || 'en');
  }
}
