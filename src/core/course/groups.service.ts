import type { Group } from '@contract/common';
import type { SiteAnswer } from '@contract/functions';
import type { CoreGroupInfo } from './groups.records';

/** The groups of courses and activities. Without a user id those of the signed-in user are meant. */
export abstract class CoreGroupsProvider {
  static readonly SEPARATEGROUPS = 1;
  static readonly VISIBLEGROUPS = 2;

  abstract activityHasGroups(moduleId: number, siteId?: string): Promise<boolean>;

  abstract getActivityGroupMode(
    moduleId: number,
    siteId?: string,
  ): Promise<SiteAnswer<'core_group_get_mode'>['groupmode']>;

  abstract invalidateActivityGroupMode(moduleId: number, siteId?: string): Promise<void>;

  /** The groups that the user may use in the activity. */
  abstract getActivityAllowedGroups(moduleId: number, userId?: number, siteId?: string): Promise<Group[]>;

  abstract invalidateActivityAllowedGroups(moduleId: number, userId?: number, siteId?: string): Promise<void>;

  /** `addAllParticipants` puts a group for all participants, with the id 0, before the others. */
  abstract getActivityGroupInfo(
    moduleId: number,
    addAllParticipants?: boolean,
    userId?: number,
    siteId?: string,
  ): Promise<CoreGroupInfo>;

  abstract invalidateActivityGroupInfo(moduleId: number, userId?: number, siteId?: string): Promise<void>;

  abstract getUserGroups(courses: readonly { readonly id: number }[], siteId?: string): Promise<Group[]>;

  abstract invalidateUserGroups(courses: readonly { readonly id: number }[], siteId?: string): Promise<void>;
}
