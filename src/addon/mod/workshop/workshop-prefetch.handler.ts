import { inject } from '@angular/core';
import type { WorkshopFormField, WorkshopSubmission } from '@contract/workshop';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { CoreUserProvider } from '@core/user/user.service';
import type { AddonModWorkshopRecord } from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

export class AddonModWorkshopPrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly name = 'AddonModWorkshop';
  readonly modName = 'workshop';
  readonly component = AddonModWorkshopProvider.COMPONENT;
  readonly updatesNames = /configuration|.*files|submissions|assessments/;

  private readonly groups = inject(CoreGroupsProvider);
  private readonly users = inject(CoreUserProvider);
  private readonly workshops = inject(AddonModWorkshopProvider);

  invalidateContent(_moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    return this.workshops.invalidateContent(siteId);
  }

  protected readActivity(
    { id }: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<AddonModWorkshopRecord> {
    return this.workshops.getWorkshop(courseId, id, siteId);
  }

  protected override async findFiles(
    ...download: Parameters<CoreCourseModulePrefetchBase['findFiles']>
  ): Promise<CoreDownloadableFile[]> {
    const [module, courseId, , siteId] = download;
    const workshop = await this.readActivity(module, courseId, siteId);
    const submissions = await this.readSubmissions(workshop, siteId);
    const assessments = await this.readAssessments(submissions, siteId);
    const { instructauthors, instructreviewers, conclusion } = workshop;
    const texts = [
      ...[instructauthors, instructreviewers, conclusion],
      ...submissions.map(({ content }) => content),
      ...assessments.flatMap(({ feedbackauthor, form }) => [feedbackauthor, ...form.fields.flatMap(listTexts)]),
    ];
    return [
      ...(await super.findFiles(...download)),
      ...submissions.flatMap(({ attachmentfiles }) => attachmentfiles),
      ...assessments.flatMap(({ feedbackattachmentfiles }) => feedbackattachmentfiles),
      ...texts.flatMap((text) => this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(text)),
    ];
  }

  protected override async readContent(
    module: CoreCourseModuleRecord,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    const workshop = await this.readActivity(module, courseId, siteId);
    const submissions = await this.readSubmissions(workshop, siteId);
    await Promise.all([
      this.workshops.getPhases(workshop.id, siteId),
      this.workshops.getUserGrades(workshop.id, siteId),
      this.readAssessments(submissions, siteId),
      ...submissions.map(({ id }) => this.workshops.getSubmission(id, siteId)),
    ]);
    const people = submissions.flatMap(({ authorid, gradeoverby }) => [authorid, gradeoverby]).filter((id) => id > 0);
    await this.users.prefetchProfiles(people, courseId, siteId);
    const profiles = await this.users.getProfiles([...new Set(people)], courseId, siteId);
    const pictures = new Set([...profiles.values()].map(({ profileimageurl }) => profileimageurl));
    // A submission does without a picture that does not come.
    await Promise.allSettled([...pictures].map((address) => this.filepool.addToQueueByUrl(siteId, address)));
  }

  /** All that the user can open. */
  private async readSubmissions(
    { id, cmid }: AddonModWorkshopRecord,
    siteId: string,
  ): Promise<readonly WorkshopSubmission[]> {
    const { canviewallsubmissions } = await this.workshops.getAccess(id, siteId);
    const [own, assigned, published, reported] = await Promise.all([
      this.workshops.getUserSubmission(id, siteId),
      this.workshops.getReviewerAssessments(id, siteId),
      this.workshops.getPublishedSubmissions(id, siteId),
      canviewallsubmissions ? this.readReport(id, cmid, siteId) : [],
    ]);
    const all = [...(own ? [own] : []), ...assigned.map(({ submission }) => submission), ...published, ...reported];
    return [...new Map(all.map((submission) => [submission.id, submission])).values()];
  }

  /** Those of the submissions and of their authors, each with its form. */
  private readAssessments(submissions: readonly WorkshopSubmission[], siteId: string) {
    const listed = submissions.flatMap(({ reviewedby, reviewerof }) => [...reviewedby, ...reviewerof]);
    const ids = new Set(listed.map(({ assessmentid }) => assessmentid));
    return Promise.all(
      [...ids].map(async (id) => ({
        ...(await this.workshops.getAssessment(id, siteId)),
        form: await this.workshops.getAssessmentForm(id, siteId),
      })),
    );
  }

  private async readReport(id: number, moduleId: number, siteId: string): Promise<readonly WorkshopSubmission[]> {
    const { groups } = await this.groups.getActivityGroupInfo(moduleId, true, undefined, siteId);
    const ids = groups.length ? groups.map((group) => group.id) : [0];
    return (await Promise.all(ids.map((groupId) => this.readPages(id, groupId, siteId)))).flat();
  }

  private async readPages(id: number, groupId: number, siteId: string): Promise<readonly WorkshopSubmission[]> {
    const all: WorkshopSubmission[] = [];
    let isLast = false;
    for (let page = 0; !isLast; page++) {
      const { submissions, hasNextPage } = await this.workshops.getGradesReport(id, groupId, page, siteId);
      all.push(...submissions);
      isLast = !hasNextPage;
    }
    return all;
  }
}

/** What the form shows of a criterion. */
function listTexts({ description = '', grade0 = '', grade1 = '', fields = [] }: WorkshopFormField): readonly string[] {
  return [description, grade0, grade1, ...fields.map(({ definition }) => definition)];
}
