import { Component, computed, inject, signal } from '@angular/core';
import type { Sco, Scorm, ScormFunctions } from '@contract/scorm';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreConstants, type CoreDownloadStatus } from '@core/services/constants';
import { IonButton } from '@ionic/angular/ion-button';
import {
  MODEBROWSE,
  MODENORMAL,
  countAttemptsLeft,
  determineAttemptAndMode,
  listAttempts,
  makeToc,
} from '../scorm-rules';
import { AddonModScormSyncProvider } from '../scorm-sync.service';
import type { AddonModScormAttemptCount, AddonModScormSnapshot } from '../scorm.records';
import { AddonModScormProvider, takeSnapshot } from '../scorm.service';
import { AddonModScormTocComponent } from '../toc/toc';

const VERSION = 'SCORM_1.2';
const GRADE_METHODS: { readonly [Method in Scorm['grademethod']]: string } = {
  highest: 'addon.mod_scorm.gradehighest',
  average: 'addon.mod_scorm.gradeaverage',
  sum: 'addon.mod_scorm.gradesum',
  scoes: 'addon.mod_scorm.gradescoes',
};
const STATUS_MESSAGES: { readonly [Status in CoreDownloadStatus]?: string } = {
  [CoreConstants.NOT_ON_DEVICE]: 'addon.mod_scorm.scormstatusnotdownloaded',
  [CoreConstants.STALE]: 'addon.mod_scorm.scormstatusoutdated',
};

