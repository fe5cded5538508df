import type { SiteFile } from '@contract/common';

export interface AddonModFolderSubfolder {
  readonly type: 'folder';
  readonly name: string;
  /** Address of a picture. */
  readonly fileicon: string;
  /** Its path inside the activity, which ends with a slash. */
  readonly filepath: string;
}

export interface AddonModFolderFile {
  readonly type: 'file';
  readonly name: string;
  readonly file: SiteFile;
}

const FOLDER_ICON = 'assets/img/files/folder.png';

/** What lies directly at the path: first the folders, then the files, each in the order of the site. */
export function listFolder(
  files: readonly SiteFile[],
  path: string,
): readonly (AddonModFolderSubfolder | AddonModFolderFile)[] {
  const below = files.filter(({ filepath }) => filepath.startsWith(path) && filepath !== path);
  const names = new Set(below.map(({ filepath }) => filepath.slice(path.length).split('/')[0]));
  return [
    ...[...names].map((name) => ({
      type: 'folder' as const,
      name,
      fileicon: FOLDER_ICON,
      filepath: `${path}${name}/`,
    })),
    ...files
      .filter(({ filepath }) => filepath === path)
      .map((file) => ({ type: 'file' as const, name: file.filename, file })),
  ];
}
