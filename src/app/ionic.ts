import { DOCUMENT, EnvironmentProviders, inject, provideAppInitializer } from '@angular/core';
import { initialize } from '@ionic/core/components';

/**
 * Sets Ionic up for its single parts. Its own `provideIonicAngular` would bring modals and popovers into the first load;
 * here they come when the first one opens.
 */
export function provideIonic(): EnvironmentProviders {
  return provideAppInitializer(() => {
    const document = inject(DOCUMENT);
    document.documentElement.classList.add('ion-ce');
    // A mouse that pulls the page down to refresh it marks its text first.
    document.addEventListener('ionPullStart', () => document.getSelection()?.removeAllRanges());
    const animated = !matchMedia('(prefers-reduced-motion: reduce)').matches;
    initialize({ mode: 'md', innerHTMLTemplatesEnabled: true, animated });
  });
}
