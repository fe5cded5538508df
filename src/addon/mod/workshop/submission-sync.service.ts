import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { CoreError } from '@core/services/error';
import { isSiteFile } from '@core/services/file-entries';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { isRefused } from '@core/sync/row-state';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModWorkshopOfflineProvider } from './workshop-offline.service';
import {
  AUTO_SYNCED,
  type AddonModWorkshopOfflineSubmission,
  type AddonModWorkshopRecord,
  type AddonModWorkshopSubmissionRecord,
} from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

/** What its author sees of a submission. */
type ShownWork = Pick<AddonModWorkshopSubmissionRecord, 'title' | 'content' | 'attachmentfiles' | 'timemodified'>;

/** Hands submissions in, changes and deletes them. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSubmissionSync extends CoreSyncServiceBase<AddonModWorkshopOfflineSubmission> {
  private readonly clock = inject(CoreSiteClock);
  private readonly submissions = inject(AddonModWorkshopOfflineProvider);
  private readonly workshops = inject(AddonModWorkshopProvider);

  constructor() {
    const store = inject(AddonModWorkshopOfflineProvider);
    super(AddonModWorkshopProvider.COMPONENT, 'core.mod_workshop', AUTO_SYNCED, store);
  }

  /** The row of somebody who has changed nothing yet. `submission` is the one that they see. */
  makeRow(
    { id: workshopid, course: courseid, cmid, name }: AddonModWorkshopRecord,
    submission: Pick<ShownWork, 'attachmentfiles' | 'timemodified'> | undefined,
    siteId: string,
  ): AddonModWorkshopOfflineSubmission {
    const { timemodified: known = 0, attachmentfiles = [] } = submission ?? {};
    const nothing = { title: null, content: null, attachments: null, deleting: false };
    const seen = { onlinefiles: attachmentfiles.filter(isSiteFile), known };
    return { workshopid, courseid, cmid, name, ...nothing, ...seen, timemodified: this.clock.timestamp(siteId) };
  }

  /** Answers whether the site has done it. The work stays with the row until then, since the user may want it back. */
  async deleteSubmission(workshop: AddonModWorkshopRecord, submission: ShownWork, siteId: string): Promise<boolean> {
    const { title, content } = submission;
    const row = this.makeRow(workshop, submission, siteId);
    const waiting = await this.findWaiting(row, siteId);
    // Over what waits, the user has seen nothing that came to the site since.
    return this.submit({ ...row, title, content, ...waiting, deleting: true }, siteId);
  }

  /**
   * Keeps the work, or hands it in anew: the site may have deleted it already. What it does not take again waits for its
   * user with the reason, such as that a file is nowhere any more.
   */
  async undoDeleteSubmission(workshop: AddonModWorkshopRecord, submission: ShownWork, siteId: string): Promise<void> {
    await this.waitForSync(workshop.id, siteId);
    const { title, content } = submission;
    const shown = { ...this.makeRow(workshop, submission, siteId), title, content, deleting: true, answer: null };
    const row = (await this.submissions.findRow(shown, siteId)) ?? shown;
    if (row.deleting && !isRefused(row)) {
      // The site makes nothing again under the name of what it has deleted.
      const kept = { ...row, deleting: false, callid: crypto.randomUUID(), answer: null };
      await this.submissions.save(kept, siteId);
      await this.submit(await this.submissions.readFiles(kept), siteId).catch((error) => {
        const isRefusal = CoreError.isRefusal(error);
        return isRefusal ? this.keepRefused(kept, error, siteId) : Promise.reject(error);
      });
    }
  }

  override getSyncId({ workshopid }: Pick<AddonModWorkshopOfflineSubmission, 'workshopid'>): number {
    return workshopid;
  }

  override describe({ title, content, attachments, deleting }: AddonModWorkshopOfflineSubmission): CoreWords {
    if (deleting) {
      return { text: this.lang.instant('addon.mod_workshop.wantstodelete') };
    }
    const heading = `<p><strong>${this.textUtils.escapeHTML(title ?? '')}</strong></p>`;
    return { text: heading + (content ?? ''), files: listFiles(attachments ?? undefined) };
  }

  protected override isVersion({ deleting }: AddonModWorkshopOfflineSubmission): boolean {
    return !deleting;
  }

  override getForm({ cmid: moduleId, courseid: courseId }: AddonModWorkshopOfflineSubmission): CorePagePlace {
    return { name: 'AddonModWorkshopEditSubmissionPage', params: { moduleId, courseId } };
  }

  protected override getWord({ deleting }: AddonModWorkshopOfflineSubmission): string {
    return deleting ? 'core.deleted' : 'core.saved';
  }

  protected override send(...sent: [AddonModWorkshopOfflineSubmission, siteId: string, callid: string]) {
    return this.workshops.sendSubmission(...sent);
  }

  protected override async read(
    { workshopid }: Pick<AddonModWorkshopOfflineSubmission, 'workshopid'>,
    siteId: string,
  ): Promise<number> {
    return (await this.workshops.getUserSubmission(workshopid, siteId))?.timemodified ?? 0;
  }
}
