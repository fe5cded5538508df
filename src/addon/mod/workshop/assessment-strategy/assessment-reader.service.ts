import { Injectable, inject } from '@angular/core';
import type { CoreFileEntry } from '@core/services/files.records';
import { isReplaced } from '@core/sync/row-state';
import type { CoreRefusedWork } from '@core/sync/sync-base';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModWorkshopAssessmentSync } from '../assessment-sync.service';
import type {
  AddonModWorkshopAccessInfo,
  AddonModWorkshopOfflineAssessment,
  AddonModWorkshopRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonWorkshopAssessmentStrategyDelegate } from './strategy-delegate.service';
import type {
  AddonModWorkshopAnswer,
  AddonWorkshopAssessmentStrategyData,
  AddonWorkshopAssessmentStrategyHandler,
} from './strategy.records';

export interface AddonModWorkshopReadAssessment {
  readonly assessment: AddonWorkshopAssessmentStrategyData['assessment'];
  /** Nothing when the app does not know the strategy. */
  readonly handler?: AddonWorkshopAssessmentStrategyHandler;
  /** As it is while the user changes nothing: that of the site, or what waits on the device. */
  readonly original: AddonModWorkshopOfflineAssessment;
  readonly originalFiles: readonly CoreFileEntry[];
  /** It is that of the device. */
  readonly isStored: boolean;
  /** The device has another version, and the user chooses one of both first. */
  readonly isReplaced: boolean;
  readonly refused: readonly CoreRefusedWork[];
}

/** Finds with what the form of an assessment begins. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopAssessmentReader {
  private readonly delegate = inject(AddonWorkshopAssessmentStrategyDelegate);
  private readonly sync = inject(AddonModWorkshopAssessmentSync);
  private readonly workshops = inject(AddonModWorkshopProvider);

  async read(
    workshop: AddonModWorkshopRecord,
    { canallocate }: AddonModWorkshopAccessInfo,
    strategy: string,
    assessmentid: number,
    siteId: string,
  ): Promise<AddonModWorkshopReadAssessment> {
    const { id: workshopid, course: courseid, name } = workshop;
    const [assessment, form, assigned, stored] = await Promise.all([
      this.workshops.getAssessment(assessmentid, siteId),
      this.workshops.getAssessmentForm(assessmentid, siteId),
      this.workshops.getReviewerAssessments(workshopid, siteId),
      this.sync.findWaiting({ assessmentid }, siteId),
      this.delegate.whenLoaded(),
    ]);
    const handler = this.delegate.getStrategyHandler(strategy);
    const said = (await handler?.getOriginalValues(form, workshopid)) ?? [];
    const answers = said.map((answer, index) => ({ ...answer, dimensionid: form.fields[index].dimensionid }));
    const waiting = stored && !isReplaced(stored) ? stored : undefined;
    const { feedbackauthor, feedbackattachmentfiles, timemodified: known } = assessment;
    const weight = canallocate ? assessment.weight : null;
    const about = assigned.find(({ id }) => id === assessmentid)?.submission.title ?? '';
    const nothing = { page: null, summary: '', data: null, attachments: null };
    const online = { assessmentid, workshopid, courseid, name, about, ...nothing, feedbackauthor, weight, known };
    const original: AddonModWorkshopOfflineAssessment = {
      ...online,
      ...waiting,
      answers: answerAnew(answers, waiting?.answers),
    };
    return {
      assessment: { ...assessment, form },
      handler,
      original,
      originalFiles: original.attachments === null ? feedbackattachmentfiles : listFiles(original.attachments),
      isStored: waiting !== undefined,
      isReplaced: stored !== undefined && !waiting,
      refused: await this.sync.getRefusedHere(original, siteId),
    };
  }
}

/** The teacher may have added and removed criteria since something was `said`. */
export function answerAnew(
  answers: readonly AddonModWorkshopAnswer[],
  said: readonly AddonModWorkshopAnswer[] = [],
): AddonModWorkshopAnswer[] {
  // What was stored by an earlier version names no criterion, and goes by its place.
  const findOwn = (id: unknown) =>
    said.find(({ dimensionid }, index) => (dimensionid ?? answers[index]?.dimensionid) === id);
  return answers.map((answer) => ({ ...answer, ...findOwn(answer.dimensionid) }));
}
