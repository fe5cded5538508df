import { effect, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { keepDraft } from '@core/sync/drafts';

/**
 * The text of an editor. What the user makes of it outlives a reload, until it is sent or given up. For a field of a
 * component.
 */
export class AssignKeptText {
  readonly control = new FormControl<string | null>(null);
  /** The text as it stands in the editor. */
  readonly text = signal('');

  /** Nothing while the text is as it was. */
  private readonly typed = signal<string | undefined>(undefined);
  private readonly draft;

  /** @param getId names the text among all that the account writes */
  constructor(getId: () => string) {
    this.draft = keepDraft(this.typed, getId);
    effect(() => {
      const typed = this.typed();
      if (typed !== undefined && typed !== (this.control.value ?? '')) {
        this.fill(typed);
      }
    });
  }

  /** The text with which the editor begins, unless there is a kept one. */
  begin(text: string): void {
    if (this.typed() === undefined) {
      this.fill(text);
    }
  }

  onChange(text: string | null): void {
    this.typed.set(text ?? '');
    this.text.set(text ?? '');
  }

  forget(): Promise<void> {
    return this.draft.clear();
  }

  private fill(text: string): void {
    this.control.setValue(text || null);
    this.text.set(text);
  }
}
