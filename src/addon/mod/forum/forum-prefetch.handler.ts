/*
 * Collects what a forum needs for use without a connection. It looks up the forum of a course
 * module, walks through the first pages of its discussions and reads their posts. From these posts
 * it derives both the people and pictures to fetch and the files to download, each in a separate
 * method that reads the posts for itself.
 */
import { inject } from '@angular/core';
import type { Forum, ForumDiscussion, ForumPost } from '@contract/forum';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModForumAudiences } from './forum-audience.service';
import { AddonModForumProvider } from './forum.service';

/** Pages of the list whose discussions are downloaded. */
const PAGES = [0, 1];

export class AddonModForumPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModForum';
  readonly modName = 'forum';
  readonly component = AddonModForumProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|discussions/;

  private readonly audiences = inject(AddonModForumAudiences);
  private readonly forums = inject(AddonModForumProvider);
  private readonly users = inject(CoreUserProvider);

  /**
   * Works for the whole site: neither the module nor the course narrows it down.
   */
  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    return this.forums.invalidateContent(siteId);
  }

  /**
   * This `id` is that of the course module. The one that `readPosts` takes belongs to the forum,
   * which is why the forum has to be read first.
   */
  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<Forum> {
    return this.forums.getForum(courseId, id, siteId);
  }

  /** The authors, and what the form for a new discussion needs to know. */
  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const forum = await this.readActivity(module, courseId, siteId);
    const posts = await this.readPosts(forum, siteId);
    // An author with several posts repeats the same address; the set queues it once.
    const pictures = new Set(posts.map(({ userpictureurl }) => userpictureurl));
    // Without the right to start discussions the last entry is just `false`, which `Promise.all`
    // accepts as a finished value. If one of the others fails, the whole reading fails.
    await Promise.all([
      ...[...pictures].map((address) => this.filepool.addToQueueByUrl(siteId, address)),
      this.users.prefetchProfiles(
        posts.map(({ userid }) => userid),
        courseId,
        siteId,
      ),
      forum.cancreatediscussions && this.audiences.find(forum, siteId),
    ]);
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const posts = await this.readPosts(await this.readActivity(module, courseId, siteId), siteId);
    const files = posts.flatMap(({ attachments, message }) => [
      ...attachments,
      ...this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(message),
    ]);
    return [...(await super.findFiles(module, courseId, single, siteId)), ...files];
  }

  private async readPosts({ id }: Forum, siteId: string): Promise<ForumPost[]> {
    const discussions: ForumDiscussion[] = [];
    // Pages are read in turn, as each answer tells whether another follows. If page 0 has no
    // successor, page 1 is not requested; after page 1 the loop ends even if there are more.
    for (const page of PAGES) {
      const answer = await this.forums.getDiscussions(id, page, siteId);
      discussions.push(...answer.discussions);
      if (!answer.canLoadMore) {
        break;
      }
    }
    // The discussions are independent of each other, so their posts are requested together. The
    // result keeps the order of the discussions.
    const answers = await Promise.all(
      discussions.map(({ discussion }) => this.forums.getDiscussionPosts(discussion, siteId)),
    );
    return answers.flatMap(({ posts }) => posts);
  }
}
