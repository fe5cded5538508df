/*
 * Declares what the user area adds to the app as one object checked against `CoreFeature`. Pages,
 * handlers and the sync of unsent pictures are functions around a dynamic import, so their code
 * loads only when one of them is called, while the two tables are imported at once. `register`
 * does work of its own: it listens for deleted users and loads the code that forgets them when the
 * event comes.
 */
import { EnvironmentInjector, inject, runInInjectionContext } from '@angular/core';
import type { CoreFeature } from '@core/feature';
import { CoreEventsProvider } from '@core/services/events.service';
import { loadCode } from '@platform/load-code';
import { PICTURES } from './pictures.table';
import { USERS } from './users.table';

export const userFeature = {
  pages: {
    CoreUserAboutPage: () => import('./about/about.page').then((m) => m.CoreUserAboutPage),
    CoreUserParticipantsPage: () => import('./participants/participants.page').then((m) => m.CoreUserParticipantsPage),
    CoreUserProfilePage: () => import('./profile/profile.page').then((m) => m.CoreUserProfilePage),
    EditprofilePage: () => import('./edit-profile/edit-profile.page').then((m) => m.EditprofilePage),
  },
  siteTables: [USERS],
  unsentWork: [{ table: PICTURES, sync: () => import('./picture-sync.service').then((m) => m.CoreUserPictureSync) }],
  register() {
    // Taken here because `inject` works only in the synchronous part of `register`. After the
    // awaited load the injection context is gone, and the listener restores it with this injector.
    const injector = inject(EnvironmentInjector);
    inject(CoreEventsProvider).on(CoreEventsProvider.USER_DELETED, async ({ params, siteId }) => {
      const { forgetDeletedUser } = await loadCode(() => import('./deleted-users'));
      await runInInjectionContext(injector, () => forgetDeletedUser(siteId!, params));
    });
  },
  handlers: {
    CoreContentLinksDelegate: () => import('./user.handlers').then((m) => m.registerUserLinks),
    CoreCourseOptionsDelegate: () => import('./user.handlers').then((m) => m.registerUserCourseOptions),
    CoreUserDelegate: () => import('./user.handlers').then((m) => m.registerUserProfileHandlers),
    CoreUpdateManagerProvider: () => import('./user.handlers').then((m) => m.registerUserUpgrade),
  },
} satisfies CoreFeature;
