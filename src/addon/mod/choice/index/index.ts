/*
 * Shows a choice and lets its user mark, save and take back a pick. fetchContent reads the choice,
 * options, results and stored rows and fills the signals from which the computed values derive
 * what is shown and allowed. The pick has two layers: `saved` comes from the site or the device,
 * `marked` is a change since then, and `picked` takes the mark while it can be saved and the saved
 * ids otherwise. Clicking changes just the mark; save and delete build a row with makeRow and hand
 * it to `writing`.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { Choice, ChoiceOption, ChoiceResult } from '@contract/choice';
import { CoreChartCountsComponent } from '@core/components/chart/counts';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { isRefused } from '@core/sync/row-state';
import { CoreWriting } from '@core/sync/writing';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonButton } from '@ionic/angular/ion-button';
import type { AddonModChoiceOfflineResponses } from '../choice-offline.service';
import { AddonModChoiceSyncProvider } from '../choice-sync.service';
import { AddonModChoiceProvider, listPicked, namePicked } from '../choice.service';

/** The options of a choice, what the user picked, and what all others did. */
@Component({
  selector: 'addon-mod-choice-index',
  imports: [
    CoreChartCountsComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreOlderDraftComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModChoiceIndexComponent extends CoreCourseActivityIndexBase {
  readonly component = AddonModChoiceProvider.COMPONENT;
  protected readonly syncService = inject(AddonModChoiceSyncProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_choice.errorgetchoice';

  private readonly choices = inject(AddonModChoiceProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly userId = this.sites.getCurrentSiteUserId();

  protected readonly choice = signal<Choice | undefined>(undefined);
  protected readonly options = signal<readonly ChoiceOption[]>([]);
  protected readonly results = signal<readonly ChoiceResult[]>([]);
  /** Ids of the options that the site or the device has as the user's choice. */
  private readonly saved = signal<readonly number[]>([]);
  /** Ids of those that the site has, or had when the stored choice was made. */
  private readonly known = signal<readonly number[]>([]);
  /** What the user has marked since, which no refresh takes away. */
  protected readonly marked = signal<AddonModChoiceOfflineResponses | undefined>(undefined);
  /**
   * The row as it would be without a mark, against which drafts are compared. makeRow needs the
   * choice, so this must not be read before fetchContent has set it.
   */
  protected readonly original = computed(() => this.makeRow(this.saved()));
  protected readonly writing = new CoreWriting<AddonModChoiceOfflineResponses>(this.syncService, () => this.marked());
  /** What of it can be saved. Missing once the choice is closed, or all that was marked is full. */
  private readonly savable = computed(() => {
    const marked = this.canEdit() ? this.marked()?.responses : undefined;
    const free = marked?.filter((id) => !this.options().some((option) => option.id === id && option.disabled));
    // With 3 and 4 marked and 4 full, [3] is left. With just 4 marked the result is undefined, and
    // `picked` returns to the saved ids. An empty mark stays [], so that a user who unmarks
    // everything sees nothing checked, while canSave is false.
    return marked?.length && !free!.length ? undefined : free;
  });
  protected readonly picked = computed(() => this.savable() ?? this.saved());
  protected readonly hasAnsweredOnline = computed(() => this.options().some(({ checked }) => checked));
  protected readonly choiceNotOpenYet = signal(false);
  protected readonly choiceClosed = signal(false);

  private readonly isOpen = computed(() => !this.choiceNotOpenYet() && !this.choiceClosed());
  private readonly mayChange = computed(() => this.choice()?.allowupdate ?? false);
  /**
   * Where picks may not be changed, it is the site's copy that locks the choice. A pick that still
   * waits on the device leaves it editable.
   */
  protected readonly canEdit = computed(() => this.isOpen() && (this.mayChange() || !this.hasAnsweredOnline()));
  /**
   * Uses hasAnswered, which also counts a stored row, so a pick that has not reached the site can
   * be taken back too.
   */
  protected readonly canDelete = computed(() => this.isOpen() && this.mayChange() && this.hasAnswered());
  protected readonly canSave = computed(() => !!this.savable()?.length);
  protected readonly canSeeResults = computed(() => this.results().length > 0);

  /** What the user has picked, as text. */
  protected readonly selection = computed(() => {
    const picked = this.options().filter(({ id }) => this.picked().includes(id));
    return picked.map(({ text }) => this.textUtils.cleanTags(text)).join(', ');
  });
  /** Translation key: who will see what, and when. */
  protected readonly publishInfo = computed(() => {
    // The value 'answered' with `publish` set ends in "publishinfoanswerednames". Before the
    // choice is loaded the key is the one for 'never', which has no variant with names.
    const { showresults = 'never', publish } = this.choice() ?? {};
    return `addon.mod_choice.publishinfo${showresults}${publish && showresults !== 'never' ? 'names' : ''}`;
  });
  /**
   * Values and labels both follow the order of `results`, so equal positions belong to the same
   * option.
   */
  protected readonly data = computed(() => this.results().map(({ numberofuser }) => numberofuser));
  protected readonly labels = computed(() => this.results().map(({ text }) => this.textUtils.cleanTags(text)));

  private readonly hasAnswered = signal(false);

  /**
   * Sends `picked` and not `marked`, because full options have already dropped out of it.
   */
  protected readonly save = action(() => this.submit(this.makeRow(this.picked())));
  protected readonly delete = action(async () => {
    if (await this.domUtils.confirmLoss('core.areyousure', 'addon.mod_choice.removemychoice')) {
      const text = this.lang.instant('addon.mod_choice.removemychoice');
      // Starts from the saved ids, since a mere mark is nothing to take back. They travel in
      // `responses`, which refuseUnseen accepts beside `known`, and the text names the removal
      // instead of the options.
      await this.submit({ ...this.makeRow(this.saved()), deleting: true, text });
    }
  });

  protected async fetchContent(): Promise<void> {
    const place = { id: this.module().instance, course: this.courseId() };
    // No reading needs another's answer, as the module already knows the instance. If one fails,
    // no signal has been touched and the page keeps what it had.
    const [choice, options, results, rows] = await Promise.all([
      this.choices.getChoice(place.course, this.module().id),
      this.choices.getOptions(place),
      this.choices.getResults(place),
      this.syncService.getStored(this.getSyncId()),
    ]);
    // A refused row does not count as the user's pick; without another row the site's answer
    // applies.
    const stored = rows.find((row) => !isRefused(row));
    const now = this.clock.timestamp();
    const online = listPicked(options);
    this.choiceNotOpenYet.set(choice.timeopen > now);
    // Both limits are sharp: at the very second of timeopen the choice is open, and at that of
    // timeclose it is closed. A timeclose of 0 means no end.
    this.choiceClosed.set(choice.timeclose > 0 && choice.timeclose <= now);
    this.choice.set(choice);
    this.options.set(options);
    this.results.set(
      results.map((result) => ({
        ...result,
        percentageamount: this.textUtils.roundToDecimals(result.percentageamount, 0),
      })),
    );
    // What waits on the device outranks the site. If the site has [2], a stored pick of [3] gives
    // [3], and a stored withdrawal gives [].
    this.saved.set(stored?.deleting ? [] : (stored?.responses ?? online));
    // Keeps the basis of the waiting row, so a row that replaces it is still compared with what
    // its user saw on the site. Rows without one take the present answer.
    this.known.set(stored?.known ?? online);
    this.hasAnswered.set(stored ? !stored.deleting : online.length > 0);
    // Has to follow the signals above, because it compares the mark with `original`, which is
    // computed from them.
    await this.findMarked();
    this.describe(choice);
  }

  protected invalidateContent(): Promise<void> {
    return this.choices.invalidateContent(this.courseId());
  }

  protected override logView(): Promise<void> {
    return this.choices.logView(this.module().instance);
  }

  protected getSyncId(): string {
    return this.syncService.getSyncId({ choiceid: this.module().instance, userid: this.userId });
  }

  protected pick(id: number, isPicked: boolean): void {
    // Starts from what is shown, so the first click extends the saved pick. With 2 and 3 saved,
    // unmarking 3 leaves [2]; in a choice of a single option a new mark replaces the old.
    const others = this.choice()?.allowmultiple ? this.picked().filter((other) => other !== id) : [];
    const picked = isPicked ? [...others, id] : others;
    // Compares without regard to order. Clicking back to the saved pick removes the mark, and with
    // it there is nothing to save.
    const isAsSaved = picked.length === this.saved().length && picked.every((one) => this.saved().includes(one));
    this.marked.set(isAsSaved ? undefined : this.makeRow(picked));
  }

  /** What was marked over another choice of the user is offered beside that. */
  private async findMarked(): Promise<void> {
    // Held across the wait below, to notice a click in the meantime: `pick` sets a new object or
    // undefined.
    const before = this.marked();
    const typed = await this.writing.findTyped(this.original());
    // A mark whose draft name equals that of `original` survives when nothing typed is found.
    // Under another name it belongs to an earlier state and gives way.
    const isOver =
      !before || this.syncService.store.nameDraft(before) !== this.syncService.store.nameDraft(this.original());
    // What is marked meanwhile stays.
    if (this.marked() === before && (typed || isOver)) {
      this.marked.set(typed);
    }
  }

  /**
   * Writes down the option names and the known ids at this moment, so the row can later be named
   * and compared without the page.
   */
  private makeRow(responses: readonly number[]): AddonModChoiceOfflineResponses {
    const { id: choiceid, name } = this.choice()!;
    return {
      choiceid,
      userid: this.userId,
      courseid: this.courseId(),
      name,
      responses,
      deleting: false,
      timecreated: Date.now(),
      known: this.known(),
      text: namePicked(this.options(), responses),
    };
  }

  private submit(row: AddonModChoiceOfflineResponses): Promise<void> {
    return this.send(async () => {
      await this.writing.submit(row);
      // Reached when submit resolves. If it rejects, the mark stays for another attempt.
      this.marked.set(undefined);
    }, 'core.error');
  }
}
