/*
 * Takes an address of a database entry to the entry page. `isEnabled` accepts it when it names a
 * database and either an entry or the single view. The action then looks up the module, works out
 * the place and navigates within the chosen site.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { AddonModDataProvider } from './data.service';

/** Opens addresses of an entry, or of a place in the single view. */
export class AddonModDataShowLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModDataShowLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModData';
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|rid|page|group|mode)=\d+/;

  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  override async isEnabled(siteId: string, _url: string, { d, mode, rid }: CoreUrlParams): Promise<boolean> {
    // The plugin is asked about last, once the parameters are known to suffice. `d=5` alone
    // matches the pattern but names no entry, so it is turned down.
    return !!d && (mode === 'single' || !!rid) && this.dataProvider.isPluginEnabled(siteId);
  }

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.openEntry(params, siteId, navCtrl) }];
  }

  private async openEntry(params: CoreUrlParams, siteId: string, navCtrl?: CoreNavController): Promise<void> {
    // Zero and unreadable numbers become undefined, which lets the default below take over.
    const read = (name: string) => parseInt(params[name], 10) || undefined;
    const loading = this.domUtils.showModalLoading();
    try {
      const module = await this.courseProvider.getModuleBasicInfoByInstance(read('d')!, 'data', siteId);
      // Single view wins over `rid`: `mode=single&page=3` gives place 3, and without a page it
      // gives 1.
      const place = params['mode'] === 'single' ? { page: read('page') ?? 1 } : { entryId: read('rid') };
      const pageParams = { module, courseId: module.course, group: read('group'), ...place };
      await this.linksHelper.goInSite(navCtrl, 'AddonModDataEntryPage', pageParams, siteId);
    } finally {
      // Runs after a failed lookup or navigation as well, so the modal does not stay open.
      loading.dismiss();
    }
  }
}
