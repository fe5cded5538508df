import {
  ApplicationConfig,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
  provideCheckNoChangesConfig,
} from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { loadFirstTexts } from '@core/lang/texts';
import { CoreFirstPage } from '@core/login/first-page.service';
import { CoreBuildConfiguration, CoreConfigConstants } from '@core/services/config-constants';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { FileStorage } from '@platform/files/file-storage';
import { loadAsset } from '@platform/load-code';
import { reportBlankPages } from './blank-pages';
import { FEATURES } from './features';
import { provideIonic } from './ionic';
import { registerFeatures } from './register-features';

declare global {
  /** Asked for by the start page. */
  var configurationOfStart: Promise<CoreBuildConfiguration | undefined> | undefined;
}

/** Asked for at once, while the rest of the app is made ready. */
const configuration = readConfiguration();
const texts = configuration.then((values) => loadFirstTexts(values, new FileStorage()));
// Whoever waits for them hears of a failure.
texts.catch(() => {});

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    // Development builds report a binding that changed without a signal.
    provideCheckNoChangesConfig({ exhaustive: true, interval: 200 }),
    provideIonic(),
    provideAppInitializer(async () => {
      if (ngDevMode) {
        reportBlankPages();
      }
      const config = inject(CoreConfigConstants);
      const init = inject(CoreInitDelegate);
      const lang = inject(CoreLangProvider);
      const firstPage = inject(CoreFirstPage);
      registerFeatures(FEATURES);
      config.set(await configuration);
      // The texts arrive while the handlers run and the first page is chosen.
      init.executeInitHandlers();
      await Promise.all([texts.then((first) => lang.show(first.code, first.texts)), firstPage.prepare()]);
    }),
  ],
};

async function readConfiguration(): Promise<CoreBuildConfiguration> {
  const begun = await globalThis.configurationOfStart?.catch(() => undefined);
  return begun ?? (await loadAsset('assets/config.json')).json();
}
