/*
 * Shows one stored file as a row and lets the user open, rename or delete it. The row works from
 * its own copy of the entry, which follows the input and is replaced after a rename; name, icon,
 * size and time derive from it, the last two through a read of the file. The actions run their
 * work through one wrapper that turns a failure into a dialog, and they tell the owner after the
 * storage has done its part.
 */
import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreBytesToSizePipe } from '@core/pipes/bytes-to-size';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { toLocalEntry } from '@core/services/file-entries';
import { cleanFileName, makeNamesUnique, splitFileName } from '@core/services/file-names';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreMimetypeUtilsProvider } from '@core/services/mimetype-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { FileStorage } from '@platform/files/file-storage';

/** The row of a file on this device. With `manage` the user can rename and delete it. */
@Component({
  selector: 'core-local-file',
  imports: [
    CoreAutoFocusDirective,
    CoreBytesToSizePipe,
    CoreDateFormatPipe,
    CoreIconComponent,
    CoreTranslatePipe,
    IonButton,
    IonItem,
    IonLabel,
    IonSpinner,
  ],
  templateUrl: './local-file.html',
  styleUrls: ['../file/file-row.scss', './local-file.scss'],
})
export class CoreLocalFileComponent {
  readonly file = input.required<CoreLocalFileEntry>();
  readonly manage = input(false, { transform: booleanAttribute });
  /** A tap hands the file to the owner instead of opening it. */
  readonly overrideClick = input(false, { transform: booleanAttribute });
  /** The part that is here, from 0 to 1, while the file is still being read. */
  readonly progress = input<number>();
  /**
   * Emits when overrideClick is set, and not while the file is still coming.
   */
  readonly onClick = output<CoreLocalFileEntry>();
  readonly onDelete = output<void>();
  /** The entry under its new name. */
  readonly onRename = output<CoreLocalFileEntry>();

  /**
   * Derived from the row's own entry and not from the input, so that a rename shows at once, in
   * the extension and icon too.
   */
  protected readonly fileName = computed(() => this.entry().name);
  protected readonly fileExtension = computed(() => this.mimetypeUtils.getFileExtension(this.fileName()));
  protected readonly fileIcon = computed(() => this.mimetypeUtils.getFileIcon(this.fileName()));
  protected readonly isComing = computed(() => this.progress() !== undefined);
  /**
   * Rounded down, so that 0.996 gives 99 and 100 stands for a file that is all here. Has no
   * meaning while progress is undefined.
   */
  protected readonly percentage = computed(() => Math.floor(this.progress()! * 100));
  protected readonly size = computed(() => this.content()?.size);
  protected readonly timemodified = computed(() => this.content()?.lastModified);
  protected readonly editMode = signal(false);
  protected readonly newFileName = signal('');

  /** The owner may take its time to hand over the renamed file. */
  private readonly entry = linkedSignal(() => this.file());
  /**
   * Undefined until the first read ends and after one that failed. When the entry changes, the
   * former file's size and time stay until the new read settles.
   */
  private readonly content = signal<File | undefined>(undefined);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly mimetypeUtils = inject(CoreMimetypeUtilsProvider);
  private readonly storage = inject(FileStorage);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    effect((onCleanup) => {
      const { fullPath } = this.entry();
      // Nothing is read from storage while the file is coming. The effect depends on this signal,
      // so it runs again once progress becomes undefined.
      if (this.isComing()) {
        return;
      }
      let isOutdated = false;
      // A slow read of a former path may end after that of the present one, and must not overwrite
      // its content.
      onCleanup(() => (isOutdated = true));
      // A row without size and time serves, too.
      const read = this.storage.read(fullPath).catch(() => undefined);
      void read.then((content) => isOutdated || this.content.set(content));
    });
  }

  protected readonly fileClicked = action(async () => {
    // Comes before the check of overrideClick, so that the owner is not handed a file that is
    // incomplete.
    if (this.isComing()) {
      return;
    }
    if (this.overrideClick()) {
      this.onClick.emit(this.entry());
      return;
    }
    await this.showFailure(() => this.utils.openFile(this.entry().toURL()));
  });

  protected activateEdit(): void {
    this.newFileName.set(this.fileName());
    this.editMode.set(true);
  }

  protected readonly changeName = action(async (newName: string) => {
    await this.showFailure(async () => {
      const name = this.completeName(newName);
      // An unchanged or blank name moves nothing, tells nobody and just closes the field.
      if (name !== this.fileName()) {
        // If the rename throws, the steps after it are skipped: the entry stays as it was and the
        // field stays open for another name. Otherwise the new entry also makes the effect read
        // the file from its new path.
        this.entry.set(await this.rename(name));
        this.onRename.emit(this.entry());
      }
      this.editMode.set(false);
    });
  });

  protected readonly deleteFile = action(async () => {
    await this.showFailure(async () => {
      const $a = this.textUtils.escapeHTML(this.fileName());
      if (await this.domUtils.confirmLoss('core.confirmdeletefile', 'core.delete', { $a })) {
        // Deleted before the owner hears of it: when this fails, the dialog shows and the row is
        // not reported as gone.
        await this.storage.delete(this.entry().fullPath);
        this.onDelete.emit();
      }
    });
  });

  /** A name without an extension gets the one that the file had, without which nobody could open it. Blanks are none. */
  private completeName(typed: string): string {
    if (!typed.trim()) {
      return this.fileName();
    }
    // A slash is part of what was typed, not of a path.
    const name = cleanFileName(typed.replace(/[/\\]/g, '_'));
    // For "essay.pdf", "Draft" becomes "Draft.pdf" and "Notes 24.12" becomes "Notes 24.12.pdf",
    // while a "Draft.txt" stays as typed because its type is known. The comparison with the old
    // extension also lets a file keep one whose type is unknown.
    const [, old] = splitFileName(this.fileName());
    // The end of "Notes 24.12" is none.
    const isComplete = name.endsWith(old) || this.mimetypeUtils.getMimeType(this.mimetypeUtils.getFileExtension(name));
    return isComplete ? name : name + old;
  }

  private async rename(name: string): Promise<CoreLocalFileEntry> {
    const { fullPath } = this.entry();
    const directory = fullPath.slice(0, fullPath.lastIndexOf('/'));
    // The file's own present name does not count as taken.
    const others = (await this.storage.list(directory)).filter((other) => other.name !== this.fileName());
    const [freeName] = makeNamesUnique(
      [name],
      others.map((other) => other.name),
    );
    // makeNamesUnique serves as a test here: a name that comes back changed is in use. The user is
    // told so and chooses another, instead of getting a name that was not typed.
    if (freeName !== name) {
      throw new CoreError('local', this.lang.instant('core.filenameinuse', { $a: this.textUtils.escapeHTML(name) }));
    }
    await this.storage.move(fullPath, `${directory}/${name}`);
    return toLocalEntry(`${directory}/${name}`);
  }

  /**
   * Errors end here, so the callers' promises resolve even after a failure. Steps that depend on
   * success therefore belong inside the work, not after this call.
   */
  private async showFailure(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.filenotopened', true);
    }
  }
}
