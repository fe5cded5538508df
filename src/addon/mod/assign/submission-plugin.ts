import { Component, booleanAttribute, computed, input, viewChild } from '@angular/core';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from './assign.records';
import { AddonModAssignPluginHostComponent } from './plugin-host';
import type { AddonModAssignSubmissionPluginBaseComponent } from './submission-plugins/plugin-base';

/** One part of a submission. */
@Component({
  selector: 'addon-mod-assign-submission-plugin',
  imports: [AddonModAssignPluginHostComponent],
  template: `
    <addon-mod-assign-plugin-host
      kind="submission"
      [assign]="assign()"
      [plugin]="plugin()"
      [edit]="edit()"
      [data]="data()"
    />
  `,
})
export class AddonModAssignSubmissionPluginComponent {
  readonly assign = input.required<AssignRecord>();
  readonly submission = input.required<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether what is changed can wait on the device. */
  readonly allowOffline = input(false, { transform: booleanAttribute });

  protected readonly data = computed(() => ({ submission: this.submission(), allowOffline: this.allowOffline() }));
  private readonly host = viewChild.required(AddonModAssignPluginHostComponent);

  /** What the part reads besides the submission is old. */
  async invalidate(): Promise<void> {
    await (this.host().instance() as AddonModAssignSubmissionPluginBaseComponent | undefined)?.invalidate();
  }
}
