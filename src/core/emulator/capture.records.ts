export type CoreCaptureType = 'image' | 'video' | 'audio';

/** What a picture or recording is written as. */
export interface CoreCaptureFormat {
  readonly mimetype: string;
  readonly extension: string;
  /** Of a picture, from 0 to 1. */
  readonly quality?: number;
}
