import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, type OnInit, computed, inject, signal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadFailureComponent } from '@core/components/load-failure';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseContents } from '@core/course/course-contents.service';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreCourseModuleRecord, CoreCourseSectionRecord } from '@core/course/course.records';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModuleComponent } from '@core/course/module/module';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreConfigConstants } from '@core/services/config-constants';
import type { CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSiteHomeCarouselComponent } from '../carousel/carousel';
import { type CoreSiteHomeItem, readFrontPage } from '../front-page';
import {
  CoreSiteHomeAllCourseListComponent,
  CoreSiteHomeCategoriesComponent,
  CoreSiteHomeCourseSearchComponent,
  CoreSiteHomeEnrolledCourseListComponent,
  CoreSiteHomeNewsComponent,
} from '../items/items';
import { CoreSiteHomeProvider } from '../sitehome.service';

/** For a site that does not say whether its front page has a main part. */
const WITH_MAIN_PART = '1';

/** The front page of the site: pictures, the ways to its courses, and its own texts and activities. */
@Component({
  selector: 'core-sitehome-index',
  imports: [
    CoreCourseModuleComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLoadFailureComponent,
    CoreLoadingComponent,
    CoreRefresherComponent,
    CoreSiteHomeAllCourseListComponent,
    CoreSiteHomeCarouselComponent,
    CoreSiteHomeCategoriesComponent,
    CoreSiteHomeCourseSearchComponent,
    CoreSiteHomeEnrolledCourseListComponent,
    CoreSiteHomeNewsComponent,
    CoreTranslatePipe,
    IonContent,
    NgTemplateOutlet,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class CoreSiteHomeIndexComponent implements OnInit {
  private readonly contents = inject(CoreCourseContents);
  private readonly course = inject(CoreCourseProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly prefetchDelegate = inject(CoreCourseModulePrefetchDelegate);
  private readonly sites = inject(CoreSitesProvider);
  private readonly site = this.sites.getCurrentSite()!;
  private readonly siteHome = inject(CoreSiteHomeProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly latest = latest();

  protected readonly siteHomeId = this.site.getSiteHomeId();
  protected readonly homeSlides = inject(CoreConfigConstants).values.carousel.map((path) =>
    this.textUtils.concatenatePaths(this.site.getURL(), path),
  );
  protected readonly dataLoaded = signal(false);
  protected readonly reading = new CoreReading(() => this.loadContent());
  protected readonly items = signal<readonly CoreSiteHomeItem[]>([]);

  private readonly sectionsLoaded = signal<readonly CoreCourseSectionRecord[]>([]);
  private readonly hasMainPart = signal(true);
  /** Id of the activity itself. */
  private readonly newsForum = signal<number | undefined>(undefined);

  protected readonly news = computed(() =>
    this.course.getSectionsModules(this.sectionsLoaded()).find((module) => this.isNews(module)),
  );
  protected readonly section = computed(() =>
    withContent(this.hasMainPart() ? this.sectionsLoaded().at(-1) : undefined),
  );
  /** What stands beside the main part. The news are not shown twice. */
  protected readonly block = computed(() => {
    const block = withContent(this.sectionsLoaded().at(this.hasMainPart() ? -2 : -1));
    return block && { ...block, modules: block.modules?.filter((module) => !this.isNews(module)) };
  });
  protected readonly hasContent = computed(
    () => this.items().length > 0 || this.sectionsLoaded().some((section) => this.helper.sectionHasContent(section)),
  );

  constructor() {
    const observer = inject(CoreEventsProvider).on(
      CoreCourseProvider.COMPLETION_CHANGED,
      ({ courseId }) => courseId === this.siteHomeId && void this.reading.catchUp(),
      this.site.getId(),
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await this.loadContent();
    this.dataLoaded.set(true);
  }

  protected async doRefresh(refresher: CoreRefresher): Promise<void> {
    const modules = this.course.getSectionsModules(this.sectionsLoaded());
    await Promise.allSettled([
      this.course.invalidateSections(this.siteHomeId),
      this.siteHome.invalidateNewsForum(this.siteHomeId),
      this.refreshConfig(),
      this.prefetchDelegate.invalidateModules(modules, this.siteHomeId),
    ]);
    await this.loadContent();
    refresher.complete();
  }

  protected async onCompletionChange(): Promise<void> {
    await this.course.renewCompletion(this.siteHomeId, this.site.getId());
  }

  /** Never fails. What was shown stays when the site cannot be read again. */
  private async loadContent(): Promise<void> {
    const { frontpageloggedin, numsections } = this.site.getStoredConfig() ?? { numsections: WITH_MAIN_PART };
    if (frontpageloggedin !== undefined) {
      this.items.set(readFrontPage(frontpageloggedin));
    }
    await this.latest(
      () => this.reading.knownFirst(() => Promise.all([this.contents.read(this.siteHomeId), this.findNewsForum()])),
      ([sections, newsForum]) => {
        this.reading.succeeded();
        this.hasMainPart.set(Number(numsections) > 0);
        this.newsForum.set(newsForum);
        this.sectionsLoaded.set(sections);
        this.course.logView(this.siteHomeId, this.site.getId()).catch(() => undefined);
      },
      (error) => this.reading.failed(error, 'core.course.couldnotloadsectioncontent'),
    );
  }

  /** Without an answer the forum stays where the site has it. */
  private async findNewsForum(): Promise<number | undefined> {
    const isWanted = this.items().includes('news');
    return isWanted
      ? this.siteHome.getNewsForum(this.siteHomeId).then(
          ({ id }) => id,
          () => undefined,
        )
      : undefined;
  }

  private async refreshConfig(): Promise<void> {
    await this.site.invalidateConfig();
    await this.sites.setSiteConfig(this.site, await this.site.getConfig());
  }

  private isNews({ modname, instance }: CoreCourseModuleRecord): boolean {
    return modname === 'forum' && instance === this.newsForum();
  }
}

function withContent(section?: CoreCourseSectionRecord): CoreCourseSectionRecord | undefined {
  return section?.hasContent ? section : undefined;
}
