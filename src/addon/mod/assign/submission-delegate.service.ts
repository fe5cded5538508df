import { Injectable } from '@angular/core';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { AssignPluginDelegate, listSiteFiles } from './plugin-delegate';
import type { AssignSubmissionPluginHandler } from './plugin.records';

type Asked<Operation extends keyof AssignSubmissionPluginHandler> = Parameters<
  Extract<AssignSubmissionPluginHandler[Operation], (...args: never[]) => unknown>
>;

/** The types of the parts of which submissions consist. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionDelegate extends AssignPluginDelegate<AssignSubmissionPluginHandler> {
  constructor() {
    super('AddonModAssignSubmissionDelegate');
  }

  async canPluginEditOffline(...asked: Asked<'canEditOffline'>): Promise<boolean> {
    return (await this.findHandler(asked[2]))?.canEditOffline?.(...asked) ?? true;
  }

  async hasPluginDataChanged(...asked: Asked<'hasDataChanged'>): Promise<boolean> {
    return (await this.findHandler(asked[2]))?.hasDataChanged?.(...asked) ?? false;
  }

  async getPluginSizeForEdit(...asked: Asked<'getSizeForEdit'>): Promise<number> {
    return (await this.findHandler(asked[2]))?.getSizeForEdit?.(...asked) ?? 0;
  }

  async preparePluginSubmissionData(...asked: Asked<'prepareSubmissionData'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.prepareSubmissionData?.(...asked);
  }

  async checkPluginContent(...asked: Asked<'checkContent'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.checkContent?.(...asked);
  }

  async getPluginSizeForCopy(...asked: Asked<'getSizeForCopy'>): Promise<number> {
    return (await this.findHandler(asked[1]))?.getSizeForCopy?.(...asked) ?? 0;
  }

  async copyPluginSubmissionData(...asked: Asked<'copySubmissionData'>): Promise<void> {
    await (await this.findHandler(asked[1]))?.copySubmissionData?.(...asked);
  }

  async getPluginFiles(...asked: Asked<'getPluginFiles'>): Promise<CoreDownloadableFile[]> {
    return (await this.findHandler(asked[2]))?.getPluginFiles?.(...asked) ?? listSiteFiles(asked[2]);
  }

  async prefetch(...asked: Asked<'prefetch'>): Promise<void> {
    await (await this.findHandler(asked[2]))?.prefetch?.(...asked);
  }
}
