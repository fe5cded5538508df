import { Injectable, inject } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreError } from '@core/services/error';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import type { CoreCaptureFormat, CoreCaptureType } from './capture.records';

const PICTURE: CoreCaptureFormat = { mimetype: 'image/jpeg', extension: 'jpg', quality: 0.9 };

/**
 * The first one that the browser can write is taken. MP4 plays everywhere and, unlike WebM, always says how long it is;
 * with these codecs old devices play it too.
 */
const RECORDINGS: Readonly<Record<'audio' | 'video', readonly CoreCaptureFormat[]>> = {
  audio: [
    { mimetype: 'audio/mp4;codecs=mp4a.40.2', extension: 'm4a' },
    { mimetype: 'audio/mp4', extension: 'm4a' },
    { mimetype: 'audio/ogg;codecs=opus', extension: 'ogg' },
    { mimetype: 'audio/webm', extension: 'weba' },
  ],
  video: [
    { mimetype: 'video/mp4;codecs=avc1,mp4a.40.2', extension: 'mp4' },
    { mimetype: 'video/mp4', extension: 'mp4' },
    { mimetype: 'video/webm', extension: 'webm' },
  ],
};

interface CaptureLimits {
  /** In milliseconds. */
  readonly maxTime?: number;
  /** In bytes. */
  readonly maxSize?: number;
}

/**
 * Takes pictures, sound and video with the devices of this computer or phone. Each call fails with a `CoreError` of the
 * kind "cancelled" when the user closes the page without a result.
 */
@Injectable({ providedIn: 'root' })
export class CoreMediaCapture {
  private readonly navigation = inject(CoreNavigation);

  captureImage(): Promise<CoreLocalFileEntry> {
    return this.capture('image', PICTURE);
  }

  /**
   * @param maxTime longest recording, in seconds
   * @param maxSize largest one, in bytes
   */
  captureVideo(maxTime?: number, maxSize?: number): Promise<CoreLocalFileEntry> {
    return this.record('video', maxTime, maxSize);
  }

  /**
   * @param maxTime longest recording, in seconds
   * @param maxSize largest one, in bytes
   */
  captureAudio(maxTime?: number, maxSize?: number): Promise<CoreLocalFileEntry> {
    return this.record('audio', maxTime, maxSize);
  }

  /** What this browser writes. Some have no recorder, which the page for that tells. */
  findFormat(type: 'audio' | 'video'): CoreCaptureFormat {
    const formats = RECORDINGS[type];
    return formats.find(({ mimetype }) => globalThis.MediaRecorder?.isTypeSupported(mimetype)) ?? formats[0];
  }

  private record(type: 'audio' | 'video', maxTime?: number, maxSize?: number): Promise<CoreLocalFileEntry> {
    return this.capture(type, { ...this.findFormat(type), maxTime: maxTime && maxTime * 1000, maxSize });
  }

  private capture(type: CoreCaptureType, format: CoreCaptureFormat & CaptureLimits): Promise<CoreLocalFileEntry> {
    return new Promise((onCaptured, reject) => {
      const params = { type, ...format, onCaptured };
      const closed = this.navigation.openModal('CoreEmulatorCaptureMediaPage', params, { isTall: true });
      closed.then(() => reject(new CoreError('cancelled', '')), reject);
    });
  }
}
