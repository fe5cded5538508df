import { Injectable, Injector, inject } from '@angular/core';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { loadCode } from '@platform/load-code';
import type { CoreTextContents } from './text-contents.service';

/** What texts with markup need. It is loaded with the first of them. */
@Injectable({ providedIn: 'root' })
export class CoreMarkup {
  private readonly injector = inject(Injector);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private contents?: Promise<CoreTextContents>;

  /** For a page that shows as a whole: its texts show with it then, and push nothing away a moment later. */
  async prepare(): Promise<void> {
    // The first text takes far longer than the others.
    await Promise.all([this.textUtils.formatContents('<p>'), this.loadContents()]);
  }

  loadContents(): Promise<CoreTextContents> {
    this.contents ??= loadCode(() => import('./text-contents.service')).then((m) =>
      this.injector.get(m.CoreTextContents),
    );
    return this.contents;
  }
}
