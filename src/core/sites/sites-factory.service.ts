import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { CoreSite } from './site';

/** Makes site objects, which find the services that they need. */
@Injectable({ providedIn: 'root' })
export class CoreSitesFactoryProvider {
  private readonly injector = inject(EnvironmentInjector);

  makeSite(...values: ConstructorParameters<typeof CoreSite>): CoreSite {
    return runInInjectionContext(this.injector, () => new CoreSite(...values));
  }
}
