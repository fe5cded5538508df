import type { CoreDownloadStatus } from '@core/services/constants';
import type { CoreTableSchema } from '@core/services/database';

/** The stored files of a site. A package is one entry, too: its path is a folder. Times are in seconds. */
export const FILES: CoreTableSchema = {
  name: 'filepool_files',
  columns: [
    { name: 'fileId', type: 'TEXT', primaryKey: true },
    { name: 'url', type: 'TEXT' },
    { name: 'path', type: 'TEXT' },
    { name: 'size', type: 'INTEGER' },
    { name: 'revision', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
    { name: 'stale', type: 'INTEGER' },
    { name: 'downloadTime', type: 'INTEGER' },
    { name: 'isexternalfile', type: 'INTEGER' },
  ],
};

/** Which features and items show a file. */
export const LINKS: CoreTableSchema = {
  name: 'filepool_files_links',
  columns: [
    { name: 'component', type: 'TEXT' },
    { name: 'componentId', type: 'TEXT' },
    { name: 'fileId', type: 'TEXT' },
  ],
  primaryKeys: ['component', 'componentId', 'fileId'],
};

/** Files of other servers that are not stored, since they are too large or do not tell their size. */
export const REFUSED: CoreTableSchema = {
  name: 'filepool_refused',
  columns: [{ name: 'fileId', type: 'TEXT', primaryKey: true }],
};

/** How far the download of each item is. */
export const PACKAGES: CoreTableSchema = {
  name: 'filepool_packages',
  columns: [
    { name: 'component', type: 'TEXT' },
    { name: 'componentId', type: 'TEXT' },
    { name: 'status', type: 'TEXT' },
    { name: 'downloadTime', type: 'INTEGER' },
    { name: 'previousDownloadTime', type: 'INTEGER' },
    { name: 'extra', type: 'TEXT' },
  ],
  primaryKeys: ['component', 'componentId'],
};

/** The files of all sites that are still to be downloaded, in this order. */
export const QUEUE: CoreTableSchema = {
  name: 'filepool_files_queue',
  columns: [
    { name: 'siteId', type: 'TEXT' },
    { name: 'fileId', type: 'TEXT' },
    { name: 'url', type: 'TEXT' },
    { name: 'path', type: 'TEXT' },
    { name: 'revision', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
    { name: 'isexternalfile', type: 'INTEGER' },
    { name: 'links', type: 'TEXT' },
  ],
  primaryKeys: ['siteId', 'fileId'],
};

/** A file as the site has it. */
export interface PoolFile {
  /** The same for all revisions of the file. */
  readonly fileId: string;
  readonly url: string;
  readonly revision: number;
  readonly timemodified: number;
  readonly isexternalfile: number;
}

export interface PoolFileRow extends PoolFile {
  readonly path: string;
  readonly size: number;
  readonly stale: number;
  readonly downloadTime: number;
}

/** The item to which a file belongs. */
export interface PoolLink {
  readonly component: string;
  readonly componentId: string;
}

/** A file to download. */
export interface PoolJob extends PoolFile {
  readonly siteId: string;
  readonly path: string;
  readonly links: readonly PoolLink[];
}

export interface PoolPackageRow extends PoolLink {
  readonly status: CoreDownloadStatus;
  readonly downloadTime: number;
  readonly previousDownloadTime: number;
}

export function createLinks(component?: string, componentId?: string | number): PoolLink[] {
  return component ? [{ component, componentId: String(componentId ?? '') }] : [];
}
