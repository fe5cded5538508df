/*
 * Shows one entry of a database and follows it while it changes. A place is recorded and loaded
 * through content, whose reader resolves it to an entry and lays it out; the neighbours are looked
 * up afterwards. Events of the current site reload the page, move it to a new id or close it. Such
 * runs can overlap, so results are matched with the place or entry that is current by then before
 * they are used.
 */
import {
  Component,
  DestroyRef,
  type OnInit,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import type { Database, DatabaseEntry } from '@contract/database';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreWaitingNoteComponent } from '@core/components/unsent-work/waiting-note';
import type { CoreCourseModuleBasicInfo } from '@core/course/course.service';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isTaken, isWaiting } from '@core/sync/row-state';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModDataHelperProvider } from '../data-helper.service';
import { AddonModDataSyncProvider } from '../data-sync.service';
import type {
  AddonModDataEntryChangedData,
  AddonModDataEntrySentData,
  AddonModDataPageInfo,
  AddonModDataTemplateData,
} from '../data.records';
import { AddonModDataProvider } from '../data.service';
import { AddonModDataTemplateComponent } from '../template/template';

/** An entry by its id, or by its place in the group, from 1. */
interface Place {
  /**
   * Goes before page: read looks for a page only when no id is given, and then takes 1 if that is
   * missing too.
   */
  readonly entryId?: number;
  readonly page?: number;
  readonly group?: number;
}

interface Shown {
  /**
   * The very object that was passed to show, which compares it by identity to learn whether its
   * own load succeeded.
   */
  readonly place: Place;
  readonly database: Database;
  readonly groupInfo: CoreGroupInfo;
  /**
   * The group actually used, which may differ from the one in place; 0 if there are no groups.
   */
  readonly group: number;
  /** Missing where the group has no entry. */
  readonly entryId?: number;
  readonly template?: AddonModDataTemplateData;
  /** The site does not have the entry as it shows. */
  readonly isUnsent: boolean;
  /** Only its author and those who may approve it see it. */
  readonly isPending: boolean;
}

/** One entry of a database, as its site lays it out. */
@Component({
  selector: 'page-addon-mod-data-entry',
  imports: [
    AddonModDataTemplateComponent,
    CoreCommentsComponent,
    CoreCourseGroupSelectorComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreWaitingNoteComponent,
    IonContent,
  ],
  templateUrl: './entry.page.html',
})
export class AddonModDataEntryPage implements OnInit {
  readonly module = input.required<Pick<CoreCourseModuleBasicInfo, 'id' | 'instance' | 'name'>>();
  readonly courseId = input.required<number>();
  readonly entryId = input<number>();
  readonly group = input<number>();
  readonly page = input<number>();

  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly helper = inject(AddonModDataHelperProvider);
  private readonly ownPage = inject(CorePage);
  private readonly sync = inject(AddonModDataSyncProvider);
  private readonly screen = viewChild.required(IonContent);
  /**
   * The target of the next load. The reader of content takes it from here, so it has to be set
   * before load is called.
   */
  private place: Place = {};
  /**
   * The latest search for neighbours. gotoEntry waits for it, and a failed lookup is caught inside
   * findNeighbours, so it does not break the wait.
   */
  private finding = Promise.resolve();

  protected readonly content = new CoreContent<Shown | undefined>(
    () => this.read(this.place),
    undefined,
    'core.course.errorgetmodule',
  );
  protected readonly title = computed(() => this.content.value()?.database.name || this.module().name);
  protected readonly neighbours = signal<AddonModDataPageInfo>({});
  /**
   * Follows the loaded content, yet can be set by itself, which synchronised uses when the entry
   * may no longer load.
   */
  protected readonly isUnsent = linkedSignal(() => this.content.value()?.isUnsent ?? false);

  protected readonly waitingItem = computed(() => ({ sync: this.sync, id: this.module().instance! }));

  /**
   * The tapped id is turned into a side first, and the id on that side is read again after the
   * wait. If 8 was the next entry when tapped and the finished search says 9, the page goes to 9.
   */
  protected readonly gotoEntry = action(async (neighbour: number) => {
    // It may still be that of the entry before.
    const side = neighbour === this.neighbours().nextId ? 'nextId' : 'previousId';
    await this.finding;
    const entryId = this.neighbours()[side];
    // The id now names the entry, so the old page number is dropped while the group stays. With no
    // neighbour on that side nothing happens.
    await (entryId && this.show({ ...this.place, page: undefined, entryId }));
  });

  constructor() {
    const siteId = inject(CoreSitesProvider).getCurrentSiteId();
    const events = inject(CoreEventsProvider);
    const observers = [
      events.on(AddonModDataProvider.ENTRY_CHANGED, (change) => void this.entryChanged(change), siteId),
      events.on(AddonModDataProvider.ENTRY_SENT, (sent) => void this.entrySent(sent), siteId),
      events.on(
        AddonModDataSyncProvider.AUTO_SYNCED,
        ({ id }) => void (id === this.module().instance && this.synchronised()),
        siteId,
      ),
    ];
    // Without this the observers would go on loading content and removing a page that is already
    // gone.
    inject(DestroyRef).onDestroy(() => observers.forEach((observer) => observer.off()));
  }

  ngOnInit(): void {
    void this.show({ entryId: this.entryId(), page: this.page(), group: this.group() });
  }

  protected setGroup(group: number): void {
    // Neither id nor page is passed on, so read starts at the first entry of the chosen group.
    void this.show({ group });
  }

  protected async refreshDatabase(refresher: CoreRefresher): Promise<void> {
    await this.content.refresh(refresher, () => this.helper.invalidateContent(this.module(), this.courseId()));
    // Not awaited, so the refresh ends without waiting for the search.
    this.finding = this.findNeighbours();
  }

