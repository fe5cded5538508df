/*
 * Opens the entry page or the edit form for addresses that name a database. The base class shows a
 * loading modal, looks up the module from `d`, and navigates with parameters that the subclass
 * completes through `findPlace`. Each subclass decides in `isEnabled` which addresses carry enough
 * to find its place.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CoreParamsOf } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { AddonModDataProvider } from './data.service';

type Page = 'AddonModDataEditPage' | 'AddonModDataEntryPage';
type Place = Partial<CoreParamsOf<Page>>;

/** Opens a page of the database that an address names. */
abstract class DataPageLinkHandler extends CoreLinkHandlerBase {
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModData';

  protected readonly dataProvider = inject(AddonModDataProvider);
  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  protected abstract readonly page: Page;
  /** What the page gets besides its database. */
  protected abstract findPlace(params: CoreUrlParams): Place;

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.openPage(params, siteId, navCtrl) }];
  }

  private async openPage(params: CoreUrlParams, siteId: string, navCtrl?: CoreNavController): Promise<void> {
    const loading = this.domUtils.showModalLoading();
    try {
      // `isEnabled` in both subclasses turns down an address without `d`, which is what the
      // assertion relies on.
      const module = await this.courseProvider.getModuleBasicInfoByInstance(read(params, 'd')!, 'data', siteId);
      // The subclass's place is spread last, so a key it shares with the others would win. `group`
      // is undefined when it is absent or 0.
      const pageParams = { module, courseId: module.course, group: read(params, 'group'), ...this.findPlace(params) };
      await this.linksHelper.goInSite(navCtrl, this.page, pageParams, siteId);
    } finally {
      loading.dismiss();
    }
  }
}

/** Shows an entry, or a place in the single view. */
export class AddonModDataShowLinkHandler extends DataPageLinkHandler {
  readonly name = 'AddonModDataShowLinkHandler';
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|rid|page|group|mode)=\d+/;
  protected readonly page = 'AddonModDataEntryPage';

  override async isEnabled(siteId: string, _url: string, { d, mode, rid }: CoreUrlParams): Promise<boolean> {
    // `mode=single` does not fit the digits in the pattern, but `d=5` beside it does, so such an
    // address still gets here.
    return !!d && (mode === 'single' || !!rid) && this.dataProvider.isPluginEnabled(siteId);
  }

  protected findPlace(params: CoreUrlParams): Place {
    // Single view wins over `rid`. Places count from 1: `page=3` gives 3, while a missing page or
    // `page=0` gives 1.
    return params['mode'] === 'single' ? { page: read(params, 'page') ?? 1 } : { entryId: read(params, 'rid') };
  }
}

/** Opens the form for an entry. */
export class AddonModDataEditLinkHandler extends DataPageLinkHandler {
  readonly name = 'AddonModDataEditLinkHandler';
  readonly pattern = /\/mod\/data\/edit\.php.*[?&]d=\d+/;
  protected readonly page = 'AddonModDataEditPage';

  override async isEnabled(siteId: string, _url: string, { d, rid }: CoreUrlParams): Promise<boolean> {
    // Without `rid` there is no entry to edit, so the address is turned down although the pattern
    // accepts it.
    return !!d && !!rid && this.dataProvider.isPluginEnabled(siteId);
  }

  protected findPlace(params: CoreUrlParams): Place {
    return { entryId: read(params, 'rid') };
  }
}

/**
 * Missing, unreadable and zero values all become undefined, so callers can use `??` for a default.
 * `12` gives 12, `0` gives undefined.
 */
function read(params: CoreUrlParams, name: string): number | undefined {
  return parseInt(params[name], 10) || undefined;
}
