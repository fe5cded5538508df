/*
 * Tells the shared sync code how a stored pick, or its withdrawal, is identified, named, sent and
 * compared. The rows come from AddonModChoiceOfflineProvider, and what concerns the site goes
 * through AddonModChoiceProvider.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { AddonModChoiceOfflineProvider, type AddonModChoiceOfflineResponses } from './choice-offline.service';
import { AddonModChoiceProvider, listPicked, namePicked } from './choice.service';

@Injectable({ providedIn: 'root' })
export class AddonModChoiceSyncProvider extends CoreSyncServiceBase<AddonModChoiceOfflineResponses> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_choice_autom_synced';

  private readonly choices = inject(AddonModChoiceProvider);

  constructor() {
    const store = inject(AddonModChoiceOfflineProvider);
    super('AddonModChoiceSyncProvider', 'core.mod_choice', AddonModChoiceSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ choiceid, userid }: Pick<AddonModChoiceOfflineResponses, 'choiceid' | 'userid'>): string {
    // Choice 5 of user 12 gives "5#12". The page builds its id here as well, so both look for the
    // same rows.
    return `${choiceid}#${userid}`;
  }

  protected override async addWords(
    row: AddonModChoiceOfflineResponses,
    siteId: string,
  ): Promise<AddonModChoiceOfflineResponses> {
    const { choiceid: id, courseid: course, responses, text } = row;
    // Options are read just when the text is null or undefined. A picked id that is no longer
    // among them adds no name.
    return { ...row, text: text ?? namePicked(await this.choices.getOptions({ id, course }, siteId), responses) };
  }

  protected override getWord({ deleting }: AddonModChoiceOfflineResponses): string {
    return deleting ? 'core.removed' : 'core.saved';
  }

  protected override send(
    ...sent: [AddonModChoiceOfflineResponses, siteId: string, callid: string]
  ): Promise<readonly number[]> {
    return this.choices.sendResponses(...sent);
  }

  protected override findSame(row: AddonModChoiceOfflineResponses, siteId: string) {
    return this.choices.findSame(row, siteId);
  }

  protected override async read(
    { choiceid: id, courseid: course }: AddonModChoiceOfflineResponses,
    siteId: string,
  ): Promise<readonly number[]> {
    // The user's own pick comes from the options alone. The results are read beside them, and a
    // failure of either rejects the whole.
    const [options] = await Promise.all([
      this.choices.getOptions({ id, course }, siteId),
      this.choices.getResults({ id, course }, siteId),
    ]);
    return listPicked(options);
  }
}
