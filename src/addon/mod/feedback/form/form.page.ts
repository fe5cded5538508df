/*
 * Takes a user through a form one page at a time, sends each page or leaves it on the device, and
 * shows the questions without saved answers in a preview. Opening sends what waits, reads the
 * access and then the page, since the access decides between form and preview. The saved answers
 * and those on the page flow together into one signal, from which the visible questions and the
 * neighbouring pages are derived. Going on checks the page, submits it and either loads the page
 * that follows or shows the end. Emptying the page items after a submission also tells the draft
 * keeping that nothing is left to keep.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { PlainText, UnixSeconds } from '@contract/common';
import type { FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModFeedbackHelperProvider, hasNoNumber } from '../feedback-helper.service';
import { AddonModFeedbackSyncProvider } from '../feedback-sync.service';
import type {
  AddonModFeedbackAccessInfo,
  AddonModFeedbackFormSubmittedData,
  AddonModFeedbackItem,
  AddonModFeedbackProcessPageResult,
  AddonModFeedbackRecord,
  AddonModFeedbackStoredPage,
  AddonModFeedbackTab,
} from '../feedback.records';
import { AddonModFeedbackProvider } from '../feedback.service';
import { findAsked, findAskedPage, findPage, leaveOutCaptchas, splitPages } from '../form-pages';
import { AddonModFeedbackQuestionComponent } from './question';

const ERROR = 'core.course.errorgetmodule';

/** The form of a feedback, one page at a time; in a preview all of it. */
@Component({
  selector: 'page-addon-mod-feedback-form',
  imports: [
    AddonModFeedbackQuestionComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreOlderDraftComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './form.page.html',
  styleUrl: './form.page.scss',
})
export class AddonModFeedbackFormPage implements OnInit {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();
  /** The page to show first; missing: where the user goes on. */
  readonly page = input<number>();
  readonly title = input<PlainText>('');
  /**
   * This is known before anything is read, so it decides whether drafts are opened and stored
   * pages are sent. Whether the user may answer at all is only known later, through isPreview.
   */
  readonly preview = input(false);

  protected readonly component = AddonModFeedbackProvider.COMPONENT;
  protected readonly componentId = computed(() => this.module().id);

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly course = inject(CoreCourseProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly feedbacks = inject(AddonModFeedbackProvider);
  private readonly helper = inject(AddonModFeedbackHelperProvider);
  private readonly injector = inject(Injector);
  private readonly links = inject(CoreContentLinksHelperProvider);
  private readonly loginHelper = inject(CoreLoginHelperProvider);
  private readonly openPage = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModFeedbackSyncProvider);
  /**
   * Taken once, so that everything read, sent or announced by this page, even after it was
   * destroyed, names the site on which it was opened.
   */
  private readonly siteId = this.sites.getCurrentSiteId();
  protected readonly writing = new CoreWriting<AddonModFeedbackStoredPage>(this.sync, () => this.readTyped());

  protected readonly reading = new CoreReading(() => this.fetchData());
  /**
   * Becomes true after a failed reading too, but not when the page removes itself because the
   * draft could not be opened.
   */
  protected readonly feedbackLoaded = signal(false);
  protected readonly feedback = signal<AddonModFeedbackRecord | undefined>(undefined);
  protected readonly access = signal<AddonModFeedbackAccessInfo | undefined>(undefined);
  /**
   * Counts from 0 and is an index into what splitPages makes of the whole form, including pages on
   * which nothing is asked.
   */
  protected readonly currentPage = signal(0);
  /** How the form was completed. */
  protected readonly result = signal<AddonModFeedbackProcessPageResult | undefined>(undefined);
  /** Those who cannot answer see what the others are asked. */
  protected readonly isPreview = computed(() => this.preview() || this.access()?.cancomplete === false);
  /** Of all pages. */
  private readonly form = signal<readonly FeedbackItem[]>([]);
  /** What was answered before this page opened. */
  private readonly given = signal<FeedbackAnswers>({});
  /**
   * Everything on the current page, also questions that are hidden at the moment, so that their
   * values survive while another answer changes back and forth.
   */
  private readonly pageItems = signal<readonly AddonModFeedbackItem[]>([]);
  /**
   * The later spread wins: with 5: '1' saved and 5: '2' on the page, the result has '2', so
   * conditions follow what is being chosen now.
   */
  private readonly answers = computed(() => ({
    ...this.given(),
    ...this.helper.readResponses(this.pageItems()),
  }));
  /** What is shown. An answer may bring further questions on the same page. */
  protected readonly items = computed(() => {
    // The whole form is searched, as a question may depend on one of an earlier page. If item 7
    // depends on item 5 with the value '2', it appears as soon as 5 has that answer.
    const asked = findAsked(this.form(), this.answers());
    return this.pageItems().filter(({ id }) => this.isPreview() || asked.has(id));
  });
  /**
   * Pages without an asked question are skipped: from page 0, with nothing asked on page 1, the
   * next page is 2. As both directions depend on the answers, a choice on this page can turn it
   * into the last one or stop it from being that.
   */
  private readonly previousPage = computed(() => findPage(this.form(), this.answers(), this.currentPage(), -1));
  private readonly nextPage = computed(() => findPage(this.form(), this.answers(), this.currentPage(), 1));
  protected readonly hasPrevPage = computed(() => this.previousPage() !== undefined);
  protected readonly hasNextPage = computed(() => this.nextPage() !== undefined);

  private readonly column = viewChild<ElementRef<HTMLElement>>('column');
  private readonly content = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });
  /** The tab on which the activity goes on, once a page was sent or stored. */
  private submitted?: AddonModFeedbackTab;
  /** The answers with which the page opened. */
  private original = '';
  /**
   * The version of the page on which the shown answers rest. It travels with each stored row and
   * is used to find the matching draft.
   */
  private readonly known = signal<UnixSeconds | null>(null);
  /**
   * Must not be read before the feedback is set, since makeRow takes the id and name from it.
   */
  protected readonly row = computed(() => this.makeRow(false));

  constructor() {
    // The others hear of a submission when the user leaves, not after each page.
    this.destroyRef.onDestroy(() => this.tellSubmitted());
  }

  ngOnInit(): void {
    void this.fetchData();
  }

  /** A wrong answer holds the user on the way forward only, what is no number on both ways. */
  protected readonly gotoPage = action(async (goPrevious: boolean) => {
    // On the way back findsWrong runs only if some answer is no number, so an empty required
    // question neither stops the user nor gets marked.
    if ((!goPrevious || this.items().some(hasNoNumber)) && this.findsWrong()) {
      return;
    }
    // The pressed button would get the focus back, and scroll the next questions up to itself.
    this.column()?.nativeElement.focus({ preventScroll: true });
    const loading = this.domUtils.showModalLoading();
    try {
      await this.showResult(await this.processPage(goPrevious));
      void this.content().nativeElement.scrollToTop();
    } catch (error) {
      this.forgetCaptcha();
      // The message is not awaited, so the access is read again without waiting for the user to
      // close it.
      void this.domUtils.showErrorModalDefault(error, ERROR, true);
      // It may have been handed in elsewhere.
      await this.fetchAccessData().catch(() => undefined);
    }
    loading.dismiss();
  });

  protected readonly showAnalysis = action(async () => {
    // Set before the page closes, because the event sent on destruction names this tab.
    this.submitted = 'analysis';
    await this.helper.openFeature('analysis', this.openPage.stack, this.module(), this.courseId());
    await this.close();
  });

  protected readonly continue = action(async () => {
    // Needs a result, so it may only be offered at the end of the form. Without an address it
    // leads to the course; otherwise the app tries to open the link itself, and the browser gets
    // it only if that fails. If one of these steps throws, the page stays open.
    const { siteaftersubmit: url } = this.result()!;
    const loading = this.domUtils.showModalLoading();
    try {
      if (!url) {
        await this.loginHelper.redirect('CoreCourseSectionPage', { course: { id: this.courseId() } }, this.siteId);
      } else if (!(await this.links.handleLink(url, this.openPage.stack))) {
        await this.sites.getCurrentSite()?.openInBrowserWithAutoLoginIfSameSite(url);
      }
    } finally {
      loading.dismiss();
    }
    await this.close();
  });

  /** The form has done its work: whoever goes back does not come to it again. */
  private async close(): Promise<void> {
    const { stack } = this.openPage;
    // As the first page of its stack it stays, since nothing would be left to show.
    if (stack.canGoBack()) {
      await stack.remove(this.openPage);
    }
  }

  private async fetchData(): Promise<void> {
    const read = () => this.readForm();
    try {
      // The draft is opened for the whole feedback, not for one page. If that is declined, the
      // page leaves before anything is read.
      if (!this.preview() && !(await this.writing.open({ feedbackid: this.module().instance }))) {
        await this.openPage.stack.remove(this.openPage);
        return;
      }
      // With old answers the form would replace unseen what the user has said elsewhere.
      await (this.preview() ? this.reading.knownFirst(read) : this.reading.newOnly(read));
      this.reading.succeeded();
      if (!this.isPreview()) {
        // A view that could not be logged must not make a form that was read well look failed.
        this.logView(this.feedback()!.id).catch(() => undefined);
      }
    } catch (error) {
      this.reading.failed(error, ERROR);
    }
    this.feedbackLoaded.set(true);
  }

  private async readForm(): Promise<void> {
    const feedback = await this.feedbacks.getFeedback(this.courseId(), this.module().id, this.siteId);
    if (!this.preview()) {
      // Stored pages go out before the content is invalidated, so that the progress read below can
      // include them. A failure is ignored here: pages still waiting are found again when the page
      // is filled.
      await this.sync.syncStored(feedback.id, this.siteId).catch(() => undefined);
    }
    await this.feedbacks.invalidateContent(feedback.id, this.courseId(), this.siteId);
    this.feedback.set(feedback);
    await this.fetchAccessData();
    await this.fetchFeedbackPageData(this.page());
  }

  private async fetchAccessData(): Promise<void> {
    const { id } = this.feedback()!;
    const access = await this.feedbacks.getFeedbackAccessInformation(id, this.siteId);
    if (!this.preview()) {
      // Comes before the new access is set, while what was typed is still in the items; these are
      // emptied below if nothing can be submitted any more.
      await this.sync.refuseTyped(id, access, this.openPage, this.siteId);
    }
    this.access.set(access);
    if (!access.cansubmit) {
      this.pageItems.set([]);
      await this.leaveToRefused(id);
    }
  }

  /** What the site did not take, since the form was handed in elsewhere, stands with the activity. Here it would look sent. */
  private async leaveToRefused(feedbackId: number): Promise<void> {
    if (!this.preview() && (await this.sync.getRefused(feedbackId, this.siteId)).length) {
      await this.courseHelper.returnToModule(this.openPage, this.module().id, this.siteId, this.courseId());
    }
  }

  /** Without a page, the one on which the user goes on. */
  private async fetchFeedbackPageData(page?: number): Promise<void> {
    const { id: feedbackid } = this.feedback()!;
    if (this.isPreview()) {
      // No progress is read here, so the form and the saved answers stay empty. The visible
      // questions do without them, as a preview shows each item regardless of conditions.
      const { items } = await this.feedbacks.getItems(feedbackid, this.siteId);
      this.pageItems.set(items.map((item) => this.helper.getItemForm(item, true)));
      return;
    }
    const progress = await this.helper.getProgress(feedbackid, this.siteId);
    if (progress.replaced.length) {
      // There the user chooses one of both versions first.
      await this.courseHelper.returnToModule(this.openPage, this.module().id, this.siteId, this.courseId());
      return;
    }
    if (progress.completed) {
      this.writing.close();
      // Set directly, as showResult would take an offline result back to this method, which would
      // find the same completed progress again. This is also where a form ends whose last page was
      // left on the device.
      this.result.set({ jumpto: 0, completed: true, offline: true });
      return;
    }
    // A page of 0 counts as given. If nothing is asked on page 1 any more but something is on page
    // 2, page 2 is shown.
    const shown = findAskedPage(progress.items, progress.answers, page ?? progress.page);
    // A page that waits keeps the version on which it was answered. Taking the current one instead
    // would hide that the page has changed since; it is read only if nothing waits.
    const waiting = await this.sync.findWaiting({ feedbackid, page: shown }, this.siteId);
    const { known } = waiting ?? { known: await this.feedbacks.getPageVersion(feedbackid, shown, this.siteId) };
    // If nothing is asked in the whole form, findAskedPage returns the page it was given, which
    // may lie behind the last one.
    const items = splitPages(progress.items)[shown] ?? [];
    const fill = (answers: FeedbackAnswers) =>
      items.map((item) => this.helper.getItemForm(item, false, answers[item.id]));
    // The saved answers pass through the same controls as those compared later, so that a mere
    // difference in notation does not count as a change. The draft is left out, so what is
    // restored from it still counts as unsent.
    const original = this.helper.readResponses(fill(progress.answers));
    const typed = await this.writing.findTyped({ feedbackid, page: shown, known });
    // Nothing is awaited from here on, so the page number, the saved answers and the items change
    // together, and no page is derived from a mixture of them.
    this.known.set(known);
    this.form.set(progress.items);
    this.given.set(progress.answers);
    this.currentPage.set(shown);
    this.original = JSON.stringify(original);
    // The draft goes over the saved answers one by one: with 3: 'a' and 4: 'b' saved and 3: 'c'
    // typed, the page shows 'c' and 'b'.
    this.pageItems.set(fill({ ...progress.answers, ...leaveOutCaptchas(items, typed?.responses ?? {}) }));
  }

  protected fill({ responses }: AddonModFeedbackStoredPage): void {
    // Questions missing from the chosen version keep their present answer. An empty text in it is
    // an answer too and does replace the present one.
    const answers = leaveOutCaptchas(this.form(), responses);
    this.pageItems.update((items) =>
      items.map((item) => this.helper.getItemForm(item, false, answers[item.id] ?? this.answers()[item.id])),
    );
  }

  /** Sends the page, or leaves it on the device, and finds out where to go on. */
  private async processPage(goPrevious: boolean): Promise<AddonModFeedbackProcessPageResult> {
    // The row and the page to go to must be worked out before the items are emptied, since both
    // are derived from them.
    const row = this.makeRow(goPrevious);
    const jumpto = (goPrevious ? this.previousPage() : this.nextPage()) ?? this.currentPage();
    const isThere = await this.writing.submit(row);
    // Happens only after the submission succeeded. If that throws, the answers are still on the
    // page; once it is through, readTyped must not offer them as a draft again.
    this.pageItems.set([]);
    this.submitted = 'overview';
    // If the user left while the page was being sent, the destruction came before this submission
    // was noted, so the event is sent now.
    if (this.destroyRef.destroyed) {
      this.tellSubmitted();
    }
    return isThere ? this.sync.getResult(row, this.siteId) : { jumpto, completed: row.completed, offline: true };
  }

  private async showResult(result: AddonModFeedbackProcessPageResult): Promise<void> {
    // Only a completion confirmed by the site ends here. One that was left on the device goes
    // through the stored progress like any other page.
    if (result.completed && !result.offline) {
      this.writing.close();
      this.result.set(result);
      await this.fetchAccessData();
    } else {
      await this.fetchFeedbackPageData(result.jumpto);
    }
  }

  private makeRow(goprevious: boolean): AddonModFeedbackStoredPage {
    // Only visible questions enter the row, so an answer hidden by a condition is not sent. The
    // row completes the form only on the way forward from the last page with questions; going back
    // from there leaves it open.
    const { id: feedbackid, name } = this.feedback()!;
    return {
      feedbackid,
      page: this.currentPage(),
      courseid: this.courseId(),
      name,
      responses: this.helper.readResponses(this.items()),
      goprevious,
      completed: !goprevious && !this.hasNextPage(),
      text: this.helper.describeResponses(this.items()),
      known: this.known(),
    };
  }

  /** Nothing while the page is as it was. */
  private readTyped(): AddonModFeedbackStoredPage | undefined {
    // Without the check of the length, an emptied page would differ from the original and count as
    // changed.
    const hasChanged =
      this.pageItems().length > 0 && JSON.stringify(this.helper.readResponses(this.pageItems())) !== this.original;
    // On the last page makeRow would call the row completed, but something merely typed has not
    // been handed in.
    return hasChanged && !this.isPreview() ? { ...this.makeRow(false), completed: false } : undefined;
  }

  private tellSubmitted(): void {
    // Whoever only looked at the form causes no event.
    if (this.submitted) {
      const data: AddonModFeedbackFormSubmittedData = { feedbackId: this.feedback()!.id, tab: this.submitted };
      this.events.trigger(AddonModFeedbackProvider.FORM_SUBMITTED, data, this.siteId);
    }
  }

  private async logView(feedbackId: number): Promise<void> {
    await this.feedbacks.logView(feedbackId, true, this.siteId);
    // Runs only after the view was logged, since viewing can count towards completion.
    await this.course.checkModuleCompletion(this.courseId(), this.module().completionstatus, this.siteId);
  }

  /** Marks what is wrong, and leads the user to the first of it. */
  private findsWrong(): boolean {
    // The return value is not needed: what matters are the marks on the items, which the next line
    // reads. Hidden questions are not checked and cannot hold the user.
    this.helper.getPageItemsResponses(this.items());
    const isWrong = this.items().some(({ isEmpty, hasError }) => isEmpty() || hasError());
    if (isWrong) {
      const column = this.column()!.nativeElement;
      // The marks reach the page only with the next rendering, so there is nothing to scroll to
      // before it. The injector is passed because this runs outside an injection context.
      afterNextRender(() => this.domUtils.scrollToInputError(column), { injector: this.injector });
    }
    return isWrong;
  }

  /** The site takes each answer to it once. */
  private forgetCaptcha(): void {
    this.items().forEach(({ typ, value }) => typ === 'captcha' && value.set(''));
  }
}
