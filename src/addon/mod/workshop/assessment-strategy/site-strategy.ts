import { Component, type OnChanges, type SimpleChanges, input } from '@angular/core';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '@core/siteplugins/base-component';
import type { AddonWorkshopAssessmentStrategyData as Data } from './strategy.records';

/** The form of an assessment, as a plug-in of the site shows it. */
@Component({
  selector: 'core-siteplugins-workshop-assessment-strategy',
  imports: PLUGIN_PARTS,
  template: PLUGIN_TEMPLATE,
})
export class CoreSitePluginsWorkshopAssessmentStrategyComponent
  extends CoreSitePluginsBaseComponent
  implements OnChanges
{
  readonly workshopId = input.required<number>();
  readonly assessment = input.required<Data['assessment']>();
  readonly edit = input.required<boolean>();
  readonly selectedValues = input.required<Data['selectedValues']>();
  readonly fieldErrors = input.required<Data['fieldErrors']>();
  readonly strategy = input.required<string>();

  /** What is missing is known only later. Answers that lie in new records, as after a save, are shown anew. */
  ngOnChanges({ selectedValues }: SimpleChanges): void {
    this.jsData.set(this.describe().data);
    if (selectedValues && !selectedValues.firstChange) {
      this.compiled()?.restart();
    }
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
