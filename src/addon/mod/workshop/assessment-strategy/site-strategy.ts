import { Component, effect, input } from '@angular/core';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '@core/siteplugins/base-component';
import type { AddonWorkshopAssessmentStrategyData as Data } from './strategy.records';

/** The form of an assessment, as a plug-in of the site shows it. */
@Component({
  selector: 'core-siteplugins-workshop-assessment-strategy',
  imports: PLUGIN_PARTS,
  template: PLUGIN_TEMPLATE,
})
export class CoreSitePluginsWorkshopAssessmentStrategyComponent extends CoreSitePluginsBaseComponent {
  readonly workshopId = input.required<number>();
  readonly assessment = input.required<Data['assessment']>();
  readonly edit = input.required<boolean>();
  readonly selectedValues = input.required<Data['selectedValues']>();
  readonly fieldErrors = input.required<Data['fieldErrors']>();
  readonly strategy = input.required<string>();

  constructor() {
    super();
    // What is missing shows only later, and after a save the answers lie in new records.
    effect(() => this.jsData.set(this.describe().data));
  }

  protected override describe() {
    const data: Data = {
      workshopId: this.workshopId(),
      assessment: this.assessment(),
      edit: this.edit(),
      selectedValues: this.selectedValues(),
      fieldErrors: this.fieldErrors(),
      strategy: this.strategy(),
    };
    return { data, name: `workshopform_${this.strategy()}` };
  }
}
