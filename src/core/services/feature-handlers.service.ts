import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { CoreLoggerProvider } from './logger.service';

/** Loads a function that registers handlers with their delegates, with `inject` at hand. */
export type CoreHandlersLoader = () => Promise<() => void>;

/** The handlers of all features that the first page does not need. */
@Injectable({ providedIn: 'root' })
export class CoreFeatureHandlers {
  private readonly injector = inject(EnvironmentInjector);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFeatureHandlers');
  private readonly loaders: CoreHandlersLoader[] = [];
  private registered?: Promise<unknown>;

  add(load: CoreHandlersLoader): void {
    this.loaders.push(load);
  }

  /** Resolves once they are registered. */
  async ready(): Promise<void> {
    this.registered ??= Promise.all(this.loaders.map((load) => this.register(load)));
    await this.registered;
  }

  /** A feature that fails does not take the others with it. */
  private async register(load: CoreHandlersLoader): Promise<void> {
    try {
      runInInjectionContext(this.injector, await load());
    } catch (error) {
      this.logger.error('The handlers of a feature could not be registered', error);
    }
  }
}
