import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import type { AssignPluginRecord, AssignRecord } from './assign.records';
import { AddonModAssignProvider } from './assign.service';
import { AddonModAssignFeedbackDelegate } from './feedback-delegate.service';
import { isBlind } from './is-blind';
import { AddonModAssignSubmissionDelegate } from './submission-delegate.service';

export class AddonModAssignPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModAssign';
  readonly modName = 'assign';
  readonly component = AddonModAssignProvider.COMPONENT;
  readonly updatesNames = /^configuration$|^.*files$|^submissions$|^grades$|^gradeitems$|^outcomes$|^comments$/;

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly feedbackDelegate = inject(AddonModAssignFeedbackDelegate);
  private readonly grades = inject(CoreGradesHelperProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly submissionDelegate = inject(AddonModAssignSubmissionDelegate);
  private readonly users = inject(CoreUserProvider);

  override isEnabled(): Promise<boolean> {
    return this.assignments.isPluginEnabled();
  }

  /** The site tells of changes in a learner's own work only. */
  async canUseCheckUpdates({ id }: CoreCourseModuleRecord, courseId: number, siteId?: string): Promise<boolean> {
    try {
      const assign = await this.assignments.getAssignment(courseId, id, siteId);
      return !(await this.assignments.getSubmissions(assign.id, siteId)).canviewsubmissions;
    } catch {
      return false;
    }
  }

  invalidateContent(moduleId: number, courseId: number, siteId?: string): Promise<void> {
    return this.assignments.invalidateContent(moduleId, courseId, siteId);
  }

  protected readActivity({ id }: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<AssignRecord> {
    return this.assignments.getAssignment(courseId, id, siteId);
  }

  protected override async findFiles(
    ...download: Parameters<CoreCourseModulePrefetchBase['findFiles']>
  ): Promise<CoreDownloadableFile[]> {
    const [{ id }, courseId, , siteId] = download;
    const assign = await this.assignments.getAssignment(courseId, id, siteId);
    const described = await super.findFiles(...download);
    return [...assign.introattachments, ...described, ...(await this.findSubmissionFiles(assign, siteId))];
  }

  protected override async readContent(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const assign = await this.assignments.getAssignment(courseId, id, siteId);
    const userId = (await this.sites.getSite(siteId)).getUserId();
    await Promise.all([
      this.assignments.getSubmissions(assign.id, siteId),
      this.readSubmission(assign, userId, siteId),
      this.grades.getGradeModuleItems(courseId, id, userId, undefined, siteId),
      this.groups.activityHasGroups(id, siteId),
      this.groups.getActivityAllowedGroups(id, undefined, siteId),
    ]);
  }

  /** What the view of the submission reads, with the people in it. */
  private async readSubmission(assign: AssignRecord, userId: number, siteId: string): Promise<void> {
    const status = await this.assignments.getSubmissionStatus(assign.id, undefined, siteId);
    const submission = this.assignments.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    const members = isBlind(assign) ? [] : (status.lastattempt?.submissiongroupmemberswhoneedtosubmit ?? []);
    const people = [userId, status.feedback?.grade.grader ?? 0, ...members];
    await Promise.all([
      this.users.prefetchProfiles(people, assign.course, siteId),
      ...(submission?.id ? submission.plugins : []).map((plugin) =>
        this.submissionDelegate.prefetch(assign, submission!, plugin, siteId),
      ),
      ...(status.feedback?.plugins ?? []).map((plugin) =>
        this.feedbackDelegate.prefetch(assign, status, plugin, siteId),
      ),
    ]);
  }

  private async findSubmissionFiles(assign: AssignRecord, siteId: string): Promise<CoreDownloadableFile[]> {
    const status = await this.assignments.getSubmissionStatus(assign.id, undefined, siteId);
    const submission = this.assignments.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    const [own, returned] = [submission?.plugins ?? [], status.feedback?.plugins ?? []];
    const files = await Promise.all([
      ...own.map((plugin) => this.submissionDelegate.getPluginFiles(assign, submission!, plugin, siteId)),
      ...returned.map((plugin) => this.feedbackDelegate.getPluginFiles(assign, status, plugin, siteId)),
    ]);
    return [...files.flat(), ...[...own, ...returned].flatMap((plugin) => this.findPictures(plugin))];
  }

  /** What a text shows. */
  private findPictures(plugin: AssignPluginRecord): CoreDownloadableFile[] {
    const text = this.assignments.getSubmissionPluginText(plugin);
    return this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(text);
  }
}
