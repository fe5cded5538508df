import { Injectable, inject } from '@angular/core';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreEventsProvider } from '@core/services/events.service';

/** Data of `MODULE_STATUS_CHANGED`. */
export interface CoreModuleStatusChange {
  readonly moduleId: number;
  /** The handler's, under which the files are kept. */
  readonly component: string;
  readonly status: CoreDownloadStatus;
}

/** A module of a site with the name under which its files are kept. */
export interface CoreModulePlace {
  readonly siteId: string;
  readonly component: string;
  readonly moduleId: number;
}

/**
 * The downloads of modules that run, and what came of earlier ones. Only what is finished is stored, so that a download
 * that the end of the app broke off is not taken for a running one.
 */
@Injectable({ providedIn: 'root' })
export class CoreModuleDownloads {
  /** Event of the site that holds the download. */
  static readonly MODULE_STATUS_CHANGED = 'module_status_changed';

  private readonly events = inject(CoreEventsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly running = new Map<string, Promise<void>>();

  async getStatus(place: CoreModulePlace): Promise<CoreDownloadStatus> {
    return this.running.has(keyOf(place)) ? CoreConstants.IN_PROGRESS : this.getStored(place);
  }

  /** What the last finished download left. */
  getStored({ siteId, component, moduleId }: CoreModulePlace): Promise<CoreDownloadStatus> {
    return this.filepool.getPackageStatus(siteId, component, moduleId);
  }

  async setStored(place: CoreModulePlace, status: CoreDownloadStatus): Promise<void> {
    await this.filepool.setPackageStatus(place.siteId, place.component, place.moduleId, status);
    this.tell(place, status);
  }

  /** Joins a download of the module that runs already. */
  run(place: CoreModulePlace, download: () => Promise<void>): Promise<void> {
    const key = keyOf(place);
    const running = this.running.get(key) ?? this.start(place, download);
    this.running.set(key, running);
    return running;
  }

  private async start(place: CoreModulePlace, download: () => Promise<void>): Promise<void> {
    try {
      // The download counts as running before anybody hears of it.
      await Promise.resolve();
      this.tell(place, CoreConstants.IN_PROGRESS);
      await download();
      await this.filepool.setPackageStatus(place.siteId, place.component, place.moduleId, CoreConstants.DOWNLOADED);
    } finally {
      // Whoever hears the event asks for the status, which is the stored one from now on.
      this.running.delete(keyOf(place));
      this.tell(place, await this.getStored(place));
    }
  }

  private tell({ siteId, component, moduleId }: CoreModulePlace, status: CoreDownloadStatus): void {
    const change: CoreModuleStatusChange = { moduleId, component, status };
    this.events.trigger(CoreModuleDownloads.MODULE_STATUS_CHANGED, change, siteId);
  }
}

function keyOf({ siteId, component, moduleId }: CoreModulePlace): string {
  return `${siteId} ${component} ${moduleId}`;
}
