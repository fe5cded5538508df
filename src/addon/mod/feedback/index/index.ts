/*
 * Draws the start page of a feedback: the user's own progress, and the analysis with its groups.
 * `fetchContent` reads everything side by side and then fills the signals, from which the computed
 * values decide on tabs, buttons and charts. A change of group reads only the analysis again.
 * `selectedGroup` is what the user chose and `shownGroup` is what the numbers belong to; they
 * differ while a reading is under way. A form handed in elsewhere in the app arrives as an event
 * and loads the content anew.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type OnDestroy, computed, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModFeedbackHelperProvider } from '../feedback-helper.service';
import { AddonModFeedbackSyncProvider } from '../feedback-sync.service';
import type {
  AddonModFeedbackAccessInfo,
  AddonModFeedbackAnalysis,
  AddonModFeedbackFormSubmittedData,
  AddonModFeedbackProgress,
  AddonModFeedbackRecord,
  AddonModFeedbackTab,
} from '../feedback.records';
import { AddonModFeedbackProvider } from '../feedback.service';
import { AddonModFeedbackAnalysisComponent } from './analysis';
import { makeAnalysisItems } from './analysis-items';

/** The tabs in their order. */
const TABS: readonly AddonModFeedbackTab[] = ['overview', 'analysis'];

/** Where the user stands in a feedback, and what came out of it for those who may see that. */
@Component({
  selector: 'addon-mod-feedback-index',
  imports: [
    AddonModFeedbackAnalysisComponent,
    CoreCourseGroupSelectorComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreDateFormatPipe,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    IonButton,
    NgTemplateOutlet,
  ],
  templateUrl: './index.html',
})
export class AddonModFeedbackIndexComponent extends CoreCourseActivityIndexBase implements OnDestroy {
  /** The group that shows first; 0 for all participants. */
  readonly group = input(0);
  readonly tab = input<AddonModFeedbackTab>('overview');

  readonly component = AddonModFeedbackProvider.COMPONENT;
  protected readonly syncService = inject(AddonModFeedbackSyncProvider);

