import { Injectable, inject } from '@angular/core';
import { CoreAcceptedTypes } from '@core/fileuploader/accepted-types.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { toLocalEntry } from '@core/services/file-entries';
import { cleanFileName } from '@core/services/file-names';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { INBOX, inboxOf } from '@platform/files/inbox';
import { LONGEST_VISIT } from '@platform/visit-store';

/** In milliseconds. Whoever shared a file has long forgotten it then. */
const LONGEST_WAIT = 30 * 24 * 60 * 60 * 1000;

/**
 * Files that other apps have handed to this one. They wait in an inbox until the user says that they want them, and in which
 * site.
 */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesProvider {
  private readonly acceptedTypes = inject(CoreAcceptedTypes);
  private readonly events = inject(CoreEventsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreSharedFilesProvider');
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  private readonly postponed = new Set<string>();

  /** The next file of the inbox. Fails when there is none. */
  async checkIOSNewFiles(): Promise<CoreLocalFileEntry> {
    const [file] = await this.getInboxFiles();
    if (!file) {
      throw new CoreError('local', '', 'inboxempty');
    }
    return file;
  }

  /** All that the user has shared, in the order in which they came, but for those that are postponed. */
  async getInboxFiles(): Promise<CoreLocalFileEntry[]> {
    const paths = await this.listInbox(this.findInbox());
    return paths.filter((path) => !this.postponed.has(path)).map((path) => toLocalEntry(path));
  }

  /** What somebody shared before they signed in goes with them, and what nobody has answered for goes. */
  async sortInbox(): Promise<void> {
    await this.deleteOldFiles(INBOX, LONGEST_VISIT);
    const inbox = this.findInbox();
    if (inbox !== INBOX) {
      await this.deleteOldFiles(inbox, LONGEST_WAIT);
      for (const path of await this.listInbox(INBOX)) {
        await this.storage.move(path, inbox + path.slice(INBOX.length));
        await this.deleteInboxFile(toLocalEntry(path));
      }
    }
  }

  /** The file stays in the inbox, and its turn comes again when the app starts anew. */
  postpone({ fullPath }: CoreLocalFileEntry): void {
    this.postponed.add(fullPath);
  }

  async deleteInboxFile({ fullPath }: CoreLocalFileEntry): Promise<void> {
    await this.storage.delete(fullPath.slice(0, fullPath.lastIndexOf('/')));
  }

  getSiteSharedFilesDirPath(siteId: string): string {
    return `sites/${siteId}/sharedfiles`;
  }

  /**
   * The files and folders of one folder. With `mimetypes`, files of other types are left out.
   *
   * @param path below the site's folder of shared files; empty for that folder itself
   */
  async getSiteSharedFiles(
    siteId: string,
    path: string,
    mimetypes: readonly string[] = [],
  ): Promise<CoreLocalFileEntry[]> {
    const folder = [this.getSiteSharedFilesDirPath(siteId), path].filter((part) => part).join('/');
    const entries = await this.storage.list(folder);
    return entries
      .filter(({ name, isFile }) => !isFile || this.acceptedTypes.accepts(mimetypes, name))
      .sort((a, b) => a.name.localeCompare(b.name, undefined, { numeric: true }))
      .map(({ name, isFile }) => ({ ...toLocalEntry(`${folder}/${name}`), isFile }));
  }

  /** Moves the file to the site, in place of one that has the name. */
  async storeFileInSite(entry: CoreLocalFileEntry, newName: string, siteId: string): Promise<void> {
    // Nobody would find it in the folder of a deleted account.
    await this.sites.getSite(siteId);
    await this.storage.move(entry.fullPath, `${this.getSiteSharedFilesDirPath(siteId)}/${cleanFileName(newName)}`);
    this.deleteInboxFile(entry).catch((error) => this.logger.warn('An empty folder stays in the inbox', error));
    this.events.trigger(CoreEventsProvider.FILE_SHARED, {}, siteId);
  }

  private findInbox(): string {
    return inboxOf(this.sites.getOpenSiteId());
  }

  private async listInbox(inbox: string): Promise<string[]> {
    const places = (await this.storage.list(inbox)).map(({ name }) => `${inbox}/${name}`).sort();
    const files = places.map(async (place) =>
      (await this.storage.list(place)).slice(0, 1).map(({ name }) => `${place}/${name}`),
    );
    return (await Promise.all(files)).flat();
  }

  private async deleteOldFiles(inbox: string, longestWait: number): Promise<void> {
    const places = await this.storage.list(inbox);
    const old = places.filter(({ name }) => parseInt(name) < Date.now() - longestWait);
    await Promise.all(old.map(({ name }) => this.storage.delete(`${inbox}/${name}`)));
  }
}
