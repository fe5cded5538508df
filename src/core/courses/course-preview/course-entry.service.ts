import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSiteVisits } from '@core/sites/site-visits.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCoursesProvider } from '../courses.service';

const ENROL_PAGE = 'enrol/index.php?id=';
const KEY_PAGE = 'CoreCoursesSelfEnrolPasswordPage';

/** Takes the user into a course, with all that has to be asked on the way. */
@Injectable({ providedIn: 'root' })
export class CoreCourseEntry {
  private readonly courses = inject(CoreCoursesProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly visits = inject(CoreSiteVisits);

  /** Answers whether the user is in the course now. Asks for its key as long as the site wants another one. */
  async join(courseId: number, instanceId: number): Promise<boolean> {
    const siteId = this.sites.getCurrentSiteId();
    try {
      const question = this.lang.instant('core.courses.confirmselfenrol');
      await this.domUtils.showConfirm(question, undefined, this.lang.instant('core.courses.enrolme'));
      for (let key: string | undefined = ''; key !== undefined; key = await this.navigation.openModal(KEY_PAGE)) {
        if (await this.tryKey(courseId, instanceId, key, siteId)) {
          return true;
        }
      }
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.courses.errorselfenrol', true);
    }
    return false;
  }

  /** Opens the page on which the site takes the payment. */
  pay(courseId: number): Promise<void> {
    const siteUrl = this.sites.getCurrentSite()!.getURL();
    return this.visits.open(this.textUtils.concatenatePaths(siteUrl, ENROL_PAGE + courseId));
  }

  /** Every open list of courses renews itself. */
  tellLists(siteId: string): void {
    this.events.trigger(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, {}, siteId);
  }

  /** Answers false when the site wants another key, and says so when there was one. Any other refusal fails. */
  private async tryKey(courseId: number, instanceId: number, key: string, siteId: string): Promise<boolean> {
    const loading = this.domUtils.showModalLoading();
    try {
      await this.courses.selfEnrol(courseId, key, instanceId, siteId);
      return true;
    } catch (error) {
      if (!CoreError.hasCode(error, CoreCoursesProvider.ENROL_INVALID_KEY)) {
        throw error;
      }
      loading.dismiss();
      if (key) {
        await this.domUtils.showErrorModalDefault(error, 'core.courses.errorselfenrol', true);
      }
      return false;
    } finally {
      loading.dismiss();
    }
  }
}
