import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModGlossaryOfflineProvider } from './glossary-offline.service';
import type { AddonModGlossaryOfflineEntry } from './glossary.records';
import { AddonModGlossaryProvider } from './glossary.service';

/** Sends new entries. Those of a glossary leave one after the other. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossarySyncProvider extends CoreSyncServiceBase<AddonModGlossaryOfflineEntry> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_glossary_autom_synced';

  private readonly glossaries = inject(AddonModGlossaryProvider);

  constructor() {
    const store = inject(AddonModGlossaryOfflineProvider);
    super(AddonModGlossaryProvider.COMPONENT, 'core.mod_glossary', AddonModGlossarySyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ glossaryid, userid }: Pick<AddonModGlossaryOfflineEntry, 'glossaryid' | 'userid'>): string {
    return `${glossaryid}#${userid}`;
  }

  override describe({ concept, definition, attachments }: AddonModGlossaryOfflineEntry): CoreWords {
    const title = `<p><strong>${this.textUtils.escapeHTML(concept)}</strong></p>`;
    return { text: title + definition, files: listFiles(attachments) };
  }

  override getForm(row: AddonModGlossaryOfflineEntry): CorePagePlace {
    const { courseid: courseId, glossaryid: glossaryId, timecreated: timeCreated } = row;
    return { name: 'AddonModGlossaryEditPage', params: { courseId, glossaryId, timeCreated } };
  }

  protected override send(...sent: [AddonModGlossaryOfflineEntry, siteId: string, callid: string]): Promise<void> {
    return this.glossaries.sendEntry(...sent);
  }

  protected override read({ glossaryid }: AddonModGlossaryOfflineEntry, siteId: string): Promise<unknown> {
    return this.glossaries.getEntriesByLetter(glossaryid, 'ALL', 0, siteId);
  }
}
