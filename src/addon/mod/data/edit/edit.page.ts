/*
 * Runs the form in which a user adds or changes one database entry. On init it reads the database,
 * its fields and the entry, opens the entry through the writing object, and builds a form from the
 * original row and any typed draft. The writes signal holds the result and stays undefined until
 * that has worked; saving and change detection go by it. Saving turns the form back into a row,
 * submits it, announces the change and returns to the module, while refusals tied to visible
 * fields are shown in the form.
 */
import { Component, DestroyRef, ElementRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { Database, DatabaseField } from '@contract/database';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreCourseModuleBasicInfo } from '@core/course/course.service';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isReplaced, isTaken } from '@core/sync/row-state';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModDataHelperProvider } from '../data-helper.service';
import { AddonModDataSyncProvider } from '../data-sync.service';
import type {
  AddonModDataEntryChangedData,
  AddonModDataOfflineAction,
  AddonModDataTemplateData,
} from '../data.records';
import { AddonModDataFieldsError, AddonModDataProvider } from '../data.service';
import { AddonModDataEntryForm } from '../entry-form';
import { AddonModDataTemplateComponent } from '../template/template';

interface Place {
  readonly database: Database;
  /** Below zero for one that the site does not have. */
  readonly entryid: number;
  readonly fields: readonly DatabaseField[];
  /**
   * Read from the user's rights only when entryid is below zero; an entry of the site gets
   * NO_GROUPS, as its group is taken from the entry itself.
   */
  readonly groupInfo: CoreGroupInfo;
}

/** The form of an entry, and what it needs. */
interface Writes extends Place {
  /** The row of somebody who changes nothing. */
  readonly original: AddonModDataOfflineAction;
  /**
   * Belongs with template, which is laid out on the controls of this very form, so both have to be
   * replaced together, as openForm does.
   */
  readonly form: AddonModDataEntryForm;
  readonly template: AddonModDataTemplateData;
}

const NO_GROUPS: CoreGroupInfo = { groups: [], separateGroups: false, visibleGroups: false };

