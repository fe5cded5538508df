import { Injectable, inject } from '@angular/core';
import { CoreFeatureHandlers } from './feature-handlers.service';
import type { CorePluginFileHandler } from './plugin-file-delegate.records';

const FILE_PATH = /\/pluginfile\.php\/([^?#]*)/;

/** Lets features say which part of their files' addresses is only a revision. */
@Injectable({ providedIn: 'root' })
export class CorePluginFileDelegate {
  private readonly features = inject(CoreFeatureHandlers);
  private readonly handlers = new Map<string, CorePluginFileHandler>();

  registerHandler(handler: CorePluginFileHandler): void {
    this.handlers.set(handler.component, handler);
  }

  /** The address by which the file pool knows the file; unchanged when no handler has a say in it. */
  async getUrlWithoutRevision(fileUrl: string): Promise<string> {
    const parts = FILE_PATH.exec(fileUrl)?.[1].split('/') ?? [];
    const component = parts.at(1) ?? '';
    // Only activities have revisions.
    if (isActivity(component)) {
      await this.features.ready(component);
    }
    const handler = this.handlers.get(component);
    const revision = handler?.getComponentRevisionRegExp(parts);
    return revision ? fileUrl.replace(revision, () => handler!.getComponentRevisionReplace(parts)) : fileUrl;
  }
}

function isActivity(component: string): component is `mod_${string}` {
  return component.startsWith('mod_');
}
