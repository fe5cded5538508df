import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { loadCode } from '@platform/load-code';
import { CoreLoggerProvider } from './logger.service';

/** Who asks for handlers: a delegate, the upgrade, the row of an activity, or whatever else meets one of that type. */
export type CoreHandlersTopic =
  | `${'Core' | 'Addon'}${string}Delegate`
  | `Core${string}Provider`
  | `mod_${string}`
  | `row_${string}`;

/** Loads a function that registers handlers with their delegates, with `inject` at hand. */
export type CoreHandlersLoader = () => Promise<() => void>;

export type CoreHandlersLoaders = { readonly [Topic in CoreHandlersTopic]: CoreHandlersLoader };

/** The handlers of all features that the first page does not need. They load when somebody asks for their topic. */
@Injectable({ providedIn: 'root' })
export class CoreFeatureHandlers {
  private readonly injector = inject(EnvironmentInjector);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFeatureHandlers');
  private readonly loaders = new Map<string, CoreHandlersLoader[]>();
  private readonly registered = new Map<string, Promise<unknown>>();

  add(loaders: CoreHandlersLoaders): void {
    for (const [topic, load] of Object.entries(loaders)) {
      this.loaders.set(topic, [...(this.loaders.get(topic) ?? []), load]);
    }
  }

  /** Resolves once the handlers of these topics are registered. */
  async ready(...topics: CoreHandlersTopic[]): Promise<void> {
    await Promise.all(topics.map((topic) => this.registerAll(topic)));
  }

  private registerAll(topic: CoreHandlersTopic): Promise<unknown> {
    const loaders = this.loaders.get(topic) ?? [];
    const registered = this.registered.get(topic) ?? Promise.all(loaders.map((load) => this.register(load)));
    this.registered.set(topic, registered);
    return registered;
  }

  /** A feature that fails does not take the others with it. */
  private async register(load: CoreHandlersLoader): Promise<void> {
    try {
      runInInjectionContext(this.injector, await loadCode(load));
    } catch (error) {
      this.logger.error('The handlers of a feature could not be registered', error);
    }
  }
}
