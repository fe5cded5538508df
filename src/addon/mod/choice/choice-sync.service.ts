import { Injectable, inject } from '@angular/core';
import { CoreOfflineSync } from '@core/sync/offline-sync';
import { AddonModChoiceOfflineProvider, type AddonModChoiceOfflineResponses } from './choice-offline.service';
import { AddonModChoiceProvider } from './choice.service';

@Injectable({ providedIn: 'root' })
export class AddonModChoiceSyncProvider extends CoreOfflineSync<AddonModChoiceOfflineResponses> {
  static readonly AUTO_SYNCED = 'addon_mod_choice_autom_synced';

  private readonly choices = inject(AddonModChoiceProvider);

  constructor() {
    const store = inject(AddonModChoiceOfflineProvider);
    super('AddonModChoiceSyncProvider', 'core.mod_choice', AddonModChoiceSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ choiceid, userid }: Pick<AddonModChoiceOfflineResponses, 'choiceid' | 'userid'>): string {
    return `${choiceid}#${userid}`;
  }

  protected override getName({ name }: AddonModChoiceOfflineResponses): string {
    return name;
  }

  protected override send(...sent: [AddonModChoiceOfflineResponses, siteId: string, callid: string]): Promise<void> {
    return this.choices.sendResponses(...sent);
  }
}
