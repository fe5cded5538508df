import { inject, signal } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from '@core/user/user.records';
import { CoreUserProvider } from '@core/user/user.service';
import { AddonNotesProvider } from './notes.service';

/** Writes a note about another participant, for those who may. */
export class AddonNotesAddNoteUserHandler implements CoreUserProfileHandler {
  readonly name = 'AddonNotes:addNote';
  readonly priority = 200;
  readonly type = 'communication';

  private readonly navigation = inject(CoreNavigation);
  private readonly notes = inject(AddonNotesProvider);
  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    inject(CoreEventsProvider).on(
      CoreUserProvider.PROFILE_REFRESHED,
      ({ courseId, siteId }) => void this.notes.invalidateRights(courseId, siteId).catch(() => undefined),
    );
  }

  isEnabled(): Promise<boolean> {
    return this.notes.isPluginEnabled();
  }

  async isEnabledForUser({ id }: CoreUserProfile, courseId?: number): Promise<boolean> {
    const isOther = id !== this.sites.getCurrentSiteUserId();
    return !!courseId && isOther && this.notes.isPluginAddNoteEnabledForCourse(courseId);
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: signal('list'),
      title: signal('addon.notes.addnewnote'),
      class: signal('addon-notes-handler'),
      action: async (_event, _navCtrl, { id: userId }, courseId) => {
        await this.navigation.openModal('AddonNotesAddPage', { userId, courseId: courseId! });
      },
    };
  }
}
