import { Injectable, inject } from '@angular/core';
import type { OpenAnswer, OpenArgs, OpenFunctionName } from '@contract/functions';
import { CoreSiteClient } from './site-client.service';
import { CoreSitesProvider } from './sites.service';

/** Calls without a token. */
@Injectable({ providedIn: 'root' })
export class CoreWSProvider {
  private readonly client = inject(CoreSiteClient);
  private readonly sites = inject(CoreSitesProvider);

  callAjax<Name extends OpenFunctionName>(
    name: Name,
    args: OpenArgs<Name>,
    { siteUrl }: { siteUrl: string },
  ): Promise<OpenAnswer<Name>> {
    return this.client.callOpen(siteUrl, name, args);
  }

  /** Bytes of a file, or -1 when its site does not tell. */
  async getRemoteFileSize(url: string): Promise<number> {
    const proof = this.sites.getCurrentSite()?.getFileHeaders(url);
    try {
      const { ok, headers } = await fetch(url, { method: 'HEAD', headers: proof, credentials: 'omit' });
      return ok && headers.has('Content-Length') ? Number(headers.get('Content-Length')) : -1;
    } catch {
      return -1;
    }
  }
}
