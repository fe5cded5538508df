/*
 * Lets the user write a glossary entry, or go on with one that waits on the device. ngOnInit reads
 * the glossary and its categories, then fillForm opens the row and builds the form from it; later
 * readings renew the glossary but leave an existing form alone. Saving, discarding and leaving go
 * through one CoreWriting, which gets what was typed as a row from makeRow. That method needs both
 * the glossary and the form, so neither saving nor discarding may run before they are set.
 */
import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import type { Glossary, GlossaryCategory } from '@contract/glossary';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreAutoRowsDirective } from '@core/directives/auto-rows';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { LONGEST_TITLE } from '@core/services/lengths';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModGlossaryEntryForm, NEW_ENTRY } from '../entry-form';
import { readOptions } from '../entry-options';
import { AddonModGlossarySyncProvider } from '../glossary-sync.service';
import type { AddonModGlossaryEntryData, AddonModGlossaryOfflineEntry } from '../glossary.records';
import { AddonModGlossaryProvider } from '../glossary.service';

/** How the site links the entry where other texts name it. */
const LINKING = [
  { name: 'usedynalink', text: 'addon.mod_glossary.entryusedynalink' },
  { name: 'casesensitive', text: 'addon.mod_glossary.casesensitive' },
  { name: 'fullmatch', text: 'addon.mod_glossary.fullmatch' },
] as const;

