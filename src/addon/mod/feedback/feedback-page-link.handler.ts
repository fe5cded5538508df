/*
 * Leads an address of a feedback on the site to the page of the app that shows it. Each instance
 * is made with the address to match and a function that picks the page. When its action runs, open
 * reads the module by the id in the address, asks findPage for the page and goes there within the
 * site. Subclasses can override findPage to look at other parameters, too.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { type CoreCourseModuleBasicInfo, CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CorePagePlace } from '@core/navigation/pages';
import { AddonModFeedbackProvider } from './feedback.service';

interface Place {
  readonly module: CoreCourseModuleBasicInfo;
  readonly courseId: number;
}

/** Opens an address of a feedback other than that of the activity itself. */
export class AddonModFeedbackPageLinkHandler extends CoreLinkHandlerBase {
  readonly name: string;
  readonly pattern: RegExp;
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModFeedback';

  protected readonly feedbacks = inject(AddonModFeedbackProvider);
  protected readonly links = inject(CoreContentLinksHelperProvider);
  private readonly course = inject(CoreCourseProvider);

  /**
   * @param part what the address shows, as the name of the handler says it
   * @param address name of the page on the site
   * @param find the page of the app that shows it
   */
  constructor(
    part: string,
    address: string,
    private readonly find: (place: Place) => CorePagePlace,
  ) {
    super();
    this.name = `AddonModFeedback${part}LinkHandler`;
    // The id must follow ? or &: for 'analysis', analysis.php?id=12 matches, while
    // analysis.php?courseid=12 does not.
    this.pattern = new RegExp(`/mod/feedback/${address}\\.php.*[?&]id=\\d+`);
  }

  override async isEnabled(siteId: string, _url: string, { id }: CoreUrlParams): Promise<boolean> {
    // Without an id, open would have no module to look up.
    return id !== undefined && this.feedbacks.isPluginEnabled(siteId);
  }

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.open(params, siteId, navCtrl) }];
  }

  /**
   * The signature names all that open hands over, for subclasses that need it; the body here uses
   * the module alone.
   */
  protected findPage(module: CoreCourseModuleBasicInfo, params: CoreUrlParams, siteId: string): Promise<CorePagePlace>;
  protected async findPage(module: CoreCourseModuleBasicInfo): Promise<CorePagePlace> {
    return this.find({ module, courseId: module.course });
  }

  private async open(params: CoreUrlParams, siteId: string, navCtrl?: CoreNavController): Promise<void> {
    await this.links.openWhenFound(siteId, 'core.course.errorgetmodule', async () => {
      // The module has to come first, as it holds the course and the instance that pages are
      // opened with.
      const module = await this.course.getModuleBasicInfo(parseInt(params['id'], 10), siteId);
      const page = await this.findPage(module, params, siteId);
      await this.links.goInSite(navCtrl, page.name, page.params, siteId);
    });
  }
}
