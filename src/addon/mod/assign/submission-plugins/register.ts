/*
 * Gives the delegate its three handlers for submission parts. It must be called in an injection
 * context, because `inject` is used here and also in the fields of the online text handler, which
 * is made with a plain `new`.
 */
import { inject } from '@angular/core';
import { AddonModAssignSubmissionDelegate } from '../submission-delegate.service';
import { AddonModAssignSubmissionCommentsHandler } from './comments.handler';
import { AddonModAssignSubmissionFileHandler } from './file.handler';
import { AddonModAssignSubmissionOnlineTextHandler } from './onlinetext.handler';

export function registerSubmissionPlugins(): void {
  const delegate = inject(AddonModAssignSubmissionDelegate);
  delegate.registerHandler(new AddonModAssignSubmissionOnlineTextHandler());
  delegate.registerHandler(new AddonModAssignSubmissionFileHandler());
  delegate.registerHandler(new AddonModAssignSubmissionCommentsHandler());
}
