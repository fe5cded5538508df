import { Injectable, Injector, type Type, inject, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { loadQuietly } from '@platform/load-code';

/** Has the notice of what was not sent once the first page shows, which does not wait for it. */
@Injectable({ providedIn: 'root' })
export class CoreLateNotice {
  readonly component = signal<Type<unknown> | null>(null);
  private readonly injector = inject(Injector);
  private readonly sites = inject(CoreSitesProvider);

  async load(): Promise<void> {
    await this.sites.whenUsed();
    const { CoreUnsentNotice, CoreUnsentNoticeComponent } = await loadQuietly(() => import('./unsent-notice'));
    this.injector.get(CoreUnsentNotice).listen();
    this.component.set(CoreUnsentNoticeComponent);
  }
}
