/*
 * Loads and shows one page of a database's entries, for a group and a search. A new group, search
 * or page goes through show, which keeps it in wanted and starts a load; fetchContent has read
 * gather everything and puts the result into shown as one object. The computed signals derive from
 * shown, so they change together. While a load is under way wanted is ahead of shown, and when the
 * load ends the two are brought together again. A changed entry of this database loads the list
 * again.
 */
import { Component, type OnDestroy, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { Database, DatabaseAccess, DatabaseEntries, DatabaseField } from '@contract/database';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { isReplaced } from '@core/sync/row-state';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModDataHelperProvider } from '../data-helper.service';
import { AddonModDataSyncProvider } from '../data-sync.service';
import type { AddonModDataOfflineAction, AddonModDataSearchState, AddonModDataTemplateData } from '../data.records';
import { AddonModDataProvider } from '../data.service';
import { AddonModDataEntryForm } from '../entry-form';
import { AddonModDataTemplateComponent } from '../template/template';

/** Which entries show. */
interface Choice {
  readonly group: number;
  readonly search: AddonModDataSearchState;
}

/** What the screen shows of a database. */
interface Shown extends Choice {
  readonly database: Database;
  readonly access: DatabaseAccess;
  /** In the group that shows. */
  readonly canaddentry: boolean;
  readonly groupInfo: CoreGroupInfo;
  readonly fields: readonly DatabaseField[];
  /**
   * One page as the site gave it. Entries that wait to be sent are not in it, only in the
   * template.
   */
  readonly answer: DatabaseEntries;
  readonly template: AddonModDataTemplateData;
  /** What entries have on the site whose changes here wait for a choice, by their keys: the list may leave some of it out. */
  readonly newer: ReadonlyMap<string, string>;
}

