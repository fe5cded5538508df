import { Injectable } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import { CHOICE_TABLE } from './choice.table';

/** What a user does in a choice: picks options, or takes the pick back. */
export interface AddonModChoiceOfflineResponses {
  readonly choiceid: number;
  readonly userid: number;
  readonly courseid: number;
  /** Of the choice. */
  readonly name: string;
  /** Ids of options: those that the user picks, or takes back. */
  readonly responses: readonly number[];
  readonly deleting: boolean;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
  /** Ids of the options that the user saw picked, in order. Earlier versions did not keep them. */
  readonly known?: readonly number[] | null;
  /** What the user has picked, as HTML. The previous app did not keep it. */
  readonly text?: string | null;
}

@Injectable({ providedIn: 'root' })
export class AddonModChoiceOfflineProvider extends CoreOfflineStore<AddonModChoiceOfflineResponses> {
  constructor() {
    super(CHOICE_TABLE, 'known');
  }

  protected override read(record: CoreRecord): CoreOfflineRow<AddonModChoiceOfflineResponses> {
    const row = super.read(record);
    return { ...row, responses: Object.values(row.responses ?? []) };
  }
}
