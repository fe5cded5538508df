import { Injectable, inject } from '@angular/core';
import { CoreOfflineSync, type CoreSubmitOptions, type CoreWords } from '@core/sync/offline-sync';
import { AddonModScormOfflineProvider } from './scorm-offline.service';
import type { AddonModScormOfflineAttempt } from './scorm.records';
import { AddonModScormProvider } from './scorm.service';

/** Attempts on their way to the site. What packages save there is sent once, part by part. */
@Injectable({ providedIn: 'root' })
export class AddonModScormSyncProvider extends CoreOfflineSync<AddonModScormOfflineAttempt> {
  static readonly AUTO_SYNCED = 'addon_mod_scorm_autom_synced';

  /** Resolves when the attempt that was played last may leave the device. */
  played: Promise<void> = Promise.resolve();

  private readonly attempts = inject(AddonModScormOfflineProvider);
  private readonly scorms = inject(AddonModScormProvider);

  constructor() {
    const store = inject(AddonModScormOfflineProvider);
    super('AddonModScormSyncProvider', 'core.mod_scorm', AddonModScormSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ scormid }: Pick<AddonModScormOfflineAttempt, 'scormid'>): number {
    return scormid;
  }

  protected override getName({ name }: AddonModScormOfflineAttempt): string {
    return name;
  }

  override describe({ attempt, snapshot }: AddonModScormOfflineAttempt): CoreWords {
    const comments = Object.values(snapshot ?? {}).map((values) => values['cmi.comments']);
    const number = this.lang.instant('addon.mod_scorm.attemptnumber', { number: attempt });
    return { text: [number, ...comments.filter((comment) => comment)].join('<br>') };
  }

  /** Milliseconds since 1970; 0 when attempts of it never left later. */
  getSyncTime(scormid: number, siteId: string): Promise<number> {
    return this.sync.getSyncTime(this.component, scormid, siteId);
  }

  /** Leaves what a package has saved on the device. Its page keeps the attempt from being sent meanwhile. */
  async keepSaved(row: AddonModScormOfflineAttempt, siteId: string): Promise<void> {
    const own = await this.takeSaved(row, siteId);
    await this.attempts.save({ ...own, callid: crypto.randomUUID(), answer: null }, siteId);
  }

  /** Sends it at once, for the page that plays the attempt. */
  async sendSaved({ scormid, userid, attempt }: AddonModScormOfflineAttempt, siteId: string): Promise<void> {
    const row = await this.attempts.findSame({ scormid, userid, attempt }, siteId);
    if (row) {
      await this.deliver(row, attempt, siteId, row.callid);
      await this.attempts.setAnswer(row, {}, siteId);
    }
  }

  override async submit(
    row: AddonModScormOfflineAttempt,
    siteId = this.sites.getCurrentSiteId(),
    options?: CoreSubmitOptions,
  ): Promise<boolean> {
    return super.submit(await this.takeSaved(row, siteId), siteId, options);
  }

  /** What was saved since stays. */
  override async discard(row: AddonModScormOfflineAttempt, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await super.discard(row, siteId);
    if (!(await this.attempts.findSame(row, siteId))) {
      await this.attempts.deleteTracks(row, siteId);
    }
  }

  protected override async send(row: AddonModScormOfflineAttempt, siteId: string, callid: string): Promise<void> {
    const number = row.isnew ? await this.scorms.findNumber(row, siteId) : row.attempt;
    await this.deliver(row, number, siteId, callid);
  }

  protected override async read({ scormid, attempt }: AddonModScormOfflineAttempt, siteId: string): Promise<void> {
    await this.scorms.readAnew(scormid, attempt, siteId);
  }

  private async deliver(
    row: AddonModScormOfflineAttempt,
    number: number,
    siteId: string,
    callid: string,
  ): Promise<void> {
    for (const part of await this.attempts.getWaiting(row, siteId)) {
      await this.scorms.sendTracks(part.scoid, number, part.tracks, siteId, `${part.scoid}-${callid}`);
      await this.attempts.noteSent(row, part, siteId);
    }
  }

  /** The row alone: its values lie elsewhere then. */
  private async takeSaved(
    { saved = [], ...row }: AddonModScormOfflineAttempt,
    siteId: string,
  ): Promise<AddonModScormOfflineAttempt> {
    await this.attempts.addTracks(row, saved, siteId);
    return row;
  }
}
