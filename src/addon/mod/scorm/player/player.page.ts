import { Component, DestroyRef, type OnInit, computed, effect, inject, input, signal } from '@angular/core';
import type { Sco, Scorm } from '@contract/scorm';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import type { CoreFramedPage } from '@core/course/content/module-packages.service';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CorePopovers } from '@core/navigation/popovers.service';
import type { CorePackageObject } from '@core/packages/package.records';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreReading } from '@core/services/reading';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TabOwner } from '@platform/tab-owner';
import { ERROR_STRINGS, RUNTIME_ELEMENTS } from '../runtime-elements';
import { type AddonModScormRuntimeData, type AddonModScormSaved, createRuntimeModel } from '../runtime-model';
import {
  type AddonModScormPlace,
  MODENORMAL,
  MODEREVIEW,
  START_TIME,
  determineAttemptAndMode,
  getFirstSco,
  getNextScoFromToc,
  getPreviousScoFromToc,
  listAttempts,
  makeToc,
} from '../scorm-rules';
import { AddonModScormSyncProvider } from '../scorm-sync.service';
import type {
  AddonModScormOfflineAttempt,
  AddonModScormSavedPart,
  AddonModScormTocEntry,
  AddonModScormUserData,
} from '../scorm.records';
import { AddonModScormProvider, mergeValues, takeSnapshot } from '../scorm.service';
import { AddonModScormPlayedAttempt } from './played-attempt';
import { LONGEST_VALUE, MOST_SAVED, measureSaved, readSaved } from './read-saved';

/** Milliseconds in which the last values of a package come when its page is left. */
const LAST_VALUES = 500;

