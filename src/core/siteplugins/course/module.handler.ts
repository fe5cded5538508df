/*
 * Makes a type of activity known to the course from the entry of a plug-in.
 * `registerModuleHandler` gives `registerListEntry` a factory for the handler, which is called
 * only if the entry has display data. The name that comes back decides the rest: without it no
 * download handler joins and undefined is returned.
 */
import { inject, signal } from '@angular/core';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import type { CoreCourseModuleHandler } from '@core/course/module.records';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { foundWhenShown } from '@core/services/found-when-shown';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type CoreSitePluginListEntry, registerListEntry } from '../list-entry';
import type { CoreSitePluginRegister } from '../siteplugins.records';
import { CoreSitePluginsProvider } from '../siteplugins.service';
import { CoreSitePluginsModulePrefetchHandler } from './module-prefetch.handler';

/** An activity of a type that a plug-in brings: its row, its page and, with offline functions, its download. */
export const registerModuleHandler: CoreSitePluginRegister = (entry, registrar) => {
  const { plugin, handlerSchema } = entry;
  const modName = plugin.component.replace('mod_', '');
  // Decides both the button on the row and the prefetch handler, so that neither appears without
  // the other. An absent list and an empty one both mean no download.
  const hasDownload = Object.keys(handlerSchema.offlinefunctions ?? {}).length > 0;
  const findIcon = makeIconFinder(modName);
  const makeHandler = (shown: CoreSitePluginListEntry): CoreCourseModuleHandler => ({
    name: shown.name,
    modName,
    isEnabled: () => true,
    getData: (module) => ({
      icon: findIcon(shown.icon),
      title: module.name,
      class: shown.class,
      showDownloadButton: hasDownload,
      // The page gets the module handed over at the tap, not the one for which the row was made.
      action: (_event, navCtrl, opened, courseId, options) =>
        navCtrl.push('CoreSitePluginsModuleIndexPage', { module: opened, courseId }, options),
    }),
    getMainComponent: () => () => import('./module-index').then((m) => m.CoreSitePluginsModuleIndexComponent),
  });
  // `false` because the row shows the name of the module, so the plug-in needs no title.
  const name = registerListEntry(entry, registrar, 'module', inject(CoreCourseModuleDelegate), makeHandler, false);
  if (name && hasDownload) {
    registrar.join(inject(CoreCourseModulePrefetchDelegate), new CoreSitePluginsModulePrefetchHandler(name, entry));
  }
  // The type is returned, not the name of the handler: 'toolguide' for 'mod_toolguide'.
  return name && modName;
};

/** The picture of the plug-in lies on the site, and is kept on the device. */
function makeIconFinder(modName: string) {
  // `inject` works while the handler is registered but not when rows ask for their icon later, so
  // all is looked up here. The site therefore stays the one that was current at registration.
  const usual = inject(CoreCourseProvider).getModuleIconSrc(modName);
  const filepool = inject(CoreFilepoolProvider);
  const site = inject(CoreSitesProvider).getCurrentSite();
  // With no site, or a picture that lies elsewhere, the row keeps the usual icon, wrapped in a
  // signal so that callers can treat both cases alike.
  return (address: string) =>
    site?.ownsFile(address)
      ? foundWhenShown(usual, () => filepool.downloadUrl(site.id, address, false, CoreSitePluginsProvider.COMPONENT, 0))
      : signal(usual);
}
