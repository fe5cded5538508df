/*
 * Turns the address of a glossary entry into an action that opens the entry in the app. The page
 * needs a course besides the entry, so when the link comes without one, it is found through the
 * entry and its glossary.
 */
import { inject } from '@angular/core';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { AddonModGlossaryProvider } from './glossary.service';

/** Opens addresses of an entry. */
export class AddonModGlossaryEntryLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModGlossaryEntryLinkHandler';
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModGlossary';
  /**
   * The eid may stand anywhere in the query but must start with a digit, so parseInt gets a
   * number: 'showentry.php?x=1&eid=12' fits and gives 12, 'eid=abc' does not fit.
   */
  readonly pattern = /\/mod\/glossary\/showentry\.php.*[?&]eid=\d+/;

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly glossaries = inject(AddonModGlossaryProvider);
  private readonly links = inject(CoreContentLinksHelperProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    { eid }: CoreUrlParams,
    courseId?: number,
  ): readonly CoreContentLinksHandlerAction[] {
    return [{ action: (siteId, navCtrl) => this.open(parseInt(eid, 10), courseId, siteId, navCtrl) }];
  }

  private async open(
    entryId: number,
    knownCourse: number | undefined,
    siteId: string,
    navCtrl?: CoreNavController,
  ): Promise<void> {
    await this.links.openWhenFound(siteId, 'addon.mod_glossary.errorloadingentry', async () => {
      // A known course saves both lookups.
      const courseId = knownCourse ?? (await this.findCourse(entryId, siteId));
      // Without a course the page could not read the glossary, so it is not opened.
      if (courseId) {
        await this.links.goInSite(navCtrl, 'AddonModGlossaryEntryPage', { courseId, entryId }, siteId);
      }
    });
  }

  /** Fails without the entry. */
  private async findCourse(entryId: number, siteId: string): Promise<number | undefined> {
    const { glossaryid } = await this.glossaries.getEntry(entryId, siteId);
    // A course that can't be found becomes undefined, while a failure to get the entry goes on to
    // openWhenFound.
    return this.courseHelper.getModuleCourseIdByInstance(glossaryid, 'glossary', siteId).catch(() => undefined);
  }
}
