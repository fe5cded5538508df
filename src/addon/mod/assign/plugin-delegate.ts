import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { isSiteFile } from '@core/services/file-entries';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { AssignPluginRecord } from './assign.records';
import type { AssignFeedbackPluginHandler, AssignSubmissionPluginHandler } from './plugin.records';

/** Finds who serves a part of a submission or of a feedback. */
export abstract class AssignPluginDelegate<
  Handler extends AssignSubmissionPluginHandler | AssignFeedbackPluginHandler,
> extends CoreDelegateBase<Handler> {
  /** Ask it once `whenLoaded` has resolved. */
  getPluginComponent(plugin: AssignPluginRecord, edit = false): CoreComponentLoader | undefined {
    return this.findEnabled(plugin.type)?.getComponent?.(plugin, edit);
  }

  /** Ask it once `whenLoaded` has resolved. */
  isPluginSupported(pluginType: string): boolean {
    return this.findEnabled(pluginType) !== undefined;
  }

  protected async findHandler({ type }: AssignPluginRecord): Promise<Handler | undefined> {
    const known = this.findEnabled(type);
    if (known) {
      // What is typed must not wait for handlers that are worked out anew: the page may end before.
      return known;
    }
    await this.whenLoaded();
    return this.findEnabled(type);
  }

  protected findEnabled(type: string): Handler | undefined {
    return [...this.enabledHandlers().values()].find((handler) => handler.type === type);
  }
}

/** Those that show without a handler, too. */
export function listSiteFiles({ fileareas }: AssignPluginRecord): CoreDownloadableFile[] {
  return fileareas.flatMap(({ files }) => files).filter(isSiteFile);
}
