/*
 * Lists the participants of a course page by page and lets the list start over. Both fetchData and
 * refreshParticipants end in load, which asks for the page after the participants it is given and
 * replaces the list only once an answer has come. A pending refresh is kept in a field so that
 * loading more waits for it. Apart from that, an event about a refreshed profile changes the name
 * and picture of a listed participant in place.
 */
import { Component, DestroyRef, type OnInit, inject, input, signal } from '@angular/core';
import type { CourseParticipant } from '@contract/users';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { type CoreProfileRefresh, CoreUserProvider } from '../user.service';

/** Who takes part in a course, with the profile of one of them beside the list. */
@Component({
  selector: 'core-user-participants',
  imports: [
    CoreDateFormatPipe,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreLoadMoreComponent,
    CoreLoadingComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './participants.html',
  // The scrolled area takes its size from the page or the tab that holds it.
  styles: ':host { display: contents; }',
})
export class CoreUserParticipantsComponent implements OnInit {
  readonly courseId = input.required<number>();

  private readonly users = inject(CoreUserProvider);
  private readonly latest = latest();
  /**
   * The last refresh. It is not cleared, as awaiting a finished promise does no harm.
   */
  private refreshing?: Promise<void>;

  protected readonly reading = new CoreReading(() => this.fetchData());
  protected readonly participants = signal<readonly CourseParticipant[]>([]);
  protected readonly participantsLoaded = signal(false);
  protected readonly canLoadMore = signal(true);

  constructor() {
    // Listens for the site that is current when the component is created. An event without a user
    // changes nothing, and the observer has to be switched off on destroy or it would outlive the
    // component.
    const observer = inject(CoreEventsProvider).on(
      CoreUserProvider.PROFILE_REFRESHED,
      ({ user }) => user && this.update(user),
      inject(CoreSitesProvider).getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await this.fetchData();
    this.participantsLoaded.set(true);
  }

  protected readonly fetchData = action(async () => {
    // The list must be read after the refresh, as its length is the offset of the next page. If 50
    // were shown and the refresh leaves 20, the next page starts at 20; read earlier, it would
    // start at 50 and bring the old list back.
    await this.refreshing;
    await this.load(this.participants());
  });

  protected async refreshParticipants(refresher: CoreRefresher): Promise<void> {
    // A failure here is ignored, so that the list is read again and the refresher completes all
    // the same.
    await this.users.invalidateCourseParticipants(this.courseId()).catch(() => undefined);
    // An empty list means offset 0. The old participants stay on the screen until the answer
    // replaces them.
    this.refreshing = this.load([]);
    await this.refreshing;
    refresher.complete();
  }

  /** Adds the next page to those known. After a failure the list stays as it was. */
  private load(known: readonly CourseParticipant[]): Promise<void> {
    // The second function given to knownFirst repeats the load with the same known list, so it
    // replaces that page instead of adding to it. The check of isLatest keeps an outdated load
    // from starting again.
    return this.latest(
      (isLatest) =>
        this.reading.knownFirst(
          () => this.users.getCourseParticipants(this.courseId(), known.length),
          () => isLatest() && this.load(known),
        ),
      ({ participants, canLoadMore }) => {
        this.reading.succeeded();
        // Who joined meanwhile has moved the others into the next page.
        const added = participants.filter(({ id }) => !known.some((other) => other.id === id));
        // With 1, 2 and 3 known and a page of 3 and 4, the list becomes 1, 2, 3, 4.
        this.participants.set([...known, ...added]);
        this.canLoadMore.set(canLoadMore);
      },
      (error) => {
        this.reading.failed(error, 'core.user.errorloadparticipants');
      },
    );
  }

  private update({ id, fullname, profileimageurl }: NonNullable<CoreProfileRefresh['user']>): void {
    // Copies only the matching participant and leaves the other objects as they are. A user who is
    // not in the list changes nobody.
    this.participants.update((participants) =>
      participants.map((other) => (other.id === id ? { ...other, fullname, profileimageurl } : other)),
    );
  }
}
