/*
 * Downloads an assignment for use offline: its files, and the site's answers that its screens
 * read. `findFiles` and `readContent` both ask `findOwners` whose work to fetch and then go
 * through that list owner by owner, so a teacher's download grows with the class while a learner's
 * covers one entry. In that list `undefined` means the signed-in user, as `getSubmissionStatus`
 * takes it. Submission and feedback plugins add their share through the two delegates. No results
 * are kept in fields between the calls; each asks `AddonModAssignProvider` for the assignment
 * again.
 */
import { inject } from '@angular/core';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import { CoreError } from '@core/services/error';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import type { AssignPluginRecord, AssignRecord } from './assign.records';
import { AddonModAssignProvider } from './assign.service';
import { AddonModAssignFeedbackDelegate } from './feedback-delegate.service';
import { AddonModAssignSubmissionEntries } from './grading/submission-entries.service';
import { isBlind } from './is-blind';
import { AddonModAssignSubmissionDelegate } from './submission-delegate.service';

export class AddonModAssignPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModAssign';
  readonly modName = 'assign';
  readonly component = AddonModAssignProvider.COMPONENT;
  /**
   * Names must match in full, except that one alternative takes whatever ends in `files`:
   * `introfiles` and `grades` match, `usergrades` does not.
   */
  readonly updatesNames = /^configuration$|^.*files$|^submissions$|^grades$|^gradeitems$|^outcomes$|^comments$/;

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly entries = inject(AddonModAssignSubmissionEntries);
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
      // An assignment that cannot be read counts as one that cannot be checked, so the caller gets
      // an answer and no rejection.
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
    // The gap skips the third argument, which matters only to the base method and reaches it
    // through `download`.
    const [{ id }, courseId, , siteId] = download;
    const assign = await this.assignments.getAssignment(courseId, id, siteId);
    const described = await super.findFiles(...download);
    const owners = await this.findOwners(assign, siteId);
    // Owners are asked in parallel, and the first one that fails rejects the whole list of files.
    const submitted = await Promise.all(owners.map((owner) => this.findSubmissionFiles(assign, owner, siteId)));
    return [...assign.introattachments, ...described, ...submitted.flat()];
  }

  protected override async readContent(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const assign = await this.assignments.getAssignment(courseId, id, siteId);
    const owners = await this.findOwners(assign, siteId);
    // Just the first result is used. The two group calls are made for the reading itself, yet a
    // failure of either still fails this method.
    const [people] = await Promise.all([
      Promise.all(owners.map((owner) => this.readSubmission(assign, owner, siteId))),
      this.groups.activityHasGroups(id, siteId),
      this.groups.getActivityAllowedGroups(id, undefined, siteId),
    ]);
    // Runs last because the ids are known only once each status has been read. They can repeat, as
    // when one grader has marked several learners.
    await this.users.prefetchProfiles(people.flat(), courseId, siteId);
  }

  /** Whose work the user reads: teachers that of all who take part, learners their own. */
  private async findOwners(assign: AssignRecord, siteId: string): Promise<(number | undefined)[]> {
    const { canviewsubmissions, submissions } = await this.assignments.getSubmissions(assign.id, siteId);
    if (!canviewsubmissions) {
      // One entry, not an empty list: the callers map over it, so an empty one would leave out the
      // learner's own work.
      return [undefined];
    }
    // The counts of the class come with the status of the teacher.
    await this.assignments.getSubmissionStatus(assign.id, undefined, siteId);
    // An error that `CoreError.isSilence` recognises is thrown on and ends the search for owners.
    // After another one `participants` stays undefined, and the entries are made without it.
    const participants = await this.assignments
      .getParticipants(assign.id, siteId)
      // Who may not see them goes by the submissions alone.
      .catch((error) => (CoreError.isSilence(error) ? Promise.reject(error) : undefined));
    const entries = await this.entries.getSubmissionsUserData(assign, submissions, participants, siteId);
    // The list does without a picture that does not come.
    const pictures = entries.flatMap(({ userprofileimageurl }) => userprofileimageurl ?? []);
    await Promise.allSettled(pictures.map((address) => this.filepool.addToQueueByUrl(siteId, address)));
    // `submitid` and not `blindid`, since the status is asked for under this id even while
    // identities are hidden.
    return entries.map(({ submitid }) => submitid);
  }

  /** What the view of the submission reads. Answers whose profiles it shows. */
  private async readSubmission(assign: AssignRecord, owner: number | undefined, siteId: string): Promise<number[]> {
    const { cmid, course } = assign;
    // Grade items and profiles need an actual id, so a missing owner is resolved here. The status
    // call takes `owner` as it is.
    const userId = owner ?? (await this.sites.getSite(siteId)).getUserId();
    const status = await this.assignments.getSubmissionStatus(assign.id, owner, siteId);
    const submission = this.assignments.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    const missing = status.lastattempt?.submissiongroupmemberswhoneedtosubmit ?? [];
    // With no submission, or one whose `id` is 0, the list of its plugins is empty; that is why
    // `submission!` holds. Feedback plugins do not depend on this.
    await Promise.all([
      this.grades.getGradeModuleItems(course, cmid, userId, undefined, siteId),
      ...(submission?.id ? submission.plugins : []).map((plugin) =>
        this.submissionDelegate.prefetch(assign, submission!, plugin, siteId),
      ),
      ...(status.feedback?.plugins ?? []).map((plugin) =>
        this.feedbackDelegate.prefetch(assign, status, plugin, siteId),
      ),
    ]);
    const isHidden = isBlind(assign);
    // 0 fills a place for which there is no profile to show. Hidden learner 7 graded by 3 gives
    // [0, 3]; the same learner visible, ungraded, with team members 8 and 9 yet to submit, gives
    // [7, 0, 8, 9]. Learners reading their own work keep their id even when identities are hidden,
    // because `owner` is undefined then.
    return [isHidden && owner ? 0 : userId, status.feedback?.grade.grader ?? 0, ...(isHidden ? [] : missing)];
  }

  private async findSubmissionFiles(
    assign: AssignRecord,
    owner: number | undefined,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    const status = await this.assignments.getSubmissionStatus(assign.id, owner, siteId);
    const submission = this.assignments.getSubmissionObjectFromAttempt(assign, status.lastattempt);
    // Empty lists stand in for a missing submission or feedback, so `submission!` below is reached
    // only when there is one.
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
    // Searches the first editor field alone, as `getSubmissionPluginText` reads no other; a plugin
    // without one yields an empty text.
    return this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(text);
  }
}
