import { Injectable, inject } from '@angular/core';
import type { SiteFile } from '@contract/common';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreFileProvider } from '@core/services/file.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceError } from '@platform/device-error';
import { fetchFile } from '@platform/files/fetch-file';

/** Reads the texts of activities that lie in files. */
@Injectable({ providedIn: 'root' })
export class CoreContentTexts {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly sites = inject(CoreSitesProvider);

  /**
   * The HTML, ready to be shown.
   *
   * @param file what holds the text
   * @param addresses where the files lie that the text shows, by the paths that it has for them
   */
  async read(
    { fileurl, timemodified }: SiteFile,
    addresses: ReadonlyMap<string, string>,
    component: string,
    moduleId: number,
  ): Promise<string> {
    const siteId = this.sites.getCurrentSiteId();
    const copy = await this.filepool
      .downloadPath(siteId, fileurl, false, component, moduleId, timemodified)
      .then(async (path) => this.files.getFileObjectFromFileEntry(await this.files.getFile(path)))
      .catch((error) => this.fetch(fileurl, error));
    return this.domUtils.restoreSourcesInHtml(await copy.text(), addresses);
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
