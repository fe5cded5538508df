import { Injectable, inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import type { CorePackage } from '@core/packages/package.records';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** What `core-iframe` takes. */
export interface CoreFramedPage {
  readonly src: string;
  readonly package: CorePackage;
}

/** Finds pages of activities whose files refer to each other: on this device, else on the site. */
@Injectable({ providedIn: 'root' })
export class CoreModulePackages {
  private readonly app = inject(CoreAppProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly sites = inject(CoreSitesProvider);

  /**
   * Fails when the page is reached nowhere.
   *
   * @param page as it stands in an address inside the package
   */
  async findPage({ url = '', contents = [] }: CoreCourseModuleRecord, page: string): Promise<CoreFramedPage> {
    const siteId = this.sites.getCurrentSiteId();
    const folder = await this.filepool.getPackageDirUrlByUrl(siteId, url).catch(() => undefined);
    const siteFolder = contents.length ? findSiteFolder(contents[0]) : undefined;
    const start = folder ?? (this.app.isOnline() ? siteFolder : undefined);
    const src = start && new URL(page, `${start}/`).href;
    if (!src?.startsWith(`${start}/`)) {
      throw new CoreError('local', '', 'notfound');
    }
    return { src, package: { folder, siteFolder } };
  }
}

/** The folder of the package is as far up as the path of the file is long. */
function findSiteFolder({ fileurl, filepath }: { readonly fileurl: string; readonly filepath: string }): string {
  const depth = filepath.split('/').filter((name) => name).length + 1;
  return fileurl.split(/[?#]/)[0].split('/').slice(0, -depth).join('/');
}
