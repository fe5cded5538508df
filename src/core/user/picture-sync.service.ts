/*
 * Keeps a new profile picture on the device until the site has it. The store holds the rows, and
 * the sync service tells its base class how to identify, name, show and send one. Each row can
 * carry the address of the picture its user saw, and read fetches the address that the site has
 * now, so the two can be compared.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { getFileName, isLocalEntry } from '@core/services/file-entries';
import { type CoreFilesStep, CoreOfflineStore } from '@core/sync/offline-store';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { type CoreRowFiles, listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { PICTURES } from './pictures.table';
import { CoreUserProvider } from './user.service';

/** Of the picture where its user chooses, in pixels. */
const WIDTH = 112;

export interface CoreNewPicture {
  readonly userid: number;
  /** The address of the picture that the user saw. Earlier versions did not keep it. */
  readonly known?: string | null;
  /** The one picture. */
  readonly files: CoreRowFiles;
}

/**
 * The table's primary key is the userid, so no more than one picture can wait for a user.
 */
@Injectable({ providedIn: 'root' })
export class CoreNewPictureStore extends CoreOfflineStore<CoreNewPicture> {
  constructor() {
    super(PICTURES, 'known');
  }

  protected override async withFiles(row: CoreNewPicture, step: CoreFilesStep): Promise<CoreNewPicture> {
    // Only the files go through the step. The row is copied, so userid and known stay and the
    // given object is not changed.
    return { ...row, files: await step(row.files) };
  }
}

/** Changes the picture of the account's user. */
@Injectable({ providedIn: 'root' })
export class CoreUserPictureSync extends CoreSyncServiceBase<CoreNewPicture> {
  /** Event: a picture that waited has left. */
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'core_user_picture_autom_synced';

  private readonly users = inject(CoreUserProvider);

  constructor() {
    const store = inject(CoreNewPictureStore);
    super('CoreUserPictureSync', 'core.user.changepicture', CoreUserPictureSync.AUTO_SYNCED, store);
  }

  override getSyncId({ userid }: CoreNewPicture): number {
    // The same value as the primary key, so a user's waiting picture is found by the user's id.
    return userid;
  }

  protected override getName({ files }: CoreNewPicture): string {
    return listFiles(files).map(getFileName).join();
  }

  override getPage({ userid: userId }: CoreNewPicture): CorePagePlace {
    return { name: 'CoreUserProfilePage', params: { userId } };
  }

  /** The name alone would not tell which picture it is. */
  override describe({ files }: CoreNewPicture): CoreWords {
    const pictures = listFiles(files);
    // Only files on the device become images in the text. Others are left out there but still
    // returned in files.
    const shown = pictures
      .filter(isLocalEntry)
      .map((picture) => `<img src="${picture.toURL()}" alt="" width="${WIDTH}">`);
    return { text: shown.join(''), files: pictures };
  }

  protected override send({ files, known }: CoreNewPicture, siteId: string, callid: string): Promise<string> {
    // Relies on files being a number by the time of sending; the cast does not check it. A null
    // address is passed on as undefined, just like a missing one.
    return this.users.updatePicture(files as number, known ?? undefined, siteId, callid);
  }

  protected override async read({ userid }: CoreNewPicture, siteId: string): Promise<string> {
    // Asks the site that the row belongs to, which need not be the current one.
    return (await this.users.getProfile(userid, undefined, false, siteId)).profileimageurl;
  }
}
