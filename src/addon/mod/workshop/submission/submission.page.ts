import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { CoreAutoSynced } from '@core/sync/offline-sync';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModWorkshopSubmissionSync } from '../submission-sync.service';
import { AddonModWorkshopHelperProvider } from '../workshop-helper.service';
import {
  AUTO_SYNCED,
  type AddonModWorkshopAccessInfo,
  type AddonModWorkshopRecord,
  type AddonModWorkshopSubmissionChangedData,
  type AddonModWorkshopSubmissionRecord,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopSubmissionComponent } from './submission';

const { SUBMISSION_CHANGED } = AddonModWorkshopProvider;

interface ShownSubmission {
  readonly workshop: AddonModWorkshopRecord;
  readonly access: AddonModWorkshopAccessInfo;
  /** With what waits on the device. */
  readonly submission: AddonModWorkshopSubmissionRecord;
}

/** A submission with what its author can do with it. */
@Component({
  selector: 'page-addon-mod-workshop-submission-page',
  imports: [
    AddonModWorkshopSubmissionComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <ion-content>
      <core-refresher [disabled]="!loaded()" (pulled)="refreshSubmission($event)" />
      <core-loading class="core-loading-center" [hideUntil]="loaded()" [reading]="reading">
        @if (shown(); as shown) {
          <div class="core-column">
            <addon-mod-workshop-submission
              [submission]="shown.submission"
              [workshop]="shown.workshop"
              [access]="shown.access"
            />
            @if (canEdit()) {
              <div class="core-actions">
                @if (shown.submission.deleted) {
                  <ion-button
                    fill="outline"
                    [disabled]="undoDeleteSubmission.running()"
                    (click)="undoDeleteSubmission()"
                  >
                    <core-icon slot="start" name="undo" />{{ 'core.restore' | translate }}
                  </ion-button>
                } @else {
                  <ion-button (click)="editSubmission()">
                    <core-icon slot="start" name="create" />{{ 'addon.mod_workshop.editsubmission' | translate }}
                  </ion-button>
                  <ion-button
                    fill="clear"
                    color="danger"
                    [disabled]="deleteSubmission.running()"
                    (click)="deleteSubmission()"
                  >
                    <core-icon slot="start" name="trash" />{{ 'addon.mod_workshop.deletesubmission' | translate }}
                  </ion-button>
                }
              </div>
            }
          </div>
        }
      </core-loading>
    </ion-content>
  `,
})
export class AddonModWorkshopSubmissionPage implements OnInit {
  readonly moduleId = input.required<number>();
  readonly courseId = input.required<number>();
  /** 0: the user's own one, which the site does not have yet. */
  readonly submissionId = input.required<number>();

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(AddonModWorkshopHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly submissionSync = inject(AddonModWorkshopSubmissionSync);
  private readonly workshops = inject(AddonModWorkshopProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly userId = this.sites.getCurrentSiteUserId();
  private isDestroyed = false;

  protected readonly reading = new CoreReading(() => this.fetchSubmission());
  protected readonly loaded = signal(false);
  protected readonly shown = signal<ShownSubmission | undefined>(undefined);
  protected readonly title = computed(() => this.shown()?.workshop.name ?? '');
  protected readonly canEdit = computed(() => {
    const { submission, access } = this.shown()!;
    return submission.authorid === this.userId && access.modifyingsubmissionallowed;
  });

  constructor() {
    const reload = ({ id }: CoreAutoSynced) => id === this.shown()?.workshop.id && void this.fetchSubmission();
    const change = ({ workshopId: id }: AddonModWorkshopSubmissionChangedData) => reload({ id });
    const observers = [
      this.events.on<CoreAutoSynced>(AUTO_SYNCED, reload, this.siteId),
      this.events.on<AddonModWorkshopSubmissionChangedData>(SUBMISSION_CHANGED, change, this.siteId),
    ];
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      observers.forEach((observer) => observer.off());
    });
  }

  async ngOnInit(): Promise<void> {
    await this.fetchSubmission();
    this.loaded.set(true);
  }

  protected async refreshSubmission(refresher: CoreRefresher): Promise<void> {
    await this.workshops.invalidateContent(this.siteId);
    await this.fetchSubmission();
    refresher.complete();
  }

  protected readonly editSubmission = action(() =>
    this.nav.push('AddonModWorkshopEditSubmissionPage', { moduleId: this.moduleId(), courseId: this.courseId() }),
  );

  protected readonly deleteSubmission = action(async () => {
    const { workshop, submission } = this.shown()!;
    if (await this.domUtils.confirmLoss('addon.mod_workshop.submissiondeleteconfirm', 'core.delete')) {
      await this.change(() => this.submissionSync.deleteSubmission(workshop, submission, this.siteId));
    }
  });

  protected readonly undoDeleteSubmission = action(() =>
    this.change(() => this.submissionSync.undoDeleteSubmission(this.shown()!.workshop.id, this.siteId)),
  );

  /** Every page that shows the submission hears of it, this one too. */
  private async change(work: () => Promise<unknown>): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await work();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_workshop.errorsave', true);
    } finally {
      loading.dismiss();
    }
    const change: AddonModWorkshopSubmissionChangedData = { workshopId: this.shown()!.workshop.id };
    this.events.trigger(SUBMISSION_CHANGED, change, this.siteId);
  }

  private async fetchSubmission(): Promise<void> {
    try {
      const workshop = await this.workshops.getWorkshop(this.courseId(), this.moduleId(), this.siteId);
      const access = await this.workshops.getAccess(workshop.id, this.siteId);
      const submission = await this.findSubmission(workshop);
      if (submission) {
        this.shown.set({ workshop, access, submission });
        this.reading.succeeded();
      } else if (!this.isDestroyed) {
        await this.courseHelper.returnToModule(this.page, this.moduleId(), this.siteId, this.courseId());
      }
    } catch (error) {
      if (!this.isDestroyed) {
        this.reading.failed(error, 'addon.mod_workshop.errorgetsubmission');
      }
    }
  }

  /** Nothing once the user's own one was deleted. */
  private async findSubmission(
    workshop: AddonModWorkshopRecord,
  ): Promise<AddonModWorkshopSubmissionRecord | undefined> {
    const own = await this.helper.getUserSubmission(workshop, this.siteId);
    const isOwn = !this.submissionId() || this.shown()?.submission.authorid === this.userId;
    if (isOwn || own?.id === this.submissionId()) {
      return own;
    }
    const submission = await this.workshops.getSubmission(this.submissionId(), this.siteId);
    return (await this.helper.addPeople([submission], this.courseId(), this.siteId))[0];
  }
}
