import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { isTaken } from '@core/sync/row-state';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModWorkshopOfflineAssessments } from './workshop-offline.service';
import { AUTO_SYNCED, type AddonModWorkshopOfflineAssessment } from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

/** Hands over what the user says of the work of others. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentSync extends CoreSyncServiceBase<AddonModWorkshopOfflineAssessment> {
  private readonly workshops = inject(AddonModWorkshopProvider);

  constructor() {
    const store = inject(AddonModWorkshopOfflineAssessments);
    super(AddonModWorkshopProvider.COMPONENT, 'core.mod_workshop', AUTO_SYNCED, store);
  }

  override getSyncId({ workshopid }: Pick<AddonModWorkshopOfflineAssessment, 'workshopid'>): number {
    return workshopid;
  }

  /** The ids of those that the site does not have yet. */
  async findOffline(workshopid: number, siteId: string): Promise<readonly number[]> {
    const stored = await this.getStored(workshopid, siteId);
    return stored.filter((row) => !isTaken(row)).map(({ assessmentid }) => assessmentid);
  }

  override describe({ about, summary, feedbackauthor, attachments }: AddonModWorkshopOfflineAssessment): CoreWords {
    const heading = `<p><strong>${this.textUtils.escapeHTML(about)}</strong></p>`;
    return { text: heading + summary + feedbackauthor, files: listFiles(attachments ?? undefined) };
  }

  override getForm({ page }: AddonModWorkshopOfflineAssessment): CorePagePlace | undefined {
    return page ? { name: 'AddonModWorkshopSubmissionPage', params: page } : undefined;
  }

  override getPage(row: AddonModWorkshopOfflineAssessment): CorePagePlace | undefined {
    return this.getForm(row);
  }

  protected override send(...sent: [AddonModWorkshopOfflineAssessment, siteId: string, callid: string]) {
    return this.workshops.sendAssessment(...sent);
  }

  protected override async findSame(
    { assessmentid, data, feedbackauthor, attachments, weight }: AddonModWorkshopOfflineAssessment,
    siteId: string,
  ): Promise<number | undefined> {
    const [there, { current }] = await Promise.all([
      this.workshops.getAssessment(assessmentid, siteId),
      this.workshops.getAssessmentForm(assessmentid, siteId),
    ]);
    const answers = current.flatMap(({ grade, peercomment, chosenlevelid }, index) =>
      Object.entries({ grade, peercomment, chosenlevelid }).map(([name, value]) => [
        data?.[`${name}__idx_${index}`] ?? '',
        value ?? '',
      ]),
    );
    const isSame =
      answers.every(([own, other]) => String(own) === String(other)) &&
      feedbackauthor === there.feedbackauthor &&
      attachments === null &&
      (weight ?? there.weight) === there.weight;
    return isSame ? there.timemodified : undefined;
  }

  protected override async read(
    { assessmentid, workshopid }: AddonModWorkshopOfflineAssessment,
    siteId: string,
  ): Promise<number> {
    const [{ timemodified }] = await Promise.all([
      this.workshops.getAssessment(assessmentid, siteId),
      this.workshops.getAssessmentForm(assessmentid, siteId),
      this.workshops.getReviewerAssessments(workshopid, siteId),
    ]);
    return timemodified;
  }
}
