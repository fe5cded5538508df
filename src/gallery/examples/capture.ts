/*
 * Starts a capture or a file selection and shows how it ended. A tap starts the work and hands its
 * promise to take, which alone writes the file and answer signals that the template shows.
 * logOutMeanwhile goes the same way, but ends the session while the recording is still pending.
 */
import { Component, inject, signal } from '@angular/core';
import { CoreMediaCapture } from '@core/emulator/media-capture.service';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreError } from '@core/services/error';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** Opens the capture page for each kind and shows the file that comes back. */
@Component({
  selector: 'page-capture-example',
  imports: [CorePageHeaderComponent, IonButton, IonContent],
  template: `
    <core-page-header>Capture</core-page-header>
    <ion-content class="ion-padding">
      <ion-button (click)="take(capture.captureImage())">Picture</ion-button>
      <ion-button (click)="take(capture.captureVideo())">Video</ion-button>
      <ion-button (click)="take(capture.captureVideo(2))">Video of 2 seconds</ion-button>
      <ion-button (click)="take(capture.captureAudio())">Sound</ion-button>
      <ion-button (click)="take(uploader.selectFile(small))">Small file</ion-button>
      <ion-button (click)="logOutMeanwhile()">Logged out meanwhile</ion-button>
      <p role="status">{{ answer() }}</p>
      @if (file(); as file) {
        @if (file.name.startsWith('image')) {
          <img alt="Result" [src]="file.toURL()" />
        } @else {
          <video aria-label="Result" controls [src]="file.toURL()"></video>
        }
      }
    </ion-content>
  `,
  styles: 'video { max-width: 100%; }',
})
export class CaptureExample {
  protected readonly capture = inject(CoreMediaCapture);
  protected readonly uploader = inject(CoreFileUploaderHelperProvider);
  protected readonly small = { maxSize: 300_000, allowOffline: true };
  /**
   * The template goes by the start of the name: 'image' gets an img element, and any other name
   * gets a video element, which can play sound too.
   */
  protected readonly file = signal<CoreLocalFileEntry | undefined>(undefined);
  protected readonly answer = signal('');
  private readonly sites = inject(CoreSitesProvider);

  /**
   * Uses take, which is declared further down. That works because this body runs on a tap, when
   * all fields have been set.
   */
  protected readonly logOutMeanwhile = action(async () => {
    const taken = this.take(this.capture.captureAudio());
    // The timer is set before the await. After it, the logout would wait for the recording to end,
    // and the two would no longer overlap.
    setTimeout(() => this.sites.logout(), 2000);
    await taken;
  });

  protected readonly take = action(async (capturing: Promise<CoreLocalFileEntry>) => {
    // Both signals are emptied first, so the result of an earlier try does not stand there while a
    // new one is pending.
    this.file.set(undefined);
    this.answer.set('');
    try {
      // The work had already begun when the promise was passed in; awaiting it inside the try is
      // what brings a rejection to the catch.
      const file = await capturing;
      this.file.set(file);
      this.answer.set(file.fullPath);
    } catch (error) {
      // Cancelling is an ordinary way to end and gets a plain word. String also copes with thrown
      // values that are not Error objects.
      this.answer.set(CoreError.isCancelled(error) ? 'Cancelled' : String(error));
    }
  });
}
