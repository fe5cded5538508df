import { Injectable, Injector, effect, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { addressOfTexts } from '@core/lang/locales';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';
import { NetworkReturn } from '@platform/network-return';

const WORKER = 'service-worker.js';

/** Fetches the whole app and what runs packages, so that both work without a network next time. */
@Injectable({ providedIn: 'root' })
export class OfflineCopy {
  private readonly init = inject(CoreInitDelegate);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);

  async keep(): Promise<void> {
    await this.init.afterFirstPage();
    await this.register();
    effect(() => void keepTexts(this.lang.current()), { injector: this.injector });
    await this.sites.whenUsed();
    const { CoreContentHost } = await loadQuietly(() => import('@core/packages/content-host.service'));
    const contentHost = this.injector.get(CoreContentHost);
    await contentHost.forgetGone();
    if (navigator.onLine) {
      await contentHost.visit();
    }
  }

  private async register(): Promise<void> {
    const network = new NetworkReturn();
    try {
      while (navigator.serviceWorker && !(await isInstalled())) {
        await network.wait();
      }
    } catch (error) {
      console.log('The app needs a network to start in this browser', error);
    }
  }
}

/** The worker fetches what everybody needs. It does not see what was loaded before it came. */
async function keepTexts(language: string): Promise<void> {
  const registration = await navigator.serviceWorker?.ready;
  registration?.active?.postMessage(`/${addressOfTexts(language)}`);
}

/** Answers false when the network broke off. Fails in a browser that refuses service workers. */
async function isInstalled(): Promise<boolean> {
  try {
    const { active, installing } = await register();
    return active !== null || installing === null || (await hasAllFiles(installing));
  } catch (error) {
    if (error instanceof TypeError) {
      return false;
    }
    throw error;
  }
}

/**
 * Packages can set cookies for this host, with which its server refuses the worker and each new version of it. Modules are
 * fetched without them. Not every browser takes one for a service worker.
 */
function register(): Promise<ServiceWorkerRegistration> {
  const { serviceWorker } = navigator;
  return serviceWorker.register(WORKER, { type: 'module' }).catch(() => serviceWorker.register(WORKER));
}

/** The browser gives a worker up that could not fetch every file. */
function hasAllFiles(worker: ServiceWorker): Promise<boolean> {
  return new Promise((resolve) => {
    const look = () => worker.state !== 'installing' && resolve(worker.state !== 'redundant');
    worker.addEventListener('statechange', look);
    look();
  });
}
