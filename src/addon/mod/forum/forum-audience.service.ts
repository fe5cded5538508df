import { Injectable, inject } from '@angular/core';
import type { Group } from '@contract/common';
import type { Forum } from '@contract/forum';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { AddonModForumProvider, type AddonModForumCanAddResult } from './forum.service';

/** For whom the user may start a discussion, and what with. */
export interface AddonModForumAudience {
  /** Missing in a forum without groups. Empty when the user may start none. */
  readonly groups?: readonly Group[];
  /** Whether the groups are separate. */
  readonly isSeparate: boolean;
  readonly canPin: boolean;
  readonly canCreateAttachments: boolean;
}

/** Without an answer of the site the form takes files, and the site has the last word. */
const UNKNOWN: AddonModForumCanAddResult = { status: false, canpindiscussions: false, cancreateattachment: true };

@Injectable({ providedIn: 'root' })
export class AddonModForumAudiences {
  private readonly forums = inject(AddonModForumProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly lang = inject(CoreLangProvider);

  async find({ id, cmid, course }: Forum, siteId?: string): Promise<AddonModForumAudience> {
    const { groups, separateGroups, visibleGroups } = await this.groups.getActivityGroupInfo(
      cmid,
      false,
      undefined,
      siteId,
    );
    const toAll = await this.forums.canAddDiscussionToAll(id, siteId).catch(() => UNKNOWN);
    const rights = {
      isSeparate: separateGroups,
      canPin: toAll.canpindiscussions,
      canCreateAttachments: toAll.cancreateattachment,
    };
    if (!separateGroups && !visibleGroups) {
      return rights;
    }
    if (toAll.status) {
      const name = this.lang.instant('core.allparticipants');
      return { ...rights, groups: [{ id: AddonModForumProvider.ALL_PARTICIPANTS, name, courseid: course }, ...groups] };
    }
    return { ...rights, groups: separateGroups ? groups : await this.findOpen(id, groups, siteId) };
  }

  async invalidate({ id, cmid }: Pick<Forum, 'id' | 'cmid'>, siteId?: string): Promise<void> {
    await Promise.allSettled([
      this.groups.invalidateActivityGroupInfo(cmid, undefined, siteId),
      this.forums.invalidateCanAddDiscussion(id, siteId),
    ]);
  }

  /** Users see all groups there, and write in their own. */
  private async findOpen(forumId: number, groups: readonly Group[], siteId?: string): Promise<readonly Group[]> {
    const isOpen = await Promise.all(
      groups.map(async (group) => {
        const answer = await this.forums.canAddDiscussion(forumId, group.id, siteId).catch(() => undefined);
        return answer?.status ?? true;
      }),
    );
    return groups.filter((_, index) => isOpen[index]);
  }
}
