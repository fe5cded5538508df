/*
 * Defines a small offline feature: wishes about activities wait in a table and are written to the
 * site by a sync service. `WishStore` binds the table to the store base class, and `Wishes` hands
 * that store to the sync base class along with its own send and read steps. `wishFeature` ties
 * table and service together for the app.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import type { CoreTableSchema } from '@core/services/database';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';

export const TICK = 'core_completion_update_activity_completion_status_manually';
export const READ = 'core_course_get_user_courses';

/** The user wishes an activity to be done. */
export interface Wish {
  readonly cmid: number;
  readonly done: boolean;
}

/**
 * Keyed by `cmid` alone, so one table cannot hold both a done and an undone wish for activity 7.
 */
const WISHES: CoreTableSchema = {
  name: 'wishes',
  columns: [
    { name: 'cmid', type: 'INTEGER' },
    { name: 'done', type: 'BOOLEAN' },
  ],
  primaryKeys: ['cmid'],
};

@Injectable({ providedIn: 'root' })
export class WishStore extends CoreOfflineStore<Wish> {
  constructor() {
    super(WISHES);
  }
}

@Injectable({ providedIn: 'root' })
export class Wishes extends CoreSyncServiceBase<Wish> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'wish_synced';

  constructor() {
    super('Wishes', 'core.mod_choice', Wishes.AUTO_SYNCED, inject(WishStore));
  }

  override getSyncId({ cmid }: Wish): number {
    return cmid;
  }

  protected override getName({ cmid }: Wish): string {
    return `activity ${cmid}`;
  }

  /**
   * The flag travels as a number: `{ cmid: 7, done: false }` is written as `completed: 0`.
   */
  protected override async send({ cmid, done }: Wish, siteId: string, callid: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write(TICK, { cmid, completed: done ? 1 : 0 }, { callid });
  }

  /**
   * The wish is ignored, as the request is the same for each one and shares one cache key.
   */
  protected override async read(_: Wish, siteId: string): Promise<void> {
    await (await this.sites.getSite(siteId)).read(READ, {}, { cacheKey: WISHES.name });
  }
}

export const wishFeature = {
  unsentWork: [{ table: WISHES, legacyName: 'old_wishes', sync: async () => Wishes }],
} satisfies CoreFeature;
