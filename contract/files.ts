import type { Done, NoArgs, SiteFile } from './common';

export interface FileEntry extends SiteFile {
  isdir: boolean;
  /** Of a folder: names its area and itself. */
  link?: string;
  contextid: number;
}

export interface FileFunctions {
  /** By `root`, or by `path`, which is the `link` of a folder. */
  core_file_get_files: { args: { root?: 'my' | 'site'; path?: string }; answer: { files: FileEntry[] } };
  /** Of the private files, in bytes. */
  core_file_get_summary: { args: NoArgs; answer: { filecount: number; filesize: number } };
  /** Adds the files of a draft area to the private ones. */
  core_file_add_files: { args: { itemid: number }; answer: Done };
}
