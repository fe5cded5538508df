import { DestroyRef, Directive, type OnInit, inject, signal, viewChild } from '@angular/core';
import { CoreCompileHtmlComponent } from '@core/components/compile-html/compile-html';
import type { CoreCompiledInstance } from '@core/components/compile-html/compiler';
import type { CoreSitePluginHandlerSchema } from './siteplugins.records';
import { CoreSitePluginsProvider } from './siteplugins.service';

/** Imports and template of the components below. Without a template of the plug-in no compiler is loaded. */
export const PLUGIN_PARTS = [CoreCompileHtmlComponent];
export const PLUGIN_TEMPLATE = `
  @if (content(); as text) {
    <core-compile-html [text]="text" [jsData]="jsData()" (created)="componentCreated($event)" />
  }
`;

/** Shows the first template that a plug-in gave for a place of the app. Subclasses say what it finds there, and whose it is. */
@Directive()
export abstract class CoreSitePluginsBaseComponent implements OnInit {
  protected readonly content = signal('');
  /** The inputs as they were first. */
  protected readonly jsData = signal<object>({});
  private handlerSchema?: CoreSitePluginHandlerSchema;

  protected readonly compiled = viewChild(CoreCompileHtmlComponent);
  private readonly destroyRef = inject(DestroyRef);
  private readonly plugins = inject(CoreSitePluginsProvider);

  /** @returns the values for the template, and the name under which the plug-in's handler is found */
  protected abstract describe(): { readonly data: object; readonly name: string };

  ngOnInit(): void {
    const { data, name } = this.describe();
    this.jsData.set(data);
    this.getHandlerData(name);
  }

  protected getHandlerData(name: string): void {
    const entry = this.plugins.getSitePluginHandler(name);
    if (entry) {
      this.destroyRef.onDestroy(this.plugins.openPart(entry));
    }
    this.handlerSchema = entry?.handlerSchema;
    this.content.set(this.handlerSchema?.methodTemplates?.[0]?.html ?? '');
  }

  protected componentCreated(instance: CoreCompiledInstance): void {
    const start = this.handlerSchema?.methodJSResult?.['componentInit'];
    if (typeof start === 'function') {
      try {
        start.call(instance);
      } catch (error) {
        this.compiled()!.fail(error);
      }
    }
  }
}
