import { Component, booleanAttribute, computed, input } from '@angular/core';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from './assign.records';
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
}
