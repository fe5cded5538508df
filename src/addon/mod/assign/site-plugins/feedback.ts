/*
 * Gathers the inputs of a feedback part into the data that the base class asks for through
 * `describe`, together with the plug-in's component name.
 */
import { Component, booleanAttribute, input } from '@angular/core';
import { CoreSitePluginsBaseComponent, PLUGIN_PARTS, PLUGIN_TEMPLATE } from '@core/siteplugins/base-component';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import type { AssignPluginConfig } from '../plugin.records';

/** A part of a feedback, as a plug-in of the site shows it. */
@Component({ selector: 'core-siteplugins-assign-feedback', imports: PLUGIN_PARTS, template: PLUGIN_TEMPLATE })
export class CoreSitePluginsAssignFeedbackComponent extends CoreSitePluginsBaseComponent {
  readonly assign = input.required<AssignRecord>();
  /**
   * May be missing, unlike in the submission's counterpart; `describe` then passes on undefined.
   */
  readonly submission = input<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  /** Whose feedback it is. */
  readonly userId = input.required<number>();
  readonly configs = input<AssignPluginConfig>({});
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether the user may change the feedback. */
  readonly canEdit = input(false, { transform: booleanAttribute });

  /**
   * Does nothing, since the content arrives through the inputs and the class reads none itself.
   */
  async invalidate(): Promise<void> {}

  protected override describe() {
    const data = {
      assign: this.assign(),
      submission: this.submission(),
      plugin: this.plugin(),
      userId: this.userId(),
      configs: this.configs(),
      edit: this.edit(),
      canEdit: this.canEdit(),
    };
    // Puts back the prefix that the handler cuts off when it registers: a part of type `comments`
    // gives `assignfeedback_comments`.
    return { data, name: `assignfeedback_${this.plugin().type}` };
  }
}
