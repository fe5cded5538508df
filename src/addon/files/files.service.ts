import { Injectable, inject } from '@angular/core';
import type { FileEntry } from '@contract/files';
import type { SiteAnswer, SiteFunctionName } from '@contract/functions';
import { CoreSitesProvider } from '@core/sites/sites.service';

export type AddonFilesEntry = FileEntry;
export type AddonFilesRoot = 'my' | 'site';
export type AddonFilesSummary = SiteAnswer<'core_file_get_summary'>;

const PREFIX = 'AddonFiles:';

/** The files that users keep on the site, and those that the site has for all. */
@Injectable({ providedIn: 'root' })
export class AddonFilesProvider {
  static readonly COMPONENT = 'AddonFiles';

  private readonly sites = inject(CoreSitesProvider);

  canViewPrivateFiles(): boolean {
    return this.offers('core_file_get_files', 'AddonFiles_privateFiles');
  }

  canViewSiteFiles(): boolean {
    return this.offers('core_file_get_files', 'AddonFiles_siteFiles');
  }

  canUploadFiles(): boolean {
    const mayUpload = this.sites.getCurrentSite()?.canUploadFiles() ?? false;
    return mayUpload && this.offers('core_file_add_files', 'AddonFiles_privateFiles');
  }

  /** Of the folder with the link `path`, or else the top of `root`. */
  async getFiles(root: AddonFilesRoot | undefined, path?: string, siteId?: string): Promise<AddonFilesEntry[]> {
    const args = path === undefined ? { root } : { path };
    const options = { cacheKey: `${PREFIX}${path ?? root}` };
    return (await (await this.sites.getSite(siteId)).read('core_file_get_files', args, options)).files;
  }

  /** How much the private files are. */
  async getSummary(siteId?: string): Promise<AddonFilesSummary> {
    return (await this.sites.getSite(siteId)).read('core_file_get_summary', {}, { cacheKey: `${PREFIX}summary` });
  }

  /** Every folder, and the summary. */
  async invalidate(): Promise<void> {
    await (await this.sites.getSite()).invalidateWsCacheForKeyStartingWith(PREFIX);
  }

  /** Adds the files of a draft area to the private ones. */
  async addFiles(itemid: number, siteId: string, callid: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('core_file_add_files', { itemid }, { callid, outdates: PREFIX });
  }

  private offers(name: SiteFunctionName, feature: string): boolean {
    const site = this.sites.getCurrentSite();
    return !!site?.wsAvailable(name) && !site.isFeatureDisabled(feature);
  }
}
