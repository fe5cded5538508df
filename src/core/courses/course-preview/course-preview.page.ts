/*
 * Shows a course and offers to join it, pay for it or open it. Two readings made together, the
 * course record and the user's access to it, fill two signals from which the computed values
 * decide what the page offers. Joining and paying both end in an announcement to the course lists,
 * but by different ways: joining waits until the site lists the user, while paying happens
 * elsewhere and is noticed by a later reading. Pulling to refresh and joining share the same path,
 * which invalidates first and then reads.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseDownloadControl } from '@core/course/course-download-control';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { type CoreCourseAccess, CoreCourseAccessProvider } from '../course-access.service';
import { CoreCoursesProvider } from '../courses.service';
import { CoreCourseEntry } from './course-entry.service';

const COMPONENT = 'CoreCoursesCoursePreview';

/** What a course is about, and the ways into it. */
@Component({
  selector: 'page-core-courses-course-preview',
  imports: [
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
    IonContent,
    IonSpinner,
    NgTemplateOutlet,
  ],
  templateUrl: './course-preview.page.html',
  styleUrl: './course-preview.page.scss',
})
export class CoreCoursesCoursePreviewPage implements OnInit {
  /** Links know only its id. */
  readonly course = input.required<Pick<OfferedCourse, 'id'> & Partial<OfferedCourse>>();
  /** Whoever comes from the course needs no way into it. */
  readonly avoidOpenCourse = input(false);

  private readonly accessProvider = inject(CoreCourseAccessProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly entry = inject(CoreCourseEntry);
  private readonly formats = inject(CoreCourseFormatDelegate);
  private readonly navCtrl = inject(CoreNavController);
  private readonly options = inject(CoreCourseOptionsDelegate);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  /**
   * Stays undefined until the record is read, and also when the reading is silently given up in
   * favour of what the input brought.
   */
  private readonly offer = signal<OfferedCourse | undefined>(undefined);
  private readonly access = signal<CoreCourseAccess | undefined>(undefined);
  /** The site has taken the user in, and may be slow to list the course. */
  private readonly hasJoined = signal(false);
  private readonly latest = latest();
  /** The user has gone to the site for that. */
  private isPaying = false;

  protected readonly component = COMPONENT;
  protected readonly reading = new CoreReading(() => this.getCourse());
  protected readonly dataLoaded = signal(false);
  /**
   * Given as a function, so that the control sees the merged course as it is at the time and not
   * the bare input.
   */
  protected readonly download = new CoreCourseDownloadControl(() => this.shown());
  /**
   * Fields of the record win over those of the input. A link gives { id: 7 }, which grows to the
   * full course once the offer is there; until then spreading undefined adds nothing.
   */
  protected readonly shown = computed(() => ({ ...this.course(), ...this.offer() }));
  protected readonly imageThumb = computed(() => this.shown().overviewfiles?.[0]?.fileurl);
  /**
   * Either source is enough: the page counts the user as enrolled right after joining, before the
   * access reading confirms it.
   */
  protected readonly isEnrolled = computed(() => this.hasJoined() || !!this.access()?.isEnrolled);
  /**
   * Guests may enter without being enrolled, so this is wider than isEnrolled.
   */
  protected readonly canAccessCourse = computed(() => this.isEnrolled() || !!this.access()?.isGuestEnabled);
  protected readonly canOpenCourse = computed(() => this.canAccessCourse() && !this.avoidOpenCourse());
  protected readonly selfEnrolInstances = computed(() => this.access()?.selfEnrolInstances ?? []);
  /**
   * The methods are unknown while there is just an id, which counts as no payment.
   */
  protected readonly paypalEnabled = computed(() => !!this.shown().enrollmentmethods?.includes('paypal'));

  constructor() {
    // Who left while the site was slow to list the course may be back before that.
    const observer = inject(CoreEventsProvider).on(
      CoreCoursesProvider.EVENT_MY_COURSES_UPDATED,
      () => void this.reading.catchUp(),
      this.siteId,
    );
    // Without this, a page that was left would still react to the event.
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  /**
   * The status comes second, because the download control works on the merged course and a link
   * brings no more than the id.
   */
  async ngOnInit(): Promise<void> {
    await this.getCourse();
    if (this.download.enabled) {
      await this.download.readStatus();
    }
  }

  protected readonly openCourse = action(async () => {
    // Checked at the moment of the click, as access may have changed since the page was drawn.
    if (this.canOpenCourse()) {
      await this.formats.openCourse(this.navCtrl, this.shown());
    }
  });

  /** The user may leave meanwhile. Then the lists of courses learn of it all the same. */
  protected readonly selfEnrolClicked = action(async (instanceId: number) => {
    // False from join covers both a cancelled key page and a refusal that was already shown, so
    // nothing is left to do here in that case.
    const courseId = this.course().id;
    if (await this.entry.join(courseId, instanceId)) {
      this.hasJoined.set(true);
      // Brings the loading state back for the wait. The reading at the end of refreshData sets it
      // to true again.
      this.dataLoaded.set(false);
      // The order matters: reading before the site lists the user would bring back the old access,
      // and telling the lists before that would make them renew themselves without the course.
      await this.accessProvider.waitForEnrolled(courseId, this.siteId);
      await this.refreshData();
      this.entry.tellLists(this.siteId);
    }
  });

  protected readonly paypalEnrol = action(() => {
    // Set before leaving, so that the first reading that finds the user enrolled knows that it has
    // to tell the lists.
    this.isPaying = true;
    return this.entry.pay(this.course().id);
  });

  protected async refreshData(refresher?: CoreRefresher): Promise<void> {
    const { id } = this.course();
    // A failed invalidation must not keep the page from reading again, hence allSettled. The
    // reading below waits for all three, or it could still get what is being thrown away.
    await Promise.allSettled([
      this.accessProvider.invalidate(id, this.siteId),
      this.courses.invalidateCourse(id, this.siteId),
      this.options.clearAndInvalidateCoursesOptions(id),
    ]);
    await this.getCourse();
    refresher?.complete();
  }

  /** Whoever comes from the course has brought what it is about. */
  private takeKnown(error: unknown): undefined {
    // Both conditions have to hold for the error to be swallowed: it counts as silence and the
    // input has a summary. The record is then undefined and the page shows the input alone.
    // Otherwise the error goes on and makes the whole reading fail, even if the access could be
    // read.
    if (!CoreError.isSilence(error) || this.course().summary === undefined) {
      throw error;
    }
  }

  /** Never fails. What was shown stays when the site cannot be read again. */
  private async getCourse(): Promise<void> {
    const { id } = this.course();
    await this.latest(
      () =>
        this.reading.knownFirst(() =>
          Promise.all([
            this.courses.getCourse(id, this.siteId).catch((error) => this.takeKnown(error)),
            this.accessProvider.read(id, this.siteId),
          ]),
        ),
      ([offer, access]) => {
        // Both signals are set in the same run, so the template doesn't show a new record beside
        // an old access.
        this.reading.succeeded();
        this.offer.set(offer);
        this.access.set(access);
        // The flag is cleared before the lists are told. This page listens to the same event, and
        // a reading set off by it would otherwise announce the enrolment a second time.
        if (this.isPaying && access.isEnrolled) {
          this.isPaying = false;
          this.entry.tellLists(this.siteId);
        }
      },
      (error) => this.reading.failed(error, 'core.courses.errorloadcourse'),
    );
    // Set after a failure too, so that the loading state ends either way.
    this.dataLoaded.set(true);
  }
}
