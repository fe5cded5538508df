import { Injectable, type Signal, type WritableSignal, inject, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';

export interface CorePrefetchProgress {
  /** How many are done. */
  readonly count: number;
  readonly total: number;
}

export interface CoreDownloadRun {
  /** Nothing until it is known how much there is to do. */
  readonly progress: Signal<CorePrefetchProgress | undefined>;
  readonly done: Promise<void>;
}

type Report = WritableSignal<CorePrefetchProgress | undefined>['set'];

/**
 * Downloads that go on wherever the user is, with the question that may come before. Each has a name, by which the pages that
 * show it find how far it is.
 */
@Injectable({ providedIn: 'root' })
export class CoreDownloadRuns {
  private readonly sites = inject(CoreSitesProvider);
  private readonly running = signal<ReadonlyMap<string, CoreDownloadRun>>(new Map());

  /** Nothing when no download of that name runs. A template that asks follows the answer. */
  find(name: string): CoreDownloadRun | undefined {
    return this.running().get(name);
  }

  /** Joins a download of that name that runs already. Once the user has left the account, its failure is none for them. */
  run(name: string, download: (report: Report) => Promise<void>): Promise<void> {
    const running = this.find(name);
    if (running) {
      return running.done;
    }
    const progress = signal<CorePrefetchProgress | undefined>(undefined);
    const siteId = this.sites.getCurrentSiteId();
    const done = download((next) => progress.set(next))
      .catch((error) => {
        this.sites.requireCurrentSite(siteId);
        throw error;
      })
      .finally(() => this.running.update((all) => new Map([...all].filter(([other]) => other !== name))));
    this.running.update((all) => new Map(all).set(name, { progress, done }));
    return done;
  }
}

/** What stands beside a button whose download runs. */
export function describeProgress(run?: CoreDownloadRun): string {
  const { count, total } = run?.progress() ?? {};
  return total ? `${count} / ${total}` : '';
}
