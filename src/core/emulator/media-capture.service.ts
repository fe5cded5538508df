import { Injectable, inject } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreError } from '@core/services/error';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import type { CoreCaptureFormat, CoreCaptureType } from './capture.records';

const PICTURE: CoreCaptureFormat = { mimetype: 'image/jpeg', extension: 'jpeg', quality: 0.9 };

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

  /** @param maxTime longest recording, in seconds */
  captureVideo(maxTime?: number): Promise<CoreLocalFileEntry> {
    return this.record('video', maxTime);
  }

  /** @param maxTime longest recording, in seconds */
  captureAudio(maxTime?: number): Promise<CoreLocalFileEntry> {
    return this.record('audio', maxTime);
  }

  private record(type: 'audio' | 'video', maxTime?: number): Promise<CoreLocalFileEntry> {
    const formats = RECORDINGS[type];
    const format = formats.find(({ mimetype }) => MediaRecorder.isTypeSupported(mimetype)) ?? formats[0];
    return this.capture(type, format, maxTime && maxTime * 1000);
  }

  private capture(type: CoreCaptureType, format: CoreCaptureFormat, maxTime?: number): Promise<CoreLocalFileEntry> {
    return new Promise((onCaptured, reject) => {
      const params = { type, ...format, maxTime, onCaptured };
      const closed = this.navigation.openModal('CoreEmulatorCaptureMediaPage', params, { isTall: true });
      closed.then(() => reject(new CoreError('cancelled', '')), reject);
    });
  }
}
