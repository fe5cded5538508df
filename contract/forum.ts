import type { Activity, Done, PlainText, SiteFile, UnixSeconds, ZeroOne } from './common';

export interface Forum extends Omit<Activity, 'coursemodule'> {
  /** The course-module id. */
  cmid: number;
  /** Such as "single" or "news". */
  type: string;
  maxbytes: number;
  maxattachments: number;
  istracked?: boolean;
  cancreatediscussions: boolean;
}

export interface ForumDiscussion {
  /** Its id. */
  discussion: number;
  subject: PlainText;
  message: string;
  userid: number;
  userfullname: PlainText;
  userpictureurl: string;
  created: UnixSeconds;
  timemodified: UnixSeconds;
  pinned: boolean;
  numreplies: number;
  numunread: number;
  groupname?: PlainText;
  locked: boolean;
}

export interface ForumPost {
  id: number;
  /** Id of its discussion. */
  discussion: number;
  /** Id of the post that it answers; 0 for the first. */
  parent: number;
  userid: number;
  userfullname: PlainText;
  userpictureurl: string;
  created: UnixSeconds;
  modified: UnixSeconds;
  mailed: ZeroOne;
  mailnow: ZeroOne;
  subject: PlainText;
  message: string;
  /** 1: HTML. */
  messageformat: number;
  messagetrust: ZeroOne;
  attachment: ZeroOne;
  attachments: SiteFile[];
  totalscore: number;
  postread: boolean;
  canreply: boolean;
  /** Ids of the posts that answer it. */
  children: number[];
}

export interface ForumDiscussionPosts {
  forumid: number;
  courseid: number;
  /** The course-module id. */
  cmid: number;
  locked: boolean;
  posts: ForumPost[];
}

/** `groupid` -1: all participants. `attachmentsid`: a draft area. */
export interface ForumFunctions {
  mod_forum_get_forums_by_courses: { args: { courseids: number[] }; answer: { forums: Forum[] } };
  mod_forum_get_discussions: {
    args: { forumid: number; page: number; perpage: number };
    answer: { discussions: ForumDiscussion[]; total: number };
  };
  mod_forum_get_posts: { args: { discussionid: number }; answer: ForumDiscussionPosts };
  mod_forum_get_discussion_rights: {
    args: { forumid: number; groupid: number };
    answer: { status: boolean; canpindiscussions: boolean; cancreateattachment: boolean };
  };
  mod_forum_add_discussion: {
    args: {
      forumid: number;
      groupid: number;
      subject: string;
      message: string;
      options: { discussionsubscribe: boolean; discussionpinned?: boolean; attachmentsid?: number };
    };
    answer: { discussionid: number };
  };
  /** `postid` is the post answered, and in the answer the new one. */
  mod_forum_add_post: {
    args: { postid: number; subject: string; message: string; options: { attachmentsid?: number } };
    answer: { postid: number };
  };
  mod_forum_log_view: { args: { forumid: number }; answer: Done };
  /** The posts count as read from then on. */
  mod_forum_log_discussion_view: { args: { discussionid: number }; answer: Done };
}
