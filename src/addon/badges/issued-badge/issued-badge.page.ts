/*
 * Shows one badge, which it picks by its hash from the list of a user's badges. The inputs settle
 * into `owner`, by which the list is both read and invalidated. `content` runs the fetch and holds
 * its result, and `badge` is derived from that. The names of the owner and the course are extras
 * whose failure is swallowed, while a failure to read the badges fails the whole fetch.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserProvider } from '@core/user/user.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonBadgesProvider, type AddonBadgesUserBadge, isExpired } from '../badges.service';

/** One badge: who has it, who gave it, and for what. */
@Component({
  selector: 'page-addon-badges-issued-badge',
  imports: [
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './issued-badge.page.html',
  styleUrl: './issued-badge.page.scss',
})
export class AddonBadgesIssuedBadgePage implements OnInit {
  /** Missing: the whole site. */
  readonly courseId = input<number>();
  /** Missing: the signed-in user. */
  readonly userId = input<number>();
  /**
   * Compared with the `uniquehash` of the badges; the empty default is no wildcard.
   */
  readonly badgeHash = input('');

  private readonly badgesProvider = inject(AddonBadgesProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
  private readonly users = inject(CoreUserProvider);
  /**
   * `||` and not `??`: a 0 for the user also falls back to the signed-in one.
   */
  private readonly owner = computed(() => ({ courseId: this.courseId() || 0, userId: this.userId() || this.ownId }));

  /**
   * The fetch reads `badge`, a field set only after this one. That works because the function runs
   * later, from `ngOnInit` on.
   */
  protected readonly content = new CoreContent(() => this.fetchIssuedBadge(), {}, 'addon.badges.errorgetbadge');
  protected readonly badge = computed(() => this.content.value().badge);

  ngOnInit(): void {
    // Not in the constructor, because Angular sets the inputs only after it.
    void this.content.load();
  }

  protected refreshBadges(refresher: CoreRefresher): Promise<void> {
    // The same pair as in the fetch; with another one the cached list would stay as it was.
    const { courseId, userId } = this.owner();
    return this.content.refresh(refresher, () => this.badgesProvider.invalidateUserBadges(courseId, userId));
  }

  /** The page does without the names of user and course when they are not to be had. */
  private async fetchIssuedBadge(): Promise<{
    badge?: AddonBadgesUserBadge;
    isExpired?: boolean;
    user?: string;
    course?: string;
  }> {
    const { courseId, userId } = this.owner();
    // Started before the badges are awaited, so that both requests run side by side. The failure
    // handler is attached at once: a rejection while the badges are still loading is thus not left
    // unhandled. Course 0 is passed as `undefined`.
    const user = this.users.getProfile(userId, courseId || undefined, true).then(readName, () => undefined);
    const badges = await this.badgesProvider.getUserBadges(courseId, userId);
    // A badge that was taken away meanwhile stays on the screen.
    const badge = badges.findLast(({ uniquehash }) => uniquehash === this.badgeHash()) ?? this.badge();
    // The course comes from the badge and not from the input, which is 0 when the badges of the
    // whole site are shown. A badge without a course gets no name.
    const course = badge?.courseid
      ? await this.courses.getUserCourse(badge.courseid, true).then(readName, () => undefined)
      : undefined;
    // Without a badge `isExpired` is undefined rather than false.
    return { badge, isExpired: badge && isExpired(badge, this.clock.timestamp()), user: await user, course };
  }
}

function readName({ fullname }: { fullname: string }): string {
  return fullname;
}
