/*
 * Finds out where the user wants to take a file from and fetches it. `takeFile` narrows the fixed
 * `sources` to those that this device has and whose files the form accepts, lets an action sheet
 * decide if several are left, and calls `take` on the result. That gives either a `File` or the
 * entry of a new file already stored, which the caller has to tell apart.
 */
import { Injectable, Injector, inject } from '@angular/core';
import { CoreIcons } from '@core/components/icon-sets/icons.service';
import { CoreMediaCapture } from '@core/emulator/media-capture.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreBackButton } from '@core/navigation/back-button.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CoreError } from '@core/services/error';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreSharedFilesHelperProvider } from '@core/sharedfiles/sharedfiles-helper.service';
import type { ActionSheetButton } from '@ionic/angular';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { Device } from '@platform/device';
import { FileStorage } from '@platform/files/file-storage';
import { CoreAcceptedTypes, listEndings } from './accepted-types.service';
import type { CoreFileTypes } from './fileuploader.records';
import { pickFile } from './pick-file';

/** A place from which a file can come. */
interface FileSource {
  readonly text: string;
  readonly icon: string;
  /** A name like those of its files; missing: files of any type. */
  readonly example?: () => string;
  /** Whether this device has it. */
  readonly isThere?: () => boolean;
  /** A new file lies in the temporary folder already. What is recorded ends before it is too large. */
  take(types: CoreFileTypes, maxSize?: number): Promise<File | CoreLocalFileEntry>;
}

/** Asks the user where a file comes from, and gets it there. */
@Injectable({ providedIn: 'root' })
export class CoreFileSources {
  private readonly acceptedTypes = inject(CoreAcceptedTypes);
  private readonly icons = inject(CoreIcons);
  private readonly actionSheets = inject(ActionSheetController);
  private readonly backButton = inject(CoreBackButton);
  private readonly capture = inject(CoreMediaCapture);
  private readonly device = inject(Device);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly pages = inject(CorePageRegistry);
  private readonly storage = inject(FileStorage);
  /**
   * True while an action sheet is being prepared or shown. It is cleared before the chosen source
   * starts its own work.
   */
  private isAsking = false;

  /**
   * The order here is the order of the buttons.
   */
  private readonly sources: readonly FileSource[] = [
    {
      text: 'core.fileuploader.choosefile',
      icon: 'document',
      take: (types) => pickFile(toAccept(types)),
    },
    {
      // Phones keep them apart from other files.
      text: 'core.fileuploader.choosephoto',
      icon: 'image',
      example: () => 'photo.jpg',
      isThere: () => this.device.isMobile,
      // Videos are added when the form takes "video.mp4". The source as a whole depends on
      // "photo.jpg", so a list of videos alone does not offer it.
      take: ({ mimetypes }) =>
        pickFile(this.acceptedTypes.accepts(mimetypes, 'video.mp4') ? 'image/*,video/*' : 'image/*'),
    },
    {
      text: 'core.captureimage',
      icon: 'camera',
      example: () => 'picture.jpg',
      take: () => this.capture.captureImage(),
    },
    {
      text: 'core.capturevideo',
      icon: 'videocam',
      // The extension depends on the format that `findFormat` reports, so it is worked out when
      // the sources are filtered and not when the service is created.
      example: () => `video.${this.capture.findFormat('video').extension}`,
      take: (_types, maxSize) => this.capture.captureVideo(undefined, maxSize),
    },
    {
      text: 'core.captureaudio',
      icon: 'mic',
      example: () => `sound.${this.capture.findFormat('audio').extension}`,
      take: (_types, maxSize) => this.capture.captureAudio(undefined, maxSize),
    },
    {
      text: 'core.fileuploader.choosereceived',
      icon: 'folder',
      isThere: () => this.pages.has('CoreSharedFilesListPage'),
      take: (types) => this.takeReceived(types),
    },
  ];

  /** Fails with a `CoreError` of the kind "cancelled" when the user chooses nothing. */
  async takeFile(types: CoreFileTypes, maxSize?: number): Promise<File | CoreLocalFileEntry> {
    // A source without `isThere` counts as present, and one without `example` fits every list. The
    // first source has neither, so `offered` is never empty.
    const offered = this.sources.filter(
      ({ example, isThere = () => true }) =>
        isThere() && (!example || this.acceptedTypes.accepts(types.mimetypes, example())),
    );
    // With a single source there is nothing to ask. A list like ".pdf" can leave just the file
    // picker, which then opens at once.
    const source = offered.length === 1 ? offered[0] : await this.askOnce(offered);
    return source.take(types, maxSize);
  }

  /** A double tap asks once. */
  private async askOnce(sources: readonly FileSource[]): Promise<FileSource> {
    if (this.isAsking) {
      throw new CoreError('cancelled', '');
    }
    // Set before anything is awaited, so that a second call finds it even while the icons are
    // still loading.
    this.isAsking = true;
    try {
      // Without `await` here, `finally` would clear the flag while the sheet is still open.
      return await this.ask(sources);
    } finally {
      this.isAsking = false;
    }
  }

  private async ask(sources: readonly FileSource[]): Promise<FileSource> {
    // Icons load side by side, and `Promise.all` below keeps the buttons in the order of the
    // sources.
    const buttons = sources.map(async (source): Promise<ActionSheetButton<FileSource>> => {
      const icon = `data:image/svg+xml;utf8,${await this.icons.find(source.icon)}`;
      return { text: this.lang.instant(source.text), icon, data: source };
    });
    const sheet = await this.actionSheets.create({
      header: this.lang.instant('core.fileuploader.addfiletext'),
      buttons: [...(await Promise.all(buttons)), { text: this.lang.instant('core.cancel'), role: 'cancel' }],
    });
    this.backButton.opened();
    await sheet.present();
    // Resolves when the sheet begins to close, so the source need not wait for the end of the
    // animation.
    const { data } = await sheet.onWillDismiss<FileSource>();
    // The cancel button carries no data, and neither does a tap beside the sheet.
    if (!data) {
      throw new CoreError('cancelled', '');
    }
    return data;
  }

  private async takeReceived({ mimetypes }: CoreFileTypes): Promise<File> {
    // The helper is fetched from the injector when it is needed, not when this service is created.
    // As a `File` is returned, `CoreFileUploaderHelperProvider` has it copied, while the file of
    // an entry would be moved away from its place.
    const { path } = await this.injector.get(CoreSharedFilesHelperProvider).pickSharedFile(mimetypes);
    return this.storage.read(path);
  }
}

/** Some systems know a file by its type, others by its extension. */
function toAccept(types: CoreFileTypes): string {
  // ".pdf" gives its MIME type and ".pdf". An extension without a MIME type is in both lists, and
  // the set keeps it once. When any type is allowed, the text is empty.
  return [...new Set([...types.mimetypes, ...listEndings(types)])].join();
}
