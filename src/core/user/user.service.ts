import { Injectable, inject } from '@angular/core';
import type { SiteAnswer, SiteArgs } from '@contract/functions';
import type { CourseParticipant } from '@contract/users';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError, type CoreErrorKind } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreScreens } from '@core/services/screens.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readStored } from '@platform/device-error';
import { findStoredUser, storeFaces, storeUsers } from './stored-users';
import type { CoreUserFace, CoreUserProfile, EditProfileData } from './user.records';
import { USERS } from './users.table';

/** Data of `PROFILE_REFRESHED`. */
export interface CoreProfileRefresh {
  readonly userId: number;
  /** The course in which the profile was shown. */
  readonly courseId?: number;
  /** Missing when the profile could not be read again. */
  readonly user?: CoreUserProfile;
}

const PREFIX = 'CoreUser:';
const PROFILES_KEY = `${PREFIX}profiles`;
const PARTICIPANTS_PAGE = 20;
/** The site answers, and has none for this user. */
const NO_PROFILES: readonly CoreErrorKind[] = ['refused', 'notoffered'];

/** The users of a site, and who takes part in a course. */
@Injectable({ providedIn: 'root' })
export class CoreUserProvider {
  /** Event: a page has read a profile again. */
  static readonly PROFILE_REFRESHED: CoreEventName<CoreProfileRefresh> = 'profile_refreshed';

  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreUserProvider');
  private readonly lang = inject(CoreLangProvider);
  private readonly screens = inject(CoreScreens);
  private readonly sites = inject(CoreSitesProvider);

  /**
   * The caller may change the record, which is its own. With `acceptStored` a copy from the device will do, whatever its
   * age.
   */
  async getProfile(userid: number, courseid?: number, acceptStored = false, siteId?: string): Promise<CoreUserProfile> {
    const site = await this.sites.getSite(siteId);
    const findStored = () => readStored(findStoredUser(site.getDb(), userid), undefined);
    const stored = acceptStored ? await findStored() : undefined;
    if (stored) {
      return stored;
    }
    try {
      const profile = await site.read('core_user_get_profile', { userid, courseid }, { cacheKey: profileKey(userid) });
      await this.tryToStore(storeUsers(site.getDb(), [profile]));
      return profile;
    } catch (error) {
      const known = CoreError.isSilence(error) ? await findStored() : undefined;
      if (!known) {
        throw error;
      }
      // It may be as little as a name: the screen reads again once the site answers.
      void this.screens.standIn(Promise.resolve(undefined));
      return known;
    }
  }

  /**
   * Those of several users, by their ids. What the device has will do, whatever its age; the site is asked once for all
   * others. Whom it does not show, such as somebody who is gone, has a word in place of a name, as all others have while it
   * does not answer: nothing stays out of sight for want of a name.
   */
  async getProfiles(
    userIds: readonly number[],
    courseid?: number,
    siteId?: string,
  ): Promise<ReadonlyMap<number, CoreUserFace>> {
    const site = await this.sites.getSite(siteId);
    const stored = await Promise.all(
      userIds.map((id) => readStored<CoreUserProfile | undefined>(findStoredUser(site.getDb(), id), undefined)),
    );
    const known = new Map<number, CoreUserFace>(stored.flatMap((profile) => (profile ? [[profile.id, profile]] : [])));
    const unknown = userIds.filter((id) => id > 0 && !known.has(id));
    if (unknown.length) {
      const others = await this.readProfiles(unknown, courseid, site).catch((error) => {
        this.logger.debug('Some people stay without a name', error);
        return [];
      });
      others.forEach((profile) => known.set(profile.id, profile));
      await this.tryToStore(storeUsers(site.getDb(), others));
      const fullname = this.lang.instant('core.unknown');
      unknown.filter((id) => !known.has(id)).forEach((id) => known.set(id, { id, fullname, profileimageurl: '' }));
    }
    return known;
  }

  /** Whoever stands in a list has a name without a network, too. */
  async rememberFaces(faces: readonly CoreUserFace[], siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await this.tryToStore(storeFaces(site.getDb(), faces));
  }

