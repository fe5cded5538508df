import { DestroyRef, Injectable, inject } from '@angular/core';
import { CoreEventsProvider } from '@core/services/events.service';
import { FileStorage } from '@platform/files/file-storage';
import {
  type KeylessRequest,
  nameKeylessAtSite,
  readKeylessAddress,
  toKeylessAddress,
} from '@platform/files/keyless-address';
import type { CoreSite } from './site';
import { CoreSitesProvider } from './sites.service';

/**
 * Gives pages the files of a site while the key that opens them stays here: the service worker asks for it with each file. From
 * a page its user could give it to others in many ways, and with it all files that the site has for them.
 */
@Injectable({ providedIn: 'root' })
export class CoreKeylessFiles {
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  private secret = crypto.randomUUID();

  constructor() {
    const gone = new AbortController();
    navigator.serviceWorker?.addEventListener('message', (event) => void this.answer(event), gone);
    inject(DestroyRef).onDestroy(() => gone.abort());
    // The addresses that the browser remembers open nothing for whoever uses it next.
    inject(CoreEventsProvider).on(CoreEventsProvider.LOGOUT, () => (this.secret = crypto.randomUUID()));
  }

  /** The address for an element, or a style sheet, that shows the file. That of another server stays as it is. */
  async find(site: CoreSite, address: string, isPicture: boolean): Promise<string> {
    if (!site.ownsFile(address)) {
      return address;
    }
    if (this.storage.served) {
      return toKeylessAddress(site.getId(), this.secret, address);
    }
    // Browsers play sound and film while it comes, and only from an address.
    const keyed = site.fixPluginfileURL(address);
    return isPicture ? readPicture(keyed).catch(() => address) : keyed;
  }

  private async answer({ data, ports: [reply] }: MessageEvent<Partial<KeylessRequest>>): Promise<void> {
    const { siteId, secret } = readKeylessAddress(data.keyless ?? '') ?? {};
    if (secret === this.secret) {
      const site = await this.sites.getSite(siteId).catch(() => undefined);
      reply.postMessage(site?.fixPluginfileURL(nameKeylessAtSite(data.keyless!)));
    }
  }
}

/** Opened in a window, a drawing with an address of the app's own could reach what the app keeps. Such an address is none. */
async function readPicture(address: string): Promise<string> {
  const answer = await fetch(address, { credentials: 'omit' });
  if (!answer.ok) {
    throw new Error(`The site answers with ${answer.status}`);
  }
  const reader = new FileReader();
  const picture = await answer.blob();
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}
