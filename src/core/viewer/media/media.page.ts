import { Component, inject, input } from '@angular/core';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';

/** Plays a film or a sound over the whole screen while it comes from the site. */
@Component({
  selector: 'page-core-viewer-media',
  imports: [CoreCloseButtonComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>
      {{ title() }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content [scrollY]="false">
      @if (isSound()) {
        <audio controls controlslist="nodownload" [src]="address()" [attr.aria-label]="title()"></audio>
      } @else {
        <video controls controlslist="nodownload" playsinline [src]="address()" [attr.aria-label]="title()"></video>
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

  private readonly modal = inject(CoreModal);

  protected readonly closeModal = action(() => this.modal.close());
}
