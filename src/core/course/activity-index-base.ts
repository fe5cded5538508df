import { Directive, ElementRef, type OnDestroy, type OnInit, computed, inject, signal } from '@angular/core';
import { CorePage } from '@core/navigation/page';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreCourseResourceIndexBase } from './resource-index-base';

/**
 * The main screen of an activity in which the user acts, also without a network. Besides what the base asks for, a
 * subclass says how its stored work is sent. Its `fetchContent` calls `syncActivity` when it is asked to synchronise, and
 * sets `hasOffline`.
 */
@Directive()
export abstract class CoreCourseActivityIndexBase<SyncResult = unknown, SyncEvent = object>
  extends CoreCourseResourceIndexBase
  implements OnInit, OnDestroy
{
  /** Type of the activity, such as "choice". */
  protected abstract readonly moduleType: string;
  /** What the user calls it. */
  readonly moduleName = computed(() => this.courseProvider.translateModuleName(this.moduleType));
  /** Whether work on the device waits to be sent. */
  readonly hasOffline = signal(false);
  readonly isOnline = computed(() => this.app.isOnline());
  readonly syncIcon = signal('spinner');
  readonly isCurrentView = inject(CorePage).visible;

  /** Event of the synchronisation service after it has sent work by itself. */
  protected abstract readonly syncEventName: string;

  private readonly app = inject(CoreAppProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private syncObserver?: { off(): void };

  override ngOnInit(): void {
    this.syncObserver = this.events.on<SyncEvent>(
      this.syncEventName,
      (event) => void this.synchronised(event),
      this.siteId,
    );
    void this.loadContent(false, true);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.syncObserver?.off();
  }

  /** Sends the stored work of this activity. */
  protected abstract sync(): Promise<SyncResult>;

  /** Whether that changed what the site holds, so that the screen has to be read again. */
  protected abstract hasSyncSucceed(result: SyncResult): boolean;

  /** Whether such an event concerns this activity. */
  protected abstract isRefreshSyncNeeded(event: SyncEvent): boolean;

  /** Shows what the site refused of the stored work, unless the user has seen it already. */
  protected abstract showSyncWarnings(): Promise<void>;

  /** Answers whether the screen has to be read again. A failure is shown only when the user asked for the run. */
  protected async syncActivity(showErrors: boolean): Promise<boolean> {
    try {
      return this.hasSyncSucceed(await this.sync());
    } catch (error) {
      if (showErrors) {
        void this.domUtils.showErrorModalDefault(error, 'core.errorsync', true);
      }
      return false;
    }
  }

  protected override contentShown(): void {
    super.contentShown();
    void this.showSyncWarnings();
  }

  protected override showWork(): void {
    super.showWork();
    this.syncIcon.set('spinner');
  }

  protected override showWorkDone(): void {
    super.showWorkDone();
    this.syncIcon.set('sync');
  }

  private async synchronised(event: SyncEvent): Promise<void> {
    if (this.isRefreshSyncNeeded(event)) {
      this.loaded.set(false);
      // The page around the activity holds it as its content, so it cannot be injected.
      void this.element.closest('ion-content')?.scrollToTop();
      // Stored answers do not know what was sent.
      await this.invalidateContent().catch(() => undefined);
      await this.showLoadingAndFetch();
    }
  }
}
