import { Injectable, inject } from '@angular/core';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreEventsProvider, type CoreEventName } from '@core/services/events.service';
import { FRESH_TIME } from '@core/sites/site-cache';
import { CoreSiteClock } from '@core/sites/site-clock.service';

/** Data of `MODULE_STATUS_CHANGED`. */
export interface CoreModuleStatusChange {
  readonly moduleId: number;
  /** The handler's, under which the files are kept. */
  readonly component: string;
  readonly status: CoreDownloadStatus;
  /** Missing when the files of all courses were deleted. */
  readonly courseId?: number;
}

/** A module of a site with the name under which its files are kept. */
export interface CoreModulePlace {
  readonly siteId: string;
  readonly courseId: number;
  readonly component: string;
  readonly moduleId: number;
}

/** What the last finished download of a module left. */
export interface CoreStoredDownload {
  readonly status: CoreDownloadStatus;
  /** As of when the site has given it, in seconds; 0 when there was none. */
  readonly downloadTime: number;
}

const NOTHING: CoreStoredDownload = { status: CoreConstants.NOT_ON_DEVICE, downloadTime: 0 };

/**
 * The downloads of modules that run, and what came of earlier ones. Only what is finished is stored, so that a download
 * that the end of the app broke off is not taken for a running one.
 */
@Injectable({ providedIn: 'root' })
export class CoreModuleDownloads {
  /** Event of the site that holds the download. */
  static readonly MODULE_STATUS_CHANGED: CoreEventName<CoreModuleStatusChange> = 'module_status_changed';

  private readonly events = inject(CoreEventsProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly running = new Map<string, Promise<void>>();
  /** Modules whose turn comes later in the download of a section or a course. */
  private readonly waiting = new Set<string>();
  /** How often the downloads of each site were deleted. */
  private readonly clearings = new Map<string, number>();
  /** Since when the site is asked anew about a module, in seconds. */
  private readonly askedAnew = new Map<string, number>();

  constructor() {
    this.events.on(CoreFilepoolProvider.PACKAGES_CLEARED, ({ packages, siteId }) => {
      this.clearings.set(siteId!, this.countClearings(siteId!) + 1);
      for (const { component, componentId } of packages) {
        this.tell({ siteId: siteId!, component, moduleId: Number(componentId) }, CoreConstants.NOT_ON_DEVICE);
      }
    });
  }

  async getStatus(place: CoreModulePlace): Promise<CoreDownloadStatus> {
    return this.isComing(place) ? CoreConstants.IN_PROGRESS : this.getStored(place);
  }

  /** What the last finished download left. */
  getStored({ siteId, component, moduleId }: CoreModulePlace): Promise<CoreDownloadStatus> {
    return this.filepool.getPackageStatus(siteId, component, moduleId);
  }

  /** The same for many modules of a site at once. */
  async readStored(siteId: string): Promise<(place: CoreModulePlace) => CoreStoredDownload> {
    const packages = await this.filepool.getAllPackages(siteId);
    const stored = new Map(packages.map((row) => [`${siteId} ${row.component} ${row.componentId}`, row]));
    return (place) => stored.get(keyOf(place)) ?? NOTHING;
  }

  isComing(place: CoreModulePlace): boolean {
    return this.running.has(keyOf(place)) || this.waiting.has(keyOf(place));
  }

  async setStored(place: CoreModulePlace, status: CoreDownloadStatus): Promise<void> {
    await this.filepool.setPackageStatus(place.siteId, place.component, place.moduleId, status);
    this.tell(place, status);
  }

  /** No stored answer about these is older. In seconds. */
  noteAskedAnew(places: readonly CoreModulePlace[], time: number): void {
    places.forEach((place) => this.askedAnew.set(keyOf(place), time));
  }

  /** These count as being downloaded until `endWaiting`. */
  startWaiting(places: readonly CoreModulePlace[]): void {
    places.forEach((place) => this.waiting.add(keyOf(place)));
    places.forEach((place) => this.tell(place, CoreConstants.IN_PROGRESS));
  }

  async endWaiting(place: CoreModulePlace): Promise<void> {
    if (this.waiting.delete(keyOf(place))) {
      this.tell(place, await this.getStatus(place));
    }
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
      const { siteId, component, moduleId } = place;
      const clearings = this.countClearings(siteId);
      const time = await this.findTime(place);
      await download();
      // Else what it had brought is gone.
      if (this.countClearings(siteId) === clearings) {
        await this.filepool.setPackageStatus(siteId, component, moduleId, CoreConstants.DOWNLOADED, time);
      }
    } finally {
      // Whoever hears the event asks for the status, which is the stored one from now on.
      this.running.delete(keyOf(place));
      this.tell(place, await this.getStatus(place));
    }
  }

  private countClearings(siteId: string): number {
    return this.clearings.get(siteId) ?? 0;
  }

  /**
   * What the site changes after it may be missing in a download that begins now: that may take stored answers, though none
   * that are older than those of the download before.
   */
  private async findTime(place: CoreModulePlace): Promise<number> {
    const { siteId, component, moduleId } = place;
    const oldest = this.clock.timestamp(siteId) - FRESH_TIME / 1000;
    const before = await this.filepool.getPackageDownloadTime(siteId, component, moduleId);
    return Math.max(oldest, before, this.askedAnew.get(keyOf(place)) ?? 0);
  }

  private tell(
    { siteId, courseId, component, moduleId }: Omit<CoreModulePlace, 'courseId'> & { readonly courseId?: number },
    status: CoreDownloadStatus,
  ): void {
    const change: CoreModuleStatusChange = { moduleId, component, status, courseId };
    this.events.trigger(CoreModuleDownloads.MODULE_STATUS_CHANGED, change, siteId);
  }
}

function keyOf({ siteId, component, moduleId }: CoreModulePlace): string {
  return `${siteId} ${component} ${moduleId}`;
}
