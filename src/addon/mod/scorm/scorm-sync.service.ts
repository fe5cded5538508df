import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import { CoreError } from '@core/services/error';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import type { CoreWords } from '@core/sync/work';
import { tryToStore } from '@platform/device-error';
import { AddonModScormOfflineProvider } from './scorm-offline.service';
import { START_TIME, isMissed } from './scorm-rules';
import type { AddonModScormOfflineAttempt, AddonModScormSavedPart, AddonModScormSnapshot } from './scorm.records';
import { AddonModScormProvider } from './scorm.service';

/** Attempts on their way to the site. What packages save there is sent once, part by part. */
@Injectable({ providedIn: 'root' })
export class AddonModScormSyncProvider extends CoreSyncServiceBase<AddonModScormOfflineAttempt> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_scorm_autom_synced';

  /** By package, while it is played: resolves when the attempt may leave the device. */
  readonly played = new Map<number, Promise<void>>();

  protected override readonly isNeverSubmitted = true;
  /** What left from a device that had no room for it, and may have arrived, by site and attempt. */
  private readonly unstored = new Map<string, readonly AddonModScormSavedPart[]>();
  private readonly attempts = inject(AddonModScormOfflineProvider);
  private readonly scorms = inject(AddonModScormProvider);

  constructor() {
    const store = inject(AddonModScormOfflineProvider);
    super('AddonModScormSyncProvider', 'core.mod_scorm', AddonModScormSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ scormid }: Pick<AddonModScormOfflineAttempt, 'scormid'>): number {
    return scormid;
  }

  override describe({ attempt, snapshot }: AddonModScormOfflineAttempt): CoreWords {
    const comments = Object.values(snapshot ?? {}).flatMap((values) => values?.['cmi.comments'] || []);
    const number = this.lang.instant('addon.mod_scorm.attemptnumber', { number: attempt });
    return { text: [number, ...comments.map((comment) => this.textUtils.escapeHTML(comment))].join('<br>') };
  }

  /** Milliseconds since 1970; 0 when attempts of it never left later. */
  getSyncTime(scormid: number, siteId: string): Promise<number> {
    return this.sync.getSyncTime(this.component, scormid, siteId);
  }

  notePlayed(scormid: number, end: Promise<void>): void {
    this.played.set(scormid, end);
    void end.then(() => this.played.get(scormid) === end && this.played.delete(scormid));
  }

  /**
   * Sends it at once, for the page that plays the attempt. Fails when that has gone on elsewhere: then it waits.
   *
   * @param row with what the device has no room for, if there is anything
   */
  sendSaved(row: AddonModScormOfflineAttempt, siteId: string): Promise<void> {
    const { scormid, userid, attempt } = row;
    const thing = { scormid, userid, attempt };
    return this.takeTurn(thing, siteId, async () => {
      const stored = await this.attempts.findRow(thing, siteId);
      const sent = row.saved ? { ...row, callid: crypto.randomUUID() } : stored;
      if (sent) {
        const wait = () => Promise.reject(new CoreError('local', ''));
        await this.deliverUnlessPlayed(sent, attempt, siteId, sent.callid, wait);
      }
      await (stored && tryToStore(this.attempts.setAnswer(stored, {}, siteId)));
    });
  }

  protected override async send(row: AddonModScormOfflineAttempt, siteId: string, callid: string): Promise<void> {
    const number = row.isnew ? await this.scorms.findNumber(row, siteId) : row.attempt;
    await this.deliverUnlessPlayed(row, number, siteId, callid, () => this.deliverAnew(row, siteId, callid));
  }

  protected override async read({ scormid, attempt }: AddonModScormOfflineAttempt, siteId: string): Promise<void> {
    await this.scorms.readAnew(scormid, attempt, siteId);
  }

  /** What others have made of the attempt stays. `playedElsewhere` decides about what was played here. */
  private async deliverUnlessPlayed(
    row: AddonModScormOfflineAttempt,
    number: number,
    siteId: string,
    callid: string,
    playedElsewhere: () => Promise<void>,
  ): Promise<void> {
    const present = row.known && (await this.scorms.readSnapshot(row.scormid, number, siteId));
    if (!present || !(await this.wasPlayedElsewhere(row, present, siteId))) {
      await this.deliver(row, number, siteId, callid);
    } else if (await this.hasPlayed(row, present, siteId)) {
      await playedElsewhere();
    }
  }

  /** Whether the site has values that neither were there when the attempt was opened here, nor came from here. */
  private async wasPlayedElsewhere(
    row: AddonModScormOfflineAttempt,
    present: AddonModScormSnapshot,
    siteId: string,
  ): Promise<boolean> {
    const { saved = [] } = row;
    const unstored = this.unstored.get(this.nameThing(row, siteId)) ?? [];
    for (const part of unstored) {
      // There may be room by now.
      await tryToStore(this.attempts.noteSending(row, part, siteId));
    }
    const getSent = await this.attempts.getSent({ ...row, saved: [...unstored, ...saved] }, siteId);
    return Object.entries(present).some(([id, values]) =>
      Object.entries(values).some(([element, value]) => {
        const expected = [row.known?.[Number(id)]?.[element] ?? '', ...getSent(Number(id), element)];
        return !expected.includes(value);
      }),
    );
  }

  /** The package may only have been left open here. */
  private async hasPlayed(
    row: AddonModScormOfflineAttempt,
    present: AddonModScormSnapshot,
    siteId: string,
  ): Promise<boolean> {
    const parts = await this.attempts.getWaiting(row, siteId);
    return parts.some(({ scoid, tracks }) => tracks.some((track) => isMissed(track, present[scoid])));
  }

  /** What was played here becomes an attempt of its own. Its beginning, by which it is found again, is no other's. */
  private async deliverAnew(row: AddonModScormOfflineAttempt, siteId: string, callid: string): Promise<void> {
    const parts = Object.entries(row.snapshot).filter(([, values]) => values[START_TIME]);
    const begun = { [START_TIME]: String(Math.min(...parts.map(([, values]) => Number(values[START_TIME]))) - 1) };
    const snapshot = Object.fromEntries(parts.map(([id, values]) => [id, { ...values, ...begun }]));
    const number = await this.scorms.findNumber({ ...row, snapshot }, siteId);
    for (const [id, values] of Object.entries(snapshot)) {
      const tracks = Object.entries(values).map(([element, value]) => ({ element, value }));
      await this.scorms.sendTracks(Number(id), number, tracks, siteId, `${number}-${id}-${callid}`);
    }
  }

  private async deliver(
    row: AddonModScormOfflineAttempt,
    number: number,
    siteId: string,
    callid: string,
  ): Promise<void> {
    const name = this.nameThing(row, siteId);
    for (const part of await this.attempts.getWaiting(row, siteId)) {
      const noting = this.attempts.noteSending(row, part, siteId);
      await (row.saved ? tryToStore(noting) : noting);
      if (row.saved) {
        this.unstored.set(name, [...(this.unstored.get(name) ?? []), part]);
      }
      await this.scorms.sendTracks(part.scoid, number, part.tracks, siteId, `${part.scoid}-${callid}`);
      await tryToStore(this.attempts.noteSent(row, part, siteId));
    }
    this.unstored.delete(name);
  }
}
