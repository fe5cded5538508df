import type { PlainText, UnixSeconds } from './common';

export interface SiteComment {
  /** 0: somebody whose name the reader may not know. */
  userid: number;
  fullname: PlainText;
  content: string;
  /** Text to show. */
  time: string;
  timecreated: UnixSeconds;
}

export interface CommentFunctions {
  core_comment_get_comments: {
    args: {
      contextlevel: 'module';
      instanceid: number;
      component: string;
      itemid: number;
      area: string;
      page: number;
    };
    answer: { comments: SiteComment[]; total: number };
  };
}
