/*
 * Shows the posts of one discussion and lets the user answer among them. `fetchPosts` is the one
 * way in for the first load, refreshes and events: it sends what waits if asked to, reads the
 * posts, joins the stored answers to them and passes all to `show`. Order, rows and how many are
 * drawn are computed from the signals set there. The reply service, provided per page, knows in
 * which post the user writes, and that post must stay drawn through each change. Changes are told
 * to the rest of the app by an event.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  type OnInit,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Forum, ForumDiscussionPosts } from '@contract/forum';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreWaitingNoteComponent } from '@core/components/unsent-work/waiting-note';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreAppProvider } from '@core/services/app.service';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { LONGEST_TITLE } from '@core/services/lengths';
import { latest } from '@core/services/latest';
import { CoreReading } from '@core/services/reading';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModForumHelperProvider } from '../forum-helper.service';
import { AddonModForumReplySync } from '../forum-reply-sync.service';
import { AUTO_SYNCED, type AddonModForumChange, type AddonModForumPost, MANUAL_SYNCED } from '../forum.records';
import { AddonModForumProvider } from '../forum.service';
import { AddonModForumPostComponent } from '../post/post';
import { AddonModForumReply } from '../reply/reply.service';
import { type AddonModForumOrder, arrangePosts, isFirst } from './arrange-posts';

/** Menu entries, each with its priority. */
const ORDERS: readonly (readonly [order: AddonModForumOrder, text: string, icon: string, priority: number])[] = [
  ['flat-oldest', 'addon.mod_forum.modeflatoldestfirst', 'arrow-round-down', 500],
  ['flat-newest', 'addon.mod_forum.modeflatnewestfirst', 'arrow-round-up', 450],
  ['nested', 'addon.mod_forum.modenested', 'swap', 400],
];

/** A discussion with its posts, in which the user answers. */
@Component({
  selector: 'page-addon-mod-forum-discussion',
  imports: [
    AddonModForumPostComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreWaitingNoteComponent,
    IonContent,
  ],
  templateUrl: './discussion.page.html',
  styleUrl: './discussion.page.scss',
  providers: [AddonModForumReply],
})
export class AddonModForumDiscussionPage implements OnInit {
  readonly discussionId = input.required<number>();

