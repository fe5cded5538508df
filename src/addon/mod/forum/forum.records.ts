import type { ForumPost } from '@contract/forum';
import type { CoreEventName } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreAutoSynced } from '@core/sync/road';
import type { CoreRowFiles } from '@core/sync/unsent-files.service';

/** A discussion that the user starts. It waits on the device until the site has it. */
export interface AddonModForumOfflineDiscussion {
  readonly forumid: number;
  /** Of the forum. */
  readonly name: string;
  readonly courseid: number;
  /** Earlier versions kept none. */
  readonly cmid: number | null;
  readonly subject: string;
  /** HTML. */
  readonly message: string;
  readonly options: AddonModForumDiscussionOptions;
  /** 0: there are no groups; -1: all participants. */
  readonly groupid: number;
  readonly userid: number;
  /** Milliseconds since 1970. */
  readonly timecreated: number;
}

export interface AddonModForumDiscussionOptions {
  readonly discussionsubscribe: boolean;
  /** Missing unless the discussion is to stand above the others. */
  readonly discussionpinned?: true;
  readonly attachmentsid?: CoreRowFiles;
}

/** An answer to a post. A user has one for each post at a time. */
export interface AddonModForumOfflineReply {
  /** The post that is answered. */
  readonly postid: number;
  readonly discussionid: number;
  readonly forumid: number;
  /** Of the forum. */
  readonly name: string;
  readonly courseid: number;
  readonly subject: string;
  /** HTML. */
  readonly message: string;
  readonly options: { readonly attachmentsid?: CoreRowFiles };
  readonly userid: number;
  /** Unix seconds. */
  readonly timecreated: number;
}

type ShownFields = 'discussion' | 'parent' | 'userid' | 'created' | 'subject' | 'message' | 'postread' | 'canreply';

/**
 * A post as the discussion shows it. An answer that lies on the device has no id. While it waits for the site it has no
 * `modified` either.
 */
export interface AddonModForumPost extends Pick<ForumPost, ShownFields> {
  readonly id: number | false;
  readonly modified: number | false;
  readonly userfullname?: string;
  readonly userpictureurl?: string;
  readonly attachments: readonly CoreFileEntry[];
  /** Why the site did not take it. */
  readonly refusal?: string;
}

/** What a user types. */
export interface AddonModForumPostData {
  readonly subject: string;
  /** HTML; null while there is none. */
  readonly message: string | null;
  readonly files: readonly CoreFileEntry[];
}

/** Data of `NEW_DISCUSSION_EVENT`, and with the discussion that of `REPLY_DISCUSSION_EVENT`. */
export interface AddonModForumChange {
  readonly forumId: number;
  readonly discussionId?: number;
}

/** Data of `VIEW_DISCUSSION_EVENT`. */
export interface AddonModForumView {
  readonly forumId: number;
  readonly discussion: number;
}

/** Event: what waited on the device has left by itself. */
export const AUTO_SYNCED: CoreEventName<AddonModForumSynced> = 'addon_mod_forum_autom_synced';
/** Event: answers that waited have left, or were given up, in the list of the forum. */
export const MANUAL_SYNCED: CoreEventName<AddonModForumChange> = 'addon_mod_forum_manual_synced';

/** Data of `AUTO_SYNCED`. */
export interface AddonModForumSynced extends CoreAutoSynced {
  readonly forumId: number;
  readonly userId: number;
  /** Missing for new discussions. */
  readonly discussionId?: number;
}
