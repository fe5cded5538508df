import { Injectable, inject } from '@angular/core';
import type { SiteFile } from '@contract/common';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreFileProvider } from '@core/services/file.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceError } from '@platform/device-error';
import { fetchFile } from '@platform/files/fetch-file';
import { AddonModPageProvider } from './page.service';

const MAIN_FILE = 'index.html';

@Injectable({ providedIn: 'root' })
export class AddonModPageHelperProvider {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly sites = inject(CoreSitesProvider);

  /** The text of the page, with the addresses of the pictures and files that it shows. */
  async getPageHtml(contents: readonly SiteFile[], moduleId: number): Promise<string> {
    const main = contents.find(({ filename, filepath }) => filename === MAIN_FILE && filepath === '/');
    if (!main) {
      throw new CoreError('local', '', 'notfound');
    }
    const file = await this.getCopy(main.fileurl, moduleId).catch((error) => this.fetch(main.fileurl, error));
    const addresses = contents.map(
      ({ filename, filepath, fileurl }) => [filepath.slice(1) + filename, fileurl] as const,
    );
    return this.domUtils.restoreSourcesInHtml(await file.text(), new Map(addresses));
  }

  private async getCopy(address: string, moduleId: number): Promise<Blob> {
    const siteId = this.sites.getCurrentSiteId();
    const path = await this.filepool.downloadPath(siteId, address, true, AddonModPageProvider.COMPONENT, moduleId);
    return this.files.getFileObjectFromFileEntry(await this.files.getFile(path));
  }

  /** A device that keeps nothing, or has no room left, shows what the site gives. */
  private async fetch(address: string, error: unknown): Promise<Blob> {
    const headers = this.sites.getCurrentSite()?.getFileHeaders(address);
    const response =
      error instanceof DeviceError &&
      (await fetchFile({ address, headers, errorField: 'kind' }).catch(() => undefined));
    if (!response) {
      throw error;
    }
    return response.blob();
  }
}
