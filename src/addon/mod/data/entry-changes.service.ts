import { Injectable, inject } from '@angular/core';
import type { Database, DatabaseEntry } from '@contract/database';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isTaken, isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { AddonModDataSyncProvider } from './data-sync.service';
import type { AddonModDataEntryChangedData, AddonModDataOfflineAction } from './data.records';
import { AddonModDataProvider } from './data.service';

type Place = Pick<Database, 'id' | 'courseid' | 'coursemodule' | 'name'>;
/** What the user sees of an entry. */
type Seen = Partial<Pick<DatabaseEntry, 'groupid' | 'timemodified'>>;

/** What a tap does to an entry. None of these fails: the user is told what went wrong. */
@Injectable({ providedIn: 'root' })
export class AddonModDataEntryChanges {
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModDataSyncProvider);

  async approve(
    dataId: number,
    entryId: number,
    approve: boolean,
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    await this.run('addon.mod_data.errorapproving', async () => {
      await this.dataProvider.approveEntry(dataId, entryId, approve, siteId);
      this.tell({ dataId, entryId }, siteId);
      this.domUtils.showToast(`addon.mod_data.${approve ? 'recordapproved' : 'recorddisapproved'}`, true);
    });
  }

  /** Without a network the deletion waits. An entry that only this device has is gone at once. */
  async delete(
    { id: dataid, courseid, coursemodule: cmid, name }: Place,
    entryid: number,
    { groupid = 0, timemodified: known = 0 }: Seen = {},
    siteId = this.sites.getCurrentSiteId(),
  ): Promise<void> {
    await this.run('addon.mod_data.errordeleting', async () => {
      const stored = await this.findStored(dataid, entryid, siteId);
      const nothing = { fields: null, words: '', known };
      const row = { dataid, entryid, groupid, courseid, cmid, name, ...nothing, action: 'delete' as const };
      let isGone = true;
      if (entryid > 0) {
        const unsent = stored?.fields && !isTaken(stored) ? stored : undefined;
        isGone = await this.sync.submit({ ...row, ...unsent, action: 'delete' }, siteId);
      } else {
        // The site may have it by now, which the user hears.
        await this.sync.withdraw(stored ?? row, siteId);
      }
      this.tell({ dataId: dataid, entryId: entryid, deleted: isGone }, siteId);
    });
  }

  /** Takes a deletion back. The user hears when the site was faster, at the latest when it is reached again. */
  async restore(dataId: number, entryId: number, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    await this.run('core.errorsync', async () => {
      const waiting = await this.findStored(dataId, entryId, siteId);
      await (waiting && isWaiting(waiting) && this.sync.keepEntry(waiting, siteId));
      const failure = await this.findFailure(dataId, entryId, siteId);
      this.tell({ dataId, entryId, deleted: failure !== undefined }, siteId);
      if (failure) {
        throw failure;
      }
    });
  }

  /** Why the site does not have the entry any more. Without an answer it counts as there. */
  private async findFailure(dataId: number, entryId: number, siteId: string): Promise<CoreError | undefined> {
    try {
      await this.dataProvider.invalidateEntriesData(dataId, siteId);
      await this.dataProvider.getEntry(dataId, entryId, siteId);
      return undefined;
    } catch (error) {
      return CoreError.isRefusal(error) ? error : undefined;
    }
  }

  private async findStored(
    dataid: number,
    entryid: number,
    siteId: string,
  ): Promise<CoreOfflineRow<AddonModDataOfflineAction> | undefined> {
    await this.sync.waitForSync(dataid, siteId);
    return this.sync.findWaiting({ dataid, entryid }, siteId);
  }

  private tell(data: AddonModDataEntryChangedData, siteId: string): void {
    this.events.trigger(AddonModDataProvider.ENTRY_CHANGED, data, siteId);
  }

  private async run(defaultError: string, work: () => Promise<void>): Promise<void> {
    const loading = this.domUtils.showModalLoading();
    try {
      await work();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, defaultError, true);
    } finally {
      loading.dismiss();
    }
  }
}
