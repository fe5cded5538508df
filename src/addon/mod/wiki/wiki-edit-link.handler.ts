/*
 * Answers addresses of `edit.php` that carry a numeric `pageid` with one action, which opens
 * `AddonModWikiEditPage` for that page in the chosen site.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { findCourseId } from '@core/course/links/module-index-link-handler';

/** Opens addresses that change a page, or a section of it. */
export class AddonModWikiEditLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModWikiEditLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModWiki';
  /**
   * `.*[?&]` lets `pageid` stand anywhere in the query, so `edit.php?section=Food&pageid=7`
   * matches, while a parameter whose name merely ends in `pageid` does not.
   */
  readonly pattern = /\/mod\/wiki\/edit\.php.*[?&]pageid=\d+/;

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    // An address without `section` passes an empty string, never `undefined`.
    const place = {
      courseId: findCourseId(params, courseId),
      pageId: parseInt(params['pageid'], 10),
      section: params['section'] ?? '',
    };
    return [{ action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'AddonModWikiEditPage', place, siteId) }];
  }
}
