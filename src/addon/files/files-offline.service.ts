import { Injectable } from '@angular/core';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';
import { FILES_TABLE } from './files.table';

/** What joins the private files at once. */
export interface AddonFilesOfflineUpload {
  /** In milliseconds. */
  readonly timecreated: number;
  readonly files: CoreRowFiles;
}

@Injectable({ providedIn: 'root' })
export class AddonFilesOfflineProvider extends CoreOfflineStore<AddonFilesOfflineUpload> {
  constructor() {
    super(FILES_TABLE);
  }

  protected override async withFiles(
    row: AddonFilesOfflineUpload,
    step: CoreFilesStep,
  ): Promise<AddonFilesOfflineUpload> {
    return { ...row, files: await step(row.files) };
  }
}