  async invalidateUserCache(userId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(profileKey(userId));
  }

  /**
   * Stores the profiles for use without a network. The list may repeat ids. Users whom the site refuses are left out; only
   * a lost connection fails.
   */
  async prefetchProfiles(userIds: readonly number[], courseid?: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await storeUsers(site.getDb(), await this.readProfiles(userIds, courseid, site));
  }

  /** Tells the site that the profile was seen. Fails with the code "userdeleted" when the user is gone. */
  async logView(userid: number, courseid?: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('core_user_log_view', { userid, courseid });
  }

  isUpdatePictureDisabledInSite(site: CoreSite): boolean {
    return site.isFeatureDisabled('CoreUser_updatePicture');
  }

  /**
   * Makes the one picture of a draft area that of the signed-in user, wherever it is shown. `known` is the address of the one
   * that they saw. Answers the new one.
   */
  async updatePicture(itemid: number, known: string | undefined, siteId: string, callid: string): Promise<string> {
    const site = await this.sites.getSite(siteId);
    const options = { callid, outdates: PREFIX };
    const { profileimageurl } = await site.write('core_user_update_picture', { itemid, known }, options);
    await this.sites
      .updateSiteInfo(site.getId())
      .catch((error) => this.logger.warn('The new picture comes with the next site information', error));
    return profileimageurl;
  }

  /** Changes the own profile. The message is for the user, also when the site took the changes. */
  async updateUserProfile(
    data: Partial<EditProfileData>,
    siteId?: string,
  ): Promise<SiteAnswer<'core_user_update_profile'>> {
    return (await this.sites.getSite(siteId)).write('core_user_update_profile', data, { outdates: PREFIX });
  }

  async updateUserPreference(name: string, value: string | number, siteId?: string): Promise<void> {
    await this.updateUserPreferences([{ name, value: String(value) }], undefined, siteId);
  }

  /** `disableNotifications` switches all notifications of the user off or on. */
  async updateUserPreferences(
    preferences: SiteArgs<'core_user_update_preferences'>['preferences'],
    disablenotifications?: boolean,
    siteId?: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('core_user_update_preferences', { preferences, disablenotifications });
  }

  /** Forgets what this device knows of the user. */
  async deleteStoredUser(id: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await Promise.all([profileKey(id), PROFILES_KEY].map((key) => site.deleteAnswers(key)));
    await site.getDb().deleteRecords(USERS.name, { id });
  }

  /** The next participants after the `loaded` ones that the caller holds. */
  async getCourseParticipants(
    courseid: number,
    loaded: number,
    siteId?: string,
  ): Promise<{ participants: CourseParticipant[]; canLoadMore: boolean }> {
    const site = await this.sites.getSite(siteId);
    const args = { courseid, from: loaded, limit: PARTICIPANTS_PAGE };
    const options = { cacheKey: participantsKey(courseid) };
    const { participants, total } = await site.read('core_user_get_participants', args, options);
    return { participants, canLoadMore: participants.length > 0 && loaded + participants.length < total };
  }

  async invalidateCourseParticipants(courseId: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(participantsKey(courseId));
  }

  private async readProfiles(
    userIds: readonly number[],
    courseid: number | undefined,
    site: CoreSite,
  ): Promise<readonly CoreUserProfile[]> {
    const userids = [...new Set(userIds)].filter((id) => id > 0);
    if (!userids.length) {
      return [];
    }
    try {
      const options = { cacheKey: PROFILES_KEY };
      return (await site.read('core_user_get_profiles', { userids, courseid }, options)).users;
    } catch (error) {
      if (!(error instanceof CoreError && NO_PROFILES.includes(error.kind))) {
        throw error;
      }
      return [];
    }
  }

  /** On a device without room the app goes on with what the site answers. */
  private async tryToStore(storing: Promise<void>): Promise<void> {
    await storing.catch((error) => this.logger.warn('Some people could not be stored', error));
  }
}

function profileKey(userId: number): string {
  return `${PREFIX}profile:${userId}`;
}

function participantsKey(courseId: number): string {
  return `${PREFIX}participants:${courseId}`;
}
