import { ApplicationRef, Injectable, inject } from '@angular/core';

/**
 * Enter sends a form only while its button is enabled. On a busy device the button still shows what was typed before,
 * and the key would do nothing.
 */
@Injectable({ providedIn: 'root' })
export class EnterKey {
  private readonly application = inject(ApplicationRef);

  listen(): void {
    addEventListener('keydown', ({ key }) => key === 'Enter' && this.application.tick(), { capture: true });
  }
}
