import { Injectable, inject } from '@angular/core';
import { type CoreContentOwner, CoreExternalContent } from '@core/directives/external-content.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** Pictures in editors show the copies on this device, or come from the site with the user's key. */
@Injectable({ providedIn: 'root' })
export class CoreEditorImages {
  private readonly content = inject(CoreExternalContent);
  private readonly sites = inject(CoreSitesProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);

  async show(area: Element, owner: CoreContentOwner): Promise<void> {
    const images = this.sites.isLoggedIn() ? [...area.querySelectorAll('img')] : [];
    await Promise.all(images.map((image) => this.showImage(image, owner)));
  }

  private async showImage(image: Element, owner: CoreContentOwner): Promise<void> {
    const address = image.getAttribute('src') ?? '';
    const isHidden = !this.sites.getCurrentSite()?.canDownloadFiles() && this.urlUtils.isPluginFileUrl(address);
    if (isHidden || !this.urlUtils.isDownloadableUrl(address)) {
      return;
    }
    const isWanted = () => image.getAttribute('src') === address;
    await this.content.handleExternalContent(image, 'src', address, owner, isWanted);
  }
}
