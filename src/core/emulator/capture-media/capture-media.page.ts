import { Component, DestroyRef, ElementRef, OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { CoreChronoComponent } from '@core/components/chrono';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Device } from '@platform/device';
import type { CoreCaptureType } from '../capture.records';
import { CoreSoundLevelComponent } from './sound-level';

const TITLES: Readonly<Record<CoreCaptureType, string>> = {
  image: 'core.captureimage',
  video: 'core.capturevideo',
  audio: 'core.captureaudio',
};
const ICONS: Readonly<Record<CoreCaptureType, string>> = { image: 'camera', video: 'videocam', audio: 'microphone' };

/** By the names of the browser's errors. */
const PROBLEMS: Readonly<Record<string, string>> = {
  NotAllowedError: 'core.capturerefused',
  NotFoundError: 'core.capturenodevice',
  NotReadableError: 'core.capturedevicebusy',
  AbortError: 'core.capturedevicebusy',
};

/** The browser hands over what it recorded this often, in milliseconds, and can then put it out of memory. */
const PART = 1000;

/** Takes a picture or records, shows the result for review, and closes once the user has taken it or cancels. */
@Component({
  selector: 'page-core-emulator-capture-media',
  imports: [
    CoreAutoFocusDirective,
    CoreChronoComponent,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSoundLevelComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    IonFooter,
    IonToolbar,
  ],
  templateUrl: './capture-media.page.html',
  styleUrl: './capture-media.page.scss',
  host: { '(window:beforeunload)': 'askToStay($event)' },
})
export class CoreEmulatorCaptureMediaPage implements OnInit {
  readonly type = input.required<CoreCaptureType>();
  readonly mimetype = input.required<string>();
  readonly extension = input.required<string>();
  /** Of a picture, from 0 to 1. */
  readonly quality = input<number>();
  /** Longest recording, in milliseconds. */
  readonly maxTime = input<number>();
  /** Largest recording, in bytes; 0 or less: any size. What is larger would be refused, and lost, once it is done. */
  readonly maxSize = input<number>();
  /** Gets the file before the page has closed: a reload meanwhile would lose it. */
  readonly onCaptured = input.required<(file: CoreLocalFileEntry) => void>();

  protected readonly title = computed(() => TITLES[this.type()]);
  protected readonly icon = computed(() => ICONS[this.type()]);
  /** People show their work with a phone, and themselves with a computer. */
  protected readonly facesAway = inject(Device).isMobile;
  protected readonly localMediaStream = signal<MediaStream | null>(null);
  protected readonly readyToCapture = signal(false);
  protected readonly isCapturing = signal(false);
  private readonly mediaBlob = signal<Blob | undefined>(undefined);
  protected readonly hasCaptured = computed(() => this.mediaBlob() !== undefined);
  /** Whether something would be lost with the page. */
  private readonly holdsWork = computed(() => this.isCapturing() || this.hasCaptured());
  protected readonly previewUrl = signal('');
  /** The text that says why there is no camera or microphone. */
  protected readonly problem = signal('');

