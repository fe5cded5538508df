/*
 * Makes an assessment strategy out of a site plug-in: registering an entry creates a
 * `SiteStrategy` with default operations for the delegate. Answers enter through
 * `getOriginalValues`, are compared by `hasDataChanged` and leave through `prepareAssessmentData`,
 * in the order of the form's criteria throughout.
 */
import { inject } from '@angular/core';
import type { Markup } from '@contract/common';
import type { WorkshopAssessmentData } from '@contract/workshop';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { CoreSitePluginRegister } from '@core/siteplugins/siteplugins.records';
import { nameAnswer } from './strategies/handler-base';
import { AddonWorkshopAssessmentStrategyDelegate } from './strategy-delegate.service';
import type {
  AddonModWorkshopAnswer,
  AddonModWorkshopAssessmentFormRecord,
  AddonModWorkshopDimensionRecord,
  AddonWorkshopAssessmentStrategyHandler,
} from './strategy.records';

/**
 * Takes the answers as the site names them, whatever they are. Has every operation of its kind, since the plug-in can only
 * replace what is there.
 */
class SiteStrategy implements Required<AddonWorkshopAssessmentStrategyHandler> {
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  constructor(
    readonly name: string,
    readonly strategyName: string,
  ) {}

  isEnabled(): boolean {
    return true;
  }

  getComponent(): CoreComponentLoader {
    // Imported on demand, so the component is loaded only when such a form is shown.
    return () => import('./site-strategy').then((m) => m.CoreSitePluginsWorkshopAssessmentStrategyComponent);
  }

  async getOriginalValues({
    fields,
    current,
  }: AddonModWorkshopAssessmentFormRecord): Promise<AddonModWorkshopAnswer[]> {
    // Gives one answer for each criterion, even where the site has none yet, so that places match
    // in the other methods.
    return fields.map((field, index) => {
      const title = 'addon.mod_workshop_assessment_comments.dimensionnumber';
      // Written onto the form's own field, where `describeAnswers` finds it later; without it the
      // description has no title line.
      field.dimtitle = this.lang.instant(title, { $a: field.number });
      // A copy, so that removing `gradeid` leaves the form's record as it is.
      const said = { ...current[index] };
      delete said.gradeid;
      // A grade of '4.00' becomes 4 and '0' becomes 0; a missing one stays undefined.
      return { ...said, grade: said.grade ? Number(said.grade) : undefined };
    });
  }

  hasDataChanged(
    originalValues: readonly AddonModWorkshopAnswer[],
    currentValues: readonly AddonModWorkshopAnswer[],
  ): boolean {
    // Compares the text of both lists, so the order of criteria and of keys counts, while
    // undefined values in an answer do not.
    return JSON.stringify(currentValues) !== JSON.stringify(originalValues);
  }

  async prepareAssessmentData(
    currentValues: readonly AddonModWorkshopAnswer[],
    form: AddonModWorkshopAssessmentFormRecord,
  ): Promise<WorkshopAssessmentData> {
    // Each answer is named with its place, and then all of them are merged into one flat record.
    const named = currentValues.map((answer, index) => nameAnswer(answer as WorkshopAssessmentData, index, form));
    return Object.assign({}, ...named) as WorkshopAssessmentData;
  }

  describeAnswers(
    currentValues: readonly AddonModWorkshopAnswer[],
    { fields }: AddonModWorkshopAssessmentFormRecord,
  ): Markup {
    const describe = ({ dimtitle }: AddonModWorkshopDimensionRecord, index: number) => {
      // The criterion's id means nothing to a reader, so it is blanked and falls out with the
      // other empty lines. A grade of 0 stays, being the text '0' by then.
      const said = { ...currentValues[index], dimensionid: '' };
      const lines = [dimtitle, ...Object.values(said)].map((line) => String(line ?? ''));
      return `<p>${this.textUtils.escapeLines(lines.filter((line) => line).join('\n'))}</p>`;
    };
    return fields.map(describe).join('');
  }
}

export const registerWorkshopAssessmentStrategyHandler: CoreSitePluginRegister = (entry, registrar) => {
  // The component's name without its prefix is the strategy's name. The class injects services as
  // it is created, so this has to run in an injection context.
  const strategy = new SiteStrategy(registrar.nameOf(entry), entry.plugin.component.replace('workshopform_', ''));
  return registrar.registerComponentInitHandler(entry, inject(AddonWorkshopAssessmentStrategyDelegate), () => strategy);
};
