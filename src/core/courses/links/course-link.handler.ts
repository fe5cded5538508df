/*
 * Turns an address with a course id into one action that opens a page of the app. The parameters
 * are parsed when the actions are asked for, and the page is chosen only when the action runs. For
 * the current site that choice goes from the site home to the user's courses, then to a fresh
 * list, and last to guest access.
 */
import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreNavController } from '@core/navigation/nav-controller';
import type { CoreParamsOf } from '@core/navigation/pages';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseAccessProvider } from '../course-access.service';
import { CoreCoursesProvider } from '../courses.service';

const COURSE_PAGE = 'CoreCourseSectionPage';
const PREVIEW_PAGE = 'CoreCoursesCoursePreviewPage';

/** Opens addresses of a course, and of its enrolment page. */
export class CoreCoursesCourseLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'CoreCoursesCourseLinkHandler';
  /**
   * The id must follow "?" or "&" directly: "/course/view.php?id=8" matches,
   * "/course/view.php?categoryid=8" does not.
   */
  readonly pattern = /(\/enrol\/index\.php|\/course\/enrol\.php|\/course\/view\.php).*[?&]id=\d+/;

  private readonly access = inject(CoreCourseAccessProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly linksHelper = inject(CoreContentLinksHelperProvider);
  private readonly sites = inject(CoreSitesProvider);

  getActions(
    _siteIds: readonly string[],
    _url: string,
    params: CoreUrlParams,
  ): readonly CoreContentLinksHandlerAction[] {
    const section = parseInt(params['section'], 10);
    // A section id that is 0 or no number becomes null. The section number is tested with `isNaN`
    // instead, because 0 is a valid one and must be kept; without a number the property is left
    // out.
    const pageParams = {
      course: { id: parseInt(params['id'], 10) },
      sectionId: parseInt(params['sectionid'], 10) || null,
      ...(!isNaN(section) && { sectionNumber: section }),
    };
    return [{ action: (siteId, navCtrl) => this.open(siteId, pageParams, navCtrl) }];
  }

  private async open(
    siteId: string,
    params: CoreParamsOf<typeof COURSE_PAGE>,
    navCtrl?: CoreNavController,
  ): Promise<void> {
    await this.linksHelper.openWhenFound(siteId, 'core.linknotopened', async () => {
      // The checks in `choosePage` ask the current site, so they say nothing about another one.
      // There the course page is taken unchecked.
      const page = this.sites.isCurrentSite(siteId) ? await this.choosePage(params.course.id) : COURSE_PAGE;
      await this.linksHelper.goInSite(navCtrl, page, params, siteId);
    });
  }

  /** Those who may not come in see what the course offers. Each page says itself what it cannot read. */
  private async choosePage(courseId: number): Promise<typeof COURSE_PAGE | typeof PREVIEW_PAGE> {
    if (courseId === this.sites.getCurrentSite()?.getSiteHomeId()) {
      return COURSE_PAGE;
    }
    try {
      // Whatever makes the first look fail, not just a missing course, leads to the second one.
      // Only when that fails too does the guest access count.
      await this.courses.getUserCourse(courseId).catch(() => this.findNewCourse(courseId));
      return COURSE_PAGE;
    } catch {
      // A failed read counts as no guest access and ends at the preview.
      const access = await this.access.read(courseId).catch(() => undefined);
      return access?.isGuestEnabled ? COURSE_PAGE : PREVIEW_PAGE;
    }
  }

  /** The user may have joined it since the list was read. */
  private async findNewCourse(courseId: number): Promise<void> {
    // This has to come before the read, which could otherwise be answered from the same stored
    // list.
    await this.courses.invalidateUserCourses();
    await this.courses.getUserCourse(courseId);
  }
}
