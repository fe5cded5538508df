import type { UnixSeconds } from '@contract/common';

/** Where a user's uploads wait for the item that takes them. */
export interface DraftArea {
  id: number;
  userid: number;
}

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
