import type { Device } from '@platform/device';

/** How far down they stand, in percent, so that the controls of the player do not cover them. */
const LINE = { small: 80, large: 90 };

export function placeSubtitles(video: HTMLVideoElement, device: Device): void {
  const line = device.isAndroid || (device.isMobile && device.isWide()) ? LINE.large : LINE.small;
  video.textTracks?.addEventListener('addtrack', ({ track }) =>
    track?.addEventListener(
      'cuechange',
      () => {
        for (const cue of (track.cues ?? []) as Iterable<VTTCue>) {
          Object.assign(cue, { snapToLines: false, line, size: 100 });
        }
      },
      { once: true },
    ),
  );
}
