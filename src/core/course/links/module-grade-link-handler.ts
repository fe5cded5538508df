import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreModuleIndexLinkHandlerBase, findCourseId } from './module-index-link-handler';

/** Opens addresses of an activity's grade page: the own grade as the activity, that of somebody else on the site. */
export class CoreModuleGradeLinkHandlerBase extends CoreModuleIndexLinkHandlerBase {
  override readonly name: string;
  /** For an activity that shows what others did: it opens that in `goToReview`. */
  readonly canReview: boolean = false;

  private readonly links = inject(CoreContentLinksHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);

  constructor(addonName: string, modName: string) {
    super(addonName, modName, 'grade');
    this.name = `${addonName}GradeLinkHandler`;
  }

  override getActions(
    _siteIds: readonly string[],
    url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    const course = findCourseId(params, courseId);
    return [{ action: (siteId, navCtrl) => this.openGrade(url, params, course, siteId, navCtrl) }];
  }

  protected goToReview(
    url: string,
    params: CoreUrlParams,
    courseId: number | undefined,
    siteId: string,
    navCtrl?: CoreNavController,
  ): Promise<void>;
  protected async goToReview(): Promise<void> {}

  private async openGrade(
    url: string,
    params: CoreUrlParams,
    courseId: number | undefined,
    siteId: string,
    navCtrl?: CoreNavController,
  ): Promise<void> {
    const site = await this.getSite(siteId);
    if (!site) {
      return;
    }
    if (!params['userid'] || Number(params['userid']) === site.getUserId()) {
      await this.openModule(siteId, params, courseId);
    } else if (this.canReview) {
      await this.goToReview(url, params, courseId, siteId, navCtrl);
    } else {
      await this.links.openOnSite(url, siteId);
    }
  }

  private async getSite(siteId: string): Promise<CoreSite | undefined> {
    const loading = this.domUtils.showModalLoading();
    try {
      return await this.sites.getSite(siteId);
    } catch {
      return undefined;
    } finally {
      loading.dismiss();
    }
  }
}
