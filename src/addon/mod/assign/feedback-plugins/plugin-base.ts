import { Directive, booleanAttribute, inject, input } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type {
  AssignPluginInputData,
  AssignPluginRecord,
  AssignRecord,
  AssignSubmissionRecord,
} from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignPluginConfig } from '../plugin.records';

/** The base of what shows or edits one part of a feedback. */
@Directive()
export class AddonModAssignFeedbackPluginBaseComponent {
  readonly assign = input.required<AssignRecord>();
  readonly submission = input<AssignSubmissionRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  /** Whose feedback it is. */
  readonly userId = input.required<number>();
  readonly configs = input<AssignPluginConfig>({});
  /** Whether it is the form in which the part is written. */
  readonly edit = input(false, { transform: booleanAttribute });
  /** Whether the user may open that form. */
  readonly canEdit = input(false, { transform: booleanAttribute });

  protected readonly component = AddonModAssignProvider.COMPONENT;
  private readonly navigation = inject(CoreNavigation);

  /**
   * Resolves with what was entered; with nothing when the user would rather not.
   *
   * @param plugin what the form begins with
   * @param typed is told of each change
   */
  editFeedback(
    plugin = this.plugin(),
    typed?: (data: AssignPluginInputData) => void,
  ): Promise<AssignPluginInputData | undefined> {
    const params = { assign: this.assign(), submission: this.submission()!, plugin, userId: this.userId(), typed };
    return this.navigation.openModal('AddonModAssignEditFeedbackModalPage', params);
  }
}
