import { inject, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import type { CoreFileEntry } from '@core/services/files.records';
import type { AddonModForumPostData } from './forum.records';

/** What the user types of a post: a new discussion, or an answer. */
export class AddonModForumPostForm {
  readonly subject = signal('');
  readonly message = signal<string | null>(null);
  /** That of the editor, which shows what is set here. */
  readonly messageControl = new FormControl<string | null>(null);
  /** The list of files changes in place. */
  readonly files = signal<CoreFileEntry[]>([]);

  private readonly uploader = inject(CoreFileUploaderProvider);
  private original?: AddonModForumPostData;

  /** Begins with this text. What the user changes from now on must not get lost. */
  open({ subject, message, files }: AddonModForumPostData): void {
    this.subject.set(subject);
    this.message.set(message);
    this.messageControl.setValue(message);
    this.files.set([...files]);
    this.original = { subject, message, files: [...files] };
  }

  /** The text was sent, or is not wanted any more. Nothing is left that could get lost. */
  async close(): Promise<void> {
    const files = this.files();
    this.original = undefined;
    this.files.set([]);
    await this.uploader.clearTmpFiles(files);
  }

  hasPostDataChanged(): boolean {
    const { original } = this;
    return (
      original !== undefined &&
      (this.subject() !== original.subject ||
        this.message() !== original.message ||
        this.uploader.areFileListDifferent(this.files(), original.files))
    );
  }
}