  private readonly feedbacks = inject(AddonModFeedbackProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly helper = inject(AddonModFeedbackHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  /**
   * Kept in a field so that `ngOnDestroy` can take the listener off; events of other sites do not
   * concern it.
   */
  private readonly observer = this.events.on(
    AddonModFeedbackProvider.FORM_SUBMITTED,
    (data) => void this.formSubmitted(data),
    this.siteId,
  );

  /**
   * This and the next three stay undefined until the first `fetchContent` has ended, so what is
   * computed from them has to cope with that.
   */
  protected readonly feedback = signal<AddonModFeedbackRecord | undefined>(undefined);
  protected readonly access = signal<AddonModFeedbackAccessInfo | undefined>(undefined);
  protected readonly analysis = signal<AddonModFeedbackAnalysis | undefined>(undefined);
  protected readonly groupInfo = signal<CoreGroupInfo | undefined>(undefined);
  /**
   * Starts from the input and is then set by the user. A new value of the input replaces that
   * choice.
   */
  protected readonly selectedGroup = linkedSignal(() => this.group());
  /** The one whose numbers are here. */
  private readonly shownGroup = linkedSignal(() => this.group());
  private readonly progress = signal<AddonModFeedbackProgress | undefined>(undefined);
  /**
   * Undefined while the tabs are not drawn, hence the optional call in `formSubmitted`.
   */
  private readonly tabs = viewChild(CoreTabsComponent);
  /** Where the tab stands that shows first. */
  protected readonly firstSelectedTab = linkedSignal(() => TABS.indexOf(this.tab()));

  /** Those who may not see what came out have one tab less. */
  protected readonly showTabs = computed(() => this.access()?.canviewreports || this.access()?.canviewanalysis);
  protected readonly goPage = computed(() => this.progress()?.page);
  /** Not while a form that was handed in waits on the device, or two versions of a page. */
  protected readonly canAnswer = computed(
    () =>
      this.access()?.cancomplete &&
      this.access()?.cansubmit &&
      !this.progress()?.completed &&
      !this.progress()?.replaced.length,
  );
  protected readonly waiting = computed(() =>
    this.progress()?.isUndecided ? 'addon.mod_feedback.waits_for_decision' : 'core.hasdatatosync',
  );
  /** What the user has answered elsewhere, beside what stands here. One of both stays. */
  protected readonly newer = computed(() => {
    // Without progress the list of pages is empty, so the function that uses `progress!` does not
    // run.
    const progress = this.progress();
    const feedbackid = this.module().instance;
    const pages = progress?.replaced ?? [];
    return new Map(
      pages.map((page) => [
        this.syncService.store.nameRow({ feedbackid, page }),
        this.helper.describeAnswered(progress!, page),
      ]),
    );
  });
  /**
   * The form's items come from the progress, the counted ones from the analysis. While there is no
   * progress no kind is known, and a multichoice question is drawn as a pie.
   */
  protected readonly items = computed(() =>
    makeAnalysisItems(this.analysis()?.items ?? [], this.progress()?.items ?? [], (html) =>
      this.textUtils.cleanTags(html),
    ),
  );

  /**
   * Passes on the selected group, so that the list opens for the group chosen here.
   */
  protected readonly openFeature = action((feature: 'Respondents' | 'NonRespondents') =>
    this.helper.openFeature(feature, this.nav, this.module(), this.courseId(), this.selectedGroup()),
  );

  /**
   * Needs the feedback to have been read, since its name becomes the title of the form page.
   */
  protected readonly gotoAnswerQuestions = action((preview: boolean = false) =>
    this.nav.push('AddonModFeedbackFormPage', {
      module: this.module(),
      courseId: this.courseId(),
      title: this.feedback()!.name,
      preview,
    }),
  );

  /**
   * The base class has its own things to end, so its method must run too.
   */
  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observer.off();
  }

  /** What was handed in has waited for that. */
  override async workSettled(): Promise<void> {
    // A failure to send is swallowed here, otherwise the base class would not get its turn.
    await this.syncService.syncStored(this.getSyncId(), this.siteId).catch(() => undefined);
    await super.workSettled();
  }

  /**
   * The selection changes before the reading starts, because `showAnalysis` compares the answer
   * with it.
   */
  protected setGroup(group: number): void {
    this.selectedGroup.set(group);
    void this.readGroup(group);
  }

  protected async fetchContent(): Promise<void> {
    const { id, instance } = this.module();
    // Taken once at the start: the user may choose another group before the answers are in, and
    // the analysis must be matched with the group it was asked for.
    const group = this.selectedGroup();
    // One promise serves two uses: the groups depend on the access information, yet it is asked
    // for only once and the other readings need not wait for it.
    const reading = this.feedbacks.getFeedbackAccessInformation(instance, this.siteId);
    // Only those who can edit the items get a choice of groups; for others the group information
    // stays undefined.
    const readGroups = async () =>
      (await reading).canedititems ? this.groups.getActivityGroupInfo(id, true, undefined, this.siteId) : undefined;
    // If one of these fails no signal is touched, so the former content stays whole instead of
    // being mixed with new parts.
    const [feedback, access, progress, groupInfo, analysis] = await Promise.all([
      this.feedbacks.getFeedback(this.courseId(), id, this.siteId),
      reading,
      this.helper.getProgress(instance, this.siteId),
      readGroups(),
      this.feedbacks.getAnalysis(instance, group, this.siteId),
    ]);
    this.feedback.set(feedback);
    this.access.set(access);
    this.progress.set(progress);
    this.groupInfo.set(groupInfo);
    // Goes through the check on the group, unlike the other values, which do not depend on it.
    this.showAnalysis(group, analysis);
    this.describe(feedback);
    // Comes after the signals are set, so the content can be drawn meanwhile. A failure here still
    // fails the whole fetch.
    await this.syncService.refuseTyped(instance, access, this.page, this.siteId);
  }

  protected invalidateContent(): Promise<void> {
    return this.feedbacks.invalidateContent(this.module().instance, this.courseId(), this.siteId);
  }

  protected override logView(): Promise<void> {
    return this.feedbacks.logView(this.module().instance, false, this.siteId);
  }

  /**
   * What waits is kept by feedback, so its instance serves as the id for syncing.
   */
  protected getSyncId(): number {
    return this.module().instance;
  }

  /**
   * Leaves progress, access and groups as they are. It handles its own errors, as `setGroup` does
   * not wait for it.
   */
  private async readGroup(group: number): Promise<void> {
    try {
      this.showAnalysis(group, await this.feedbacks.getAnalysis(this.module().instance, group, this.siteId));
    } catch (error) {
      // An error for a group that is no longer selected is dropped. Otherwise the selector goes
      // back to the group whose numbers still stand on the screen, so that the two agree again.
      if (group === this.selectedGroup()) {
        this.selectedGroup.set(this.shownGroup());
        void this.domUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
      }
    }
  }

  /** The user may have chosen another group meanwhile. */
  private showAnalysis(group: number, analysis: AddonModFeedbackAnalysis): void {
    // With group 5 chosen and then 7, a late answer for 5 finds 7 selected and is ignored,
    // whichever of the two arrives first.
    if (group === this.selectedGroup()) {
      this.shownGroup.set(group);
      this.analysis.set(analysis);
    }
  }

  /**
   * The event goes to each open feedback of the site, so the instance has to be compared first.
   */
  private async formSubmitted({ feedbackId, tab }: AddonModFeedbackFormSubmittedData): Promise<void> {
    if (feedbackId === this.module().instance) {
      // The tabs may only come now.
      this.firstSelectedTab.set(TABS.indexOf(tab));
      // Must end before the next step: the new access information may be what brings the tabs.
      // Tabs that stood there already are switched by `selectTab`, new ones start from
      // `firstSelectedTab`.
      await this.loadContent();
      this.tabs()?.selectTab(TABS.indexOf(tab));
    }
  }
}
