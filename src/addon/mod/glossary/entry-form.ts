import { computed, signal } from '@angular/core';
import type { GlossaryEntryOptions } from '@contract/glossary';
import type { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { LONGEST_TITLE } from '@core/services/lengths';
import { readOptions } from './entry-options';
import type { AddonModGlossaryEntryData } from './glossary.records';

type Entry = Omit<AddonModGlossaryEntryData, 'files'>;

export const NEW_ENTRY: AddonModGlossaryEntryData = {
  concept: '',
  definition: null,
  options: readOptions(),
  files: [],
};

/** What the user types of one entry. */
export class AddonModGlossaryEntryForm {
  readonly entry = signal<Entry>(NEW_ENTRY);
  /** The list changes in place. */
  readonly files: CoreFileEntry[];
  /** Blanks say nothing. */
  readonly canSave = computed(() => {
    const { concept, definition } = this.entry();
    return /\S/.test(concept) && concept.length <= LONGEST_TITLE && definition !== null;
  });

  private readonly start: string;

  /**
   * @param original that which the user changes
   * @param typed what the user had made of it the last time
   */
  constructor(
    private readonly uploader: CoreFileUploaderProvider,
    private readonly original: AddonModGlossaryEntryData,
    typed = original,
  ) {
    this.start = write(original);
    this.files = [...typed.files];
    // A draft without a text has an empty one.
    this.entry.set({ ...typed, definition: typed.definition || null });
  }

  change(words: Partial<Entry>): void {
    this.entry.update((others) => ({ ...others, ...words }));
  }

  changeOptions(options: Partial<GlossaryEntryOptions>): void {
    this.change({ options: { ...this.entry().options, ...options } });
  }

  hasEntryDataChanged(): boolean {
    return write(this.entry()) !== this.start || this.uploader.areFileListDifferent(this.files, this.original.files);
  }
}

function write({ concept, definition, options }: Entry): string {
  return JSON.stringify([concept, definition, { ...options, categories: [...options.categories].sort() }]);
}
