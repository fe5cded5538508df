/*
 * Adapts the common offline store to actions on entries. Rows read from the table have their field
 * values passed through the legacy reader, and a step over files is applied field by field,
 * leaving the given row unchanged.
 */
import { Injectable } from '@angular/core';
import type { CoreRecord } from '@core/services/database';
import { isSiteFile } from '@core/services/file-entries';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreOfflineRow } from '@core/sync/rows';
import { type CoreRowFiles, listFiles } from '@core/sync/unsent-files.service';
import type { AddonModDataOfflineAction } from './data.records';
import { DATA_ENTRY_TABLE } from './data.table';
import { readLegacyValues } from './legacy-actions';

@Injectable({ providedIn: 'root' })
export class AddonModDataOfflineProvider extends CoreOfflineStore<AddonModDataOfflineAction> {
  constructor() {
    super(DATA_ENTRY_TABLE, 'known');
  }

  protected override read(record: CoreRecord): CoreOfflineRow<AddonModDataOfflineAction> {
    const row = super.read(record);
    return { ...row, fields: row.fields && readLegacyValues(row.fields) };
  }

  protected override async withFiles(
    row: AddonModDataOfflineAction,
    step: CoreFilesStep,
  ): Promise<AddonModDataOfflineAction> {
    // A deletion has no files to handle, nor has a row without fields.
    if (row.action === 'delete' || !row.fields) {
      return row;
    }
    const fields = row.fields.map(async (field) => {
      const { files } = field;
      // An empty file list still goes through the step; a field with no list at all does not.
      return files === undefined || isUntouched(files) ? field : { ...field, files: await step(files) };
    });
    return { ...row, fields: await Promise.all(fields) };
  }
}

/** A field has one file at most. One of the site stays as it is there. */
function isUntouched(files: CoreRowFiles): boolean {
  // `every` is true for an empty list, so the length must be tested too.
  const list = listFiles(files);
  return list.length > 0 && list.every(isSiteFile);
}