/** The entries of a database, as its site lays them out. */
@Component({
  selector: 'addon-mod-data-index',
  imports: [
    AddonModDataTemplateComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCourseGroupSelectorComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreDateFormatPipe,
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNavigationBarComponent,
    CoreNoteComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
})
export class AddonModDataIndexComponent extends CoreCourseActivityIndexBase implements OnInit, OnDestroy {
  /**
   * Only the start of the screen goes by it: ngOnInit copies it into wanted, and from then on
   * setGroup decides.
   */
  readonly group = input(0);
  readonly component = AddonModDataProvider.COMPONENT;
  protected readonly syncService = inject(AddonModDataSyncProvider);

  private readonly clock = inject(CoreSiteClock);
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly helper = inject(AddonModDataHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly navigation = inject(CoreNavigation);
  /**
   * Changes in other databases are passed over. The subscription outlives the screen unless
   * ngOnDestroy ends it.
   */
  private readonly observer = this.events.on(
    AddonModDataProvider.ENTRY_CHANGED,
    ({ dataId }) => void (dataId === this.module().instance && this.loadContent()),
    this.siteId,
  );
  /** What the user wants to see. It may not come. */
  private wanted: Choice = { group: 0, search: AddonModDataProvider.INITIAL_SEARCH };

  /**
   * Undefined until a first load succeeds. Methods that read it with "!" may run only after that.
   */
  protected readonly shown = signal<Shown | undefined>(undefined);
  protected readonly search = computed(() => this.shown()?.search ?? AddonModDataProvider.INITIAL_SEARCH);
  /**
   * Asks for what was laid out and not for the site's answer, since new entries that wait to be
   * sent count too.
   */
  protected readonly isEmpty = computed(() => !this.shown()?.template.entries?.size);
  protected readonly firstEntry = computed(() => this.shown()?.answer.entries[0]?.id);
  protected readonly canAdd = computed(() => {
    const { access, canaddentry = false, fields = [] } = this.shown() ?? {};
    return !!access?.timeavailable && canaddentry && fields.length > 0;
  });
  /**
   * Page 0 is the first, so there it is undefined.
   */
  protected readonly previousPage = computed(() => (this.search().page ? this.turnPages(-1) : undefined));
  /**
   * Pages count from 0, so the number of the next one times the page size is how many entries come
   * before it. With 25 on a page and 50 in all, page 1 would lead to page 2, but 50 is not below
   * 50, so there is no next one.
   */
  protected readonly nextPage = computed(() => {
    const next = this.turnPages(1);
    const total = this.shown()?.answer.totalcount ?? 0;
    return next.page * AddonModDataProvider.PER_PAGE < total ? next : undefined;
  });
  /**
   * A search that found nothing must still be open to change, so an empty list rules searching out
   * only when no search is on.
   */
  protected readonly canSearch = computed(() => {
    const shown = this.shown();
    return !!shown?.access.timeavailable && shown.fields.length > 0 && (!this.isEmpty() || this.search().searching);
  });
  /** Why the database is closed, when it is. */
  protected readonly closed = computed(() => {
    const { database, access } = this.shown() ?? {};
    if (!database || access?.timeavailable) {
      return undefined;
    }
    // A closed database whose opening time is not ahead counts as expired.
    return database.timeavailablefrom > this.clock.timestamp()
      ? { text: 'addon.mod_data.notopenyet', time: database.timeavailablefrom }
      : { text: 'addon.mod_data.expired', time: database.timeavailableto };
  });

  protected readonly showSearch = action(async () => {
    const { search, fields, database: data } = this.shown()!;
    const params = { search, fields, data };
    const found: AddonModDataSearchState | undefined = await this.navigation.openModal(
      'AddonModDataSearchPage',
      params,
    );
    // Without a choice from the modal the list stays as it is and nothing is loaded.
    if (found) {
      await this.show({ search: found });
    }
  });
  protected readonly searchEntries = action((search: AddonModDataSearchState) => this.show({ search }));
  protected readonly searchReset = action(() => this.show({ search: AddonModDataProvider.INITIAL_SEARCH }));
  /**
   * Takes the group that shows, not the wanted one, which may still be loading or may fail.
   */
  protected readonly gotoAddEntries = action(() =>
    this.nav.push('AddonModDataEditPage', {
      module: this.module(),
      courseId: this.courseId(),
      group: this.shown()!.group,
    }),
  );
  protected readonly gotoEntry = action((entryId: number) =>
    this.nav.push('AddonModDataEntryPage', {
      module: this.module(),
      courseId: this.courseId(),
      entryId,
      group: this.shown()!.group,
    }),
  );

  override ngOnInit(): void {
    // Comes before the base class starts, so that a load begun there already asks for the right
    // group.
    this.wanted = { ...this.wanted, group: this.group() };
    super.ngOnInit();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observer.off();
  }

  protected setGroup(group: number): void {
    // Keeps the search and its order, but starts at the first page, as the other group may have
    // fewer.
    void this.show({ group, search: { ...this.search(), page: 0 } });
  }

  protected async fetchContent(): Promise<void> {
    // The object itself tells one load from another. show puts a new one in its place, so a slow
    // answer to an earlier choice no longer matches and cannot replace a later one.
    const { wanted } = this;
    try {
      const shown = await this.read(wanted);
      if (wanted === this.wanted) {
        // What came may differ from what was asked for, in its group or page. The next reload asks
        // for what really shows.
        this.wanted = shown;
        this.shown.set(shown);
      }
      this.describe(shown.database);
    } catch (error) {
      if (wanted === this.wanted) {
        // Goes back to what is on the screen, so that a reload does not repeat the failed choice.
        // If nothing has shown yet, the wish stays for another try.
        this.wanted = this.shown() ?? wanted;
      }
      throw error;
    }
  }

  protected invalidateContent(): Promise<void> {
    return this.helper.invalidateContent(this.module(), this.courseId());
  }

  protected override logView(): Promise<void> {
    return this.dataProvider.logView(this.module().instance);
  }

  protected getSyncId(): number {
    return this.module().instance;
  }

  /**
   * Checks no bounds: previousPage and nextPage do that before they offer the result.
   */
  private turnPages(pages: number): AddonModDataSearchState {
    return { ...this.search(), page: this.search().page + pages };
  }

  /** After a failure the user keeps what was shown. */
  private show(choice: Partial<Choice>): Promise<void> {
    void this.element.closest('ion-content')?.scrollToTop();
    // Builds on what shows and not on an earlier wish. Whoever searches while another group is
    // loading therefore searches the group still on the screen.
    this.wanted = { group: this.shown()!.group, search: this.search(), ...choice };
    return this.showLoadingAndFetch();
  }

  private async read({ group: wantedGroup, search }: Choice): Promise<Shown> {
    const { id: moduleId, instance } = this.module();
    // These do not depend on the group. The group list among them settles which group the second
    // round asks for.
    const [database, { access, groupInfo }, fields] = await Promise.all([
      this.dataProvider.getDatabase(this.courseId(), moduleId),
      this.helper.getRights(instance, moduleId),
      this.dataProvider.getFields(instance),
    ]);
    const { groups } = groupInfo;
    // With groups 4 and 7, a wish for 5 becomes 4; without groups it becomes 0.
    const group = (groups.find(({ id }) => id === wantedGroup) ?? groups[0])?.id ?? 0;
    const readEntries = search.searching ? 'searchEntries' : 'getEntries';
    // Group 0 is left out when asking for the rights, while the entries are asked for with it.
    const [answer, { canaddentry }, done] = await Promise.all([
      this.dataProvider[readEntries](instance, group, search),
      this.dataProvider.getDatabaseAccessInformation(instance, group || undefined),
      this.syncService.getActions(instance),
    ]);
    // With 25 on a page, 50 entries give 2 pages and so a last page of 1. None at all would give
    // -1, which is raised to 0. If someone stood on page 2 when the 51st entry went, the list is
    // read again at page 1.
    const lastPage = Math.max(Math.ceil(answer.totalcount / AddonModDataProvider.PER_PAGE) - 1, 0);
    if (search.page > lastPage) {
      // Its last entry was deleted.
      return this.read({ group, search: { ...search, page: lastPage } });
    }
    // New entries that wait to be sent stand before those of the site, on the first page only, so
    // that they do not come again on each page. A closed database shows none of them.
    const isFirst = access.timeavailable && !search.page;
    const added = isFirst ? this.helper.listNewEntries(database, done, fields, answer.entries) : [];
    const entries = [...added, ...answer.entries];
    const template = {
      ...(await this.helper.layOut(database, access, fields, entries, done, 'list')),
      gotoEntry: this.gotoEntry,
    };
    const newer = await this.describeNewer(database, fields);
    // Links to its entries name the database by its own id, without a network too.
    this.courseProvider.getModuleBasicInfoByInstance(instance, 'data').catch(() => undefined);
    return { database, access, canaddentry, groupInfo, fields, group, search, answer, template, newer };
  }

  /**
   * Puts the site's version of each entry into words, by way of a form filled from that entry. The
   * keys are the names of the stored rows.
   */
  private async describeNewer(database: Database, fields: readonly DatabaseField[]): Promise<Shown['newer']> {
    const stored = await this.syncService.getStored(database.id, this.siteId);
    // Takes the rows of the whole database, not just those on this page, so entries outside the
    // list are described too.
    const changes = stored.filter(isReplaced);
    const describe = async ({ entryid }: AddonModDataOfflineAction) => {
      const entry = await this.dataProvider.getEntry(database.id, entryid);
      return this.helper.describe(new AddonModDataEntryForm(fields, this.helper.readForm(database, fields, entry)));
    };
    // Of one that is gone the other note tells.
    const texts = await Promise.all(changes.map((row) => describe(row).catch(() => '')));
    // Promise.all keeps the order of the rows, so each index finds its own text. An entry that
    // could not be read has an empty one.
    return new Map(changes.map((row, index) => [this.syncService.store.nameRow(row), texts[index]]));
  }
}