/** The attempts and the contents of a package, and the way into it. */
@Component({
  selector: 'addon-mod-scorm-index',
  imports: [
    AddonModScormTocComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreDateFormatPipe,
    CoreIconComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreProgressBarComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModScormIndexComponent extends CoreCourseActivityIndexBase {
  readonly component = AddonModScormProvider.COMPONENT;
  protected readonly syncService = inject(AddonModScormSyncProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_scorm.errorgetscorm';
  protected readonly MODEBROWSE = MODEBROWSE;
  protected readonly MODENORMAL = MODENORMAL;

  private readonly downloads = inject(CoreCourseModulePrefetchDelegate);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly scorms = inject(AddonModScormProvider);

  protected readonly scorm = signal<Scorm | undefined>(undefined);
  private readonly count = signal<AddonModScormAttemptCount>({ online: [], offline: [], grade: -1 });
  protected readonly attempts = computed(() => listAttempts(this.count()));
  protected readonly shownAttempts = computed(() => {
    const { displayattemptstatus, maxattempt } = this.scorm()!;
    const unsent = this.count().offline.filter(({ isSent }) => !isSent);
    const attempts = this.attempts().map((attempt) => {
      const stored = unsent.find(({ number }) => number === attempt.number);
      const isTooMuch = !!stored && !!maxattempt && attempt.number > maxattempt;
      return { ...attempt, isHere: !!stored, isTooMuch, isLeaving: !!stored && !stored.isRefused };
    });
    return attempts.filter(({ isHere }) => isHere || displayattemptstatus);
  });
  protected readonly grade = computed(() => this.count().grade);
  protected readonly attemptsLeft = computed(() => countAttemptsLeft(this.scorm()!, this.attempts()));
  protected readonly incomplete = computed(() => this.attempts().at(-1)?.incomplete ?? false);
  protected readonly gradeMethod = computed(() => GRADE_METHODS[this.scorm()!.grademethod]);
  protected readonly syncTime = signal(0);

  protected readonly organizations = signal<ScormFunctions['mod_scorm_get_scos']['answer']['organizations']>([]);
  protected readonly currentOrganization = signal('');
  private readonly scos = signal<readonly Sco[]>([]);
  private readonly snapshot = signal<AddonModScormSnapshot>({});
  protected readonly toc = computed(() => makeToc(this.scos(), this.currentOrganization(), this.snapshot()));
  protected readonly attemptToContinue = signal<number | undefined>(undefined);

  protected readonly mode = signal(MODENORMAL);
  protected readonly newAttempt = signal(false);
  /** Translation key: why the package cannot be played here. */
  protected readonly errorMessage = computed(() =>
    this.scorm()?.version === VERSION ? '' : 'addon.mod_scorm.errorinvalidversion',
  );
  protected readonly mayOpen = computed(
    () => !this.errorMessage() && (!this.scorm()!.lastattemptlock || this.attemptsLeft() > 0),
  );
  /** Translation key: what opening the package begins with. */
  protected readonly statusMessage = signal<string | undefined>(undefined);
  /** How much of the package is here, while it is downloaded. */
  protected readonly percentage = signal<number | undefined>(undefined);
  private played?: Promise<void>;

  protected readonly open = action(async (scoId?: number) => {
    try {
      await this.download();
      const scorm = await this.scorms.getScorm(this.courseId(), this.module().id);
      await this.nav.push('AddonModScormPlayerPage', {
        scorm,
        mode: this.mode(),
        newAttempt: this.newAttempt(),
        organizationId: this.currentOrganization(),
        scoId,
      });
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  });

  protected override pageEntered(): void {
    const played = this.syncService.played.get(this.module().instance);
    if (played && played !== this.played) {
      this.played = played;
      this.newAttempt.set(false);
      void played.then(() => (this.destroyRef.destroyed ? undefined : this.showPlayed()));
    }
  }

  protected async fetchContent(): Promise<void> {
    const { id: moduleId, instance } = this.module();
    // What is asked for side by side is here once it is needed.
    const [scorm] = await Promise.all([
      this.scorms.getScorm(this.courseId(), moduleId),
      this.scorms.getAttempts(instance),
      this.scorms.getScos(instance),
    ]);
    const [count, { organizations, scos }, syncTime] = await Promise.all([
      this.scorms.getAttemptCount(scorm),
      this.scorms.getScos(scorm.id),
      this.syncService.getSyncTime(scorm.id, this.siteId),
    ]);
    const shown = { mode: MODENORMAL, newAttempt: false };
    const place = determineAttemptAndMode({ ...scorm, forcenewattempt: false }, listAttempts(count), shown);
    const data = await (place.isNew
      ? this.scorms.getNewUserData(scorm.id)
      : this.scorms.getScormUserData(scorm.id, place.attempt));
    this.scorm.set(scorm);
    this.count.set(count);
    this.organizations.set(organizations);
    this.scos.set(scos);
    this.snapshot.set(takeSnapshot(data));
    this.attemptToContinue.set(place.attemptToContinue);
    this.currentOrganization.update((current) => current || (organizations.at(0)?.identifier ?? ''));
    this.syncTime.set(syncTime);
    this.describe(scorm);
  }

  protected override async fillContextMenu(): Promise<void> {
    await super.fillContextMenu();
    this.statusMessage.set(STATUS_MESSAGES[await this.downloads.getModuleStatus(this.module(), this.courseId())]);
  }

  protected async invalidateContent(): Promise<void> {
    await this.scorms.invalidateContent(this.courseId(), this.module().instance);
  }

  protected override logView(): Promise<void> {
    return this.scorms.logView(this.module().instance);
  }

  protected getSyncId(): number {
    return this.module().instance;
  }

  /** First as this device knows it, since the site may take its time. */
  private async showPlayed(): Promise<void> {
    const scorm = this.scorm();
    const offline = scorm ? await this.scorms.getOfflineAttempts(scorm, this.scos()) : [];
    const last = offline.at(-1);
    if (last) {
      this.count.update((count) => ({ ...count, offline }));
      this.snapshot.set(last.snapshot);
    }
    await this.loadContent(false, true);
  }

  /** A package that has changed has another address, which the site tells before the status does. */
  private async isHere(): Promise<boolean> {
    const { packageurl } = await this.scorms.getScorm(this.courseId(), this.module().id);
    return this.filepool.getPackageDirUrlByUrl(this.siteId, packageurl).then(
      () => true,
      () => false,
    );
  }

  /** Without the site an older package will do. */
  private async download(): Promise<void> {
    const status = await this.downloads.getModuleStatus(this.module(), this.courseId());
    const isGood = status === CoreConstants.DOWNLOADED || (status === CoreConstants.STALE && !this.isOnline());
    if (isGood && (await this.isHere())) {
      return;
    }
    this.percentage.set(0);
    const progress = this.filepool.onItemProgress(this.siteId, this.component, this.componentId(), (done = 1) =>
      this.percentage.set(Math.round(done * 100)),
    );
    try {
      await this.helper.confirmAndPrefetchModule(this.module(), this.courseId());
    } finally {
      progress.off();
      this.percentage.set(undefined);
    }
  }
}
