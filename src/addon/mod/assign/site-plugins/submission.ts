/*
 * Gathers the inputs of a submission part into the data that the base class asks for through
 * `describe`, for showing as well as for editing, with `edit` telling the two apart.
 */
import { Component, booleanAttribute, input } from '@angular/core';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '@core/siteplugins/base-component';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import type { AssignPluginConfig } from '../plugin.records';

/** A part of a submission, as a plug-in of the site shows or edits it. */
@Component({ selector: 'core-siteplugins-assign-submission', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsAssignSubmissionComponent extends CoreSitePluginsBaseComponent {
  readonly assign = input.required<AssignRecord>();
  readonly submission = input.required<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  readonly configs = input<AssignPluginConfig>({});
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether what is changed can wait on the device. */
  readonly allowOffline = input(false, { transform: booleanAttribute });

  /**
   * Has nothing to drop: the submission and its settings are handed in by the parent.
   */
  async invalidate(): Promise<void> {}

  protected override describe() {
    const data = {
      assign: this.assign(),
      submission: this.submission(),
      plugin: this.plugin(),
      configs: this.configs(),
      edit: this.edit(),
      allowOffline: this.allowOffline(),
    };
    // The name has the form that the handler's registration starts from, so type `materials` leads
    // back to `assignsubmission_materials`.
    return { data, name: `assignsubmission_${this.plugin().type}` };
  }
}
