import { Injectable, inject } from '@angular/core';
import { cleanFileName } from '@core/services/file-names';
import { MOST_OF_OTHERS } from '@core/services/large-transfer';
import { CorePluginFileDelegate } from '@core/services/plugin-file-delegate.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { FileStorage } from '@platform/files/file-storage';
import { addExtension, digest, readName, readRevision, withoutKeys } from './file-address';
import { FILES, LINKS, REFUSED, type PoolFile, type PoolFileRow, type PoolJob, type PoolLink } from './filepool.tables';

const OF_ITEM = `select fileId from "${LINKS.name}" where component = ? and componentId = ?`;

/** Stored files by their ids. */
type Found = Promise<Map<string, PoolFileRow>>;

/** The stored files of each site, and the items that they belong to. */
@Injectable({ providedIn: 'root' })
export class CorePoolFiles {
  private readonly clock = inject(CoreSiteClock);
  private readonly pluginFiles = inject(CorePluginFileDelegate);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storage = inject(FileStorage);
  /** What is looked for next, by site, and the search before. */
  private readonly wanted = new Map<string, { readonly files: Pick<PoolFile, 'fileId'>[]; readonly found: Found }>();
  private readonly searches = new Map<string, Found>();

  /** Works without the database, which the first page does not wait for. */
  async identify(siteId: string, fileUrl: string, timemodified = 0): Promise<PoolFile> {
    const site = await this.sites.getSite(siteId);
    const url = withoutKeys(fileUrl);
    const known = await this.pluginFiles.getUrlWithoutRevision(url);
    return {
      fileId: await digest(known),
      url,
      revision: readRevision(url, known),
      timemodified,
      isexternalfile: Number(!site.containsUrl(url)),
    };
  }

  /** A package is known by an address, too, which can be that of its archive. */
  async identifyPackage(siteId: string, packageUrl: string, timemodified?: number): Promise<PoolFile> {
    const file = await this.identify(siteId, packageUrl, timemodified);
    return { ...file, fileId: await digest(`package ${file.fileId}`) };
  }

  /** Where a file lies that belongs to no package. */
  getPath(siteId: string, { fileId, url }: PoolFile): string {
    return `${this.getFolder(siteId, { fileId })}/${cleanFileName(readName(url))}`;
  }

  /** Each file and each package has one of its own, so that its name needs no change. */
  getFolder(siteId: string, { fileId }: Pick<PoolFile, 'fileId'>): string {
    return `sites/${siteId}/downloads/${fileId}`;
  }

  /** The path of a file that belongs to no package. Needs no database. */
  async findPath(siteId: string, file: PoolFile): Promise<string | undefined> {
    const folder = this.getFolder(siteId, file);
    const [entry] = await this.storage.list(folder);
    return entry?.isFile ? `${folder}/${entry.name}` : undefined;
  }

  /** Where the site has the file that lies at the path. */
  async findAddress(path: string): Promise<string | undefined> {
    const [, siteId] = path.split('/');
    const [row] = await (await this.sites.getSiteDb(siteId)).getRecords<PoolFileRow>(FILES.name, { path });
    return row?.url;
  }

  /** Nothing when the file is not here. A list with many pictures looks for one, and then for all the others together. */
  async find(siteId: string, file: Pick<PoolFile, 'fileId'>): Promise<PoolFileRow | undefined> {
    const wanted = this.wanted.get(siteId) ?? this.searchNext(siteId);
    wanted.files.push(file);
    return (await wanted.found).get(file.fileId);
  }

  /** Those that are here, by their ids. */
  async findAll(siteId: string, files: readonly Pick<PoolFile, 'fileId'>[]): Promise<Map<string, PoolFileRow>> {
    const database = await this.sites.getSiteDb(siteId);
    const rows = await database.query<PoolFileRow>(
      `select * from "${FILES.name}" where path is not null and fileId in (select value from json_each(?))`,
      [JSON.stringify(files.map(({ fileId }) => fileId))],
    );
    const there = await this.filterThere(rows);
    return new Map(there.map((row) => [row.fileId, row]));
  }

  /**
   * Answers whether the copy lies at the path, which a package may want for it. One that lies in another package stays
   * there.
   */
  async place(siteId: string, copy: PoolFileRow, path = copy.path): Promise<boolean> {
    if (copy.path !== path && copy.path.startsWith(`${this.getFolder(siteId, copy)}/`)) {
      await this.move(siteId, copy, path);
      return true;
    }
    return copy.path === path;
  }

