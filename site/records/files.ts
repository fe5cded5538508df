import type { UnixSeconds } from '@contract/common';

export interface StoredFile {
  contextid: number;
  component: string;
  area: string;
  /** Missing: the number in the file's address is a revision, and any gives the newest file. */
  itemid?: number;
  /** "/" for the top folder. */
  filepath: string;
  filename: string;
  mimetype: string;
  timemodified: UnixSeconds;
  content: Uint8Array<ArrayBuffer>;
}
