/*
 * Brings answered form pages from the device to the site, with the feedback as the unit, so that
 * the pages of one form are synced and decided together. `submit` first sends what is stored for
 * the form, then either queues the new page behind what still waits or passes it to the base
 * class. `send` keeps the site's answer in `results`, where `getResult` finds it by site and
 * feedback. `read` gives the version that a page has on the site, the counterpart of `known` in a
 * row.
 */
import { Injectable, inject } from '@angular/core';
import type { UnixSeconds } from '@contract/common';
import type { FeedbackPageResult } from '@contract/feedback';
import type { CorePage } from '@core/navigation/page';
import { CoreError } from '@core/services/error';
import type { CoreEventName } from '@core/services/events.service';
import type { CoreSubmitOptions, CoreAutoSynced } from '@core/sync/road';
import { isRefused, isWaiting } from '@core/sync/row-state';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { describeAnswers } from './form-pages';
import { AddonModFeedbackOfflineProvider } from './feedback-offline.service';
import type { AddonModFeedbackAccessInfo, AddonModFeedbackStoredPage } from './feedback.records';
import { AddonModFeedbackProvider } from './feedback.service';

/** Sends the pages of forms, each form in the order in which it was answered. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackSyncProvider extends CoreSyncServiceBase<AddonModFeedbackStoredPage> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_feedback_autom_synced';

  private readonly feedbacks = inject(AddonModFeedbackProvider);
  /** What the site said to the page of each form that it took last. */
  private readonly results = new Map<string, FeedbackPageResult>();

  constructor() {
    // Held in a local, since `this` must not be touched before `super` returns; the fields above
    // get their values only after that.
    const store = inject(AddonModFeedbackOfflineProvider);
    super('AddonModFeedbackSyncProvider', 'core.mod_feedback', AddonModFeedbackSyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ feedbackid }: Pick<AddonModFeedbackStoredPage, 'feedbackid'>): number {
    return feedbackid;
  }

  protected override getWhole({ feedbackid }: AddonModFeedbackStoredPage): Partial<AddonModFeedbackStoredPage> {
    return { feedbackid };
  }

  /** All other pages can be answered again. */
  protected override isFinal({ completed }: AddonModFeedbackStoredPage): boolean {
    return completed;
  }

  protected override async addWords(
    row: AddonModFeedbackStoredPage,
    siteId: string,
  ): Promise<AddonModFeedbackStoredPage> {
    const { feedbackid, responses, text } = row;
    const findText = async () => {
      const { items } = await this.feedbacks.getItems(feedbackid, siteId);
      return describeAnswers(items, responses ?? {});
    };
    // Text that the row has already is kept, so the items are read only for a row without it.
    return { ...row, text: text ?? (await findText()) };
  }

  protected override getWord({ completed }: AddonModFeedbackStoredPage): string {
    return completed ? 'core.handedin' : 'core.saved';
  }

  /** What the site said to the page that `submit` has brought there. */
  getResult({ feedbackid }: AddonModFeedbackStoredPage, siteId: string): FeedbackPageResult {
    return this.results.get(`${siteId} ${feedbackid}`)!;
  }

  /** What was typed in a form that takes no more answers, since it was handed in elsewhere, stands with its activity. */
  async refuseTyped(
    feedbackid: number,
    { cancomplete, cansubmit, isopen }: AddonModFeedbackAccessInfo,
    page: CorePage,
    siteId: string,
  ): Promise<void> {
    // Both flags count: where `cancomplete` is false, nothing is refused and the drafts stay as
    // they are.
    if (cancomplete && !cansubmit) {
      const reason = isopen ? 'addon.mod_feedback.handed_in_already' : 'addon.mod_feedback.feedback_is_not_open';
      const error = new CoreError('refused', this.lang.instant(reason), 'notfound');
      await this.refuseDrafts({ feedbackid }, error, page, siteId);
    }
  }

  /** No page overtakes those that wait. Whoever hands the form in has decided about all of them. */
  override async submit(
    row: AddonModFeedbackStoredPage,
    siteId = this.sites.getCurrentSiteId(),
    options?: CoreSubmitOptions,
  ): Promise<boolean> {
    // A failed sync does not end the call, since what is still stored afterwards decides. With
    // page 0 waiting and page 1 submitted, page 1 goes on only if page 0 left here; otherwise it
    // is postponed and the result is false.
    await this.syncStored(row.feedbackid, siteId).catch(() => undefined);
    const stored = await this.getStored(row.feedbackid, siteId);
    // An older row of the same page does not count, or it would hold back its own successor.
    const others = stored.filter(({ page }) => page !== row.page);
    if (others.some((other) => isWaiting(other) || (row.completed && isRefused(other)))) {
      await this.postpone(row, siteId);
      return false;
    }
    return super.submit(row, siteId, options);
  }

  protected override async mayLeave(
    row: AddonModFeedbackStoredPage,
    siteId: string,
    mayCost?: boolean,
  ): Promise<boolean> {
    // A refused page holds back only the row that hands the form in, by the same rule as in
    // `submit`, here for rows that were stored earlier, too.
    const isUndecided = row.completed && (await this.getStored(row.feedbackid, siteId)).some(isRefused);
    return !isUndecided && super.mayLeave(row, siteId, mayCost);
  }

  protected override async send(
    row: AddonModFeedbackStoredPage,
    siteId: string,
    callid: string,
  ): Promise<UnixSeconds | null> {
    const { feedbackid, page, responses, goprevious, completed, known } = row;
    const sent = [feedbackid, page, responses, goprevious, siteId, callid, known ?? undefined] as const;
    const result = await this.feedbacks.processPageOnline(...sent);
    // Going forward from page 1 and getting `jumpto` 1 means that the site did not let the user
    // pass. A final page after which the form is not completed is held as well. Going back is
    // exempt.
    const isHeld = !goprevious && !result.completed && (completed || result.jumpto === page);
    if (isHeld) {
      throw new CoreError('refused', this.lang.instant('addon.mod_feedback.formhaschanged'), 'invalidvalue');
    }
    // Stands after the check, so a held page leaves the earlier result in place.
    this.results.set(`${siteId} ${feedbackid}`, result);
    // What is handed in begins anew.
    return known === null ? null : result.completed ? 0 : (result.timemodified ?? known);
  }

  protected override async read(
    { feedbackid, page }: AddonModFeedbackStoredPage,
    siteId: string,
  ): Promise<UnixSeconds | null> {
    // Only the version is returned, but if one of the three readings fails, the whole reading
    // does.
    const [version] = await Promise.all([
      this.feedbacks.getPageVersion(feedbackid, page, siteId),
      this.feedbacks.getFeedbackAccessInformation(feedbackid, siteId),
      this.feedbacks.getResumePage(feedbackid, siteId),
    ]);
    return version;
  }
}
