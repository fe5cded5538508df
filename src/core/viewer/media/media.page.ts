/*
 * Plays one address in an audio or video element and puts a failure notice in its place when the
 * player reports an error. `fail` keeps the position in `place` and hands the error to `reading`.
 * Reading again clears the failure, the template then builds a new player, and `source` gives it
 * the kept position. The player itself loads the data; `reading` only decides which of the two is
 * shown.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { CoreLoadFailureComponent } from '@core/components/load-failure';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { CoreReading } from '@core/services/reading';
import { IonContent } from '@ionic/angular/ion-content';

/** Plays a film or a sound over the whole screen while it comes from the site. */
@Component({
  selector: 'page-core-viewer-media',
  imports: [CoreCloseButtonComponent, CoreLoadFailureComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>
      {{ title() }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content [scrollY]="false">
      @if (reading.failure()) {
        <core-load-failure [reading]="reading" />
      } @else if (isSound()) {
        <audio
          controls
          controlslist="nodownload"
          [src]="source()"
          [attr.aria-label]="title()"
          (error)="fail($event)"
        ></audio>
      } @else {
        <video
          controls
          controlslist="nodownload"
          playsinline
          [src]="source()"
          [attr.aria-label]="title()"
          (error)="fail($event)"
        ></video>
      }
    </ion-content>
  `,
  styles: `
    video {
      width: 100%;
      height: 100%;
    }

    audio {
      display: block;
      width: min(100%, 480px);
      margin: var(--space-4) auto;
    }
  `,
})
export class CoreViewerMediaPage {
  readonly title = input('');
  readonly address = input('');
  readonly isSound = input(false);

  private readonly app = inject(CoreAppProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly modal = inject(CoreModal);
  /** Where it broke off, in seconds. It goes on there. */
  private readonly place = signal(0);

  /** A new player asks the site anew. */
  protected readonly reading: CoreReading = new CoreReading(async () => {
    // Without a connection the failure stays, so the notice remains and no player is built just to
    // fail again.
    if (this.app.isOnline()) {
      this.reading.failure.set(undefined);
    }
  });
  /**
   * The `#t=` part tells the player at which second to start: `#t=0` at first, `#t=93.5` after a
   * break there. `place` changes only in `fail`, so the address stays the same during play and the
   * player does not load anew.
   */
  protected readonly source = computed(() => `${this.address()}#t=${this.place()}`);

  protected readonly closeModal = action(() => this.modal.close());

  protected fail({ target }: Event): void {
    // A player that fails before it gets anywhere can report 0, and the earlier place is kept
    // then: after a break at 93.5, `0 || 93.5` is still 93.5.
    this.place.update((place) => (target as HTMLMediaElement).currentTime || place);
    // Players do not tell why.
    const error = this.app.isOnline()
      ? new CoreError('local', this.lang.instant('core.filebroken', { $a: escapeHtml(this.title()) }))
      : new CoreError('unreachable', '');
    this.reading.failed(error, 'core.networkerrormsg');
  }
}
