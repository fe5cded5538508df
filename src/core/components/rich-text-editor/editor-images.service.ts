import { Injectable, inject } from '@angular/core';
import { type CoreContentOwner, CoreExternalContent } from '@core/directives/external-content.service';
import { cleanHtml } from '@core/services/html-cleaner';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isLocalFile } from '@platform/files/local-address';

/**
 * Pictures in texts that are being edited. They show the copies on this device, or come from the site with the user's
 * key; the texts that leave an editor name them by the site's own addresses.
 */
@Injectable({ providedIn: 'root' })
export class CoreEditorImages {
  private readonly content = inject(CoreExternalContent);
  private readonly sites = inject(CoreSitesProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  /** The site's addresses by the shown ones. One list for all editors: users copy from one into the other. */
  private readonly addresses = new Map<string, string>();

  async show(area: Element, owner: CoreContentOwner): Promise<void> {
    const images = this.sites.isLoggedIn() ? [...area.querySelectorAll('img')] : [];
    await Promise.all(images.map((image) => this.showImage(image, owner)));
  }

  /** The text as the site knows it. */
  read(area: Element): string {
    return this.nameBySite(area.innerHTML);
  }

  /** What is pasted may hold pictures that only this device has, which nobody else would see. */
  cleanPasted(html: string): string {
    return this.nameBySite(cleanHtml(html), (address) => isLocalFile(address));
  }

  private async showImage(image: Element, owner: CoreContentOwner): Promise<void> {
    const address = image.getAttribute('src') ?? '';
    const isHidden = !this.sites.getCurrentSite()?.canDownloadFiles() && this.urlUtils.isPluginFileUrl(address);
    if (isHidden || !this.urlUtils.isDownloadableUrl(address)) {
      return;
    }
    const isWanted = () => image.getAttribute('src') === address;
    await this.content.handleExternalContent(image, 'src', address, owner, isWanted);
    const shown = image.getAttribute('src');
    if (shown && shown !== address) {
      this.addresses.set(shown, address);
    }
  }

  /** Gives the pictures the site's addresses again, in a copy of the text that loads nothing. */
  private nameBySite(html: string, isDropped: (address: string) => boolean = () => false): string {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    for (const image of body.querySelectorAll('img[src]')) {
      const shown = image.getAttribute('src')!;
      const address = this.addresses.get(shown) ?? this.withoutKey(shown);
      if (isDropped(address)) {
        image.remove();
      } else if (address !== shown) {
        image.setAttribute('src', address);
      }
    }
    return body.innerHTML;
  }

  private withoutKey(address: string): string {
    if (!this.urlUtils.isPluginFileUrl(address)) {
      return address;
    }
    return address.replace(/([?&])key=[^&#]*&?/, '$1').replace(/[?&]$/, '');
  }
}
