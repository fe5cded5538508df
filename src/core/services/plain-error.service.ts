import { Injectable, signal } from '@angular/core';

/** Tells an error while the dialogs cannot be loaded. The root component shows it. */
@Injectable({ providedIn: 'root' })
export class CorePlainError {
  readonly text = signal('');
  private closed = () => {};

  /** Takes the place of the one before. Resolves when the user has read it. */
  tell(text: string): Promise<void> {
    this.close();
    this.text.set(text);
    return new Promise((resolve) => (this.closed = resolve));
  }

  close(): void {
    this.text.set('');
    this.closed();
  }
}
