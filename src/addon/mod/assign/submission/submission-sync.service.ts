/*
 * Tells the sync base class how submissions that wait are identified, described, compared and
 * sent. Handing in makes a row without content and passes it to `act`, with a function that marks
 * a row as submitted. Rows with an empty `plugindata` only hand in; `hasContent` tells them from
 * rows with written work, and the description, the form to open and the comparison of versions
 * depend on it.
 */
import { Injectable, inject } from '@angular/core';
import type { CorePagePlace } from '@core/navigation/pages';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import type { CoreWords } from '@core/sync/work';
import { AddonModAssignOfflineProvider } from '../assign-offline.service';
import {
  AUTO_SYNCED,
  type AssignOfflineSubmissionRecord,
  type AssignRecord,
  type AssignSubmissionRecord,
  type AssignSynced,
} from '../assign.records';
import { AddonModAssignProvider, latestOf } from '../assign.service';

/** Saves submissions and hands them in. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionSync extends CoreSyncServiceBase<AssignOfflineSubmissionRecord> {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly clock = inject(CoreSiteClock);

  constructor() {
    const store = inject(AddonModAssignOfflineProvider);
    // The store is injected before `super` because the base takes it as an argument, and `this`
    // cannot be used until then.
    super(AddonModAssignProvider.COMPONENT, 'core.mod_assign', AUTO_SYNCED, store);
  }

  /** Hands in the draft of the site, with what waits on the device. */
  async submitForGrading(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    submissionstatement: boolean,
    siteId: string,
  ): Promise<void> {
    const row = await this.makeRow(assign, submission, siteId);
    // A waiting row that is passed in keeps its content and gains only the hand-in and the answer
    // to the statement. Without one the new row is used, whose `plugindata` is empty.
    const handIn = async (waiting = row) => ({ ...waiting, submitted: true, submissionstatement });
    await this.act(row, handIn, siteId);
  }

  /** The row of somebody who has changed nothing yet. Where drafts are not wished the site hands in what it saves. */
  async makeRow(
    { id: assignid, course: courseid, cmid, name }: AssignRecord,
    { timemodified: onlinetimemodified }: AssignSubmissionRecord,
    siteId: string,
  ): Promise<AssignOfflineSubmissionRecord> {
    const userid = (await this.sites.getSite(siteId)).getUserId();
    // `onlinetimemodified` records the version of the site that this work starts from, while
    // `timemodified` is the time by the clock of the site when the row is made. Mixing them up
    // would spoil the comparison of versions.
    return {
      assignid,
      userid,
      courseid,
      cmid,
      name,
      plugindata: {},
      onlinetimemodified,
      submitted: false,
      submissionstatement: false,
      timemodified: this.clock.timestamp(siteId),
    };
  }

  override getSyncId({ assignid }: Pick<AssignOfflineSubmissionRecord, 'assignid'>): number {
    return assignid;
  }

  override describe(row: AssignOfflineSubmissionRecord): CoreWords {
    // Whatever is not the files is treated as a written part. A part without text adds an empty
    // string, and the texts are joined with nothing between them.
    const { files_filemanager: files, ...texts } = row.plugindata;
    const written = Object.values(texts).map((part) => part?.text ?? '');
    return hasContent(row)
      ? { text: written.join(''), files: listFiles(files) }
      : { text: this.lang.instant('addon.mod_assign.wantstohandin') };
  }

  override getForm(row: AssignOfflineSubmissionRecord): CorePagePlace | undefined {
    const { cmid, courseid } = row;
    // A row that only hands in has nothing to edit, and without `cmid` the page cannot be
    // addressed. In both cases there is no form to open.
    return cmid && hasContent(row)
      ? { name: 'AddonModAssignEditPage', params: { moduleId: cmid, courseId: courseid } }
      : undefined;
  }

  /** Who only hands in has written no version that could take the place of a newer one. */
  protected override isComparable(row: AssignOfflineSubmissionRecord): boolean {
    return hasContent(row);
  }

  protected override getEventData({ assignid }: AssignOfflineSubmissionRecord): Omit<AssignSynced, 'id'> {
    return { assignId: assignid };
  }

  protected override getWord({ submitted }: AssignOfflineSubmissionRecord): string {
    return submitted ? 'core.handedin' : 'core.saved';
  }

  protected override send(...sent: [AssignOfflineSubmissionRecord, siteId: string, callid: string]): Promise<number> {
    return this.assignments.saveSubmission(...sent);
  }

  /** Whoever has written the same hands it in all the same. */
  protected override async findSame(row: AssignOfflineSubmissionRecord, siteId: string, callid: string) {
    const onlinetimemodified = await this.assignments.findSame(row, siteId);
    // A falsy result of the search is returned as it is and nothing is sent. Otherwise the row
    // goes out on the time that was found, under a call id of its own: "abc" becomes "abc-same",
    // which tells this call from one under the plain id.
    return (
      onlinetimemodified && this.assignments.saveSubmission({ ...row, onlinetimemodified }, siteId, `${callid}-same`)
    );
  }

  protected override async read({ assignid }: AssignOfflineSubmissionRecord, siteId: string): Promise<number> {
    // Without an attempt to take the time from, the answer is 0.
    return latestOf(await this.assignments.getSubmissionStatus(assignid, undefined, siteId))?.timemodified ?? 0;
  }
}

function hasContent({ plugindata }: AssignOfflineSubmissionRecord): boolean {
  // A missing `plugindata` counts as no content, like the empty one from `makeRow`. What counts is
  // the key and not its text, so a part that was cleared to an empty text is still content.
  return Object.keys(plugindata ?? {}).length > 0;
}
