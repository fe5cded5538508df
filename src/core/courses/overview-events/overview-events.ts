/*
 * Puts the events it is given under headings by how soon they are due, and opens the link of an
 * event. Reading and paging are left to the parent, which passes in `events` and `loadMore`. The
 * groups are computed from the events and the running clock, so an event moves to another heading
 * as time passes, without new input. A link goes to the app first and to the browser if the app
 * does not handle it.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import type { ActionEvent } from '@contract/overview';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { type CoreAction, action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { followClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/**
 * In seconds, the unit in which `timesort` is compared with the clock.
 */
const DAY = 24 * 60 * 60;
/** Title of each group, and up to how many seconds from now its events are due. */
const GROUPS = [
  { title: 'core.courses.recentlyoverdue', until: 0 },
  { title: 'core.courses.next7days', until: 7 * DAY },
  { title: 'core.courses.next30days', until: 30 * DAY },
  { title: 'core.courses.future', until: Infinity },
];

/** What the user has to do, grouped by how soon it is due. */
@Component({
  selector: 'core-courses-overview-events',
  imports: [
    CoreDateFormatPipe,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLinkDirective,
    CoreTranslatePipe,
    IonButton,
    IonSpinner,
  ],
  templateUrl: './overview-events.html',
  styleUrl: './overview-events.scss',
})
export class CoreCoursesOverviewEventsComponent {
  /** The earliest first. */
  readonly events = input.required<readonly ActionEvent[]>();
  /**
   * With `booleanAttribute` the bare attribute in a template is enough to turn it on.
   */
  readonly showCourse = input(false, { transform: booleanAttribute });
  readonly canLoadMore = input<unknown>();
  readonly loadMore = input.required<CoreAction<[]>>();

  private readonly contentLinks = inject(CoreContentLinksHelperProvider);
  private readonly course = inject(CoreCourseProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  /**
   * A signal. `groups` reads it, and that is what makes the groups change with time.
   */
  private readonly now = followClock();

  protected readonly groups = computed(() => {
    // Made before grouping, so that the tags are taken out of the name and the icon is looked up
    // once for each event. The order of the events is kept, within the groups too.
    const rows = this.events().map((event) => ({
      ...event,
      title: this.textUtils.cleanTags(event.name),
      iconUrl: this.course.getModuleIconSrc(event.modulename),
    }));
    // The first limit that fits wins, so `GROUPS` must stay in ascending order. An event due in 8
    // days (691200 seconds) is past the limits of 0 and 604800 and stops at 30 days. `Infinity`
    // takes whatever is later.
    const groupOf = ({ timesort }: ActionEvent) => GROUPS.find(({ until }) => isBefore(timesort - this.now(), until));
    // `groupOf` gives the very object from `GROUPS`, so comparing by identity works here, before
    // the copy is used. Groups without events are dropped and show no heading.
    return GROUPS.map((group) => ({ ...group, events: rows.filter((event) => groupOf(event) === group) })).filter(
      ({ events }) => events.length,
    );
  });

  protected readonly action = action(async (url: string) => {
    const loading = this.domUtils.showModalLoading();
    try {
      // The app gets the link first. A falsy answer means that it did not handle it, and then the
      // site opens it in the browser. Without a current site nothing is opened.
      if (!(await this.contentLinks.handleLink(url, this.navCtrl))) {
        await this.sites.getCurrentSite()?.openInBrowserWithAutoLoginIfSameSite(url);
      }
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    } finally {
      // Takes the loading sign away after a failure too, or it would go on covering the screen.
      loading.dismiss();
    }
  });
}

/** What is due now is not overdue yet. */
function isBefore(seconds: number, until: number): boolean {
  // The limit 0 is exclusive, the others are inclusive. An event due this very second (0) is
  // therefore not overdue but in the next 7 days, and one due in exactly 604800 seconds is there
  // as well.
  return until ? seconds <= until : seconds < until;
}
