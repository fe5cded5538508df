import { Injectable, inject } from '@angular/core';
import { CoreError } from '@core/services/error';
import { isSiteFile } from '@core/services/file-entries';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords, isRefused } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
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
export class AddonModWorkshopSubmissionSync extends CoreOfflineSync<AddonModWorkshopOfflineSubmission> {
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
    const row = (await this.submissions.findSame(shown, siteId)) ?? shown;
    if (row.deleting && !isRefused(row)) {
      // The site makes nothing again under the name of what it has deleted.
      const kept = { ...row, deleting: false, callid: crypto.randomUUID(), answer: null };
      await this.submissions.save(kept, siteId);
      await this.submit(await this.readFiles(kept, siteId), siteId).catch((error) => {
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

  protected override getForm({ cmid, courseid, deleting }: AddonModWorkshopOfflineSubmission) {
    const params = { moduleId: cmid, courseId: courseid };
    return deleting ? undefined : { name: 'AddonModWorkshopEditSubmissionPage', params };
  }

  protected override getName({ name }: AddonModWorkshopOfflineSubmission): string {
    return name;
  }

  protected override getWord({ deleting }: AddonModWorkshopOfflineSubmission): string {
    return deleting ? 'core.deleted' : 'core.saved';
  }

  protected override async withFiles(
    row: AddonModWorkshopOfflineSubmission,
    step: CoreFilesStep,
  ): Promise<AddonModWorkshopOfflineSubmission> {
    return row.attachments === null ? row : { ...row, attachments: await step(row.attachments) };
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
