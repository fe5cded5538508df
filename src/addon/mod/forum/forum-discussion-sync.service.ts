import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModForumOfflineDiscussions } from './forum-offline.service';
import { type AddonModForumOfflineDiscussion, type AddonModForumSynced, AUTO_SYNCED } from './forum.records';
import { AddonModForumProvider } from './forum.service';

/** Starts discussions. Those of a forum that wait on the device leave together. */
@Injectable({ providedIn: 'root' })
export class AddonModForumDiscussionSync extends CoreOfflineSync<AddonModForumOfflineDiscussion> {
  private readonly forums = inject(AddonModForumProvider);

  constructor() {
    super(AddonModForumProvider.COMPONENT, 'core.mod_forum', AUTO_SYNCED, inject(AddonModForumOfflineDiscussions));
  }

  override getSyncId({ forumid, userid }: Pick<AddonModForumOfflineDiscussion, 'forumid' | 'userid'>): string {
    return `forum#${forumid}#${userid}`;
  }

  protected override getName({ name }: AddonModForumOfflineDiscussion): string {
    return name;
  }

  protected override getWord(): string {
    return 'core.posted';
  }

  override describe({ message, options }: AddonModForumOfflineDiscussion): CoreWords {
    return { text: message, files: listFiles(options?.attachmentsid) };
  }

  protected override getForm(row: AddonModForumOfflineDiscussion): CorePagePlace | undefined {
    const { cmid: cmId, courseid: courseId, forumid: forumId, timecreated: timeCreated } = row;
    return cmId
      ? { name: 'AddonModForumNewDiscussionPage', params: { courseId, cmId, forumId, timeCreated } }
      : undefined;
  }

  protected override getEventData({
    forumid,
    userid,
  }: AddonModForumOfflineDiscussion): Omit<AddonModForumSynced, 'id'> {
    return { forumId: forumid, userId: userid };
  }

  protected override getFolder({ forumid, timecreated }: AddonModForumOfflineDiscussion): string {
    return `mod_forum/${forumid}/discussion-${timecreated}`;
  }

  protected override async withFiles(
    row: AddonModForumOfflineDiscussion,
    step: CoreFilesStep,
  ): Promise<AddonModForumOfflineDiscussion> {
    // Rows of the previous app may have no options.
    const attachmentsid = row.options?.attachmentsid;
    return attachmentsid ? { ...row, options: { ...row.options, attachmentsid: await step(attachmentsid) } } : row;
  }

  protected override send(...sent: [AddonModForumOfflineDiscussion, siteId: string, callid: string]): Promise<void> {
    return this.forums.addNewDiscussion(...sent);
  }

  protected override read({ forumid }: AddonModForumOfflineDiscussion, siteId: string): Promise<unknown> {
    return this.forums.getDiscussions(forumid, 0, siteId);
  }
}
