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

  /** Reads as many as the list shows in whose place this one comes. */
  async catchUp(shown?: CoreActionEventList): Promise<void> {
    const count = shown?.events().length ?? 0;
    while (this.events().length < count && this.canLoadMore()) {
      this.add(await this.readNext(this.canLoadMore()));
    }
  }

  /** The date of one that was shown already may have moved. */
  private add({ events, canLoadMore }: CoreActionEventsPage): void {
    const isNew = ({ id }: ActionEvent) => events.every((event) => event.id !== id);
    this.events.update((shown) => [...shown.filter(isNew), ...events]);
    this.canLoadMore.set(canLoadMore);
  }
}
