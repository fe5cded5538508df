import { inject } from '@angular/core';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate.service';
import { AddonModAssignFeedbackCommentsHandler } from './comments.handler';

/** Type and name. They hold files only, which show without a component of their own. */
const FILES = [
  ['editpdf', 'AddonModAssignFeedbackEditPdfHandler'],
  ['file', 'AddonModAssignFeedbackFileHandler'],
] as const;

export function registerFeedbackPlugins(): void {
  const delegate = inject(AddonModAssignFeedbackDelegate);
  delegate.registerHandler(new AddonModAssignFeedbackCommentsHandler());
  FILES.forEach(([type, name]) => delegate.registerHandler({ type, name, isEnabled: () => true }));
}
