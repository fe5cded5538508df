/*
 * Reads the badges of a user from the site and marks the cached answer as outdated. Reading and
 * invalidating share `badgesKey`, so both have to be given the same course and user to meet the
 * same entry.
 */
import { Injectable, inject } from '@angular/core';
import type { Badge } from '@contract/badges';
import { CoreSitesProvider } from '@core/sites/sites.service';

export type AddonBadgesUserBadge = Badge;

/** The badges that users have earned. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesProvider {
  private readonly sites = inject(CoreSitesProvider);

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await this.sites.getSite(siteId)).wsAvailable('core_badge_get_badges');
  }

  /** With the course 0 those of the whole site. */
  async getUserBadges(courseid: number, userid: number): Promise<AddonBadgesUserBadge[]> {
    const site = await this.sites.getSite();
    const options = { cacheKey: badgesKey(courseid, userid) };
    return (await site.read('core_badge_get_badges', { courseid, userid }, options)).badges;
  }

  async invalidateUserBadges(courseId: number, userId: number): Promise<void> {
    await (await this.sites.getSite()).invalidateWsCacheForKey(badgesKey(courseId, userId));
  }
}

/** `now` in Unix seconds. */
export function isExpired({ dateexpire }: AddonBadgesUserBadge, now: number): boolean {
  // A date of 0 means that the badge does not expire. Otherwise it has expired from that very
  // second on: 1000 is over at 1000, not at 999.
  return dateexpire > 0 && now >= dateexpire;
}

/**
 * User 5 on the whole site gives “AddonBadges:0:5”.
 */
function badgesKey(courseId: number, userId: number): string {
  return `AddonBadges:${courseId}:${userId}`;
}
