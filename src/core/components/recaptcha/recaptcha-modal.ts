import { Component, inject, input, signal } from '@angular/core';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';

/** What the challenge page of a site tells. */
export interface CoreRecaptchaResult {
  readonly answer?: string;
  readonly expired?: boolean;
}

/** Shows the challenge page of a site, and closes with what it tells. */
@Component({
  selector: 'core-recaptcha-modal',
  imports: [CoreCloseButtonComponent, CoreIframeComponent, CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  template: `
    <core-page-header>
      {{ 'core.login.security_question' | translate }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content><core-iframe [src]="src()" (loaded)="loaded($event)" /></ion-content>
  `,
  host: { '(window:message)': 'receive($event)' },
})
export class CoreRecaptchaModalComponent {
  readonly src = input.required<string>();

  private readonly modal = inject(CoreModal);
  private readonly frame = signal<HTMLIFrameElement | undefined>(undefined);

  protected loaded(frame: HTMLIFrameElement): void {
    this.frame.set(frame);
  }

  protected readonly closeModal = action((result?: CoreRecaptchaResult) => this.modal.close(result));

  /** Any page can send messages to this window, and the frame may have been led to another site. */
  protected async receive({ source, origin, data }: MessageEvent): Promise<void> {
    if (source !== this.frame()?.contentWindow || origin !== new URL(this.src()).origin) {
      return;
    }
    const { answer, expired } = Object(data) as Record<string, unknown>;
    if (typeof answer === 'string' && answer) {
      await this.closeModal({ answer });
    } else if (expired === true) {
      await this.closeModal({ expired });
    }
  }
}
