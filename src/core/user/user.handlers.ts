/*
 * Connects the user area with the services that `userFeature` names as keys under `handlers`. Each
 * function takes its service with `inject` and passes it new handlers or a table name, so it has
 * to be called within an injection context. The functions share one module, so the first import
 * brings the code of all these handlers.
 */
import { inject } from '@angular/core';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { CoreUserParticipantsLinkHandler } from './links/participants-link.handler';
import { CoreUserProfileLinkHandler } from './links/profile-link.handler';
import { CoreUserParticipantsOptionHandler } from './participants/participants-option.handler';
import { CoreUserEmailHandler } from './profile/email.handler';
import { CoreUserDelegate } from './user-delegate.service';
import { USERS } from './users.table';

export function registerUserLinks(): void {
  const links = inject(CoreContentLinksDelegate);
  links.registerHandler(new CoreUserProfileLinkHandler());
  links.registerHandler(new CoreUserParticipantsLinkHandler());
}

export function registerUserCourseOptions(): void {
  inject(CoreCourseOptionsDelegate).registerHandler(new CoreUserParticipantsOptionHandler());
}

export function registerUserProfileHandlers(): void {
  inject(CoreUserDelegate).registerHandler(new CoreUserEmailHandler());
}

export function registerUserUpgrade(): void {
  // The name comes from the schema itself, so a renamed table cannot leave the migration behind.
  inject(CoreUpdateManagerProvider).registerSiteTablesMigration([{ name: USERS.name }]);
}
