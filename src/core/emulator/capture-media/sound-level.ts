/*
 * Draws the live waveform of a media stream. After the first render an analyser is connected to
 * the stream, and a loop of animation frames paints its latest samples until the component is
 * destroyed. The stream is read once, so a later input value is not picked up, and its tracks are
 * not stopped here.
 */
import { Component, DestroyRef, ElementRef, afterNextRender, inject, input, viewChild } from '@angular/core';

const TRANSFORM_SIZE = 2048;
const SILENCE = 128;

/** Draws what the microphone hears as a line. Silence is a flat one. */
@Component({
  selector: 'core-sound-level',
  template: '<canvas #streamAudio aria-hidden="true"></canvas>',
  styles: 'canvas { display: block; width: 100%; height: 100%; }',
})
export class CoreSoundLevelComponent {
  readonly stream = input.required<MediaStream>();

  private readonly streamAudio = viewChild.required<ElementRef<HTMLCanvasElement>>('streamAudio');
  private readonly destroyRef = inject(DestroyRef);

  constructor() {
    afterNextRender(() => this.initAudioDrawer());
  }

  private initAudioDrawer(): void {
    const audio = new AudioContext();
    const analyser = new AnalyserNode(audio, { fftSize: TRANSFORM_SIZE });
    // It leads to no loudspeaker, which the microphone would hear.
    audio.createMediaStreamSource(this.stream()).connect(analyser);

    let frame = 0;
    let skip = false;
    const step = () => {
      frame = requestAnimationFrame(step);
      if (!skip) {
        draw(this.streamAudio().nativeElement, analyser);
      }
      // Only every second frame is painted, about 30 a second on a 60 Hz display.
      skip = !skip;
    };
    step();
    this.destroyRef.onDestroy(() => {
      cancelAnimationFrame(frame);
      void audio.close();
    });
  }
}

function draw(canvas: HTMLCanvasElement, analyser: AnalyserNode): void {
  const samples = new Uint8Array(analyser.frequencyBinCount);
  analyser.getByteTimeDomainData(samples);
  // Setting the size clears the canvas and resets its styles, so they are set again below.
  const width = (canvas.width = canvas.clientWidth);
  const height = (canvas.height = canvas.clientHeight);
  const surface = canvas.getContext('2d')!;
  surface.fillStyle = 'rgb(200, 200, 200)';
  surface.fillRect(0, 0, width, height);
  surface.lineWidth = 1;
  surface.strokeStyle = 'rgb(0, 0, 0)';
  surface.beginPath();
  samples.forEach((sample, index) => {
    // A sample of 128 lies at half the height and 0 at the top edge; of 1024 samples, number 512
    // is at half the width.
    surface.lineTo((index * width) / samples.length, ((sample / SILENCE) * height) / 2);
  });
  surface.lineTo(width, height / 2);
  surface.stroke();
}
