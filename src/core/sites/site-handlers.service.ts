import { Injectable } from '@angular/core';

/** Handlers that come with the current site. Delegates wait for theirs, and know no more of them. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHandlers {
  /** Event: some joined or left after a screen may have asked for them. */
  static readonly CHANGED = 'site_handlers_changed';

  private find: (delegate?: string) => Promise<unknown> = async () => undefined;

  comeFrom(find: (delegate?: string) => Promise<unknown>): void {
    this.find = find;
  }

  /**
   * Resolves once those for the delegate are registered; without one, once their texts are there. What takes too long
   * joins later.
   */
  async ready(delegate?: string): Promise<void> {
    await this.find(delegate);
  }
}
