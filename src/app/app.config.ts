import {
  ApplicationConfig,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  provideCheckNoChangesConfig,
} from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CoreBuildConfiguration, CoreConfigConstants } from '@core/services/config-constants';
import { FEATURES } from './features';

/** Asked for at once, while the rest of the app is made ready. */
const configuration: Promise<CoreBuildConfiguration> = fetch('assets/config.json').then((response) => response.json());

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    // Development builds report a binding that changed without a signal.
    provideCheckNoChangesConfig({ exhaustive: true, interval: 200 }),
    provideIonicAngular({ mode: 'md', useSetInputAPI: true }),
    provideAppInitializer(async () => {
      const lang = inject(CoreLangProvider);
      inject(CoreConfigConstants).set(await configuration);
      await lang.start();
    }),
    provideAppInitializer(() => {
      const pages = inject(CorePageRegistry);
      for (const feature of FEATURES) {
        pages.register(feature.pages ?? {});
        feature.register?.();
      }
    }),
  ],
};
