/*
 * Lets a link to an activity open in the app when its type comes from a plug-in. For an address
 * the handler waits for the module handlers, takes the type out of the address and asks whether a
 * plug-in handles it. One instance is registered with the links delegate, and its `inject` calls
 * need the injection context in which `registerSitePluginLinks` runs.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreModuleIndexLinkHandlerBase } from '@core/course/links/module-index-link-handler';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSitePluginsProvider } from '../siteplugins.service';

const ANY_TYPE = '(\\w+)';

/** Links to the activities of plug-ins. Of another account's site it is not known which it has. */
class CoreSitePluginsModuleLinkHandler extends CoreModuleIndexLinkHandlerBase {
  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly siteHandlers = inject(CoreSiteHandlers);
  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    super('CoreSitePlugins', ANY_TYPE);
  }

  override async isEnabled(siteId: string, url: string): Promise<boolean> {
    await this.siteHandlers.ready('CoreCourseModuleDelegate');
    // Only for addresses that the pattern matches: `exec` gives null for others, and taking the
    // type out of null throws.
    const [, modName] = this.pattern.exec(url)!;
    return this.sites.isCurrentSite(siteId) && this.plugins.getSitePluginHandler(modName) !== undefined;
  }
}

export function registerSitePluginLinks(): void {
  inject(CoreContentLinksDelegate).registerHandler(new CoreSitePluginsModuleLinkHandler());
}
