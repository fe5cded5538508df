import type { CoreLocalFileEntry } from '@core/services/files.records';

/**
 * Takes pictures, sound and video with the devices of this computer or phone. Each call fails with a `CoreError` of the
 * kind "cancelled" when the user closes the page without a result.
 */
export abstract class CoreMediaCapture {
  abstract captureImage(): Promise<CoreLocalFileEntry>;

  /** @param maxTime longest recording, in seconds */
  abstract captureVideo(maxTime?: number): Promise<CoreLocalFileEntry>;

  /** @param maxTime longest recording, in seconds */
  abstract captureAudio(maxTime?: number): Promise<CoreLocalFileEntry>;
}
