/*
 * Finds out whether the signed-in user lacks a phone number, and asks for it by opening the page
 * to edit the profile. `findUserWithout` gives the user to be asked or undefined, and `ask` takes
 * that user. Once the question has really been open, what is stored about the user is invalidated,
 * the profile is read again and the result is announced with an event.
 */
import { Injectable, inject } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile } from '@core/user/user.records';
import { type CoreProfileRefresh, CoreUserProvider } from '@core/user/user.service';
import { CoreCoursesProvider } from '../courses.service';

/**
 * Compared with the name of the custom profile field letter by letter, so it must be the same as
 * on the site.
 */
const PHONE_FIELD = 'Contact Number';

/** The school wants to reach its users by phone. */
@Injectable({ providedIn: 'root' })
export class CorePhoneNumber {
  private readonly courses = inject(CoreCoursesProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CorePhoneNumber');
  private readonly navigation = inject(CoreNavigation);
  private readonly sites = inject(CoreSitesProvider);
  private readonly users = inject(CoreUserProvider);

  /** The signed-in user, when the site knows no phone number of theirs. */
  async findUserWithout(): Promise<CoreUserProfile | undefined> {
    const site = this.sites.getCurrentSite();
    if (!site) {
      return undefined;
    }
    try {
      const user = await this.users.getProfile(site.getUserId(), undefined, false, site.getId());
      // Runs alongside and is not waited for: the answer below does not depend on it, and a
      // failure is just logged.
      void this.sites
        .updateSiteInfo(site.getId())
        .catch((error) => this.logger.debug('The site information was not updated', error));
      // A field that is there but empty counts as no number: with the value '' the user is
      // returned, with '123' undefined.
      return user.customfields.some(({ name, value }) => name === PHONE_FIELD && value) ? undefined : user;
    } catch (error) {
      // In doubt nobody is asked: a failed reading gives the same result as a number that is
      // known.
      this.logger.warn('Nobody knows whether the user has a phone number', error);
      return undefined;
    }
  }

  /** The user may close the question without an answer. `begin` says, once it has loaded, whether it may still open. */
  async ask(user: CoreUserProfile, begin: () => boolean): Promise<void> {
    // Taken before the modal opens, because the current site may be another one by the time it
    // closes. The steps after it all use this id.
    const siteId = this.sites.getCurrentSiteId();
    let begun = false;
    // The promise ends both when the user closes the page and when it never opened. `begun` tells
    // the two apart, and stays false if `isWanted` is not called at all.
    await this.navigation.openModal('EditprofilePage', { user }, { isWanted: () => (begun = begin()) });
    if (!begun) {
      return;
    }
    // Must come before the profile is read again, which could otherwise give the stored one. A
    // failure of one does not keep the others or the reading from going on.
    await Promise.allSettled([
      this.users.invalidateUserCache(user.id, siteId),
      this.courses.invalidateUserNavigationOptions(siteId),
      this.courses.invalidateUserAdministrationOptions(siteId),
    ]);
    // `user` is undefined when the reading failed. The event is sent all the same, with the id to
    // say whose profile it is about.
    const refresh: CoreProfileRefresh = { userId: user.id, user: await this.readAgain(user.id, siteId) };
    this.events.trigger(CoreUserProvider.PROFILE_REFRESHED, refresh, siteId);
  }

  private async readAgain(userId: number, siteId: string): Promise<CoreUserProfile | undefined> {
    try {
      return await this.users.getProfile(userId, undefined, false, siteId);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.user.errorloaduser', true);
      return undefined;
    }
  }
}
