import type { GlossaryEntry, GlossaryEntryOptions } from '@contract/glossary';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

/** One page of a list, and the number of entries in the whole of it. */
export interface AddonModGlossaryEntries<Entry = GlossaryEntry> {
  readonly entries: readonly Entry[];
  readonly total: number;
}

/** An entry that the user adds. It waits on the device until the site has it. */
export interface AddonModGlossaryOfflineEntry {
  readonly glossaryid: number;
  readonly courseid: number;
  /** Of the glossary. */
  readonly name: string;
  readonly userid: number;
  readonly concept: string;
  /** HTML. */
  readonly definition: string;
  readonly options: GlossaryEntryOptions;
  readonly attachments?: CoreRowFiles;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
}

/** What a user types. */
export interface AddonModGlossaryEntryData {
  readonly concept: string;
  /** HTML; null while there is none. */
  readonly definition: string | null;
  readonly options: GlossaryEntryOptions;
  readonly files: readonly CoreFileEntry[];
}
