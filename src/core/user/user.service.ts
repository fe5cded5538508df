import type { SiteArgs } from '@contract/functions';
import type { CourseParticipant } from '@contract/users';
import type { CoreSite } from '@core/sites/site';
import type { CoreUserProfile } from './user.records';

/** Data of `PROFILE_REFRESHED`. */
export interface CoreProfileRefresh {
  readonly userId: number;
  /** The course in which the profile was shown. */
  readonly courseId?: number;
  /** Missing when the profile could not be read again. */
  readonly user?: CoreUserProfile;
}

/** The users of a site, and who takes part in a course. */
export abstract class CoreUserProvider {
  /** Event: a page has read a profile again. */
  static readonly PROFILE_REFRESHED = 'profile_refreshed';

  /**
   * The caller may change the record, which is its own. With `acceptStored` a copy from the device will do, whatever its
   * age.
   */
  abstract getProfile(
    userId: number,
    courseId?: number,
    acceptStored?: boolean,
    siteId?: string,
  ): Promise<CoreUserProfile>;

  abstract invalidateUserCache(userId: number, siteId?: string): Promise<void>;

  /**
   * Stores the profiles for use without a network. The list may repeat ids. Users whom the site refuses are left out; only
   * a lost connection fails.
   */
  abstract prefetchProfiles(userIds: readonly number[], courseId?: number, siteId?: string): Promise<void>;

  /** Tells the site that the profile was seen. Fails with the code "userdeleted" when the user is gone. */
  abstract logView(userId: number, courseId?: number, siteId?: string): Promise<void>;

  abstract isUpdatePictureDisabledInSite(site: CoreSite): boolean;

  abstract updateUserPreference(name: string, value: string | number, siteId?: string): Promise<void>;

  /** `disableNotifications` switches all notifications of the user off or on. */
  abstract updateUserPreferences(
    preferences: SiteArgs<'core_user_update_preferences'>['preferences'],
    disableNotifications?: boolean,
    siteId?: string,
  ): Promise<void>;

  /** The next participants after the `loaded` ones that the caller holds. */
  abstract getCourseParticipants(
    courseId: number,
    loaded: number,
    siteId?: string,
  ): Promise<{ participants: CourseParticipant[]; canLoadMore: boolean }>;

  abstract invalidateCourseParticipants(courseId: number, siteId?: string): Promise<void>;
}
