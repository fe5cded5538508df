import { Injectable, inject, signal } from '@angular/core';
import { CoreError } from '@core/services/error';
import { toLocalEntry } from '@core/services/file-entries';
import { cleanFileName } from '@core/services/file-names';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { FileStorage } from '@platform/files/file-storage';

/** Each file has a folder of its own below it, so that its name needs no change. */
const CHOSEN = `${CoreFileProvider.TMPFOLDER}/chosen`;

/** Reads what the user chose into the temporary folder. Forms show it at once, and wait for it when they are sent. */
@Injectable({ providedIn: 'root' })
export class CoreChosenFiles {
  private readonly storage = inject(FileStorage);
  private readonly readings = new Map<string, Promise<void>>();
  private readonly parts = signal<ReadonlyMap<string, number>>(new Map());

  /** Gives the file a name that every site takes. */
  keep(file: File): CoreLocalFileEntry {
    const path = `${CHOSEN}/${crypto.randomUUID()}/${cleanFileName(file.name)}`;
    const reading = this.read(file, path);
    this.readings.set(path, reading);
    // It is told to those who wait for the file.
    reading.catch(() => undefined);
    return toLocalEntry(path);
  }

  /** The part of the file that is read, from 0 to 1; nothing for one that is here. A signal's value. */
  getProgress({ fullPath }: CoreLocalFileEntry): number | undefined {
    return this.parts().get(fullPath);
  }

  /** Fails with a `CoreError` of the kind "cancelled" when the file is deleted meanwhile. */
  async whenRead({ fullPath }: CoreLocalFileEntry): Promise<void> {
    await this.readings.get(fullPath);
  }

  private async read(file: File, path: string): Promise<void> {
    this.setPart(path, 0);
    try {
      await this.storage.copy(file, path, (part) => this.setPart(path, part));
    } catch (error) {
      throw (error as Error).name === 'AbortError' ? new CoreError('cancelled', '') : error;
    } finally {
      this.readings.delete(path);
      this.setPart(path, undefined);
    }
  }

  private setPart(path: string, part: number | undefined): void {
    this.parts.update((parts) => {
      const others = [...parts].filter(([other]) => other !== path);
      return new Map(part === undefined ? others : [...others, [path, part]]);
    });
  }
}
