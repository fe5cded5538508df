/*
 * Shows the site home, the timeline and the courses as tabs, starts on the one the site prefers,
 * and may ask the user for a phone number. `ngOnInit` looks for a user without a number and puts
 * it into a signal; an effect then waits until the page is visible and uncovered before it asks.
 * `readFirstTab` stands outside the class and reads the courses ahead, by the same rule for the
 * first tab that the page uses.
 */
import { Component, DestroyRef, type OnInit, effect, inject, signal, untracked } from '@angular/core';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePage, type CorePageChoices } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CorePageParams } from '@core/navigation/page-registry';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { hasSiteHome } from '@core/sitehome/sitehome.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreUserProfile } from '@core/user/user.records';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreCourseCards } from '../course-cards.service';
import type { CoreEnrolledCourseRecord } from '../courses.records';
import { CoreCoursesProvider } from '../courses.service';
import { CoreCoursesOwnCoursesTabComponent } from './own-courses-tab';
import { CorePhoneNumber } from './phone-number.service';

const SEARCH_PAGE = 'CoreCoursesSearchPage';

/** The places of the tabs. */
const [SITE_HOME, COURSES] = [0, 2];

/** Where the user begins: the site home, what is due, and the courses. */
@Component({
  selector: 'page-core-courses-my-overview',
  imports: [
    CoreCoursesOwnCoursesTabComponent,
    CoreDynamicComponent,
    CoreIconComponent,
    CorePageHeaderComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  template: `
    <core-page-header>
      {{ 'core.courses.courseoverview' | translate }}
      @if (searchEnabled()) {
        <ion-button
          end
          fill="clear"
          [attr.aria-label]="'core.courses.searchcourses' | translate"
          (click)="openSearch()"
        >
          <core-icon slot="icon-only" name="search" />
        </ion-button>
      }
    </core-page-header>
    <core-tabs [selectedIndex]="firstSelectedTab">
      <core-tab [title]="'core.sitehome.sitehome' | translate" [show]="siteHomeEnabled">
        <ng-template><core-dynamic-component [component]="siteHome" /></ng-template>
      </core-tab>
      <core-tab [title]="'core.courses.timeline' | translate">
        <ng-template><core-dynamic-component [component]="timeline" /></ng-template>
      </core-tab>
      <core-tab [title]="'core.courses.courses' | translate">
        <ng-template><core-courses-own-courses-tab /></ng-template>
      </core-tab>
    </core-tabs>
  `,
})
export class CoreCoursesMyOverviewPage implements OnInit {
  private readonly app = inject(CoreAppProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly navCtrl = inject(CoreNavController);
  private readonly phoneNumber = inject(CorePhoneNumber);
  /**
   * The user who is still to be asked. `ngOnInit` sets it, and it is emptied once the question
   * really begins, so undefined means that nothing is left to do.
   */
  private readonly withoutPhone = signal<CoreUserProfile | undefined>(undefined);

  /**
   * The two fields that follow for the tabs read this one, so it must be set before them.
   */
  private readonly site = inject(CoreSitesProvider).getCurrentSite();

  protected readonly siteHomeEnabled = this.site !== undefined && hasSiteHome(this.site);
  /**
   * The place counts the site home even when that tab is not shown: the courses are 2 either way.
   */
  protected readonly firstSelectedTab = findFirstTab(this.site);
  /**
   * A function, so the module is fetched only when the component is wanted and does not burden the
   * first load of the page.
   */
  protected readonly siteHome = () => import('@core/sitehome/index/index').then((m) => m.CoreSiteHomeIndexComponent);
  protected readonly timeline = () => import('./timeline').then((m) => m.CoreCoursesTimelineComponent);
  protected readonly searchEnabled = signal(this.canSearch());

  constructor() {
    const observer = inject(CoreEventsProvider).on(
      CoreEventsProvider.SITE_UPDATED,
      () => this.searchEnabled.set(this.canSearch()),
      this.site?.getId(),
    );
    inject(DestroyRef).onDestroy(() => observer.off());
    const page = inject(CorePage);
    const { isCovered } = inject(CoreNavigation);
    // Runs again when a signal it has read changes. While there is no user the other two are not
    // even read; once there is one, becoming visible or uncovered starts it anew.
    effect(() => {
      const user = this.withoutPhone();
      if (user && page.visible() && !isCovered()) {
        // Who goes on while the question loads is asked after coming back.
        const begin = () => {
          // Checked again because things may have changed since `ask` was called. If two calls
          // overlap, the first to begin empties the signal, and the second then finds undefined
          // instead of its user and gets false.
          const isWanted = this.withoutPhone() === user && page.visible() && !isCovered();
          // Emptied only when the question goes ahead. If the user has left the page meanwhile,
          // the value stays, and the effect asks again when the page is back in view.
          this.withoutPhone.update((waiting) => (isWanted ? undefined : waiting));
          return isWanted;
        };
        // Signals that `ask` reads while it starts must not become dependencies of the effect, or
        // their changes would set off the question again.
        void untracked(() => this.phoneNumber.ask(user, begin));
      }
    });
  }

  async ngOnInit(): Promise<void> {
    // The network is checked after this wait, so that its state at that moment counts and not the
    // one at creation.
    await this.init.afterFirstPage();
    // Without a network the answer could not be sent.
    if (this.app.isOnline()) {
      this.withoutPhone.set(await this.phoneNumber.findUserWithout());
    }
  }

  protected readonly openSearch = action(() => this.navCtrl.push(SEARCH_PAGE));

  private canSearch(): boolean {
    return !this.courses.isSearchCoursesDisabledInSite();
  }
}

/** As the site has it. */
function findFirstTab(site?: CoreSite): number {
  // Compared strictly with 0, since a site may not tell its home page: undefined then leads to the
  // courses, as does a missing site or one without a site home.
  return site && hasSiteHome(site) && site.getInfo()?.userhomepage === 0 ? SITE_HOME : COURSES;
}

/** What the page shows first. Nothing when that is not the courses. It comes in the page's own file, which the start has. */
export async function readFirstTab({
  chosen,
}: CorePageParams): Promise<readonly CoreEnrolledCourseRecord[] | undefined> {
  // Without earlier choices the empty object leaves `tab` undefined, and the site decides.
  const { tab } = (chosen ?? {}) as CorePageChoices;
  // A chosen tab 0 is kept, which `||` would pass over. `inject` works only in an injection
  // context, so this must be called in one and have no `await` before it.
  const first = tab ?? findFirstTab(inject(CoreSitesProvider).getCurrentSite());
  // For the tabs 0 and 1 no courses are read.
  return first === COURSES ? inject(CoreCourseCards).read() : undefined;
}
