import { Injectable, inject } from '@angular/core';
import { CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { toLocalPath } from '@platform/files/local-address';
import { readFolder } from '@platform/files/read-folder';
import { Network } from '@platform/network';
import type { CorePackage } from './package.records';

const TEXT_FILE = /\.(css|csv|html?|js|json|srt|txt|vtt|xml|xsl|xsd|dtd)$/i;

/** Finds the files of packages, on this device or on the site. */
@Injectable({ providedIn: 'root' })
export class CorePackageFiles {
  private readonly files = inject(FileStorage);
  private readonly network = inject(Network);
  private readonly sites = inject(CoreSitesProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CorePackageFiles');

  /**
   * Nothing when the package has no such file, or when it is not reached.
   *
   * @param path as it stands in an address
   */
  async find({ folder, siteFolder }: CorePackage, path: string): Promise<Blob | undefined> {
    const names = readPath(path);
    // By the time that the device has answered another account may be signed in.
    const site = this.sites.getCurrentSite();
    if (!names) {
      return undefined;
    }
    try {
      const local = folder && (await this.readLocal(`${toLocalPath(folder)}/${names.join('/')}`));
      return local || (siteFolder && this.network.online() ? await this.fetch(site, siteFolder, names) : undefined);
    } catch (error) {
      this.logger.warn(`The file ${path} of a package could not be read`, error);
      return undefined;
    }
  }

  /** All texts below the folder by their paths, for scripts that cannot wait for an answer. */
  readTexts(folder: string): Promise<Map<string, Blob>> {
    return readFolder(toLocalPath(folder), TEXT_FILE);
  }

  private async readLocal(path: string): Promise<Blob | undefined> {
    try {
      return await this.files.read(path);
    } catch (error) {
      if ((error as Error).name === 'NotFoundError') {
        return undefined;
      }
      throw error;
    }
  }

  private async fetch(
    site: CoreSite | undefined,
    siteFolder: string,
    names: readonly string[],
  ): Promise<Blob | undefined> {
    // Nobody else gets the token.
    if (!site?.containsUrl(siteFolder)) {
      return undefined;
    }
    const address = [siteFolder, ...names.map(encodeURIComponent)].join('/');
    const response = await fetch(address, { headers: site.getFileHeaders(address), credentials: 'omit' });
    return response.ok ? response.blob() : undefined;
  }
}

/** The names on the way to the file; nothing for a path that is none, or that leads out of its folder. */
function readPath(path: string): string[] | undefined {
  try {
    const names = path.split('/').map(decodeURIComponent);
    return names.some((name) => /^\.{0,2}$|[/\\]/.test(name)) ? undefined : names;
  } catch {
    return undefined;
  }
}
