import {
  DestroyRef,
  Directive,
  type OnDestroy,
  type OnInit,
  type Signal,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import type { Activity } from '@contract/common';
import { CoreLangProvider } from '@core/lang/lang.service';
import { whenPageShows } from '@core/navigation/page';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreTurns } from '@core/services/turns';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseHelperProvider } from './course-helper.service';
import type { CoreCourseModuleRecord } from './course.records';
import { CoreCourseProvider } from './course.service';
import { CoreModuleDownloads } from './module-downloads.service';
import { CoreCourseModulePrefetchDelegate } from './prefetch-delegate.service';

/** Icon and text of the menu's download entry. */
const DOWNLOAD_ENTRIES: { readonly [Status in CoreDownloadStatus]: readonly [icon: string, text: string] } = {
  [CoreConstants.NOT_ON_DEVICE]: ['cloud-download', 'core.download'],
  [CoreConstants.IN_PROGRESS]: ['spinner', 'core.downloading'],
  [CoreConstants.DOWNLOADED]: ['refresh', 'core.downloadagain'],
  [CoreConstants.STALE]: ['cloud-download', 'core.downloadnewversion'],
  [CoreConstants.NO_DOWNLOAD]: ['', ''],
};

/**
 * The main screen of an activity that shows content. A subclass says how its content is read and marked as stale:
 *
 *     export class AddonModPageIndexComponent extends CoreCourseResourceIndexBase {
 *       readonly component = AddonModPageProvider.COMPONENT;
 *       protected async fetchContent() { … }
 *       protected invalidateContent() { … }
 *       protected override logView() { … }
 *     }
 *
 * Its template begins with `<core-course-module-menu [activity]="this" />`, which puts the usual menu into the header.
 */
@Directive()
export abstract class CoreCourseResourceIndexBase implements OnInit, OnDestroy {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();
  /** The activity's record, each time that it was read. The page takes its name as the title. */
  readonly dataRetrieved = output<{ readonly name: string }>();

  /** Name under which the files of the activity are kept. */
  abstract readonly component: string;
  readonly componentId = computed(() => this.module().id);
  readonly externalUrl = computed(() => this.module().url);
  /** Site HTML. */
  readonly description = signal('');
  /** Files that belong to the description. */
  readonly attachments = signal<readonly CoreFileEntry[]>([]);
  readonly loaded = signal(false);
  /** For the `core-loading` of the template. */
  readonly reading = new CoreReading(() => this.loadContent(true, true));
  /** Whether the menu offers to read the activity again. */
  readonly canRefresh: Signal<boolean> = signal(true);
  readonly refreshIcon = signal('spinner');
  /** Empty when the activity cannot be downloaded. */
  readonly prefetchStatusIcon = signal('');
  /** Translation key. */
  readonly prefetchText = signal('');
  /** Bytes on the device. */
  readonly size = signal(0);

  /** Translation key of what is shown for a failure without a text of its own. */
  protected readonly fetchContentDefaultError: string = 'core.course.errorgetmodule';

  protected readonly courseProvider = inject(CoreCourseProvider);
  protected readonly destroyRef = inject(DestroyRef);
  protected readonly domUtils = inject(CoreDomUtilsProvider);
  protected readonly events = inject(CoreEventsProvider);
  protected readonly lang = inject(CoreLangProvider);
  protected readonly sites = inject(CoreSitesProvider);
  protected readonly textUtils = inject(CoreTextUtilsProvider);
  protected readonly siteId = this.sites.getCurrentSiteId();
  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly prefetchDelegate = inject(CoreCourseModulePrefetchDelegate);
  /** Each reading waits for the one before, so that they never mix on the screen. */
  private readonly turns = new CoreTurns();
  private isViewLogged = false;
  private readonly statusObserver = this.events.on(
    CoreModuleDownloads.MODULE_STATUS_CHANGED,
    ({ moduleId, component }) => {
      if (moduleId === this.module().id && component === this.component) {
        this.fillContextMenu().catch(() => undefined);
      }
    },
    this.siteId,
  );

  constructor() {
    whenPageShows(() => this.pageEntered());
  }

  ngOnInit(): void {
    void this.loadContent();
  }

  ngOnDestroy(): void {
    this.statusObserver.off();
  }

  /** For what must be done before anything is read. */
  protected async beforeFetch(sync: boolean, showErrors: boolean): Promise<void>;
  protected async beforeFetch(): Promise<void> {}

  /** Reads what the screen shows. Fails with the error to show. */
  protected abstract fetchContent(refresh: boolean): Promise<void>;

