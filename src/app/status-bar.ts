import { DOCUMENT, Injectable, inject } from '@angular/core';
import { Device } from '@platform/device';

const ANDROID = '#1a5394';
const ELSEWHERE = '#2766AD';

/** The bar above the app takes the colour that the page names as its theme. */
@Injectable({ providedIn: 'root' })
export class StatusBar {
  private readonly document = inject(DOCUMENT);
  private readonly device = inject(Device);

  colour(): void {
    const theme = this.document.querySelector('meta[name="theme-color"]');
    theme?.setAttribute('content', this.device.isAndroid ? ANDROID : ELSEWHERE);
  }
}
