/*
 * Tells the shared sync base how survey answers are identified, described, sent and read again.
 * Rows come from AddonModSurveyOfflineProvider, and calls to the site go through
 * AddonModSurveyProvider.
 */
import type { CoreEventName } from '@core/services/events.service';
import { Injectable, inject } from '@angular/core';
import type { CoreAutoSynced } from '@core/sync/road';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { AddonModSurveyHelperProvider } from './survey-helper.service';
import { AddonModSurveyOfflineProvider } from './survey-offline.service';
import type { AddonModSurveyOfflineAnswers } from './survey.records';
import { AddonModSurveyProvider } from './survey.service';

/** Sends the answers to surveys. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveySyncProvider extends CoreSyncServiceBase<AddonModSurveyOfflineAnswers> {
  static readonly AUTO_SYNCED: CoreEventName<CoreAutoSynced> = 'addon_mod_survey_autom_synced';

  private readonly helper = inject(AddonModSurveyHelperProvider);
  private readonly surveys = inject(AddonModSurveyProvider);

  constructor() {
    // Allowed before super because it does not touch the instance. The fields above are set only
    // after super returns, so the base constructor cannot use them.
    const store = inject(AddonModSurveyOfflineProvider);
    super('AddonModSurveySyncProvider', 'core.mod_survey', AddonModSurveySyncProvider.AUTO_SYNCED, store);
  }

  override getSyncId({ surveyid, userid }: Pick<AddonModSurveyOfflineAnswers, 'surveyid' | 'userid'>): string {
    // Survey 5 of user 3 gives "5#3". The survey's page asks for stored rows by this id, too.
    return `${surveyid}#${userid}`;
  }

  protected override async addWords(
    row: AddonModSurveyOfflineAnswers,
    siteId: string,
  ): Promise<AddonModSurveyOfflineAnswers> {
    const { surveyid, courseid, answers, text } = row;
    // A function, so that the questions are read only for a row without a text. An empty text is
    // kept, as only null and undefined lead here.
    const findText = async () =>
      this.helper.describe(
        this.helper.formatQuestions(await this.surveys.getQuestions(courseid, surveyid, siteId)),
        answers,
      );
    return { ...row, text: text ?? (await findText()) };
  }

  protected override send(row: AddonModSurveyOfflineAnswers, siteId: string, callid: string): Promise<void> {
    return this.surveys.submitAnswersOnline(row, siteId, callid);
  }

  protected override read({ courseid }: AddonModSurveyOfflineAnswers, siteId: string): Promise<unknown> {
    // Reads all surveys of the course, as the done flag is part of their records.
    return this.surveys.getSurveys(courseid, siteId);
  }
}