  async save({ siteId, links, ...file }: PoolJob, size: number): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const row: PoolFileRow = { ...file, size, stale: 0, downloadTime: this.clock.timestamp(siteId) };
    const linkRows = links.map((link) => ({ ...link, fileId: file.fileId }));
    await database.insertTogether({ [FILES.name]: [{ ...row }], [LINKS.name]: linkRows });
  }

  async link(siteId: string, files: readonly Pick<PoolFile, 'fileId'>[], links: readonly PoolLink[]): Promise<void> {
    const rows = links.flatMap((link) => files.map(({ fileId }) => ({ ...link, fileId })));
    if (rows.length) {
      await (await this.sites.getSiteDb(siteId)).insertRecords(LINKS.name, rows);
    }
  }

  async update(siteId: string, fileId: string, values: Partial<PoolFileRow>): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).updateRecords(FILES.name, { ...values }, { fileId });
  }

  /** Bytes of all files of the item. */
  async measure(siteId: string, link: PoolLink): Promise<number> {
    const database = await this.sites.getSiteDb(siteId);
    const [{ size }] = await database.query<{ size: number }>(
      `select coalesce(sum(size), 0) as size from "${FILES.name}" where fileId in (${OF_ITEM})`,
      [link.component, link.componentId],
    );
    return size;
  }

  /** Whether the files of other servers take all the room that there is for them. */
  async hasMostOfOthers(siteId: string): Promise<boolean> {
    const database = await this.sites.getSiteDb(siteId);
    const [{ size }] = await database.query<{ size: number }>(
      `select coalesce(sum(size), 0) as size from "${FILES.name}" where isexternalfile = 1`,
    );
    return size >= MOST_OF_OTHERS;
  }

  /** Deletes the files of the item, but for those that others show too. */
  async delete(siteId: string, link: PoolLink): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const own = await database.query<PoolFileRow>(
      `select * from "${FILES.name}" where fileId in (${OF_ITEM}) and fileId not in
         (select fileId from "${LINKS.name}" where not (component = ? and componentId = ?))`,
      [link.component, link.componentId, link.component, link.componentId],
    );
    await this.deleteRows(siteId, own);
    await database.deleteRecords(LINKS.name, { ...link });
  }

  /** Deletes the files of a package that it does not hold any more. */
  async deleteOthers(siteId: string, folder: string, kept: readonly Pick<PoolFile, 'fileId'>[]): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const rows = await database.query<PoolFileRow>(
      `select * from "${FILES.name}" where substr(path, 1, ?) = ? and fileId not in (select value from json_each(?))`,
      [folder.length + 1, `${folder}/`, JSON.stringify(kept.map(({ fileId }) => fileId))],
    );
    await this.deleteRows(siteId, rows);
  }

  /** Forgets all files of the site, which are gone. */
  async clear(siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    await Promise.all([FILES, LINKS, REFUSED].map(({ name }) => database.deleteRecords(name)));
  }

  /** The file is not asked for again, whoever shows it. */
  async refuse(siteId: string, { fileId }: PoolFile): Promise<void> {
    await (await this.sites.getSiteDb(siteId)).insertRecord(REFUSED.name, { fileId });
  }

  async isRefused(siteId: string, { fileId }: PoolFile): Promise<boolean> {
    return (await (await this.sites.getSiteDb(siteId)).countRecords(REFUSED.name, { fileId })) > 0;
  }

  /** Files that were stored without their extension get it. */
  async fillMissingExtensions(siteId: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const rows = await database.getAllRecords<PoolFileRow>(FILES.name);
    for (const row of await this.filterThere(rows.filter(({ path }) => path))) {
      const path = addExtension(row.path, row.url);
      if (path !== row.path) {
        await this.move(siteId, row, path);
      }
    }
  }

  async deleteFile(siteId: string, file: PoolFile): Promise<void> {
    const row = await this.find(siteId, file);
    if (row) {
      await this.deleteRows(siteId, [row]);
      await (await this.sites.getSiteDb(siteId)).deleteRecords(LINKS.name, { fileId: file.fileId });
    }
  }

  private searchNext(siteId: string) {
    const files: Pick<PoolFile, 'fileId'>[] = [];
    const search = async () => {
      await this.searches.get(siteId)?.catch(() => undefined);
      this.wanted.delete(siteId);
      return this.findAll(siteId, files);
    };
    const wanted = { files, found: search() };
    this.searches.set(siteId, wanted.found);
    this.wanted.set(siteId, wanted);
    return wanted;
  }

  private async move(siteId: string, { fileId, path }: PoolFileRow, newPath: string): Promise<void> {
    await this.storage.move(path, newPath);
    await this.update(siteId, fileId, { path: newPath });
  }

  /** Looks into each folder once. */
  private async filterThere(rows: readonly PoolFileRow[]): Promise<PoolFileRow[]> {
    const folders = new Map<string, Promise<readonly string[]>>();
    const isThere = await Promise.all(
      rows.map(async ({ path }) => {
        const end = path.lastIndexOf('/');
        const folder = path.slice(0, end);
        const names = folders.get(folder) ?? this.storage.list(folder).then((all) => all.map(({ name }) => name));
        folders.set(folder, names);
        return (await names).includes(path.slice(end + 1));
      }),
    );
    return rows.filter((_, index) => isThere[index]);
  }

  private async deleteRows(siteId: string, rows: readonly PoolFileRow[]): Promise<void> {
    const folders = new Set(rows.map((row) => this.getFolder(siteId, row)));
    // The files of a package go with its folder. Rows of the previous app may lack a path.
    const single = rows.map(({ path }) => path).filter((path) => path && !folders.has(path.split('/', 4).join('/')));
    for (const path of [...folders, ...single]) {
      await this.storage.delete(path);
    }
    const database = await this.sites.getSiteDb(siteId);
    await database.query(`delete from "${FILES.name}" where fileId in (select value from json_each(?))`, [
      JSON.stringify(rows.map(({ fileId }) => fileId)),
    ]);
  }
}

/** Whether the site has a newer one than the copy. */
export function isStale(copy: PoolFileRow, file: PoolFile): boolean {
  // Not every caller knows when the site changed the file.
  const time = copy.timemodified || copy.downloadTime;
  return copy.stale === 1 || file.revision > copy.revision || file.timemodified > time;
}
