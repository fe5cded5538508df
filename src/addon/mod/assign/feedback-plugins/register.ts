import { inject } from '@angular/core';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate.service';

/** Type and name. A learner reads their texts and opens their files, for which they need nothing of their own. */
const PLUGINS = [
  ['comments', 'AddonModAssignFeedbackCommentsHandler'],
  ['editpdf', 'AddonModAssignFeedbackEditPdfHandler'],
  ['file', 'AddonModAssignFeedbackFileHandler'],
] as const;

export function registerFeedbackPlugins(): void {
  const delegate = inject(AddonModAssignFeedbackDelegate);
  PLUGINS.forEach(([type, name]) => delegate.registerHandler({ type, name, isEnabled: () => true }));
}
