import { Injectable, inject } from '@angular/core';
import type { WorkshopSubmission } from '@contract/workshop';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords, isRefused } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModWorkshopOfflineProvider } from './workshop-offline.service';
import { AUTO_SYNCED, type AddonModWorkshopOfflineSubmission, type AddonModWorkshopRecord } from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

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
    submission: Pick<WorkshopSubmission, 'timemodified'> | undefined,
    siteId: string,
  ): AddonModWorkshopOfflineSubmission {
    const known = submission?.timemodified ?? 0;
    const nothing = { title: null, content: null, attachments: null, deleting: false };
    return { workshopid, courseid, cmid, name, ...nothing, known, timemodified: this.clock.timestamp(siteId) };
  }

  /** Answers whether the site has done it. The work stays with the row until then, since the user may want it back. */
  async deleteSubmission(
    workshop: AddonModWorkshopRecord,
    submission: Pick<WorkshopSubmission, 'title' | 'content' | 'timemodified'>,
    siteId: string,
  ): Promise<boolean> {
    const { title, content } = submission;
    const row = this.makeRow(workshop, submission, siteId);
    const waiting = await this.findWaiting(row, siteId);
    // Over what waits, the user has seen nothing that came to the site since.
    return this.submit({ ...row, title, content, ...waiting, deleting: true }, siteId);
  }

  /** Keeps the work, or hands it in anew: the site may have deleted it already. */
  async undoDeleteSubmission(
    workshop: AddonModWorkshopRecord,
    submission: Pick<WorkshopSubmission, 'title' | 'content' | 'timemodified'>,
    siteId: string,
  ): Promise<void> {
    await this.waitForSync(workshop.id, siteId);
    const { title, content } = submission;
    const shown = { ...this.makeRow(workshop, submission, siteId), title, content, deleting: true, answer: null };
    const row = (await this.submissions.findSame(shown, siteId)) ?? shown;
    if (row.deleting && !isRefused(row)) {
      // The site makes nothing again under the name of what it has deleted.
      const kept = { ...row, deleting: false, callid: crypto.randomUUID(), answer: null };
      await this.submissions.save(kept, siteId);
      await this.submit(await this.readFiles(kept, siteId), siteId);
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