  private async entryChanged({ entryId, deleted }: AddonModDataEntryChangedData): Promise<void> {
    if (entryId !== this.content.value()?.entryId) {
      return;
    }
    // A deletion that only waits arrives with deleted false, so the page stays and loads again to
    // show it.
    await (deleted ? this.ownPage.stack.remove(this.ownPage) : this.content.load());
  }

  private async synchronised(): Promise<void> {
    const { entryId = 0, template } = this.content.value() ?? {};
    const stored = await this.sync.getStored(this.module().instance);
    // It cannot be read any more when somebody else has deleted it.
    this.isUnsent.set(stored.some((row) => row.entryid === entryId && isWaiting(row)));
    // Any row not yet taken keeps the page open, even if its last layout marks the entry as
    // deleted.
    const isKept = stored.some((row) => row.entryid === entryId && !isTaken(row));
    // A deletion shown on the page with no such row left has been dealt with, so there is nothing
    // to come back to. Without a shown entry template is undefined and the page just loads again.
    const isGone = template?.entries?.get(entryId)?.deleted && !isKept;
    await (isGone ? this.ownPage.stack.remove(this.ownPage) : this.content.load());
  }

  /** What the page shows goes on under the id of the site. */
  private async entrySent({ entryId, offlineEntryId }: AddonModDataEntrySentData): Promise<void> {
    // While nothing is shown yet, the id being loaded is compared instead, so an entry sent during
    // the first load is followed as well.
    if (offlineEntryId === (this.content.value()?.entryId ?? this.place.entryId)) {
      await this.show({ ...this.place, page: undefined, entryId });
    }
  }

  /** After a failure the user keeps the entry that was shown. */
  private async show(place: Place): Promise<void> {
    this.place = place;
    await this.content.load();
    const shown = this.content.value();
    // Each call has its own place object, so this holds only if this call's load is what shows
    // now.
    if (shown?.place === place) {
      void this.screen().scrollToTop();
      this.finding = this.findNeighbours();
    } else if (this.place === place) {
      // Goes back to the place still on the screen, but only if no later call has set another
      // target. If nothing was ever shown the place stays, so that a retry loads the same entry.
      this.place = shown?.place ?? place;
    }
  }

  /** They may lie far down in a long list, so the entry shows before them. */
  private async findNeighbours(): Promise<void> {
    const { database, entryId, group } = this.content.value() ?? {};
    const found =
      entryId && (await this.helper.getPageInfoByEntry(database!.id, entryId, group!).catch(() => undefined));
    // Another entry may have been shown during the search, and its neighbours must not be
    // overwritten. A failed or empty search clears both sides.
    if (entryId === this.content.value()?.entryId) {
      this.neighbours.set(found || {});
    }
  }

  private async read(place: Place): Promise<Shown> {
    const { id: moduleId, instance } = this.module();
    // The entry is read along with the rest only if its id is known; an entry given by page needs
    // the group first, which comes from the rights.
    const [database, { access, groupInfo }, fields, entry] = await Promise.all([
      this.dataProvider.getDatabase(this.courseId(), moduleId),
      this.helper.getRights(instance, moduleId),
      this.dataProvider.getFields(instance),
      place.entryId ? this.readEntry(place.entryId) : undefined,
    ]);
    // A link to an entry may leave out the group.
    const wanted = place.group ?? entry?.groupid;
    // For groups 4 and 7, a wanted 7 stays, an unknown or missing one becomes 4, and without
    // groups the result is 0.
    const group = (groupInfo.groups.find(({ id }) => id === wanted) ?? groupInfo.groups[0])?.id ?? 0;
    const entryId = entry?.id ?? (await this.helper.getPageInfoByPage(instance, place.page ?? 1, group));
    // An id found by page is read only now. If the group has no entry, shown stays empty and no
    // template is laid out.
    const shown = entry ?? (entryId && (await this.readEntry(entryId)));
    const done = await this.sync.getActions(instance);
    const template = shown ? await this.helper.layOut(database, access, fields, [shown], done, 'show') : undefined;
    const stored = await this.sync.getStored(instance);
    const isUnsent = stored.some((row) => row.entryid === entryId && isWaiting(row));
    // Users who can manage entries do not get this mark, even on an entry that is not approved.
    const isPending = !!shown && !shown.approved && !access.canmanageentries;
    return { place, database, groupInfo, group, entryId, template, isUnsent, isPending };
  }

  /** It may be on this device only. */
  private async readEntry(entryId: number): Promise<DatabaseEntry> {
    const { id: moduleId, instance } = this.module();
    // Ids above zero come from the site; the others are looked up among the entries built from
    // this device's stored actions.
    if (entryId > 0) {
      return this.dataProvider.getEntry(instance, entryId);
    }
    const database = await this.dataProvider.getDatabase(this.courseId(), moduleId);
    const added = this.helper.listNewEntries(database, await this.sync.getActions(instance));
    const entry = added.find(({ id }) => id === entryId);
    if (!entry) {
      // With no such entry left on the device there is nothing to return, so the load has to end
      // in an error after leaveSent has dealt with the page.
      await this.leaveSent(entryId);
      throw new CoreError('cancelled', '');
    }
    return entry;
  }

  /** The site was faster than the user. The page stays when it knows under which id the entry goes on. */
  private async leaveSent(entryId: number): Promise<void> {
    // entrySent may have moved place to the site's id in the meantime, and then the page must not
    // be closed.
    if (entryId === this.place.entryId) {
      // The notice is awaited, so the user has seen it before the page goes; a page that is not
      // visible is removed without one.
      await (this.ownPage.visible() && this.domUtils.showAlertTranslated('core.notice', 'core.contenteditingsynced'));
      await this.ownPage.stack.remove(this.ownPage);
    }
  }
}
