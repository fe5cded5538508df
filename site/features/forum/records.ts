import type { UnixSeconds } from '@contract/common';
import type { Visitor } from '../../course-access';
import type { Module } from '../../records/courses';

/** The group of a discussion that all participants share. */
export const EVERYBODY = -1;

export interface StoredForum {
  /** Of the activity. */
  instance: number;
  type: 'general' | 'news' | 'single';
  /** Of one file. */
  maxbytes: number;
  maxattachments: number;
  istracked: boolean;
}

export interface StoredDiscussion {
  id: number;
  /** Of the forum. */
  instance: number;
  groupid: number;
  pinned: boolean;
  locked: boolean;
  /** Ids of the users who hear of new posts. */
  subscribers: number[];
}

export interface StoredPost {
  id: number;
  discussionid: number;
  /** 0 for the first one. */
  parent: number;
  userid: number;
  subject: string;
  message: string;
  created: UnixSeconds;
  /** Ids of the users who have seen it. */
  readers: number[];
}

export interface ForumRecords {
  forums: StoredForum[];
  forumDiscussions: StoredDiscussion[];
  forumPosts: StoredPost[];
}

/** A forum as one user meets it. */
export interface OpenForum extends StoredForum {
  readonly visitor: Visitor;
  readonly module: Module;
}
