import { inject } from '@angular/core';
import type { CoreMainMenuDisplayData, CoreMainMenuHandler } from '@core/mainmenu/mainmenu.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The files of the user and of the site in the main menu, while one of the areas is open. */
export class AddonFilesMainMenuHandler implements CoreMainMenuHandler {
  readonly name = 'AddonFiles';
  readonly priority = 200;

  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): boolean {
    const site = this.sites.getCurrentSite();
    const areas = ['AddonFiles_privateFiles', 'AddonFiles_siteFiles'];
    return !!site?.wsAvailable('core_file_get_files') && areas.some((area) => !site.isFeatureDisabled(area));
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return { icon: 'folder', title: 'addon.files.files', page: 'AddonFilesListPage', class: 'addon-files-handler' };
  }
}