/** Adds an entry to a database, or changes one. */
@Component({
  selector: 'page-addon-mod-data-edit',
  imports: [
    AddonModDataTemplateComponent,
    CoreCourseGroupSelectorComponent,
    CoreLoadingComponent,
    CoreOlderDraftComponent,
    CorePageHeaderComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit.page.html',
})
export class AddonModDataEditPage implements OnInit {
  readonly module = input.required<Pick<CoreCourseModuleBasicInfo, 'id' | 'name'>>();
  readonly courseId = input.required<number>();
  /** Missing for a new entry. */
  readonly entryId = input<number>();
  /** That of a new entry. */
  readonly group = input(0);

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly events = inject(CoreEventsProvider);
  private readonly helper = inject(AddonModDataHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly sync = inject(AddonModDataSyncProvider);
  /**
   * Messages by field id. layOutForm receives the signal itself rather than its map, so save can
   * set new refusals without opening the form again.
   */
  private readonly errors = signal<ReadonlyMap<number, string>>(new Map());
  /** Whether the form shows what the site does not have. */
  private isUnsent = false;

  /**
   * The callback yields a row only when something differs from the original, and otherwise false,
   * so an unchanged form gives no draft.
   */
  protected readonly writing = new CoreWriting<AddonModDataOfflineAction>(
    this.sync,
    () => this.hasChanged() && this.makeRow(),
  );
  protected readonly reading = new CoreReading(() => this.fetchEntry());
  protected readonly loaded = signal(false);
  protected readonly writes = signal<Writes | undefined>(undefined);
  /**
   * Kept apart from the form, so hasChanged has to compare it separately and makeRow has to put it
   * into the row. 0 stands for no group.
   */
  protected readonly chosenGroup = signal(0);
  protected readonly title = computed(() => this.writes()?.database.name || this.module().name);

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
  }

  ngOnInit(): void {
    void this.fetchEntry();
  }

  /**
   * Needs writes to be set. Invalid input ends here with the fields marked; an unchanged form is
   * submitted only if it shows unsent work.
   */
  protected readonly save = action(async () => {
    const { original, form } = this.writes()!;
    if (form.controls.invalid) {
      form.controls.markAllAsDirty();
      this.domUtils.scrollToInputError(this.element);
      return;
    }
    // What waited when the form opened may have been deleted elsewhere since.
    if (!this.hasChanged() && !this.isUnsent) {
      // With nothing to send, an entry that was opened by its id just closes, while an empty new
      // one stays open with a message.
      await (this.entryId()
        ? this.returnToEntryList()
        : this.domUtils.showErrorModal('addon.mod_data.emptyaddform', true));
      return;
    }
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      // Refusals of the attempt before go first, so what shows afterwards belongs to this attempt
      // alone.
      this.errors.set(new Map());
      await this.writing.submit(this.makeRow());
      // The id is the one the form opened with, which for a new entry is still below zero.
      const change: AddonModDataEntryChangedData = { dataId: original.dataid, entryId: original.entryid };
      this.events.trigger(AddonModDataProvider.ENTRY_CHANGED, change, this.siteId);
      await this.returnToEntryList();
    } catch (error) {
      if (this.showRefusals(error)) {
        // Awaited so that the loading overlay has gone before the page scrolls to the refused
        // field. The finally block then calls dismiss once more without waiting.
        await loading.dismiss();
        this.domUtils.scrollToInputError(this.element);
      } else {
        void this.domUtils.showErrorModalDefault(error, 'addon.mod_data.erroreditingentry', true);
      }
    } finally {
      loading.dismiss();
    }
  });

  protected fill(typed: AddonModDataOfflineAction): void {
    // Builds a new form on the same original, so hasChanged goes on comparing with the same start
    // while the controls take the typed values.
    this.writes.update((writes) => ({ ...writes!, ...this.openForm(writes!, typed) }));
  }

  /** The group of a new entry alone is nothing to save. */
  private hasChanged(): boolean {
    const { form, original } = this.writes() ?? {};
    // The input decides here, not original.entryid: for an entry opened by an id, even one below
    // zero, a move from group 3 to group 5 counts as a change by itself. Before writes is set the
    // result is false.
    return !!form?.hasChanged() || (!!this.entryId() && !!original && this.chosenGroup() !== original.groupid);
  }

  /** Under their fields, if all of them are on the screen. */
  private showRefusals(error: unknown): boolean {
    const { original, fields } = this.writes()!;
    const notifications = error instanceof AddonModDataFieldsError ? error.notifications : [];
    // A name that no field has yields id 0, which then has to be found among the original's
    // fieldids like any other id. If two messages concern the same field, the later one wins in
    // the map.
    const found = notifications.map(({ fieldname, notification }) => {
      return [fields.find(({ name }) => name === fieldname)?.id ?? 0, notification] as const;
    });
    // One message without a visible field is enough to give up, since it would be lost under the
    // form; save then shows the whole error in a modal. The length is tested as well because every
    // is true for an empty list.
    const isShown = found.every(([id]) => original.fields!.some(({ fieldid }) => fieldid === id));
    if (!found.length || !isShown) {
      return false;
    }
    this.errors.set(new Map(found));
    return true;
  }

  /**
   * Also serves as the callback of reading, so it may run again. Once writes is set it does not
   * open the entry a second time, which would replace what the user has typed.
   */
  private async fetchEntry(): Promise<void> {
    try {
      if (!this.writes()) {
        await this.openEntry();
      }
      this.reading.succeeded();
    } catch (error) {
      const entryid = this.entryId();
      // Only an entry opened by id can have something to give back. After that the whole read
      // starts over, and the inner call sets loaded, so this one returns without doing so.
      if (entryid && (await this.writing.giveBack({ entryid }, error))) {
        // The form opens with it.
        return this.fetchEntry();
      }
      this.reading.failed(error, 'core.course.errorgetmodule');
    }
    // Reached after a failure too, so the page stops loading and can show the error.
    this.loaded.set(true);
  }

  /**
   * The order matters: the place gives the ids for writing.open, its answer tells whether a row
   * waits, and only then is it decided which original the form starts from. Each early return
   * leaves writes undefined.
   */
  private async openEntry(): Promise<void> {
    // The second callback is empty here, so place stays what this await gave. The call further
    // down does use its second callback, to replace an untouched form.
    const place = await this.reading.knownFirst(
      () => this.readPlace(),
      () => undefined,
    );
    const { database, entryid, groupInfo } = place;
    const opened = await this.writing.open({ dataid: database.id, entryid });
    if (!opened) {
      await this.page.stack.remove(this.page);
      return;
    }
    const { waiting } = opened;
    // The page may have been closed during the awaits, and then it must neither navigate nor show
    // an alert.
    if (this.destroyRef.destroyed) {
      return;
    }
    if (waiting && isReplaced(waiting) && waiting.action !== 'delete') {
      // There the user chooses one of both versions first.
      await this.returnToEntryList();
      return;
    }
    // A waiting deletion without fields does not count, nor does a row that is already taken. When
    // this is true, save submits the form even if the user changed nothing in it.
    this.isUnsent = !!waiting?.fields && !isTaken(waiting);
    // With a waiting row its state decides. Without one, an id below zero counts as sent unless a
    // draft for it is found.
    const isSent = async () =>
      waiting ? isTaken(waiting) : !(await this.writing.findTyped({ dataid: database.id, entryid, known: 0 }));
    // For a new entry the input is undefined, and undefined < 0 is false, so this check concerns
    // only an entry opened by an id below zero.
    if (this.entryId()! < 0 && (await isSent())) {
      await this.domUtils.showAlertTranslated('core.notice', 'core.contenteditingsynced');
      await this.returnToEntryList();
      return;
    }
    // A waiting row with fields is the base of the form, brought in line with the present fields;
    // otherwise the base is made from the site's entry or an empty one.
    const read = () => (waiting?.fields ? this.renew(waiting, place) : this.makeOriginal(place));
    const { original, typed } = await this.reading.knownFirst(
      async () => {
        const original = await read();
        return { original, typed: await this.writing.findTyped(original) };
      },
      async () => {
        const newer = await read();
        // Newer data may replace the form only while nothing has been typed, or the user's input
        // would be lost. The group is set along with it, so that it does not count as a change.
        if (this.entryId() && (await this.writing.isUntouched())) {
          this.chosenGroup.set(newer.groupid);
          this.show(place, newer);
        }
      },
    );
    this.show(place, original, typed);
    const { groups } = groupInfo;
    // The draft's group goes before that of the waiting row, and the input comes last. For groups
    // 4 and 7, a wanted 7 is kept, a wanted 9 becomes 4, and without groups the result is 0. An
    // entry of the site skips this and keeps its own group.
    const wanted = (typed ?? waiting)?.groupid ?? this.group();
    this.chosenGroup.set(
      entryid > 0 ? original.groupid : ((groups.find(({ id }) => id === wanted) ?? groups[0])?.id ?? 0),
    );
  }

  /** The database and what the user may write there. */
  private async readPlace(): Promise<Place> {
    const database = await this.dataProvider.getDatabase(this.courseId(), this.module().id, this.siteId);
    // A missing input is settled here once, as findBegun may make up an id from the clock; later
    // steps must use place.entryid to mean the same entry.
    const entryid = this.entryId() ?? (await this.findBegun(database.id));
    const [fields, { groupInfo }] = await Promise.all([
      this.dataProvider.getFields(database.id, this.siteId),
      entryid < 0 ? this.helper.getRights(database.id, database.coursemodule, this.siteId) : { groupInfo: NO_GROUPS },
    ]);
    return { database, entryid, fields, groupInfo };
  }

  private show(place: Place, original: AddonModDataOfflineAction, typed?: AddonModDataOfflineAction): void {
    this.writes.set({ ...place, original, ...this.openForm({ ...place, original }, typed) });
  }

  private openForm(
    { database, fields, original }: Pick<Writes, 'database' | 'fields' | 'original'>,
    typed?: AddonModDataOfflineAction,
  ): Pick<Writes, 'form' | 'template'> {
    // The null of a row without fields becomes undefined, because only undefined makes the form's
    // constructor fall back to the original values.
    const form = new AddonModDataEntryForm(fields, original.fields!, typed?.fields ?? undefined);
    return { form, template: this.helper.layOutForm(database, fields, form.controls, this.errors) };
  }

  /** A new entry goes on where its draft ended. */
  private async findBegun(dataid: number): Promise<number> {
    const stored = (await this.sync.getStored(dataid, this.siteId)).map(({ entryid }) => entryid);
    const drafts = (await this.sync.getDrafts(dataid, this.siteId)).map(({ entryid }) => entryid);
    // Takes the last draft below zero that has no stored row. With drafts -5, 12, -9 and a stored
    // -9 the result is -5. If none is left, the negated clock time gives a new id below zero.
    return drafts.findLast((id) => id < 0 && !stored.includes(id)) ?? -Date.now();
  }

  private async makeOriginal({ database, fields, entryid }: Place): Promise<AddonModDataOfflineAction> {
    const entry = entryid > 0 ? await this.dataProvider.getEntry(database.id, entryid, this.siteId) : undefined;
    // Only an explicit false refuses; an entry that lacks the property passes.
    if (entry?.canmanageentry === false) {
      throw new CoreError('refused', this.lang.instant('addon.mod_data.erroreditingentry'));
    }
    return {
      dataid: database.id,
      entryid,
      groupid: entry?.groupid ?? 0,
      courseid: this.courseId(),
      cmid: database.coursemodule,
      name: database.name,
      action: entry ? 'edit' : 'add',
      fields: this.helper.readForm(database, fields, entry),
      words: '',
      known: entry?.timemodified ?? 0,
    };
  }

  /** What waits, with the fields that the database has now: its teacher may have added some, and taken others away. */
  private async renew(waiting: AddonModDataOfflineAction, place: Place): Promise<AddonModDataOfflineAction> {
    // If the entry cannot be read, the waiting row stands in for it, so the form can still open.
    const { fields: present } = await this.makeOriginal(place).catch(() => waiting);
    const kept = waiting.fields!.filter(({ fieldid }) => place.fields.some(({ id }) => id === fieldid));
    // With waiting fields 1 and 2 and a database that now has 2 and 3, kept holds the user's value
    // of 2, added brings 3, and field 1 is dropped.
    const added = present!.filter(({ fieldid }) => !kept.some((own) => own.fieldid === fieldid));
    return { ...waiting, fields: [...kept, ...added] };
  }

  /**
   * Spreading the original carries over the keys and known, the modification time the user started
   * from. The action follows the sign of the id, so saving over a waiting deletion turns it into
   * an edit.
   */
  private makeRow(): AddonModDataOfflineAction {
    const { original, form } = this.writes()!;
    return {
      ...original,
      groupid: this.chosenGroup(),
      action: original.entryid < 0 ? 'add' : 'edit',
      fields: form.getValues(),
      words: this.helper.describe(form),
    };
  }

  private returnToEntryList(): Promise<void> {
    return this.courseHelper.returnToModule(this.page, this.module().id, this.siteId, this.courseId());
  }
}