  private readonly streamVideo = viewChild<ElementRef<HTMLVideoElement>>('streamVideo');
  private readonly modal = inject(CoreModal);
  private readonly lang = inject(CoreLangProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly timeUtils = inject(CoreTimeUtilsProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly destroyRef = inject(DestroyRef);
  private mediaRecorder?: MediaRecorder;

  constructor() {
    // Going back, or a tap beside the page, is easily done by mistake.
    inject(CorePage).checkBeforeLeaving(
      () => !this.holdsWork() || this.domUtils.confirmLoss('core.areyousure', 'core.discard'),
    );
    const loggedOut = inject(CoreEventsProvider).on(CoreEventsProvider.LOGOUT, () => this.cancel());
    this.destroyRef.onDestroy(() => {
      loggedOut.off();
      this.releaseDevices();
      this.forgetCaptured();
    });
  }

  async ngOnInit(): Promise<void> {
    await this.openDevices();
  }

  protected readonly openDevices = action(async () => {
    this.releaseDevices();
    this.problem.set('');
    try {
      this.useDevices(await navigator.mediaDevices.getUserMedia(this.wantedDevices()));
    } catch (error) {
      this.releaseDevices();
      this.problem.set(PROBLEMS[(error as Error).name] ?? 'core.capturenotpossible');
    }
  });

  protected readonly actionClicked = action(async () => {
    if (this.type() === 'image') {
      await this.takePicture();
    } else if (this.isCapturing()) {
      this.stopCapturing();
    } else {
      this.isCapturing.set(true);
      this.mediaRecorder?.start(PART);
    }
  });

  protected stopCapturing(): void {
    if (this.mediaRecorder?.state === 'recording') {
      this.mediaRecorder.stop();
    }
  }

  /** The second half of a double tap on the capture button, which stood in its place, must not throw the result away. */
  protected readonly discard = action(async ({ detail: taps }: UIEvent) => {
    if (taps < 2) {
      await this.startAgain();
    }
  });

  protected readonly done = action(async () => {
    try {
      this.onCaptured()(await this.writeFile(this.mediaBlob()!));
      await this.modal.close();
    } catch (error) {
      void this.domUtils.showErrorModal(error);
    }
  });

  protected readonly cancel = action(() => this.modal.close());

  /** The browser asks its user, who may lose something. An answer of `false` would make it ask always. */
  protected askToStay(event: BeforeUnloadEvent): void {
    if (this.holdsWork()) {
      event.preventDefault();
    }
  }

  private wantedDevices(): MediaStreamConstraints {
    const facingMode = this.facesAway ? 'environment' : 'user';
    const camera = (width: number, height: number) => ({
      facingMode,
      width: { ideal: width },
      height: { ideal: height },
    });
    switch (this.type()) {
      case 'image':
        return { video: camera(1920, 1080) };
      case 'video':
        // A slow device does not encode larger pictures in time, and a short video would have none.
        return { video: camera(640, 480), audio: true };
      case 'audio':
        return { audio: true };
    }
  }

  /** The user may have left before the browser's question was answered. */
  private useDevices(stream: MediaStream): void {
    if (this.destroyRef.destroyed) {
      stop(stream);
      return;
    }
    this.localMediaStream.set(stream);
    stream.getTracks().forEach((track) => track.addEventListener('ended', () => this.deviceLost(stream)));
    if (this.type() !== 'image') {
      this.mediaRecorder = this.createRecorder(stream);
    }
    if (this.type() === 'audio') {
      this.readyToCapture.set(true);
    }
  }

  /** What was recorded until then is kept. Else another device may be there, or the user learns why there is none. */
  private deviceLost(stream: MediaStream): void {
    if (this.isCapturing()) {
      this.stopCapturing();
    } else if (!this.hasCaptured() && stream === this.localMediaStream()) {
      void this.openDevices();
    }
  }

  private createRecorder(stream: MediaStream): MediaRecorder {
    const recorder = new MediaRecorder(stream, { mimeType: this.mimetype() });
    let parts: Blob[] = [];
    recorder.addEventListener('dataavailable', ({ data }) => {
      parts.push(data);
      this.endInTime(parts.map(({ size }) => size));
    });
    recorder.addEventListener('stop', () => {
      this.isCapturing.set(false);
      this.review(new Blob(parts, { type: recorder.mimeType }));
      parts = [];
    });
    return recorder;
  }

  /** The next part may be twice as large as any so far. */
  private endInTime(sizes: readonly number[]): void {
    const maxSize = this.maxSize() ?? 0;
    const expected = sizes.reduce((sum, size) => sum + size, 2 * Math.max(...sizes));
    if (maxSize > 0 && expected > maxSize && this.mediaRecorder?.state === 'recording') {
      this.stopCapturing();
      const text = this.lang.instant('core.capturefull', { $a: formatBytes(maxSize, this.lang) });
      void this.domUtils.showAlert('', text);
    }
  }

  private async takePicture(): Promise<void> {
    const live = this.streamVideo()!.nativeElement;
    const loading = this.domUtils.showModalLoading();
    const imgCanvas = new OffscreenCanvas(live.videoWidth, live.videoHeight);
    imgCanvas.getContext('2d')!.drawImage(live, 0, 0);
    try {
      this.review(await imgCanvas.convertToBlob({ type: this.mimetype(), quality: this.quality() }));
    } finally {
      loading.dismiss();
    }
  }

  private review(captured: Blob): void {
    if (this.destroyRef.destroyed) {
      return;
    }
    if (captured.size) {
      this.previewUrl.set(URL.createObjectURL(captured));
      this.mediaBlob.set(captured);
    } else {
      // The recording was stopped before it began.
      void this.domUtils.showErrorModal('core.capturefirst', true);
      void this.startAgain();
    }
  }

  private async startAgain(): Promise<void> {
    this.forgetCaptured();
    if (this.localMediaStream()?.getTracks().some(hasEnded)) {
      await this.openDevices();
    }
  }

  private async writeFile(captured: Blob): Promise<CoreLocalFileEntry> {
    const folder = `${CoreFileProvider.TMPFOLDER}/media`;
    const fileName = `${this.type()}_${this.timeUtils.readableTimestamp()}.${this.extension()}`;
    const loading = this.domUtils.showModalLoading();
    try {
      const freeName = await this.files.getUniqueNameInFolder(folder, fileName);
      return await this.files.writeFile(`${folder}/${freeName}`, captured);
    } finally {
      loading.dismiss();
    }
  }

  private forgetCaptured(): void {
    URL.revokeObjectURL(this.previewUrl());
    this.mediaBlob.set(undefined);
  }

  private releaseDevices(): void {
    const stream = this.localMediaStream();
    if (stream) {
      stop(stream);
    }
    this.localMediaStream.set(null);
    this.readyToCapture.set(false);
  }
}

function stop(stream: MediaStream): void {
  stream.getTracks().forEach((track) => track.stop());
}

function hasEnded({ readyState }: MediaStreamTrack): boolean {
  return readyState === 'ended';
}
