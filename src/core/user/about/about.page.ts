/*
 * Shows the contact data and personal details of one user, as seen in a course if one is given.
 * `fetchUser` fills the `user` signal, and the rows of the page are computed from it, so a refresh
 * has to replace nothing but the profile. Errors of reading end in `fetchUser`, which lets its
 * callers finish their own work after a failure.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type OnInit, ViewEncapsulation, computed, inject, input, signal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreConfigConstants } from '@core/services/config-constants';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { Device } from '@platform/device';
import { CoreUserProfileFieldComponent } from '../profile-field';
import { CoreUserHelperProvider } from '../user-helper.service';
import type { CoreUserProfile } from '../user.records';
import { type CoreProfileRefresh, CoreUserProvider } from '../user.service';

/** The field in which the app keeps the phone number of a user. */
const PHONE = 'Contact Number';

/** How to reach a user, and what the user tells of themselves. */
@Component({
  selector: 'page-core-user-about',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLinkDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserProfileFieldComponent,
    IonContent,
    NgTemplateOutlet,
  ],
  templateUrl: './about.page.html',
  styleUrl: './about.page.scss',
  encapsulation: ViewEncapsulation.None,
})
export class CoreUserAboutPage implements OnInit {
  readonly userId = input.required<number>();
  readonly courseId = input<number>();

  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(CoreUserHelperProvider);
  /**
   * `contact` adds `?q=` and the encoded address to this, so `mapservice` has to be an address
   * that takes such a query.
   */
  private readonly map = inject(Device).isAndroid ? 'geo:0,0' : inject(CoreConfigConstants).values.mapservice;
  /**
   * Taken once, so that requests and events of this page stay with the site it was opened for.
   */
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly users = inject(CoreUserProvider);

  protected readonly reading = new CoreReading(() => this.fetchUser());
  protected readonly user = signal<CoreUserProfile | undefined>(undefined);
  protected readonly userLoaded = signal(false);
  /**
   * With a street, city and country become part of the address and lose their own rows. Without
   * one the address is empty, and they stand alone. Rows without text are filtered out at the end,
   * which also removes links such as a bare `mailto:`.
   */
  protected readonly contact = computed(() => {
    const { email = '', city = '', customfields = [], address: street } = this.user() ?? {};
    const country = this.helper.getCountryName(this.user()?.country);
    // If several fields have this name, the last one counts.
    const phone = customfields.findLast(({ name }) => name === PHONE)?.value ?? '';
    const address = street ? this.helper.formatAddress(street, city, country) : '';
    return [
      { label: 'core.user.email', text: email, link: `mailto:${email}` },
      { label: 'core.user.phone1', text: phone, link: `tel:${phone}` },
      { label: 'core.user.address', text: address, link: `${this.map}?q=${encodeURIComponent(address)}` },
      { label: 'core.user.city', text: address ? '' : city },
      { label: 'core.user.country', text: address ? '' : country },
    ].filter(({ text }) => text);
  });
  protected readonly details = computed(() => {
    const { url = '', interests = '' } = this.user() ?? {};
    return [
      {
        label: 'core.user.webpage',
        text: url,
        link: this.urlUtils.isHttpURL(url) ? url : this.urlUtils.formatURL(url),
      },
      { label: 'core.user.interests', text: interests },
    ].filter(({ text }) => text);
  });
  /**
   * Custom fields count as well, although `details` does not contain them.
   */
  protected readonly hasDetails = computed(() => this.details().length || this.user()?.customfields.length);

  async ngOnInit(): Promise<void> {
    await this.fetchUser();
    // Reached after a failed reading too, so the page does not stay in its loading state.
    this.userLoaded.set(true);
  }

  protected async refreshUser(refresher: CoreRefresher): Promise<void> {
    // Has to come before the reading, which could otherwise be answered from the cache. If it
    // fails, the refresh goes on regardless.
    await this.users.invalidateUserCache(this.userId(), this.siteId).catch(() => undefined);
    await this.fetchUser();
    // After a failed reading `user` is still the earlier profile, or undefined if there never was
    // one.
    const refresh: CoreProfileRefresh = { courseId: this.courseId(), userId: this.userId(), user: this.user() };
    this.events.trigger(CoreUserProvider.PROFILE_REFRESHED, refresh, this.siteId);
    await refresher.complete();
  }

  private async fetchUser(): Promise<void> {
    try {
      const read = () => this.users.getProfile(this.userId(), this.courseId(), false, this.siteId);
      this.user.set(await this.reading.knownFirst(read));
      this.reading.succeeded();
    } catch (error) {
      // The signal is left alone, so a profile that was already shown stays.
      this.reading.failed(error, 'core.user.errorloaduser');
    }
  }
}
