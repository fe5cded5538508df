import { inject, signal } from '@angular/core';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';

/** Fill the screen. Of thousands, the others are drawn as the user comes near them. */
export const ROWS_AT_ONCE = 15;

/** What the user searches in a list, made with the component that shows it. */
export class AddonMessagesSearch<Result> {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly found = signal<readonly Result[] | undefined>(undefined);

  /** Nothing while no search is in force. */
  readonly results = this.found.asReadonly();

  /** @param find asks the site */
  constructor(private readonly find: (text: string) => Promise<readonly Result[]>) {}

  readonly start = action(async (text: string) => {
    const loading = this.domUtils.showModalLoading('core.searching', true);
    try {
      this.found.set(await this.find(text));
    } catch (error) {
      // Those of an earlier search would be taken for an answer.
      this.clear();
      void this.domUtils.showErrorModalDefault(error, 'addon.messages.errorsearching', true);
    } finally {
      loading.dismiss();
    }
  });

  clear(): void {
    this.found.set(undefined);
  }
}
