import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import type { Forum } from '@contract/forum';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncProvider } from '@core/sync/sync.service';
import { listFiles } from '@core/sync/unsent-files.service';
import { AddonModForumReplySync } from '../forum-reply-sync.service';
import type { AddonModForumOfflineReply, AddonModForumPost, AddonModForumPostData } from '../forum.records';
import { AddonModForumProvider } from '../forum.service';
import { AddonModForumPostForm } from '../post-form';

/** The discussion in which the user answers. */
export interface AddonModForumReplyPlace {
  readonly discussionId: number;
  readonly courseId: number;
  /** Missing when it could not be read. */
  readonly forum?: Forum;
  readonly forumId: number;
  /** Of a new answer. */
  readonly defaultSubject: string;
}

const EDITING = 'reply';

/** The one form of a discussion in which the user answers a post, or changes an answer that waits on the device. */
@Injectable()
export class AddonModForumReply {
  /** Id of the post that is answered; 0 while no form is open. */
  readonly replyingTo = signal(0);
  /** Whether it changes an answer that waits. */
  readonly isEditing = signal(false);
  /** A new one each time that it opens. */
  readonly form = signal<AddonModForumPostForm | undefined>(undefined);
  readonly place = signal<AddonModForumReplyPlace | undefined>(undefined);
  /** Counts what has become of answers: sent, kept, discarded. */
  readonly changes = signal(0);

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly replySync = inject(AddonModForumReplySync);
  private readonly sync = inject(CoreSyncProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly time = inject(CoreTimeUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly userId = inject(CoreSitesProvider).getCurrentSiteUserId();
  private blocked?: string;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.unblock());
  }

  /** Whether nothing typed gets lost, or the user does not mind. */
  async mayClose(): Promise<boolean> {
    const question = this.lang.instant('core.confirmcanceledit');
    return !this.form()?.hasPostDataChanged() || isConfirmed(this.domUtils.showConfirm(question));
  }

  /** Opens the form under the post. */
  readonly showReply = action(async ({ id }: AddonModForumPost) => {
    if (id && (await this.mayClose())) {
      await this.close();
      this.open(id, { subject: this.place()!.defaultSubject, message: null, files: [] });
    }
  });

  /** Opens it for the answer that waits. It stays on the device meanwhile. */
  readonly editReply = action(async ({ parent }: AddonModForumPost) => {
    if (!(await this.mayClose())) {
      return;
    }
    await this.close();
    await this.block();
    const stored = await this.findStored(parent);
    if (stored) {
      const { subject, message, options } = await this.replySync.readFiles(stored);
      const files = listFiles(options?.attachmentsid);
      this.open(parent, { subject, message, files });
      this.isEditing.set(true);
    } else {
      this.unblock();
      this.changed();
    }
  });

  readonly reply = action(async () => {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.replySync.submit(this.makeRow());
      await this.close();
      this.changed();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'core.errorsync', true);
    } finally {
      loading.dismiss();
    }
  });

  readonly cancel = action(async () => {
    if (await this.mayClose()) {
      await this.close();
    }
  });

  readonly discard = action(async () => {
    if (await isConfirmed(this.domUtils.showConfirm(this.lang.instant('core.areyousure')))) {
      await this.replySync.discard(this.makeRow());
      await this.close();
      this.changed();
    }
  });

  /** Files that were chosen for nothing are deleted. */
  async close(): Promise<void> {
    this.replyingTo.set(0);
    this.isEditing.set(false);
    this.unblock();
    await this.form()?.close();
  }

  private open(postId: number, data: AddonModForumPostData): void {
    this.form.set(new AddonModForumPostForm(this.uploader, data));
    this.replyingTo.set(postId);
  }

  private makeRow(): AddonModForumOfflineReply {
    const { discussionId, courseId, forum, forumId, defaultSubject } = this.place()!;
    const { files, text } = this.form()!;
    const { subject, message } = text();
    return {
      postid: this.replyingTo(),
      discussionid: discussionId,
      forumid: forumId,
      name: forum?.name ?? defaultSubject,
      courseid: courseId,
      subject,
      message: this.textUtils.formatHtmlLines(message ?? ''),
      // An answer that waits may have lost its files.
      options: files.length || this.isEditing() ? { attachmentsid: [...files] } : {},
      userid: this.userId,
      timecreated: this.time.timestamp(),
    };
  }

  private async findStored(postid: number): Promise<AddonModForumOfflineReply | undefined> {
    const stored = await this.replySync.getStored(this.getSyncId());
    return stored.find((reply) => reply.postid === postid);
  }

  private getSyncId(): string {
    return this.replySync.getSyncId({ discussionid: this.place()!.discussionId, userid: this.userId });
  }

  /** Waits for answers that are leaving. */
  private async block(): Promise<void> {
    const id = this.getSyncId();
    await this.replySync.waitForSync(id);
    this.blocked = id;
    this.sync.blockOperation(AddonModForumProvider.COMPONENT, id, EDITING);
  }

  private unblock(): void {
    if (this.blocked) {
      this.sync.unblockOperation(AddonModForumProvider.COMPONENT, this.blocked, EDITING);
      this.blocked = undefined;
    }
  }

  private changed(): void {
    this.changes.update((count) => count + 1);
  }
}
