import { inject } from '@angular/core';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import { AddonMessageOutputDelegate } from './messageoutput-delegate.service';

/** The settings of a processor that a plug-in of the site has brought. */
export const registerMessageOutputHandler: CoreSitePluginRegister = (entry, registrar) => {
  if (!registrar.hasDisplayData(entry)) {
    return undefined;
  }
  const { plugin, handlerSchema, initResult } = entry;
  const { component } = plugin;
  const { displaydata, method } = handlerSchema;
  const [name, title] = [registrar.nameOf(entry), registrar.titleOf(entry)];
  registrar.join(inject(AddonMessageOutputDelegate), {
    name,
    processorName: component.replace('message_', ''),
    isEnabled: () => true,
    getDisplayData: () => ({
      label: title,
      icon: displaydata!.icon,
      priority: 100,
      page: 'CoreSitePluginsPluginPage',
      pageParams: { title, component, method, args: {}, initResult },
    }),
  });
  return name;
};
