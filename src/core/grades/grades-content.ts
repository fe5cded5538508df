import { DestroyRef, inject, signal } from '@angular/core';
import type { CoreRefresher } from '@core/course/resource-index-base';
import { CoreReading } from '@core/services/reading';

/** What a screen of grades shows: read from the site, and read again when the user pulls the screen down. */
export class GradesContent<Content> {
  readonly value = signal<Content | undefined>(undefined);
  readonly loaded = signal(false);
  readonly reading = new CoreReading(() => this.load());
  private loads = 0;

  /** @param invalidate marks what `read` has read as old */
  constructor(
    private readonly read: () => Promise<Content | undefined>,
    private readonly invalidate: () => Promise<void>,
  ) {
    inject(DestroyRef).onDestroy(() => this.loads++);
  }

  /** Never fails. After a failure the content that was shown stays. */
  async load(): Promise<void> {
    const load = ++this.loads;
    try {
      const value = await this.read();
      if (load === this.loads) {
        this.reading.succeeded();
        this.value.set(value);
      }
    } catch (error) {
      if (load === this.loads) {
        this.reading.failed(error, 'core.grades.errorload');
      }
    }
    this.loaded.set(true);
  }

  async refresh(refresher: CoreRefresher): Promise<void> {
    await this.invalidate().catch(() => undefined);
    await this.load();
    refresher.complete();
  }
}
