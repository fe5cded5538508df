/*
 * Opens the form of a wiki page from two kinds of address: `create.php` with a `wid`, and
 * `edit.php` with a `pageid`. The abstract base does the shared work: `getActions` finds the
 * course, asks the subclass through `findPage` for the parameters that tell the page, and returns
 * one action that goes to `AddonModWikiEditPage`. Each subclass brings only its name, its pattern
 * and its `findPage`.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { findCourseId } from '@core/course/links/module-index-link-handler';
import type { CoreParamsOf } from '@core/navigation/pages';

/**
 * `Partial`, as each handler fills only some parameters: one names the wiki and a title, the other
 * a page and a section.
 */
type Place = Partial<CoreParamsOf<'AddonModWikiEditPage'>>;

/** Opens addresses that lead to the form of a page. */
abstract class AddonModWikiFormLinkHandler extends CoreLinkHandlerBase {
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModWiki';

  private readonly linksHelper = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    // `findPage` is spread last, so a `courseId` returned there would replace the one found here.
    const place = { courseId: findCourseId(params, courseId), ...this.findPage(params) };
    return [{ action: (siteId, navCtrl) => this.linksHelper.goInSite(navCtrl, 'AddonModWikiEditPage', place, siteId) }];
  }

  protected abstract findPage(params: CoreUrlParams): Place;
}

/** For a page that nobody has written yet. */
export class AddonModWikiCreateLinkHandler extends AddonModWikiFormLinkHandler {
  readonly name = 'AddonModWikiCreateLinkHandler';
  readonly pattern = /\/mod\/wiki\/create\.php.*[?&]wid=\d+/;

  protected override findPage(params: CoreUrlParams): Place {
    return {
      wikiId: parseInt(params['wid'], 10),
      groupId: parseInt(params['group'], 10) || 0,
      userId: parseInt(params['uid'], 10) || 0,
      pageTitle: params['title'] ?? '',
    };
  }
}

/** For a page, or a section of it. */
export class AddonModWikiEditLinkHandler extends AddonModWikiFormLinkHandler {
  readonly name = 'AddonModWikiEditLinkHandler';
  readonly pattern = /\/mod\/wiki\/edit\.php.*[?&]pageid=\d+/;

  protected override findPage(params: CoreUrlParams): Place {
    return { pageId: parseInt(params['pageid'], 10), section: params['section'] ?? '' };
  }
}
