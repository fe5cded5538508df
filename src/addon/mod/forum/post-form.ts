import { computed, signal } from '@angular/core';
import type { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { LONGEST_TITLE } from '@core/services/lengths';
import type { AddonModForumPostData } from './forum.records';

type Text = Pick<AddonModForumPostData, 'subject' | 'message'>;

/** What the user types of one post: a new discussion, or an answer. */
export class AddonModForumPostForm {
  readonly text = signal<Text>({ subject: '', message: null });
  /** The list changes in place. */
  readonly files: CoreFileEntry[];
  /** Blanks say nothing. */
  readonly canPost = computed(() => {
    const { subject, message } = this.text();
    return /\S/.test(subject) && subject.length <= LONGEST_TITLE && message !== null;
  });

  private isOpen = true;

  /**
   * @param original that which the user changes
   * @param typed what the user had made of it the last time
   */
  constructor(
    private readonly uploader: CoreFileUploaderProvider,
    private readonly original: AddonModForumPostData,
    { subject, message, files } = original,
  ) {
    this.files = [...files];
    // A draft without a text has an empty one.
    this.text.set({ subject, message: message || null });
  }

  change(text: Partial<Text>): void {
    this.text.update((others) => ({ ...others, ...text }));
  }

  /** The text was sent, or is not wanted any more. Nothing is left that could get lost. */
  close(): void {
    this.isOpen = false;
  }

  hasPostDataChanged(): boolean {
    const { subject, message, files } = this.original;
    const text = this.text();
    const isSameText = text.subject === subject && text.message === message;
    return this.isOpen && !(isSameText && !this.uploader.areFileListDifferent(this.files, files));
  }
}
