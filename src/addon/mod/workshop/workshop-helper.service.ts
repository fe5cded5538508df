import { Injectable, inject } from '@angular/core';
import type { WorkshopAssessment } from '@contract/workshop';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isTaken } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonModWorkshopSubmissionSync } from './submission-sync.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopAssessmentPeople,
  AddonModWorkshopOfflineSubmission,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

/** How often an assessment can count. */
export const WEIGHTS = Array.from({ length: 17 }, (_, weight) => weight);

type Place = Pick<AddonModWorkshopRecord, 'id' | 'course'>;

/** Submissions as the screens show them. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopHelperProvider {
  private readonly sites = inject(CoreSitesProvider);
  private readonly submissionSync = inject(AddonModWorkshopSubmissionSync);
  private readonly users = inject(CoreUserProvider);
  private readonly workshops = inject(AddonModWorkshopProvider);

  /** The user's own one with what waits on the device; nothing while there is none. */
  async getUserSubmission(workshop: Place, siteId: string): Promise<AddonModWorkshopSubmissionRecord | undefined> {
    const online = await this.workshops.getUserSubmission(workshop.id, siteId);
    const stored = await this.submissionSync.findWaiting({ workshopid: workshop.id }, siteId);
    const userId = (await this.sites.getSite(siteId)).getUserId();
    const submission =
      stored && !isRefused(stored) ? applyStored(stored, online ?? makeSubmission(userId, stored)) : online;
    const [shown] = await this.addPeople(submission ? [submission] : [], workshop.course, siteId);
    return shown;
  }

  /** Whoever is not there any more stays without a name. */
  async addPeople(
    submissions: readonly AddonModWorkshopSubmissionRecord[],
    courseId: number,
    siteId: string,
  ): Promise<AddonModWorkshopSubmissionRecord[]> {
    const ids = submissions.flatMap(({ authorid, gradeoverby }) => [authorid, gradeoverby]);
    const people = await this.findPeople(ids, courseId, siteId);
    return submissions.map((submission) => ({
      ...submission,
      author: people.get(submission.authorid),
      evaluator: people.get(submission.gradeoverby),
    }));
  }

  /** The same for assessments. */
  async addReviewers<Assessment extends Omit<WorkshopAssessment, 'id'>>(
    assessments: readonly Assessment[],
    courseId: number,
    siteId: string,
  ): Promise<(Assessment & AddonModWorkshopAssessmentPeople)[]> {
    const ids = assessments.flatMap(({ reviewerid, gradinggradeoverby }) => [reviewerid, gradinggradeoverby]);
    const people = await this.findPeople(ids, courseId, siteId);
    return assessments.map((assessment) => ({
      ...assessment,
      reviewer: people.get(assessment.reviewerid),
      evaluator: people.get(assessment.gradinggradeoverby),
    }));
  }

  private findPeople(ids: readonly number[], courseId: number, siteId: string) {
    const known = new Set(ids.filter((id) => id > 0));
    return this.users.getProfiles([...known], courseId, siteId);
  }
}

/** Whether there is a grade. The lowest one is 0. */
export function showGrade(grade: number | string | null | undefined): boolean {
  return grade !== undefined && grade !== null && grade !== '';
}

/** Whether the assessment counts for more than others do. */
export function hasWeight({ weight }: Pick<WorkshopAssessment, 'weight'>): boolean {
  return weight > 1;
}

/** Whether the user evaluates what others have handed in. */
export function canAddFeedback(
  { phase }: Pick<AddonModWorkshopRecord, 'phase'>,
  { canoverridegrades }: AddonModWorkshopAccessInfo,
): boolean {
  return canoverridegrades && phase >= AddonModWorkshopProvider.PHASE_ASSESSMENT;
}

/** Nothing when the site has deleted it, and only the stored answer still has it. */
function applyStored(
  row: CoreOfflineRow<AddonModWorkshopOfflineSubmission>,
  submission: AddonModWorkshopSubmissionRecord,
): AddonModWorkshopSubmissionRecord | undefined {
  const { title, content, attachments, deleting } = row;
  if (deleting && isTaken(row)) {
    return undefined;
  }
  return {
    ...submission,
    ...(title !== null && { title, content: content ?? '', offline: !isTaken(row) }),
    ...(attachments !== null && { attachmentfiles: listFiles(attachments) }),
    deleted: deleting,
  };
}

function makeSubmission(
  authorid: number,
  { onlinefiles }: AddonModWorkshopOfflineSubmission,
): AddonModWorkshopSubmissionRecord {
  return {
    id: 0,
    workshopid: 0,
    authorid,
    title: '',
    content: '',
    attachmentfiles: onlinefiles ?? [],
    timemodified: 0,
    published: false,
    feedbackauthor: '',
    gradeoverby: 0,
    reviewedby: [],
    reviewedbycount: 0,
    reviewerof: [],
    reviewerofcount: 0,
  };
}
