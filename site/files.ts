/*
 * Numbers the contexts that files belong to, builds file addresses, and stores and describes
 * files. The context id is the first part of an address after the fixed root.
 */
import type { SiteFile } from '@contract/common';
import type { StoredFile } from './records/files';

export const SITE_CONTEXT = 1;

const ROOT = '/pluginfile.php';

/**
 * The offsets keep users, courses and modules apart while their ids stay below 10,000: id 5 gives
 * 10005, 20005 and 30005.
 */
export function userContext(userid: number): number {
  return 10_000 + userid;
}

export function courseContext(courseid: number): number {
  return 20_000 + courseid;
}

export function moduleContext(moduleid: number): number {
  return 30_000 + moduleid;
}

export function fileAddress(siteAddress: string, file: StoredFile): string {
  const { contextid, component, area, itemid = file.timemodified, filepath, filename } = file;
  const path = `${ROOT}/${contextid}/${component}/${area}/${itemid}${filepath}${filename}`;
  // Encodes segment by segment, so the slashes stay and "a b.txt" becomes "a%20b.txt".
  return siteAddress + path.split('/').map(encodeURIComponent).join('/');
}

/** Whether a file answers the path. */
export function isFile(path: string): boolean {
  return path.startsWith(`${ROOT}/`);
}

/** A file takes the place of the one at the same path. */
export function storeFile({ records }: { records: { files: StoredFile[] } }, file: StoredFile): void {
  const place = ({ contextid, component, area, itemid, filepath, filename }: StoredFile) =>
    [contextid, component, area, itemid, filepath, filename].join('/');
  const index = records.files.findIndex((other) => place(other) === place(file));
  // An index equal to the length removes nothing and appends; otherwise the old file is replaced
  // where it stands.
  records.files.splice(index < 0 ? records.files.length : index, 1, file);
}

export function fileRecord({ address }: { address: string }, file: StoredFile): SiteFile {
  const { filename, filepath, timemodified, mimetype, content } = file;
  return { filename, filepath, fileurl: fileAddress(address, file), filesize: content.length, timemodified, mimetype };
}
