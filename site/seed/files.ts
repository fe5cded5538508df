import type { UnixSeconds } from '@contract/common';
import { SITE_CONTEXT, fileAddress } from '../files';
import type { StoredFile } from '../records/files';
import { COMPACT_LOGO, COUNTY_ICON, LOGO } from './pictures';

/** Collects the files of the seed. */
export class SeedFiles {
  readonly all: StoredFile[] = [];

  constructor(
    readonly address: string,
    private readonly timemodified: UnixSeconds,
  ) {
    this.addPicture(SITE_CONTEXT, 'core_admin', 'logo', 'logo.svg', LOGO);
    this.addPicture(SITE_CONTEXT, 'core_admin', 'logo', 'compact-logo.svg', COMPACT_LOGO);
    this.addPicture(SITE_CONTEXT, 'core_admin', 'logo', 'county.svg', COUNTY_ICON);
  }

  /** Gives the picture's address. */
  addPicture(contextid: number, component: string, area: string, filename: string, drawing: string): string {
    return this.add(contextid, component, area, filename, 'image/svg+xml', drawing);
  }

  /**
   * Gives the file's address.
   *
   * @param path the name, after those of the folders that hold the file
   * @param itemid what the file belongs to, for areas that have one for each item
   */
  add(
    contextid: number,
    component: string,
    area: string,
    path: string,
    mimetype: string,
    content: string | Uint8Array<ArrayBuffer>,
    itemid?: number,
  ): string {
    const { timemodified } = this;
    const folders = path.split('/');
    const filename = folders.pop()!;
    const place = { contextid, component, area, itemid, filepath: ['', ...folders, ''].join('/'), filename };
    const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content;
    const file = { ...place, mimetype, timemodified, content: bytes };
    this.all.push(file);
    return fileAddress(this.address, file);
  }
}