/** Plays one attempt of a package, one part at a time. */
@Component({
  selector: 'page-addon-mod-scorm-player',
  imports: [
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreIframeComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNavigationBarComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './player.page.html',
  styleUrl: './player.page.scss',
})
export class AddonModScormPlayerPage implements OnInit {
  readonly scorm = input.required<Scorm>();
  readonly mode = input(MODENORMAL);
  readonly newAttempt = input(false);
  readonly organizationId = input('');
  /** The part to begin with. */
  readonly scoId = input<number>();
  /** The attempt that was being played before a reload. */
  readonly attempt = input<number>();
  /** A reload finds under it what a part said in its last moment. */
  readonly visit = input<string>(crypto.randomUUID());

  private readonly clock = inject(CoreSiteClock);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly filepool = inject(CoreFilepoolProvider);
  private readonly forms = inject(CoreSyncProvider).forms;
  private readonly page = inject(CorePage);
  private readonly popovers = inject(CorePopovers);
  private readonly scorms = inject(AddonModScormProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModScormSyncProvider);
  private readonly siteId = this.sites.getCurrentSiteId();

  protected readonly loaded = signal(false);
  protected readonly reading = new CoreReading(
    () => this.start(),
    () => this.mode() === MODENORMAL && !this.attempt(),
  );
  protected readonly frame = signal<CoreFramedPage | undefined>(undefined);
  private readonly currentSco = signal<number | undefined>(undefined);
  private readonly scos = signal<readonly Sco[]>([]);
  private readonly row = signal<AddonModScormOfflineAttempt | undefined>(undefined);
  protected readonly toc = computed(() => makeToc(this.scos(), this.organizationId(), this.row()?.snapshot ?? {}));
  protected readonly previousSco = computed(() => getPreviousScoFromToc(this.toc(), this.currentSco()!));
  protected readonly nextSco = computed(() => getNextScoFromToc(this.toc(), this.currentSco()!));

  /** A part of the page up to 100, else pixels. 0 is no wish. */
  protected readonly toSize = (size: number) => (size && size <= 100 ? `${size}%` : size);

  private place!: AddonModScormPlace;
  private userData: AddonModScormUserData = {};
  private folder = '';
  private played?: AddonModScormPlayedAttempt;
  /** Its last values may still be coming. */
  private playedBefore?: Promise<void>;
  private release?: () => void;

  constructor() {
    const { state } = inject(TabOwner);
    // What a part says here from then on is older than what its user does there.
    effect(() => state() === 'elsewhere' && this.page.keepParams({ visit: undefined }));
  }

  /** One that is played under another tab goes on there. */
  ngOnInit(): void {
    const name = `${this.siteId} ${AddonModScormProvider.COMPONENT} ${this.scorm().id}`;
    const other = this.forms.get(name);
    if (other) {
      void this.page.giveWayTo(other);
      return;
    }
    this.forms.set(name, this.page);
    this.playedBefore = this.sync.played.get(this.scorm().id);
    const played = new Promise<void>((resolve) => {
      this.destroyRef.onDestroy(() => {
        this.forms.forEach((page, form) => page === this.page && this.forms.delete(form));
        setTimeout(() => resolve(this.end()), LAST_VALUES);
      });
    });
    this.sync.notePlayed(this.scorm().id, played);
    const listening = new AbortController();
    addEventListener('pagehide', () => this.played?.end(), listening);
    void played.then(() => listening.abort());
    void this.start();
  }

  protected readonly openToc = action(async (event: Event) => {
    const { mode, attemptToContinue } = this.place;
    const entry = await this.popovers.open<AddonModScormTocEntry>(
      () => import('../toc/toc-popover').then((m) => m.AddonModScormTocPopoverComponent),
      { toc: this.toc(), current: this.currentSco(), mode, attemptToContinue },
      event,
    );
    if (entry) {
      this.loadSco(entry);
    }
  });

  protected loadSco({ id, launch }: AddonModScormTocEntry): void {
    if (id === this.currentSco()) {
      return;
    }
    const src = new URL(launch!, `${this.folder}/`).href;
    this.currentSco.set(id);
    // What waits of the attempt leads here.
    this.forms.set(`${this.siteId} ${this.sync.store.nameRow(this.row()!)}`, this.page);
    const attempt = this.place.mode === MODEREVIEW ? undefined : this.place.attempt;
    this.page.keepParams({ newAttempt: false, scoId: id, attempt, visit: this.visit() });
    if (!this.row()!.snapshot[id]?.[START_TIME]) {
      this.save({ scoid: id, tracks: [{ element: START_TIME, value: String(this.clock.timestamp()) }] });
    }
    this.frame.set({ src, package: { folder: this.folder, objects: [this.createModel(id)] } });
  }

  private async start(): Promise<void> {
    try {
      await this.reading.newOnly(() => this.read());
      this.reading.succeeded();
      const first = this.toc().find(({ id }) => id === this.scoId()) ?? getFirstSco(this.toc());
      if (first && !this.destroyRef.destroyed) {
        this.loadSco(first);
      }
    } catch (error) {
      this.reading.failed(error, 'addon.mod_scorm.errorgetscorm');
    }
    this.loaded.set(true);
  }

  /** The attempt goes on from what the site has now, whichever device that came from. */
  private async read(): Promise<void> {
    const { id: scormid, packageurl } = this.scorm();
    await this.playedBefore;
    if ((await this.sync.getStored(scormid)).length || (await this.sync.getDrafts(scormid)).length) {
      await this.sync.syncStored(scormid).catch(() => undefined);
    }
    if (this.destroyRef.destroyed) {
      return;
    }
    this.release ??= this.sync.hold(scormid);
    // One may have begun since the network came back.
    await this.sync.waitForSync(scormid);
    await this.scorms.invalidateAllScormData(scormid);
    const [{ scos }, folder] = await Promise.all([
      this.scorms.getScos(scormid),
      this.filepool.getPackageDirUrlByUrl(this.siteId, packageurl),
      this.findAttempt(),
    ]);
    this.folder = folder;
    this.scos.set(scos);
  }

  private async findAttempt(): Promise<void> {
    const { id: scormid, course: courseid, name } = this.scorm();
    const count = await this.scorms.getAttemptCount(this.scorm());
    this.place = determineAttemptAndMode(this.scorm(), listAttempts(count), {
      mode: this.mode(),
      newAttempt: this.newAttempt(),
      attempt: this.attempt(),
    });
    const { attempt, isNew } = this.place;
    const stored = (await this.sync.getStored(scormid)).find((row) => row.attempt === attempt);
    this.userData = await (isNew
      ? this.scorms.getNewUserData(scormid)
      : this.scorms.getScormUserData(scormid, attempt));
    const row = {
      scormid,
      userid: this.sites.getCurrentSiteUserId(),
      attempt,
      courseid,
      name,
      isnew: stored?.isnew ?? !count.online.some(({ number }) => number === attempt),
      snapshot: takeSnapshot(this.userData),
      known: stored ? stored.known : takeSnapshot(isNew ? {} : this.userData),
      timecreated: stored?.timecreated ?? Date.now(),
      timemodified: Date.now(),
    };
    this.row.set(row);
    const fail = (error: unknown) => this.goOffline(error);
    this.played = new AddonModScormPlayedAttempt(row, this.sync, this.siteId, fail, !!stored);
  }

  private createModel(scoid: number): CorePackageObject<AddonModScormRuntimeData> {
    const { auto, autocommit } = this.scorm();
    const data = mergeValues(this.userData, this.row()!.snapshot)[scoid];
    return {
      name: 'API',
      create: createRuntimeModel,
      data: {
        elements: RUNTIME_ELEMENTS,
        errors: ERROR_STRINGS,
        mode: this.place.mode,
        auto: auto === 1,
        autocommit,
        visit: `${this.visit()} ${scoid}`,
        longestValue: LONGEST_VALUE,
        room: MOST_SAVED - measureSaved({ ...this.row()!.snapshot, [scoid]: {} }),
        ...data,
      },
      onMessage: (message) => this.take(scoid, readSaved(message)),
    };
  }

  /** Values of a part may come when another one is shown already, or none. */
  private take(scoid: number, { tracks, launch, isDraft }: AddonModScormSaved): boolean {
    if (!this.save({ scoid, tracks }, isDraft)) {
      return false;
    }
    const wanted = launch === 'next' ? this.nextSco() : this.previousSco();
    if (launch && wanted && scoid === this.currentSco() && !this.destroyRef.destroyed) {
      this.loadSco(wanted);
    }
    return true;
  }

  /**
   * A finished attempt stays as it is. Whoever looks around finds what was done until they leave. False for more than two
   * parts could save at the same time: what answers the package refuses that, so it went past it.
   */
  private save({ scoid, tracks }: AddonModScormSavedPart, isDraft = false): boolean {
    const { mode } = this.place;
    if (mode === MODEREVIEW || !tracks.length) {
      return true;
    }
    const row = this.row()!;
    const values = Object.fromEntries(tracks.map(({ element, value }) => [element, value]));
    const snapshot = { ...row.snapshot, [scoid]: { ...row.snapshot[scoid], ...values } };
    if (measureSaved(snapshot) > 2 * MOST_SAVED) {
      return false;
    }
    this.row.set({ ...row, snapshot });
    if (mode === MODENORMAL) {
      this.played!.save(this.row()!, { scoid, tracks }, isDraft);
    }
    return true;
  }

  private goOffline(error: unknown): void {
    if (!this.sites.isCurrentSite(this.siteId)) {
      return;
    }
    if (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.error', true);
    } else {
      this.domUtils.showToast('core.datastoredoffline', true);
    }
  }

  private async end(): Promise<void> {
    await this.played?.whenStored();
    this.release?.();
  }
}