/** Adds an entry, or changes one that waits on the device. */
@Component({
  selector: 'page-addon-mod-glossary-edit',
  imports: [
    CoreInputErrorsComponent,
    CoreAttachmentsComponent,
    CoreAutoRowsDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRichTextEditorComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit.page.html',
})
export class AddonModGlossaryEditPage implements OnInit {
  readonly courseId = input.required<number>();
  readonly glossaryId = input.required<number>();
  /** Of the entry that waits. */
  readonly timeCreated = input<number>();

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly glossaries = inject(AddonModGlossaryProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModGlossarySyncProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly userId = this.sites.getCurrentSiteUserId();
  /**
   * The callback gives the row to keep, or something falsy while there is no form or nothing
   * differs from its start. The check on the form has to come first, since makeRow reads the form
   * without one.
   */
  private readonly writing = new CoreWriting<AddonModGlossaryOfflineEntry>(
    this.sync,
    () => this.form()?.hasEntryDataChanged() && this.makeRow(),
  );
  /** Tells the entries apart that wait. */
  private created = 0;

  protected readonly longest = LONGEST_TITLE;
  protected readonly component = AddonModGlossaryProvider.COMPONENT;
  protected readonly linking = LINKING;
  /**
   * Holds the definition a second time, apart from the form's entry. fillForm gives both the same
   * text to begin with.
   */
  protected readonly definitionControl = new FormControl<string | null>(null);
  protected readonly reading = new CoreReading(() => this.readGlossary());
  protected readonly loaded = signal(false);
  protected readonly glossary = signal<Glossary | undefined>(undefined);
  protected readonly categories = signal<readonly GlossaryCategory[]>([]);
  protected readonly form = signal<AddonModGlossaryEntryForm | undefined>(undefined);
  /** There it has no header of its own. */
  protected readonly isBesideList = computed(() => this.nav.pane() === 'beside');
  protected readonly isWaiting = signal(false);

  constructor() {
    // Registered before anything is read. Until there is a form, the callback of writing yields
    // undefined, so there is no row to keep.
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
  }

  ngOnInit(): void {
    void this.readGlossary();
  }

  /**
   * Leaves only after submit has succeeded. If it fails, the error is shown and the page stays
   * with all that was typed; the loading is dismissed either way.
   */
  protected readonly save = action(async () => {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.writing.submit(this.makeRow());
      await this.returnToEntries();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_glossary.cannotaddentry', true);
    } finally {
      loading.dismiss();
    }
  });

  protected readonly discard = action(async () => {
    // Without the user's consent nothing happens, and the form stays as it is.
    if (await this.domUtils.confirmLoss('core.areyousure', 'core.discard')) {
      await this.writing.discard(this.makeRow());
      await this.returnToEntries();
    }
  });

  /**
   * Takes the id out first and puts it back at the end if it is chosen, so choosing twice makes no
   * duplicate. With [3, 5], choosing 3 gives [5, 3]. The form sorts the ids before it compares, so
   * the new order alone is no change.
   */
  protected choose(id: number, isChosen: boolean): void {
    const others = this.form()!
      .entry()
      .options.categories.filter((other) => other !== id);
    this.form()!.changeOptions({ categories: isChosen ? [...others, id] : others });
  }

  /**
   * Changes one option and keeps the others, even casesensitive and fullmatch when usedynalink is
   * turned off. Those two are dropped by readOptions when the row is read back.
   */
  protected link(option: (typeof LINKING)[number]['name'], isOn: boolean): void {
    this.form()!.changeOptions({ [option]: isOn });
  }

  private async readGlossary(): Promise<void> {
    try {
      // The categories may be missing: if their request fails, an empty list takes its place. A
      // failure of the glossary fails the whole reading.
      const [glossary, categories] = await this.reading.knownFirst(
        () =>
          Promise.all([
            this.glossaries.getGlossaryById(this.courseId(), this.glossaryId(), this.siteId),
            this.glossaries.getAllCategories(this.glossaryId(), this.siteId).catch(() => []),
          ]),
        () => undefined,
      );
      this.glossary.set(glossary);
      this.categories.set(categories);
      // This method can run again, and a new form would replace what the user has typed since the
      // first time.
      if (!this.form()) {
        await this.fillForm();
      }
      this.reading.succeeded();
    } catch (error) {
      this.reading.failed(error, 'addon.mod_glossary.errorloadingglossary');
    }
    // Stands after the catch, so it is set when the reading failed too.
    this.loaded.set(true);
  }

  private async fillForm(): Promise<void> {
    const place = { glossaryid: this.glossaryId(), userid: this.userId };
    // A time given to the page names an entry that exists. Otherwise findBegun supplies the time
    // for this glossary and user.
    const timecreated = this.timeCreated() ?? (await this.writing.findBegun(place));
    const opened = await this.writing.open({ ...place, timecreated });
    // Without an opened row the page takes itself off the stack, and no form is set.
    if (!opened) {
      await this.page.stack.remove(this.page);
      return;
    }
    const { waiting } = opened;
    const typed = await this.writing.findTyped({ ...place, timecreated });
    // The user may have closed the page during the waits above. Then no notice may appear, and
    // there is no one left to fill a form for.
    if (this.destroyRef.destroyed) {
      return;
    }
    // The page was asked for a certain entry, but there is neither a waiting row nor typed text
    // for it. Going on would show an empty new entry under the old time.
    if (this.timeCreated() && !waiting && !typed) {
      await this.domUtils.showAlertTranslated('core.notice', 'addon.mod_glossary.cannoteditentry');
      await this.returnToEntries();
      return;
    }
    // makeRow writes this time into the row, so it must be in place once there is a form. The 0 it
    // starts with names no entry.
    this.created = timecreated;
    this.isWaiting.set(waiting !== undefined);
    // The waiting row is what changes are measured against, the typed one is what the fields show.
    // With only a typed row the measure is NEW_ENTRY, so its text counts as changed at once.
    // Without a typed row the form shows the first one as it is.
    const form = new AddonModGlossaryEntryForm(
      this.uploader,
      waiting ? readRow(waiting) : NEW_ENTRY,
      typed && readRow(typed),
    );
    // Taken from the form and not from the row, because the form turns an empty definition into
    // null.
    this.definitionControl.setValue(form.entry().definition);
    this.form.set(form);
  }

  /**
   * Joins what the form holds with the place and time of the entry. A missing definition becomes
   * an empty text. The files are copied, since the form's list changes in place; with none, the
   * attachments key is left out altogether, because spreading 0 adds nothing.
   */
  private makeRow(): AddonModGlossaryOfflineEntry {
    const { entry, files } = this.form()!;
    const { concept, definition, options } = entry();
    return {
      glossaryid: this.glossaryId(),
      courseid: this.courseId(),
      name: this.glossary()!.name,
      userid: this.userId,
      concept,
      definition: this.textUtils.formatHtmlLines(definition ?? ''),
      options,
      ...(files.length && { attachments: [...files] }),
      timecreated: this.created,
    };
  }

  /**
   * Runs after saving, after discarding and when the entry is gone, so listeners must take the
   * event to mean that the list may have changed, not that an entry was added. The glossary must
   * have been read, for its coursemodule.
   */
  private async returnToEntries(): Promise<void> {
    this.events.trigger(AddonModGlossaryProvider.ENTRY_ADDED_EVENT, { glossaryId: this.glossaryId() }, this.siteId);
    await this.courseHelper.returnToModule(this.page, this.glossary()!.coursemodule, this.siteId, this.courseId());
  }
}

/**
 * Brings a stored row into the shape the form works with. Options that the row lacks get their
 * defaults: a row with only casesensitive set is read with it off, because usedynalink is off.
 */
function readRow({
  concept,
  definition,
  options,
  attachments,
}: AddonModGlossaryOfflineEntry): AddonModGlossaryEntryData {
  return { concept, definition, options: readOptions(options), files: listFiles(attachments) };
}
