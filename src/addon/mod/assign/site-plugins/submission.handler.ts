/*
 * Registers a handler for a submission part that a site plug-in brings. One `SiteSubmissionPart`
 * is built at registration, and the callback returns that same object. Operations that it does not
 * define, such as `hasDataChanged`, come from `AddonModAssignWrittenPartHandler`; the rest get
 * plain answers, such as a size of 0.
 */
import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreDownloadableFile } from '@core/services/files.records';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import { listSiteFiles } from '../plugin-delegate';
import type { AssignSubmissionPluginHandler } from '../plugin.records';
import { AddonModAssignSubmissionDelegate } from '../submission-delegate.service';
import { AddonModAssignWrittenPartHandler } from '../submission-plugins/written-part';

/** Has every operation of its kind, since the plug-in can only replace what is there. */
class SiteSubmissionPart extends AddonModAssignWrittenPartHandler implements Required<AssignSubmissionPluginHandler> {
  constructor(
    readonly name: string,
    readonly type: string,
  ) {
    super();
  }

  getComponent(): CoreComponentLoader {
    return () => import('./submission').then((m) => m.CoreSitePluginsAssignSubmissionComponent);
  }

  canEditOffline(): boolean {
    return true;
  }

  getSizeForEdit(): number {
    return 0;
  }

  checkContent(): void {}

  getSizeForCopy(): number {
    return 0;
  }

  getPluginFiles(
    _assign: AssignRecord,
    _submission: AssignSubmissionRecord,
    plugin: AssignPluginRecord,
  ): CoreDownloadableFile[] {
    return listSiteFiles(plugin);
  }

  prefetch(): void {}
}

export const registerAssignSubmissionHandler: CoreSitePluginRegister = (entry, registrar) => {
  // `assignsubmission_materials` gives `materials`. The delegate finds a handler by comparing this
  // with the type in the plugin record, so the prefix has to go.
  const type = entry.plugin.component.replace('assignsubmission_', '');
  const part = new SiteSubmissionPart(registrar.nameOf(entry), type);
  return registrar.registerComponentInitHandler(entry, inject(AddonModAssignSubmissionDelegate), () => part);
};
