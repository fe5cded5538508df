import { Component, DestroyRef, type OnDestroy, type OnInit, inject, input, signal, viewChild } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { settleAll } from '@core/services/settle-all';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCourseContents } from '../course-contents.service';
import { CoreCourseDownloadControl } from '../course-download-control';
import { CoreCourseHelperProvider } from '../course-helper.service';
import type { CoreCourseSectionRecord } from '../course.records';
import { CoreCourseProvider } from '../course.service';
import { CoreCourseFormatDelegate } from '../format-delegate.service';
import { CoreCourseFormatComponent } from '../format/format';
import { CoreCourseModuleDelegate } from '../module-delegate.service';
import { CoreCourseOptionsDelegate, type CoreCourseOptionsEntry } from '../options-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '../prefetch-delegate.service';

const SUMMARY_PAGE = 'CoreCoursesCoursePreviewPage';

/** One course: its contents, and the tabs that features add. */
@Component({
  selector: 'page-core-course-section',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCourseFormatComponent,
    CoreDynamicComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './section.page.html',
})
export class CoreCourseSectionPage implements OnInit, OnDestroy {
  /** Links know only its id. */
  readonly course = input.required<CoreCourseRecord>();
  readonly sectionId = input<number | null>();
  readonly sectionNumber = input<number>();
  /** The activity to bring into view. */
  readonly moduleId = input<number>();
  /** Goes on to that activity. */
  readonly opensModule = input(false);

  private readonly contents = inject(CoreCourseContents);
  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly courses = inject(CoreCoursesProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(CoreEventsProvider);
  private readonly formats = inject(CoreCourseFormatDelegate);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly modules = inject(CoreCourseModuleDelegate);
  private readonly navCtrl = inject(CoreNavController);
  private readonly options = inject(CoreCourseOptionsDelegate);
  private readonly page = inject(CorePage);
  private readonly prefetchDelegate = inject(CoreCourseModulePrefetchDelegate);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly format = viewChild(CoreCourseFormatComponent);
  private isWantedModuleOpened = false;
  private readonly latest = latest();
  private loading = Promise.resolve();

  protected readonly shownCourse = signal<CoreCourseRecord | undefined>(undefined);
  protected readonly sections = signal<readonly CoreCourseSectionRecord[]>([]);
  protected readonly courseHandlers = signal<readonly CoreCourseOptionsEntry[]>([]);
  protected readonly dataLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.load());
  protected readonly displayRefresher = signal(true);
  protected readonly displayEnableDownload = signal(false);
  protected readonly downloadEnabled = signal(false);
  protected readonly download = new CoreCourseDownloadControl(() => this.shownCourse() ?? this.course());

  private readonly observers = [
    this.events.on(
      CoreCourseProvider.COMPLETION_CHANGED,
      ({ courseId }) => {
        if (courseId === this.course().id) {
          void this.updateCompletion();
        }
      },
      this.siteId,
    ),
    // Tabs, rows and formats may have come or gone.
    this.events.on(CoreSiteHandlers.CHANGED, () => void this.load(), this.siteId),
  ];

  constructor() {
    this.reading.followAbsences();
    this.reading.followVisits();
  }

  async ngOnInit(): Promise<void> {
    this.shownCourse.set(this.course());
    this.modules.prepareTypes();
    await this.load();
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  protected async doRefresh(refresher: CoreRefresher): Promise<void> {
    const { id } = this.course();
    const modules = this.courseProvider.getSectionsModules(this.sections());
    await settleAll([
      this.courseProvider.invalidateCompletion(id),
      this.options.clearAndInvalidateCoursesOptions(id),
      this.prefetchDelegate.invalidateModules(modules, id),
    ]).catch(() => undefined);
    await Promise.all([this.load(), this.format()?.refreshContent()]);
    refresher.complete();
  }

  protected async onCompletionChange(): Promise<void> {
    await this.courseProvider.renewCompletion(this.course().id, this.siteId);
  }

  protected toggleDownload(): void {
    this.downloadEnabled.update((enabled) => !enabled);
  }

  protected readonly openCourseSummary = action(() =>
    this.navCtrl.push(SUMMARY_PAGE, { course: this.shownCourse() ?? this.course(), avoidOpenCourse: true }),
  );

  private async load(): Promise<void> {
    this.loading = this.readContents();
    await this.loading;
    if (this.opensModule() && !this.reading.failure() && !this.isWantedModuleOpened) {
      this.isWantedModuleOpened = true;
      await this.openWantedModule();
    }
  }

  private async readContents(): Promise<void> {
    await this.latest(
      () =>
        this.reading.knownFirst(() => {
          const reading = this.readCourse();
          return Promise.all([
            reading,
            reading.then((course) => this.options.getHandlersForCourse(course)),
            this.page.takeReading<readonly CoreCourseSectionRecord[]>() ?? this.contents.read(this.course().id),
            // After a reload nobody has asked for them yet.
            this.formats.whenLoaded(),
          ]);
        }),
      ([course, handlers, sections]) => {
        this.reading.succeeded();
        this.shownCourse.set(course);
        this.sections.set(sections);
        this.courseHandlers.set(handlers);
        this.displayRefresher.set(this.formats.displayRefresher(course, sections));
        this.displayEnableDownload.set(this.formats.displayEnableDownload(course));
      },
      (error) => this.reading.failed(error, 'core.course.couldnotloadsections'),
    );
    this.dataLoaded.set(true);
    void this.download.readStatus();
  }

  /**
   * Lists of the user's courses hand over all that the page shows of one. Others do not know its progress, and links only
   * its id. Later the site may tell something newer.
   */
  private async readCourse(): Promise<CoreCourseRecord> {
    const known = this.course();
    const isFromOwnList = known.imageThumb !== undefined;
    if (isFromOwnList && !this.dataLoaded()) {
      return known;
    }
    const [own, offer] = await Promise.all([
      this.courses.getUserCourse(known.id).catch(() => undefined),
      isFromOwnList ? undefined : this.courses.getCourse(known.id).catch(() => undefined),
    ]);
    const imageThumb = known.imageThumb ?? offer?.overviewfiles[0]?.fileurl;
    return { ...known, ...offer, ...own, imageThumb };
  }

  private async updateCompletion(): Promise<void> {
    // It brings the sections that are updated here.
    await this.loading;
    await this.latest(
      () =>
        Promise.all([
          this.readCourse(),
          this.contents.updateCompletion(this.course().id, this.sections()).catch(() => this.sections()),
        ]),
      ([course, sections]) => {
        this.shownCourse.set(course);
        this.sections.set(sections);
      },
      () => undefined,
    );
  }

  private async openWantedModule(): Promise<void> {
    const module = this.courseProvider.getSectionsModules(this.sections()).find(({ id }) => id === this.moduleId());
    if (module && !this.destroyRef.destroyed) {
      await this.helper.openModule(this.navCtrl, module, this.course().id);
    }
  }
}
