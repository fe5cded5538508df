import { Directive, booleanAttribute, input } from '@angular/core';
import type { AssignPluginRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignPluginConfig } from '../plugin.records';

/** The base of what shows or edits one part of a submission. */
@Directive()
export class AddonModAssignSubmissionPluginBaseComponent {
  readonly assign = input.required<AssignRecord>();
  readonly submission = input.required<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  readonly configs = input<AssignPluginConfig>({});
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether what is changed can wait on the device. */
  readonly allowOffline = input(false, { transform: booleanAttribute });

  protected readonly component = AddonModAssignProvider.COMPONENT;

  /** What it reads besides the submission is old. */
  async invalidate(): Promise<void> {}
}
