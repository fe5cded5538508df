import { Component, computed, inject, input } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { isLocalEntry } from '@core/services/file-entries';
import { CoreUserLinkDirective } from '@core/user/user-link';
import type { AddonModForumPost } from '../forum.records';
import { AddonModForumProvider } from '../forum.service';
import { AddonModForumReply } from '../reply/reply.service';

/**
 * A post of a discussion, with the form for the user's answer while that is open. Plain elements, since a discussion can
 * have hundreds.
 */
@Component({
  selector: 'addon-mod-forum-post',
  imports: [
    CoreDateDayOrTimePipe,
    CoreDynamicComponent,
    CoreExternalContentDirective,
    CoreFileComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLocalFileComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './post.html',
  styleUrl: './post.scss',
})
export class AddonModForumPostComponent {
  readonly post = input.required<AddonModForumPost>();
  readonly courseId = input<number>();
  /** The course-module id, under which the files of the forum are kept. */
  readonly componentId = input<number>();
  readonly trackPosts = input(false);

  /** Who only reads needs no editor. */
  protected readonly form: CoreComponentLoader = () =>
    import('../reply/reply').then((m) => m.AddonModForumReplyComponent);
  protected readonly component = AddonModForumProvider.COMPONENT;
  protected readonly reply = inject(AddonModForumReply);
  /** It says nothing that the title of the discussion does not. */
  protected readonly isSubjectRepeated = computed(() => {
    const { parent, subject } = this.post();
    return parent > 0 && withoutMark(subject) === withoutMark(this.reply.place()?.defaultSubject);
  });
  protected readonly unread = computed(() => this.trackPosts() && !this.post().postread);
  protected readonly attachments = computed(() =>
    this.post().attachments.map((file) => (isLocalEntry(file) ? { local: file } : { file })),
  );
  protected readonly isOpen = computed(() => this.reply.isIn(this.post()));
}

/** Without the "Re:" that answers begin with, in the language of whoever wrote them. */
function withoutMark(subject = ''): string {
  return subject.replace(/^\S{1,6}\s?:\s*/, '');
}
