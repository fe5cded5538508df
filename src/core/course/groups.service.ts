import { Injectable, inject } from '@angular/core';
import type { Group } from '@contract/common';
import type { SiteAnswer } from '@contract/functions';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreGroupInfo } from './groups.records';

type GroupMode = SiteAnswer<'core_group_get_mode'>['groupmode'];
type WithId = Pick<Group, 'id'>;

const PREFIX = 'CoreGroups:';

/** The groups of courses and activities. Without a user id those of the signed-in user are meant. */
@Injectable({ providedIn: 'root' })
export class CoreGroupsProvider {
  static readonly SEPARATEGROUPS = 1;
  static readonly VISIBLEGROUPS = 2;

  private readonly sites = inject(CoreSitesProvider);
  private readonly lang = inject(CoreLangProvider);

  async activityHasGroups(moduleId: number, siteId?: string): Promise<boolean> {
    return hasGroups(await this.getActivityGroupMode(moduleId, siteId));
  }

  async getActivityGroupMode(moduleid: number, siteId?: string): Promise<GroupMode> {
    const site = await this.sites.getSite(siteId);
    return (await site.read('core_group_get_mode', { moduleid }, { cacheKey: modeKey(moduleid) })).groupmode;
  }

  invalidateActivityGroupMode(moduleId: number, siteId?: string): Promise<void> {
    return this.invalidate(modeKey(moduleId), siteId);
  }

  /** The groups that the user may use in the activity. */
  async getActivityAllowedGroups(moduleid: number, userid?: number, siteId?: string): Promise<Group[]> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: allowedKey(moduleid, userid) };
    return (await site.read('core_group_get_allowed_groups', { moduleid, userid }, options)).groups;
  }

  invalidateActivityAllowedGroups(moduleId: number, userId?: number, siteId?: string): Promise<void> {
    return this.invalidate(allowedKey(moduleId, userId), siteId);
  }

  /** `addAllParticipants` puts a group for all participants, with the id 0, before the others. */
  async getActivityGroupInfo(
    moduleId: number,
    addAllParticipants = false,
    userId?: number,
    siteId?: string,
  ): Promise<CoreGroupInfo> {
    const reading = this.getActivityAllowedGroups(moduleId, userId, siteId);
    // Without groups nobody misses them.
    reading.catch(() => undefined);
    const mode = await this.getActivityGroupMode(moduleId, siteId);
    const groups = hasGroups(mode) ? await reading : [];
    if (hasGroups(mode) && addAllParticipants) {
      groups.unshift({ id: 0, name: this.lang.instant('core.allparticipants'), courseid: groups[0]?.courseid ?? 0 });
    }
    return {
      groups,
      separateGroups: mode === CoreGroupsProvider.SEPARATEGROUPS,
      visibleGroups: mode === CoreGroupsProvider.VISIBLEGROUPS,
    };
  }

  async invalidateActivityGroupInfo(moduleId: number, userId?: number, siteId?: string): Promise<void> {
    await this.invalidateActivityGroupMode(moduleId, siteId);
    await this.invalidateActivityAllowedGroups(moduleId, userId, siteId);
  }

  async getUserGroups(courses: readonly WithId[], siteId?: string): Promise<Group[]> {
    const site = await this.sites.getSite(siteId);
    const courseids = courses.map(({ id }) => id);
    return (await site.read('core_group_get_user_groups', { courseids }, { cacheKey: userKey(courses) })).groups;
  }

  invalidateUserGroups(courses: readonly WithId[], siteId?: string): Promise<void> {
    return this.invalidate(userKey(courses), siteId);
  }

  private async invalidate(key: string, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(key);
  }
}

function hasGroups(mode: GroupMode): boolean {
  return mode === CoreGroupsProvider.SEPARATEGROUPS || mode === CoreGroupsProvider.VISIBLEGROUPS;
}

function modeKey(moduleId: number): string {
  return `${PREFIX}mode:${moduleId}`;
}

function allowedKey(moduleId: number, userId = 0): string {
  return `${PREFIX}allowed:${moduleId}:${userId}`;
}

function userKey(courses: readonly WithId[]): string {
  return `${PREFIX}user:${courses.map(({ id }) => id)}`;
}
