/*
 * Lists the badges of a user and prepares for each what its row needs: whether it has expired, and
 * the parameters of its own page. `owner` settles the inputs once for reading, for invalidating
 * and for those parameters, so that all three mean the same list. `badges` runs the read and holds
 * the rows, starting from an empty list.
 */
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreToLocaleStringPipe } from '@core/pipes/to-locale-string';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonBadgesProvider, isExpired } from '../badges.service';

/** The badges of a user; those of the signed-in user when none is named. */
@Component({
  selector: 'page-addon-badges-user-badges',
  imports: [
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreToLocaleStringPipe,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './user-badges.page.html',
  styleUrl: './user-badges.page.scss',
})
export class AddonBadgesUserBadgesPage implements OnInit {
  /** Missing: the whole site. */
  readonly courseId = input<number>();
  /**
   * A 0 counts as missing, too, because `owner` uses `||`.
   */
  readonly userId = input<number>();

  private readonly badgesProvider = inject(AddonBadgesProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
  /** What the badges are asked by, and the page of each. */
  private readonly owner = computed(() => ({ courseId: this.courseId() || 0, userId: this.userId() || this.ownId }));

  protected readonly badges = new CoreContent(() => this.readBadges(), [], 'addon.badges.errorgetbadges');

  ngOnInit(): void {
    // The inputs are set by now, which they are not yet in the constructor. The result is not
    // awaited, as the hook returns nothing.
    void this.badges.load();
  }

  protected refreshBadges(refresher: CoreRefresher): Promise<void> {
    // Has to be the pair by which `readBadges` asks, since the cache key is made of both.
    const { courseId, userId } = this.owner();
    return this.badges.refresh(refresher, () => this.badgesProvider.invalidateUserBadges(courseId, userId));
  }

  private async readBadges() {
    // Read once, so that all rows are judged by the same moment.
    const now = this.clock.timestamp();
    const { courseId, userId } = this.owner();
    const badges = await this.badgesProvider.getUserBadges(courseId, userId);
    // The parameters carry the course and user of this list. The page of the badge thus asks by
    // the same cache key and looks for the hash among the same badges. With the course of the
    // badge itself it would read another list.
    return badges.map((badge) => ({
      ...badge,
      isExpired: isExpired(badge, now),
      params: { ...this.owner(), badgeHash: badge.uniquehash },
    }));
  }
}
