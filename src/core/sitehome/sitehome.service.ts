import type { Forum } from '@contract/forum';

/** The front page of a site, which is a course of its own. */
export abstract class CoreSiteHomeProvider {
  /** Whether the site has a front page to show. */
  abstract isAvailable(siteId?: string): Promise<boolean>;

  /** Fails when the course has none. */
  abstract getNewsForum(courseId: number, siteId?: string): Promise<Forum>;
}
