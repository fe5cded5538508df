/*
 * Adds an entry for badges to user profiles, shown where the site offers them and the course does
 * not rule them out. Tapping it opens the list of badges for that user and course.
 */
import { inject, signal } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { AddonBadgesProvider } from './badges.service';

/** The badges on the profile of a user: in a course those of the course. */
export class AddonBadgesUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonBadges';
  readonly priority = 50;

  private readonly badges = inject(AddonBadgesProvider);
  private readonly sites = inject(CoreSitesProvider);

  isEnabled(): Promise<boolean> {
    return this.badges.isPluginEnabled();
  }

  isEnabledForUser(_user: CoreUserProfile, _courseId?: number, navOptions?: CourseOptions): boolean {
    // Only an explicit false hides the entry. Without options, or when they do not mention badges,
    // it is shown.
    return navOptions?.['badges'] ?? true;
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('trophy'),
      title: signal('addon.badges.badges'),
      class: signal('addon-badges-user-handler'),
      // The home of the site is a course with an id of its own, but its profile should list the
      // badges of the whole site, which are asked for by 0.
      action: (_event, navCtrl, { id }, courseId) =>
        navCtrl.push('AddonBadgesUserBadgesPage', {
          courseId: courseId === this.sites.getCurrentSiteHomeId() ? 0 : courseId,
          userId: id,
        }),
    };
  }
}
