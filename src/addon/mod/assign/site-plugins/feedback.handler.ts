import { inject } from '@angular/core';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate.service';
import { listSiteFiles } from '../plugin-delegate';
import type { AssignFeedbackPluginHandler } from '../plugin.records';

/** Shows what the site has, and changes nothing. */
export const registerAssignFeedbackHandler: CoreSitePluginRegister = (entry, registrar) =>
  registrar.registerComponentInitHandler(
    entry,
    inject(AddonModAssignFeedbackDelegate),
    // Every operation of its kind, since the plug-in can only replace what is there.
    (name): Required<AssignFeedbackPluginHandler> => ({
      name,
      type: entry.plugin.component.replace('assignfeedback_', ''),
      isEnabled: () => true,
      getComponent: () => () => import('./feedback').then((m) => m.CoreSitePluginsAssignFeedbackComponent),
      hasDataChanged: () => false,
      hasDraftChanged: () => false,
      prepareFeedbackData: () => undefined,
      findDraft: () => undefined,
      getPluginFiles: (_assign, _status, plugin) => listSiteFiles(plugin),
      prefetch: () => undefined,
    }),
  );
