import type { CoreSite } from '@core/sites/site';
import { isLocalFile } from '@platform/files/local-address';
import type { CorePackage } from './package.records';

/** One page of a package, which `core-iframe` shows. */
export interface CorePackagePage extends CorePackage {
  /** The page's address inside the package, with what follows the path. */
  readonly page: string;
  /** For a file that belongs to no package: what lies beside it is none of its business. */
  readonly isAlone?: boolean;
}

/** Nothing when the address is neither that of a file of the package, nor of one on this device or of the site's users. */
export function findPackagePage(
  address: string,
  files: CorePackage = {},
  site?: Pick<CoreSite, 'ownsFile'>,
): CorePackagePage | undefined {
  const folders = [files.folder, files.siteFolder].filter((folder) => folder !== undefined);
  const folder = folders.find((candidate) => address.startsWith(`${candidate}/`));
  if (folder !== undefined) {
    return { ...files, page: address.slice(folder.length + 1) };
  }
  const isLocal = URL.canParse(address) && isLocalFile(address);
  if (!isLocal && !site?.ownsFile(address)) {
    return undefined;
  }
  const [path] = address.split(/[?#]/);
  const end = path.lastIndexOf('/');
  return { [isLocal ? 'folder' : 'siteFolder']: address.slice(0, end), page: address.slice(end + 1), isAlone: true };
}
