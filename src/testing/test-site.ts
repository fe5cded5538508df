import { type Site, type SiteOptions, createSite } from '@site/app';

export interface TestSite extends Site {
  /** As if there were no network. */
  reached: boolean;
}

/** A fresh site of the test's own. Until the test ends `fetch` reaches that site and nothing else. */
export function openTestSite(options?: SiteOptions): TestSite {
  const site = { ...createSite(options), reached: true };
  const host = hostOf(site.address);

  vi.stubGlobal('fetch', async (input: RequestInfo | URL, init?: RequestInit) => {
    const request = new Request(input, init);
    request.signal.throwIfAborted();
    if (!site.reached || hostOf(request.url) !== host) {
      throw new TypeError('Failed to fetch');
    }
    return Promise.race([site.app.fetch(request), aborted(request.signal)]);
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  return site;
}

/** The site also hears what is sent to its "www." name, and says that it is another one. */
function hostOf(address: string): string {
  return new URL(address).host.replace(/^www\./, '');
}

function aborted(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
}
