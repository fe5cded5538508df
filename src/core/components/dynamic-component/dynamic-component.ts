import {
  Component,
  ComponentRef,
  ErrorHandler,
  OutputRef,
  Type,
  ViewContainerRef,
  computed,
  effect,
  inject,
  input,
  reflectComponentType,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { loadCode } from '@platform/load-code';
import type { CoreComponentLoader } from './component-loader';

/**
 * Creates a component that a handler chose. Its own content shows until the component is there, and stays when there is
 * none or it cannot be created:
 *
 *     <core-dynamic-component [component]="component()" [data]="data()">Not supported</core-dynamic-component>
 */
@Component({
  selector: 'core-dynamic-component',
  template: `
    <ng-container #place />
    @if (!created()) {
      <ng-content />
    }
  `,
  styles: ':host { display: contents; }',
})
export class CoreDynamicComponent {
  readonly component = input<CoreComponentLoader>();
  /**
   * The component's inputs by name. A function that is named like one of its outputs is called with each value of that
   * output. Other members are dropped.
   */
  readonly data = input<object>({});
  /** The created component. */
  readonly instance = computed(() => this.created()?.instance);

  protected readonly created = signal<ComponentRef<unknown> | undefined>(undefined);
  private readonly place = viewChild.required('place', { read: ViewContainerRef });
  private readonly errors = inject(ErrorHandler);
  /** What the created component was loaded with. */
  private loader?: CoreComponentLoader;
  private readonly given = new Map<string, unknown>();

  constructor() {
    effect((onCleanup) => {
      const loader = this.component();
      const outdated = new AbortController();
      onCleanup(() => outdated.abort());
      void untracked(() => this.load(loader, outdated.signal));
    });
    effect(() => {
      const data = this.data();
      // Data that came together with another loader may be for another component.
      if (this.loader === this.component()) {
        untracked(() => this.giveInputs(data));
      }
    });
  }

  private async load(loader: CoreComponentLoader | undefined, outdated: AbortSignal): Promise<void> {
    try {
      const type = loader && (await loadCode(loader));
      if (!outdated.aborted) {
        this.loader = loader;
        this.show(type);
      }
    } catch (error) {
      if (!outdated.aborted) {
        this.show(undefined);
      }
      this.errors.handleError(error);
    }
  }

  /** Handlers often make a new loader for each call, so the same class keeps its component. */
  private show(type: Type<unknown> | undefined): void {
    if (type !== this.created()?.componentType) {
      this.place().clear();
      this.created.set(undefined);
      this.given.clear();
      this.created.set(type && this.create(type));
    }
    this.giveInputs(this.data());
  }

  private create(type: Type<unknown>): ComponentRef<unknown> {
    const created = this.place().createComponent(type);
    for (const { propName, templateName } of reflectComponentType(type)!.outputs) {
      const output = (created.instance as Record<string, OutputRef<unknown>>)[propName];
      output.subscribe((value) => {
        const member = memberOf(this.data(), templateName);
        if (typeof member === 'function') {
          member.call(this.data(), value);
        }
      });
    }
    return created;
  }

  /** An input that was never given keeps its default. */
  private giveInputs(data: object): void {
    const created = this.created();
    for (const { templateName } of created ? reflectComponentType(created.componentType)!.inputs : []) {
      const value = memberOf(data, templateName);
      if (value !== this.given.get(templateName)) {
        this.given.set(templateName, value);
        created!.setInput(templateName, value);
      }
    }
  }
}

function memberOf(data: object, name: string): unknown {
  return (data as Record<string, unknown>)[name];
}
