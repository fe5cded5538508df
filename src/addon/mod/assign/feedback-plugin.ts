import { Component, booleanAttribute, computed, input, viewChild } from '@angular/core';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from './assign.records';
import type { AddonModAssignFeedbackPluginBaseComponent } from './feedback-plugins/plugin-base';
import { AddonModAssignPluginHostComponent } from './plugin-host';

/** One part of a feedback. */
@Component({
  selector: 'addon-mod-assign-feedback-plugin',
  imports: [AddonModAssignPluginHostComponent],
  template: `
    <addon-mod-assign-plugin-host
      kind="feedback"
      [assign]="assign()"
      [plugin]="plugin()"
      [edit]="edit()"
      [data]="data()"
    />
  `,
})
export class AddonModAssignFeedbackPluginComponent {
  readonly assign = input.required<AssignRecord>();
  readonly submission = input<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  /** Whose feedback it is. */
  readonly userId = input.required<number>();
  /** Whether it is the form in which the part is written. */
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether the user may open that form. */
  readonly canEdit = input(false, { transform: booleanAttribute });

  protected readonly data = computed(() => ({
    submission: this.submission(),
    userId: this.userId(),
    canEdit: this.canEdit(),
  }));
  private readonly host = viewChild.required(AddonModAssignPluginHostComponent);

  /** What was entered in the form has been taken over, or is not wanted any more. */
  async forget(): Promise<void> {
    await (this.host().instance() as AddonModAssignFeedbackPluginBaseComponent | undefined)?.forget();
  }
}