  private readonly app = inject(CoreAppProvider);
  private readonly content = viewChild.required(IonContent);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly events = inject(CoreEventsProvider);
  private readonly forums = inject(AddonModForumProvider);
  private readonly helper = inject(AddonModForumHelperProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly reply = inject(AddonModForumReply);
  private readonly replySync = inject(AddonModForumReplySync);
  private readonly sites = inject(CoreSitesProvider);
  /**
   * Fixed when the page is made, so that work still under way stays with the site it began on.
   */
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly userId = this.sites.getCurrentSiteUserId();
  /**
   * Wraps each run of `fetchPosts`, as several can overlap: events, a refresh and the user's own
   * answer may all ask for the posts.
   */
  private readonly latest = latest();
  private isViewLogged = false;

  protected readonly reading = new CoreReading(() => this.fetchPosts(true));
  protected readonly discussionLoaded = signal(false);
  protected readonly isWorking = signal(true);
  protected readonly answer = signal<ForumDiscussionPosts | undefined>(undefined);
  protected readonly forum = signal<Forum | undefined>(undefined);
  protected readonly posts = signal<readonly AddonModForumPost[]>([]);
  protected readonly sort = signal<AddonModForumOrder>('flat-oldest');
  /**
   * The menu offers only the orders that are not in use.
   */
  protected readonly orders = computed(() => ORDERS.filter(([order]) => order !== this.sort()));
  protected readonly discussion = computed(() => this.posts().find(isFirst));
  protected readonly rows = computed(() => arrangePosts(this.posts(), this.sort()));
  protected readonly drawn = signal(FIRST_ROWS);
  /** The one in which the user answers always shows. */
  private readonly openRow = computed(() => this.rows().findIndex(({ post }) => this.reply.isIn(post)));
  /**
   * With 20 rows drawn and the open one at index 34, the larger of 20 and 35 is taken and 35 rows
   * show. When no row is open the index is -1, which gives 0, and `drawn` alone counts.
   */
  protected readonly shown = computed(() => this.rows().slice(0, Math.max(this.drawn(), this.openRow() + 1)));
  protected readonly trackPosts = computed(() => this.forum()?.istracked ?? false);
  /**
   * An answer that was refused does not count as waiting.
   */
  protected readonly postHasOffline = computed(() =>
    this.posts().some(({ id, modified, refusal }) => !id && !modified && !refusal),
  );
  protected readonly waitingItem = computed(() => ({ sync: this.replySync, id: this.getSyncId() }));
  /** Whether an answer waits until its user has finished a change. */
  private readonly isBegun = signal(false);
  /**
   * Not while the user is writing an answer here.
   */
  protected readonly hasBegun = computed(() => this.isBegun() && !this.reply.replyingTo());
  /** The menu of the forum beside it sends what waits, too. */
  protected readonly isSplitViewOn = computed(() => this.nav.pane() === 'beside');
  protected readonly isOnline = computed(() => this.app.isOnline());

  constructor() {
    // The reply service decides whether the page may be left, since it holds what is being
    // written.
    this.page.checkBeforeLeaving(() => this.reply.mayLeave());
    this.reading.followAbsences();
    // Reads without sending. Two of the events tell that a sync has just been done, and sending
    // again for each would be pointless.
    const read = (isConcerned: boolean) => void (isConcerned && this.fetchPosts());
    const observers = [
      this.events.on(AUTO_SYNCED, ({ discussionId }) => read(discussionId === this.discussionId()), this.siteId),
      this.events.on(MANUAL_SYNCED, ({ forumId }) => read(forumId === this.answer()?.forumid), this.siteId),
      // The user has answered under another tab.
      this.events.on(
        AddonModForumProvider.REPLY_DISCUSSION_EVENT,
        ({ discussionId }) => read(discussionId === this.discussionId() && !this.page.visible()),
        this.siteId,
      ),
    ];
    // The events outlive the page, so a listener that stayed would go on reading for a page that
    // is gone.
    inject(DestroyRef).onDestroy(() => {
      observers.forEach((observer) => observer.off());
    });
    effect(() => {
      // The only signal the effect follows; as long as it is 0 nothing happens.
      if (this.reply.changes()) {
        // `postListChanged` reads signals such as `answer`, which the fetch then sets. Untracked,
        // they do not start the effect again and again.
        untracked(() => void this.postListChanged());
      }
    });
  }

  ngOnInit(): void {
    void this.fetchPosts(true);
  }

  /**
   * The spinner of the refresher is sure to end: a failed invalidation is swallowed, and
   * `fetchPosts` handles its errors itself.
   */
  protected readonly doRefresh = action(
    async (refresher?: CoreRefresher, done?: () => unknown, showErrors?: boolean) => {
      this.isWorking.set(true);
      await this.forums.invalidateDiscussionPosts(this.discussionId()).catch(() => undefined);
      await this.fetchPosts(true, showErrors);
      refresher?.complete();
      done?.();
    },
  );

  /**
   * Goes back to the first portion of rows, as the ones drawn so far mean nothing in another
   * order.
   */
  protected readonly changeSort = action(async (order: AddonModForumOrder) => {
    this.drawn.set(FIRST_ROWS);
    this.sort.set(order);
    // Nobody is answering, so the list starts from its top. Otherwise the view follows the form to
    // its new place.
    if (this.openRow() < 0) {
      await this.content().scrollToTop();
    } else {
      // The form stands in its new place only after the next render. The injector is passed
      // because this runs outside an injection context.
      afterNextRender(() => this.element.querySelector('addon-mod-forum-reply')?.scrollIntoView({ block: 'center' }), {
        injector: this.injector,
      });
    }
  });

  /** Never fails: shows the user what went wrong. */
  private async fetchPosts(sync = false, showErrors = false): Promise<void> {
    // A reading that was begun before the page asked for it. It is taken at once, though it may
    // turn out to be of no use below.
    const begun = this.page.takeReading<ForumDiscussionPosts>();
    await this.latest(
      async () => {
        // What was sent changes the posts.
        const sending = sync && this.syncDiscussion(showErrors);
        // The first load leaves it to `reading` how long to wait for the sending; later ones wait
        // for its end. Without `sync` this is simply false.
        const hasSent = sending && (await (this.discussionLoaded() ? sending : this.reading.afterSending(sending)));
        return this.reading.knownFirst(async () => {
          // After something was sent, the reading begun earlier may lack the new answers, so the
          // posts are asked for again.
          const [answer, stored, isBegun] = await Promise.all([
            (!hasSent && begun) || this.forums.getDiscussionPosts(this.discussionId(), this.siteId),
            this.replySync.getStored(this.getSyncId(), this.siteId),
            this.replySync.isBegun(this.getSyncId(), this.siteId),
          ]);
          // Needs the course and module ids out of the answer, hence the second step. The posts
          // show even if the forum cannot be read; read tracking is then off.
          const [posts, forum] = await Promise.all([
            this.helper.joinPosts(answer.posts, stored),
            this.forums.getForum(answer.courseid, answer.cmid, this.siteId).catch(() => undefined),
          ]);
          return { answer, posts, isBegun, forum };
        });
      },
      ({ answer, posts, isBegun, forum }) => {
        this.reading.succeeded();
        this.isBegun.set(isBegun);
        this.show(answer, posts, forum);
        // Not waited for, and its failure is ignored: the posts are on the screen already.
        void this.reply.giveBackLost(answer).catch(() => undefined);
      },
      async (error) => {
        this.reading.failed(error, 'addon.mod_forum.errorgetposts');
        // With posts from an earlier reading, these are drawn again with the answers now stored.
        // Without any, there is no post to write in, and the reply service is told of the error to
        // give back what the user wrote.
        await (this.answer() ? this.showAnswers() : this.reply.giveBack(this.discussionId(), error));
      },
    );
    // Reached after a failure too, so that the page does not stay in its loading state.
    this.discussionLoaded.set(true);
    this.isWorking.set(false);
  }

  private show(answer: ForumDiscussionPosts, posts: readonly AddonModForumPost[], forum?: Forum): void {
    // `answer` and `forum` are set first, since `trackPosts`, read further down, depends on the
    // forum.
    this.answer.set(answer);
    this.forum.set(forum);
    // Where all is one discussion its question is nobody's.
    this.posts.set(
      this.keepAnswered(posts).map((post) =>
        forum?.type === 'single' && isFirst(post) ? { ...post, userfullname: undefined } : post,
      ),
    );
    // Tells the reply service where an answer belongs. The subject is taken from the posts as they
    // came, before any change for display.
    this.reply.place.set({
      discussionId: this.discussionId(),
      courseId: answer.courseid,
      forum,
      forumId: answer.forumid,
      defaultSubject: this.answerTo(posts.find(isFirst)?.subject ?? ''),
    });
    // Unread posts count only where the forum tracks reading.
    const hasNews = this.trackPosts() && answer.posts.some(({ postread }) => !postread);
    // A view is logged once per page, and again when unread posts have come.
    if (!this.isViewLogged || hasNews) {
      // Set before the call, so that another `show` in the meantime does not log the same view
      // twice. A failure takes it back and the next `show` tries again.
      this.isViewLogged = true;
      this.forums
        .logDiscussionView(answer.forumid, this.discussionId(), this.siteId)
        .catch(() => (this.isViewLogged = false));
    }
  }

  /** What has become of them shows, though the discussion may be gone. */
  private async showAnswers(): Promise<void> {
    // Only the stored answers are read anew; the posts and the forum are the ones already here.
    const stored = await this.replySync.getStored(this.getSyncId(), this.siteId);
    const answer = this.answer()!;
    this.show(answer, await this.helper.joinPosts(answer.posts, stored), this.forum());
  }

  /** What the user writes stands in a post, which stays for so long though it is gone. */
  private keepAnswered(posts: readonly AddonModForumPost[]): readonly AddonModForumPost[] {
    const isAnswered = (post: AddonModForumPost) => this.reply.isIn(post);
    // If the new list has the post, the new list is used as it is. If not, the old post is added
    // at its end; `this.posts()` still holds the former list here, as it is set only with the
    // result.
    return posts.some(isAnswered) ? posts : [...posts, ...this.posts().filter(isAnswered)];
  }

  /** Answers whether there was something to send. A failure is shown only when the user asked for it. */
  private async syncDiscussion(showErrors: boolean): Promise<boolean> {
    // One is enough to know that something waits, and its forum is needed for the event.
    const [first] = await this.replySync.getStored(this.getSyncId(), this.siteId);
    if (!first) {
      return false;
    }
    try {
      await this.replySync.syncStored(this.getSyncId(), this.siteId, showErrors);
      // Told only after the sending has succeeded; an error skips it.
      this.tellForum(first.forumid);
    } catch (error) {
      if (showErrors) {
        void this.domUtils.showErrorModalDefault(error, 'core.errorsync', true);
      }
    }
    // True after a failure as well, so the caller reads the posts afresh instead of using the
    // reading begun earlier.
    return true;
  }

  /**
   * Runs after the user's own change. Other pages are told first, and this one reads without
   * sending. It needs an answer from the site to be here already.
   */
  private async postListChanged(): Promise<void> {
    this.tellForum(this.answer()!.forumid);
    await this.fetchPosts();
  }

  /** A subject that leaves no room for the mark goes without it. */
  private answerTo(subject: string): string {
    // If the mark is `Re:`, the subject `Maps` becomes `Re: Maps`. The length is checked with the
    // mark and the space included, and a title of just the longest length keeps its mark.
    const marked = `${this.lang.instant('addon.mod_forum.re')} ${subject}`;
    return marked.length > LONGEST_TITLE ? subject : marked;
  }

  /**
   * This page hears its own event, too, but while it is visible its listener does nothing, so no
   * second reading starts.
   */
  private tellForum(forumId: number): void {
    const change: AddonModForumChange = { forumId, discussionId: this.discussionId() };
    this.events.trigger(AddonModForumProvider.REPLY_DISCUSSION_EVENT, change, this.siteId);
  }

  /**
   * Made of the discussion and the user, so answers of another user on the same device are kept
   * apart.
   */
  private getSyncId(): string {
    return this.replySync.getSyncId({ discussionid: this.discussionId(), userid: this.userId });
  }
}
