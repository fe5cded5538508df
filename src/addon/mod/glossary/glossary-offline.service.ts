/*
 * Keeps glossary entries on the device in ENTRIES_TABLE. The base class does the storing; this one
 * shows it where a row holds its files.
 */
import { Injectable } from '@angular/core';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModGlossaryOfflineEntry } from './glossary.records';
import { ENTRIES_TABLE } from './glossary.table';

@Injectable({ providedIn: 'root' })
export class AddonModGlossaryOfflineProvider extends CoreOfflineStore<AddonModGlossaryOfflineEntry> {
  constructor() {
    super(ENTRIES_TABLE);
  }

  protected override async withFiles(
    row: AddonModGlossaryOfflineEntry,
    step: CoreFilesStep,
  ): Promise<AddonModGlossaryOfflineEntry> {
    const { attachments } = row;
    // A row without attachments skips the step. Otherwise the result goes into a copy, and the
    // given row stays unchanged.
    return attachments ? { ...row, attachments: await step(attachments) } : row;
  }
}