  /** The next reading asks the site for everything that the screen shows. */
  protected abstract invalidateContent(): Promise<void>;

  /** Tells the site that the user has seen the activity. One without it logs its view itself. */
  protected logView?(): Promise<void>;

  /** The page with the activity is on the screen. */
  protected pageEntered(): void {}

  /** Never fails: shows the user what went wrong. */
  loadContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    return this.turns.take(() => this.readContent(refresh, sync, showErrors));
  }

  /** For the pull-to-refresh, and for entries of the menu, which hand over `done` to close it. */
  async doRefresh(refresher?: CoreRefresher, done?: () => void, showErrors = false): Promise<void> {
    this.showWork();
    this.reading.openAgain();
    await this.invalidateContent().catch(() => undefined);
    await this.loadContent(true, true, showErrors);
    refresher?.complete();
    done?.();
  }

  /** Reads again behind the loading placeholder. */
  async showLoadingAndFetch(refresh = false, showErrors = false): Promise<void> {
    this.loaded.set(false);
    this.showWork();
    await this.loadContent(refresh, false, showErrors);
  }

  expandDescription(): void {
    const title = this.lang.instant('core.description');
    const content = [this.description(), this.component, this.componentId(), this.attachments()] as const;
    void this.textUtils.expandText(title, ...content);
  }

  async prefetch(done?: () => void): Promise<void> {
    if (this.prefetchStatusIcon() === 'spinner') {
      return;
    }
    // The site may take its time to say how large the activity is.
    this.prefetchStatusIcon.set('spinner');
    try {
      await this.courseHelper.confirmAndPrefetchModule(this.module(), this.courseId());
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
    this.fillContextMenu().catch(() => undefined);
    done?.();
  }

  async removeFiles(): Promise<void> {
    if (await this.domUtils.confirmLoss('core.course.confirmdeletemodulefiles', 'core.delete')) {
      await this.prefetchDelegate.removeModuleFiles(this.module(), this.courseId(), this.siteId);
    }
  }

  /**
   * What shows is read anew, and a long list stays as far as the user has read it. What waits leaves first: else it would
   * stand beside what the site has of it already.
   */
  protected renew(): Promise<void> {
    return this.loadContent(false, true);
  }

  /** Shows the title and the description, unless the user has left while they came. */
  protected describe(record: Partial<Pick<Activity, 'intro'>> & { name: string; description?: string }): void {
    if (!this.destroyRef.destroyed) {
      this.description.set(record.intro || record.description || '');
      this.dataRetrieved.emit(record);
    }
  }

  /** Runs after each reading that succeeded, unless the user has left meanwhile. */
  protected contentShown(): void {
    void this.logFirstView();
  }

  /** Shows how much of the activity is on the device. */
  protected async fillContextMenu(): Promise<void> {
    const module = this.module();
    const status = await this.prefetchDelegate.getModuleStatus(module, this.courseId(), this.siteId);
    const [icon, text] = DOWNLOAD_ENTRIES[status];
    this.prefetchStatusIcon.set(icon);
    this.prefetchText.set(text);
    this.size.set(await this.prefetchDelegate.getStoredSize(module, this.siteId));
  }

  /** The menu shows that the activity is being read. */
  protected showWork(): void {
    this.refreshIcon.set('spinner');
  }

  protected showWorkDone(): void {
    this.refreshIcon.set('refresh');
  }

  private async readContent(refresh: boolean, sync: boolean, showErrors: boolean): Promise<void> {
    try {
      await this.beforeFetch(sync, showErrors);
      await this.reading.knownFirst(
        () => this.fetchContent(refresh),
        () => this.renew(),
      );
      // The site may take its time to say what has changed.
      this.fillContextMenu().catch(() => undefined);
      if (!this.destroyRef.destroyed) {
        this.reading.succeeded();
        this.contentShown();
      }
    } catch (error) {
      if (!this.destroyRef.destroyed) {
        this.reading.failed(error, this.fetchContentDefaultError);
      }
    }
    this.loaded.set(true);
    this.showWorkDone();
  }

  /** Once for a visit. What the site did not hear of cannot have completed the activity. */
  private async logFirstView(): Promise<void> {
    if (this.isViewLogged || !this.logView) {
      return;
    }
    this.isViewLogged = true;
    try {
      await this.logView();
      await this.courseProvider.checkModuleCompletion(this.courseId(), this.module().completionstatus, this.siteId);
    } catch {
      this.isViewLogged = false;
    }
  }
}
