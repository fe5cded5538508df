import { Injectable, inject } from '@angular/core';
import type { WorkshopSubmission } from '@contract/workshop';
import type { CorePagePlace } from '@core/navigation/nav-controller';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { type CoreFilesStep, CoreOfflineSync, type CoreWords, isWaiting } from '@core/sync/offline-sync';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModWorkshopOfflineProvider } from './workshop-offline.service';
import { AUTO_SYNCED, type AddonModWorkshopOfflineSubmission, type AddonModWorkshopRecord } from './workshop.records';
import { AddonModWorkshopProvider } from './workshop.service';

/** Hands submissions in, changes and deletes them. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSubmissionSync extends CoreOfflineSync<AddonModWorkshopOfflineSubmission> {
  private readonly clock = inject(CoreSiteClock);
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

  /** Answers whether the site has done it. What the user had changed stays with it until then. */
  async deleteSubmission(
    workshop: AddonModWorkshopRecord,
    submission: Pick<WorkshopSubmission, 'timemodified'>,
    siteId: string,
  ): Promise<boolean> {
    const row = this.makeRow(workshop, submission, siteId);
    const waiting = await this.findWaiting(row, siteId);
    return this.submit({ ...row, ...waiting, known: row.known, deleting: true }, siteId);
  }

  /** Takes it back, unless the site was faster. */
  async undoDeleteSubmission(workshopid: number, siteId: string): Promise<void> {
    await this.waitForSync(workshopid, siteId);
    const waiting = await this.findWaiting({ workshopid }, siteId);
    if (waiting && isWaiting(waiting)) {
      await (waiting.title === null
        ? this.discard(waiting, siteId)
        : this.submit({ ...waiting, deleting: false }, siteId));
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

  protected override getForm({ cmid, courseid }: AddonModWorkshopOfflineSubmission): CorePagePlace {
    return { name: 'AddonModWorkshopEditSubmissionPage', params: { moduleId: cmid, courseId: courseid } };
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
