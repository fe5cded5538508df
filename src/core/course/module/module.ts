/*
 * Runs one activity's row: it opens the activity on a tap, starts its download and follows its
 * download status. What the handler put into `handlerData` decides whether the row can be tapped
 * and whether it has a download button. The status is read once when watching begins and after
 * each download, and events of the same site keep it current in between. Buttons and spinner are
 * derived from that one signal, so code that changes the status need not touch them.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, output, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreCourseHelperProvider } from '../course-helper.service';
import type { CoreCourseModuleRecord } from '../course.records';
import { CoreModuleDownloads, type CoreModuleStatusChange } from '../module-downloads.service';
import type { CoreCourseModuleDisplayButton } from '../module.records';
import { CoreCourseModulePrefetchDelegate } from '../prefetch-delegate.service';
import { CoreCourseModuleCompletionComponent } from './module-completion';

/** In pixels. A tap shows the rest. */
const DESCRIPTION_HEIGHT = 80;

/** The row of an activity on a course page. Plain elements, since a course can have thousands. */
@Component({
  selector: 'core-course-module',
  // Each row that is added would look through all the others.
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CoreCourseModuleCompletionComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreTranslatePipe,
    IonSpinner,
  ],
  templateUrl: './module.html',
  styleUrl: './module.scss',
  host: { '(click)': 'moduleClicked($event)' },
})
export class CoreCourseModuleComponent {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();
  readonly downloadEnabled = input(false);
  /** The user has ticked the activity, or taken the mark away. */
  readonly completionChanged = output<void>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly navCtrl = inject(CoreNavController);
  private readonly prefetchDelegate = inject(CoreCourseModulePrefetchDelegate);
  /**
   * Fixed when the row is created, so that readings and events stay with this account even if
   * another site becomes the current one.
   */
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly status = signal<CoreDownloadStatus | undefined>(undefined);

  protected readonly keepFromRow = keepFromRow;
  protected readonly descriptionHeight = DESCRIPTION_HEIGHT;
  protected readonly data = computed(() => this.module().handlerData);
  /**
   * Only an explicit false closes the row; a module without the field counts as open.
   */
  protected readonly isOpen = computed(() => this.module().uservisible !== false);
  protected readonly isTappable = computed(() => this.isOpen() && this.data()?.action !== undefined);
  private readonly canDownload = computed(() => this.downloadEnabled() && this.data()?.showDownloadButton);
  /**
   * Until the first reading has arrived the status is undefined, so neither this button nor the
   * refresh button shows.
   */
  protected readonly showDownload = computed(() => this.canDownload() && this.status() === CoreConstants.NOT_ON_DEVICE);
  protected readonly showRefresh = computed(() => this.canDownload() && this.status() === CoreConstants.STALE);
  /**
   * Two sources can turn the spinner on: a running download, where downloads are enabled, or the
   * handler's own signal, which works without them.
   */
  protected readonly spinner = computed(
    () => (this.canDownload() && this.status() === CoreConstants.IN_PROGRESS) || (this.data()?.spinner?.() ?? false),
  );

  constructor() {
    // Runs again when the module, the course id or the download setting changes, because
    // `watchStatus` reads those signals before its first wait. The cleanup takes the old observer
    // off first, so a row that gets another module does not keep listening for the former one.
    effect((onCleanup) => {
      // A handler with `updateStatus` wants the status even where the row offers no download.
      if (this.canDownload() || this.data()?.updateStatus) {
        const observer = this.watchStatus(this.module().id);
        onCleanup(() => observer.off());
      } else {
        this.status.set(undefined);
      }
    });
  }

  protected readonly moduleClicked = action(async (event: Event) => {
    // A control inside the row can claim a click with `preventDefault`, and the row then does not
    // open.
    if (!event.defaultPrevented && this.isTappable()) {
      await this.data()?.action?.(event, this.navCtrl, this.module(), this.courseId());
    }
  });

  protected readonly buttonClicked = action((event: Event, button: CoreCourseModuleDisplayButton) =>
    button.action(event, this.navCtrl, this.module(), this.courseId()),
  );

  protected readonly download = action(async () => {
    // The site may take its time to say how large the activity is.
    this.status.set(CoreConstants.IN_PROGRESS);
    // A failure ends in a dialog that is not awaited, so the reading below follows at once.
    try {
      await this.helper.confirmAndPrefetchModule(this.module(), this.courseId());
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
    // Runs after success and failure alike. It replaces the IN_PROGRESS set above, without which
    // the spinner could stay on after a failure.
    await this.readStatus();
  });

  private watchStatus(id: number): { off(): void } {
    // The event is sent for the whole site, so each row picks out its own id.
    const changed = ({ moduleId, status }: CoreModuleStatusChange) => {
      if (moduleId === id) {
        this.updateStatus(status);
      }
    };
    // Not awaited: the observer is in place before the answer arrives, so a change during the
    // reading is heard too.
    void this.readStatus();
    return this.events.on(CoreModuleDownloads.MODULE_STATUS_CHANGED, changed, this.siteId);
  }

  /** An account that was left meanwhile has no status. */
  private async readStatus(): Promise<void> {
    const reading = this.prefetchDelegate.getModuleStatus(this.module(), this.courseId(), this.siteId);
    // A failed reading becomes NO_DOWNLOAD, so callers that do not await it leave no unhandled
    // rejection.
    this.updateStatus(await reading.catch(() => CoreConstants.NO_DOWNLOAD));
  }

  /**
   * The single way for readings and events, so that the handler hears the same status that the row
   * shows. The IN_PROGRESS set by `download` bypasses it and stays within the row.
   */
  private updateStatus(status: CoreDownloadStatus): void {
    this.status.set(status);
    this.data()?.updateStatus?.(status);
  }
}

/**
 * For controls within the row: stopping the event keeps it from the host's listener, and
 * `preventDefault` marks it for the test in `moduleClicked`. It also cancels what the browser
 * would do on the click.
 */
function keepFromRow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
