/*
 * Decides whether a user id means the signed-in user, and for anybody else fetches the profile and
 * cuts it down to the few fields of a competency user.
 */
import { Injectable, inject } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserProvider } from '@core/user/user.service';
import type { AddonCompetencyUser } from './competency.records';

/** Whose plans and competencies a screen shows. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyHelperProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly users = inject(CoreUserProvider);

  /** Nothing for the signed-in user, who needs no card. */
  async getProfile(userId?: number): Promise<AddonCompetencyUser | undefined> {
    // The assertion holds because isOwn is true for a missing id.
    return this.isOwn(userId) ? undefined : toUser(await this.users.getProfile(userId!));
  }

  isOwn(userId?: number): boolean {
    return !userId || userId === this.sites.getCurrentSiteUserId();
  }
}

export function toUser({ id, fullname, profileimageurl }: AddonCompetencyUser): AddonCompetencyUser {
  // An empty picture address turns into true, which asks for the icon.
  return { id, fullname, profileimageurl: profileimageurl || true };
}
