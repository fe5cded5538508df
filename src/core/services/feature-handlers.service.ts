import { EnvironmentInjector, Injectable, inject, runInInjectionContext } from '@angular/core';
import { loadCode } from '@platform/load-code';
import { CoreLoggerProvider } from './logger.service';

/** Who asks for handlers: a delegate, the upgrade, or whatever meets an activity of that type. */
export type CoreHandlersTopic = `${'Core' | 'Addon'}${string}Delegate` | `Core${string}Provider` | `mod_${string}`;

/** Loads a function that registers handlers with their delegates, with `inject` at hand. */
export type CoreHandlersLoader = () => Promise<() => void>;

export type CoreHandlersLoaders = { readonly [Topic in CoreHandlersTopic]: CoreHandlersLoader };

/** Load the classes of the handlers of activities, such as "row_page". */
export type CoreRowLoaders<Handler> = { readonly [Topic in `row_${string}`]: () => Promise<new () => Handler> };

/** Load the functions that make plug-ins of a site handlers of that delegate. */
export type CoreSitePluginLoaders<Register> = {
  readonly [Topic in `plugin_${string}Delegate`]: () => Promise<Register>;
};

const ROW = 'row_';

/** The handlers of all features that the first page does not need. They load when somebody asks for their topic. */
@Injectable({ providedIn: 'root' })
export class CoreFeatureHandlers {
  private readonly injector = inject(EnvironmentInjector);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFeatureHandlers');
  private readonly loaders = new Map<string, (() => Promise<unknown>)[]>();
  private readonly registered = new Map<string, Promise<unknown>>();

  add(loaders: CoreHandlersLoaders & CoreRowLoaders<object> & CoreSitePluginLoaders<object>): void {
    for (const [topic, load] of Object.entries(loaders)) {
      this.loaders.set(topic, [...(this.loaders.get(topic) ?? []), load]);
    }
  }

  /** Resolves once the handlers of these topics are registered. */
  async ready(...topics: CoreHandlersTopic[]): Promise<void> {
    await Promise.all(topics.map((topic) => this.registerAll(topic, (register: () => void) => register())));
  }

  /** Resolves once `register` got the handler of that type of activity. */
  async readyRow<Handler>(modName: string, register: (row: Handler) => void): Promise<void> {
    await this.registerAll(ROW + modName, (Row: new () => Handler) => register(new Row()));
  }

  /** The same for all types. */
  async readyRows<Handler>(register: (row: Handler) => void): Promise<void> {
    const types = [...this.loaders.keys()]
      .filter((topic) => topic.startsWith(ROW))
      .map((topic) => topic.slice(ROW.length));
    await Promise.all(types.map((type) => this.readyRow(type, register)));
  }

  /** How plug-ins of a site join that delegate. Nothing when no feature knows. */
  async findPluginRegister<Register>(delegate: string): Promise<Register | undefined> {
    const [load] = this.loaders.get(`plugin_${delegate}`) ?? [];
    return load && ((await loadCode(load)) as Register);
  }

  private registerAll<Loaded>(topic: string, use: (loaded: Loaded) => void): Promise<unknown> {
    const loaders = this.loaders.get(topic) ?? [];
    const registered = this.registered.get(topic) ?? Promise.all(loaders.map((load) => this.register(load, use)));
    this.registered.set(topic, registered);
    return registered;
  }

  /** A feature that fails does not take the others with it. */
  private async register<Loaded>(load: () => Promise<unknown>, use: (loaded: Loaded) => void): Promise<void> {
    try {
      const loaded = (await loadCode(load)) as Loaded;
      runInInjectionContext(this.injector, () => use(loaded));
    } catch (error) {
      this.logger.error('The handlers of a feature could not be registered', error);
    }
  }
}
