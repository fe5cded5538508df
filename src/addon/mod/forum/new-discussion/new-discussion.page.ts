import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { Forum } from '@contract/forum';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { hasArrived } from '@core/sync/row-state';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { type AddonModForumAudience, AddonModForumAudiences } from '../forum-audience.service';
import { AddonModForumDiscussionSync } from '../forum-discussion-sync.service';
import {
  AUTO_SYNCED,
  type AddonModForumChange,
  type AddonModForumOfflineDiscussion,
  type AddonModForumPostData,
  type AddonModForumSynced,
} from '../forum.records';
import { AddonModForumProvider } from '../forum.service';
import { AddonModForumPostFieldsComponent } from '../post-fields';
import { AddonModForumPostForm } from '../post-form';

/** What stays as it was when the form is used for one discussion after the other. */
interface Choices {
  readonly groupId: number;
  readonly subscribe: boolean;
  readonly pin: boolean;
}

/** Starts a discussion, or changes one that waits on the device. */
@Component({
  selector: 'page-addon-mod-forum-new-discussion',
  imports: [
    AddonModForumPostFieldsComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './new-discussion.page.html',
})
export class AddonModForumNewDiscussionPage implements OnInit {
  readonly courseId = input.required<number>();
  readonly cmId = input.required<number>();
  readonly forumId = input.required<number>();
  /** Of the discussion that waits. */
  readonly timeCreated = input<number>();
  readonly choices = input<Choices>({ groupId: 0, subscribe: true, pin: false });

  private readonly audiences = inject(AddonModForumAudiences);
  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly discussionSync = inject(AddonModForumDiscussionSync);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly forums = inject(AddonModForumProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly nav = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly siteId = this.sites.getCurrentSiteId();
  private readonly userId = this.sites.getCurrentSiteUserId();
  private readonly writing = new CoreWriting<AddonModForumOfflineDiscussion>(
    this.discussionSync,
    () => this.hasChanged() && this.makeRow(),
  );
  /** With these a discussion that waits would leave. */
  private waitingChoices?: Choices;
  /** Tells the discussions apart that wait. */
  private created = 0;

  protected readonly reading = new CoreReading(() => this.fetchDiscussionData());
  protected readonly form = signal<AddonModForumPostForm | undefined>(undefined);
  protected readonly forum = signal<Forum | undefined>(undefined);
  protected readonly audience = signal<AddonModForumAudience | undefined>(undefined);
  /** There it has no header of its own. */
  protected readonly isBesideList = computed(() => this.nav.pane() === 'beside');
  protected readonly groupsLoaded = signal(false);
  protected readonly hasOffline = signal(false);
  protected readonly groupId = signal(0);
  protected readonly subscribe = signal(true);
  protected readonly pin = signal(false);

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
    const observer = this.events.on(AUTO_SYNCED, (event) => this.synchronised(event), this.siteId);
    this.destroyRef.onDestroy(() => observer.off());
  }

  async ngOnInit(): Promise<void> {
    await this.fetchDiscussionData();
    this.groupsLoaded.set(true);
  }

  protected async refreshGroups(refresher: CoreRefresher): Promise<void> {
    await this.audiences.invalidate({ id: this.forumId(), cmid: this.cmId() }, this.siteId);
    await this.fetchDiscussionData();
    refresher.complete();
  }

  protected readonly add = action(async () => {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.writing.submit(this.makeRow());
      await this.returnToDiscussions();
    } catch (error) {
      // What has arrived in other words stands in the list now, and these start another discussion.
      this.hasOffline.update((isWaiting) => isWaiting && !hasArrived(error));
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_forum.cannotcreatediscussion', true);
    } finally {
      loading.dismiss();
    }
  });

  protected readonly discard = action(async () => {
    if (await this.domUtils.confirmLoss('core.areyousure', 'core.discard')) {
      await this.writing.discard(this.makeRow());
      await this.returnToDiscussions();
    }
  });

  /** What the user has typed stays when it is read again. */
  private async fetchDiscussionData(): Promise<void> {
    try {
      const { forum, audience } = await this.reading.knownFirst(
        async () => {
          const forum = await this.forums.getForum(this.courseId(), this.cmId(), this.siteId);
          return { forum, audience: await this.audiences.find(forum, this.siteId) };
        },
        () => undefined,
      );
      if (audience.groups?.length === 0) {
        const text = audience.isSeparate ? 'cannotadddiscussionall' : 'cannotadddiscussion';
        throw new CoreError('local', this.lang.instant(`addon.mod_forum.${text}`));
      }
      this.forum.set(forum);
      this.audience.set(audience);
      if (!this.form()) {
        await this.fillForm();
      }
      this.groupId.update((id) => findOffered(id, audience));
      this.reading.succeeded();
    } catch (error) {
      this.reading.failed(error, 'addon.mod_forum.errorgetgroups');
    }
  }

  private async fillForm(): Promise<void> {
    const place = { forumid: this.forumId(), userid: this.userId };
    const thing = { ...place, timecreated: this.timeCreated() ?? (await this.writing.findBegun(place)) };
    const opened = await this.writing.open(thing);
    if (!opened) {
      await this.page.stack.remove(this.page);
      return;
    }
    const { waiting } = opened;
    const typed = await this.writing.findTyped(thing);
    if (this.destroyRef.destroyed) {
      return;
    }
    if (this.timeCreated() && !waiting && !typed) {
      await this.showSent();
      return;
    }
    this.created = thing.timecreated;
    const { groupId, subscribe, pin } = typed || waiting ? getChoices((typed ?? waiting)!) : this.choices();
    this.hasOffline.set(waiting !== undefined);
    this.waitingChoices = waiting && {
      ...getChoices(waiting),
      groupId: findOffered(waiting.groupid, this.audience()!),
    };
    this.groupId.set(groupId);
    this.subscribe.set(subscribe);
    this.pin.set(pin);
    const original = waiting ? getPost(waiting) : { subject: '', message: null, files: [] };
    this.form.set(new AddonModForumPostForm(this.uploader, original, typed && getPost(typed)));
  }

  private hasChanged(): boolean {
    const { waitingChoices } = this;
    const isForOthers = waitingChoices && JSON.stringify(this.getChosen()) !== JSON.stringify(waitingChoices);
    return isForOthers || !!this.form()?.hasPostDataChanged();
  }

  private getChosen(): Choices {
    return { groupId: this.groupId(), subscribe: this.subscribe(), pin: this.pin() };
  }

  private makeRow(): AddonModForumOfflineDiscussion {
    const { files, text } = this.form()!;
    const { subject, message } = text();
    return {
      forumid: this.forumId(),
      name: this.forum()!.name,
      courseid: this.courseId(),
      cmid: this.cmId(),
      subject,
      message: this.textUtils.formatHtmlLines(message ?? ''),
      options: {
        discussionsubscribe: this.subscribe(),
        ...(this.pin() && { discussionpinned: true }),
        ...(files.length && { attachmentsid: [...files] }),
      },
      groupid: this.groupId(),
      userid: this.userId,
      timecreated: this.created,
    };
  }

  private async synchronised({ forumId, userId }: AddonModForumSynced): Promise<void> {
    const thing = { forumid: this.forumId(), userid: this.userId, timecreated: this.created };
    const isMine = forumId === thing.forumid && userId === thing.userid && this.hasOffline();
    if (isMine && this.page.visible() && !(await this.discussionSync.findWaiting(thing, this.siteId))) {
      await this.showSent();
    }
  }

  /** The site was faster than the user. */
  private async showSent(): Promise<void> {
    await this.domUtils.showAlertTranslated('core.notice', 'core.contenteditingsynced');
    await this.returnToDiscussions();
  }

  /** Beside the list the form is ready for the next discussion. */
  private async returnToDiscussions(): Promise<void> {
    const forumId = this.forumId();
    const change: AddonModForumChange = { forumId };
    this.events.trigger(AddonModForumProvider.NEW_DISCUSSION_EVENT, change, this.siteId);
    this.form()?.close();
    this.waitingChoices = undefined;
    if (this.isBesideList()) {
      const params = { courseId: this.courseId(), cmId: this.cmId(), forumId, choices: this.getChosen() };
      await this.nav.replace('AddonModForumNewDiscussionPage', params, { animated: false });
    } else {
      await this.courseHelper.returnToModule(this.page, this.cmId(), this.siteId, this.courseId());
    }
  }
}

function getPost({ subject, message, options }: AddonModForumOfflineDiscussion): AddonModForumPostData {
  return { subject, message, files: listFiles(options?.attachmentsid) };
}

/** The group, or the first one when the user may not write there any more. */
function findOffered(groupId: number, { groups }: AddonModForumAudience): number {
  return groups?.some(({ id }) => id === groupId) ? groupId : (groups?.[0].id ?? 0);
}

function getChoices({ groupid, options }: AddonModForumOfflineDiscussion): Choices {
  // Rows of the previous app may have no options.
  const { discussionsubscribe = false, discussionpinned = false } = options ?? {};
  return { groupId: groupid, subscribe: discussionsubscribe, pin: discussionpinned };
}
