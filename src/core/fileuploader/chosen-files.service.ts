import { Injectable, inject, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { toLocalEntry } from '@core/services/file-entries';
import { cleanFileName } from '@core/services/file-names';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceError } from '@platform/device-error';
import { FileStorage } from '@platform/files/file-storage';

const CHOSEN = '/chosen';

/**
 * Reads what the user chose into the folder of unsent work, each file into a folder of its own, so that its name needs no
 * change. Forms show it at once, and wait for it when they are sent. It stays in its place until the site has it.
 */
@Injectable({ providedIn: 'root' })
export class CoreChosenFiles {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  /** The folders of this run. An open form may hold their files. */
  private readonly own = new Set<string>();
  private readonly readings = new Map<string, Promise<void>>();
  private choosing: Promise<unknown> = Promise.resolve();
  private readonly parts = signal<ReadonlyMap<string, number>>(new Map());

  /** For a dialog of the system, which may outlast the page that has opened it. */
  whileChoosing<Result>(choice: Promise<Result>): Promise<Result> {
    this.storage.prepareCopy();
    this.choosing = Promise.allSettled([this.choosing, choice]).then(() => undefined);
    return choice;
  }

  /** Resolves when the user has chosen all that was asked for until now. */
  async whenChosen(): Promise<void> {
    await this.choosing;
  }

  /**
   * Gives the file a name that every site takes.
   *
   * @param from where a file lies that was made for this. It moves, so that a long recording is here at once
   */
  keep(
    file: File,
    siteId = this.sites.getCurrentSiteId(),
    { name = file.name, from }: { readonly name?: string; readonly from?: string } = {},
  ): CoreLocalFileEntry {
    const own = crypto.randomUUID();
    const path = `${getFolder(siteId)}/${own}/${cleanFileName(name)}`;
    this.own.add(own);
    const reading = this.read(file, path, from);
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

  /** As the file is now: its user may have renamed it. Nothing when it did not come, since the app was closed meanwhile. */
  async find(file: CoreLocalFileEntry): Promise<CoreLocalFileEntry | undefined> {
    const { fullPath, name, offline } = file;
    if (this.readings.has(fullPath)) {
      return file;
    }
    const folder = fullPath.slice(0, fullPath.lastIndexOf('/'));
    const files = (await this.storage.list(folder)).filter(({ isFile }) => isFile);
    const found = files.find((file) => file.name === name) ?? (folder.includes(CHOSEN) ? files[0] : undefined);
    return found && toLocalEntry(`${folder}/${found.name}`, offline);
  }

  /** Also while it is still being read. */
  async delete({ fullPath }: CoreLocalFileEntry): Promise<void> {
    await this.storage.delete(fullPath);
  }

  /** Deletes what earlier runs of the app have left and the text does not name. */
  async deleteLeftovers(siteId: string, named: string): Promise<void> {
    const folder = getFolder(siteId);
    const left = (await this.storage.list(folder)).filter(({ name }) => !this.own.has(name) && !named.includes(name));
    await Promise.all(left.map(({ name }) => this.storage.delete(`${folder}/${name}`)));
  }

  private async read(file: File, path: string, from?: string): Promise<void> {
    this.setPart(path, 0);
    addEventListener('beforeunload', askToStay);
    try {
      await (from ? this.storage.move(from, path) : this.storage.copy(file, path, (part) => this.setPart(path, part)));
      // One that failed says so to whoever asks later, too.
      this.readings.delete(path);
    } catch (error) {
      throw (error as Error).name === 'AbortError' ? new CoreError('cancelled', '') : this.explain(error, file.name);
    } finally {
      this.setPart(path, undefined);
      if (!this.parts().size) {
        removeEventListener('beforeunload', askToStay);
      }
    }
  }

  /** What the device says alone would leave open what has become of the file. */
  private explain(error: unknown, name: string): CoreError {
    const lost = this.lang.instant('core.fileuploader.filenotread', { $a: escapeHtml(name) });
    return new CoreError('local', error instanceof DeviceError ? `${lost} ${this.domUtils.getErrorText(error)}` : lost);
  }

  private setPart(path: string, part: number | undefined): void {
    this.parts.update((parts) => {
      const others = [...parts].filter(([other]) => other !== path);
      return new Map(part === undefined ? others : [...others, [path, part]]);
    });
  }
}

/** The browser asks its user. What is not here yet would be gone. */
function askToStay(event: BeforeUnloadEvent): void {
  event.preventDefault();
}

/** That of visitors does not last. */
function getFolder(siteId: string): string {
  return `${siteId ? `sites/${siteId}/unsent` : CoreFileProvider.TMPFOLDER}${CHOSEN}`;
}
