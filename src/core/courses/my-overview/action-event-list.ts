import { signal } from '@angular/core';
import type { ActionEvent } from '@contract/overview';
import { action } from '@core/services/action';
import type { CoreActionEventsPage } from '../my-overview.service';

/** Action events that come page by page. */
export class CoreActionEventList {
  readonly events = signal<readonly ActionEvent[]>([]);
  readonly canLoadMore = signal<number | undefined>(undefined);

  /**
   * @param readNext reads the page after an event
   * @param failed takes the failure when that does not come; the list stays as it is
   */
  constructor(
    first: CoreActionEventsPage,
    private readonly readNext: (after?: number) => Promise<CoreActionEventsPage>,
    private readonly failed: (error: unknown) => void = () => {},
  ) {
    this.add(first);
  }

  readonly loadMore = action(async () => {
    try {
      this.add(await this.readNext(this.canLoadMore()));
    } catch (error) {
      this.failed(error);
    }
  });

  private add({ events, canLoadMore }: CoreActionEventsPage): void {
    this.events.update((shown) => [...shown, ...events]);
    this.canLoadMore.set(canLoadMore);
  }
}
