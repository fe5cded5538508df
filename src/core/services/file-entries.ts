import { toLocalAddress } from '@platform/files/local-address';
import type { CoreDownloadableFile, CoreFileEntry, CoreLocalFileEntry } from './files.records';

export function isLocalEntry(file: CoreFileEntry): file is CoreLocalFileEntry {
  return 'name' in file;
}

export function isSiteFile(file: CoreFileEntry): file is CoreDownloadableFile {
  return !isLocalEntry(file);
}

/** The name that people see. */
export function getFileName(file: CoreFileEntry): string {
  return isLocalEntry(file) ? file.name : file.filename;
}

/** The entry of a file that lies at this path. */
export function toLocalEntry(fullPath: string, offline?: boolean): CoreLocalFileEntry {
  const name = fullPath.split('/').at(-1)!;
  return { name, fullPath, isFile: true, ...(offline && { offline }), toURL: () => toLocalAddress(fullPath) };
}
