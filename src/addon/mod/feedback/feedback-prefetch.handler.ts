/*
 * Reads a feedback in advance: its items, analysis, current values and resume page, and its files.
 * readContent leads to prefetchFeedback, which first gets the record and the access information
 * and then runs the other reads side by side. For those who may view reports, readResponses goes
 * through the groups and ends with the pictures and profiles of the people it found.
 */
import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import type { AddonModFeedbackAccessInfo, AddonModFeedbackRecord } from './feedback.records';
import { AddonModFeedbackProvider } from './feedback.service';

/** Downloads the form and, for those who may see them, the responses. */
export class AddonModFeedbackPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModFeedback';
  readonly modName = 'feedback';
  readonly component = AddonModFeedbackProvider.COMPONENT;
  /**
   * Nothing anchors the pattern, so a name matches if it contains configuration, files or
   * responses, such as introfiles.
   */
  readonly updatesNames = /configuration|.*files|responses/;

  private readonly feedbacks = inject(AddonModFeedbackProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly users = inject(CoreUserProvider);

  override isEnabled(): Promise<boolean> {
    return this.feedbacks.isPluginEnabled();
  }

  async invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    // The provider works with the instance, not the module id, so the module is looked up first.
    const { instance } = await this.courseProvider.getModule(moduleId, courseId, true, siteId);
    await this.feedbacks.invalidateContent(instance, courseId, siteId);
  }

  protected readActivity(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<AddonModFeedbackRecord> {
    return this.feedbacks.getFeedback(courseId, id, siteId);
  }

  /** The pictures in the questions, too. */
  protected override async findFiles(
    ...download: Parameters<CoreCourseModulePrefetchBase['findFiles']>
  ): Promise<CoreDownloadableFile[]> {
    // Only the module and the fourth argument are used here; the base method gets them all as they
    // came.
    const [{ instance }, , , siteId] = download;
    const { items } = await this.feedbacks.getItems(instance, siteId);
    const html = items.map(({ name, label, presentation }) => name + label + presentation).join('');
    return [
      ...(await super.findFiles(...download)),
      ...items.flatMap(({ itemfiles }) => itemfiles),
      ...this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(html),
    ];
  }

  protected override readContent(module: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<void> {
    return this.prefetchFeedback(module, courseId, siteId);
  }

  private async prefetchFeedback(module: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<void> {
    // These two go in turn: the access information needs the id of the feedback, and then decides
    // whether responses are read.
    const feedback = await this.readActivity(module, courseId, siteId);
    const access = await this.feedbacks.getFeedbackAccessInformation(feedback.id, siteId);
    // One failed read fails the whole. Without canviewreports the last entry is no promise, and
    // Promise.all takes it as done.
    await Promise.all([
      this.feedbacks.getItems(feedback.id, siteId),
      this.feedbacks.getAnalysis(feedback.id, 0, siteId),
      this.feedbacks.getResumePage(feedback.id, siteId),
      this.feedbacks.getCurrentValues(feedback.id, siteId),
      access.canviewreports && this.readResponses(feedback, access, siteId),
    ]);
  }

  /** All that teachers read, group by group. */
  private async readResponses(
    { id, course, coursemodule }: AddonModFeedbackRecord,
    { isanonymous }: AddonModFeedbackAccessInfo,
    siteId: string,
  ): Promise<void> {
    const { groups } = await this.groups.getActivityGroupInfo(coursemodule, true, undefined, siteId);
    const read = async (groupId: number) => {
      // For an anonymous feedback the non-respondents are not asked for, and their list is empty.
      // The analysis is awaited with the others, but its result is not used here.
      const [{ attempts }, { users }] = await Promise.all([
        this.feedbacks.getAllResponsesAnalysis(id, groupId, siteId),
        isanonymous ? { users: [] } : this.feedbacks.getAllNonRespondents(id, groupId, siteId),
        this.feedbacks.getAnalysis(id, groupId, siteId),
      ]);
      return [...attempts, ...users];
    };
    // Groups 4 and 7 get one read each; without groups a single read with 0 takes their place.
    const people = (await Promise.all((groups.length ? groups.map((group) => group.id) : [0]).map(read))).flat();
    // The lists do without a picture that does not come.
    const pictures = new Set(people.flatMap(({ profileimageurl }) => profileimageurl ?? []));
    await Promise.allSettled([...pictures].map((address) => this.filepool.addToQueueByUrl(siteId, address)));
    // People without a user id drop out, since flatMap adds nothing for an empty list.
    const ids = people.flatMap(({ userid }) => userid ?? []);
    await this.users.prefetchProfiles(ids, course, siteId);
  }
}
