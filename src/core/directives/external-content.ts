import { Directive, effect, inject, input, linkedSignal, signal } from '@angular/core';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** Shows a picture that the site keeps. */
@Directive({
  selector: '[core-external-content]',
  host: { '[attr.src]': 'failed() ? fallback() : address()', '(error)': 'failed.set(true)' },
})
export class CoreExternalContentDirective {
  readonly src = input<string>();
  /** Shown when there is no picture, or when it cannot be loaded. */
  readonly fallback = input('assets/img/user-avatar.png');
  readonly siteId = input<string>();
  /** The feature and the item to which the file belongs. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  protected readonly failed = linkedSignal(() => !this.src());
  protected readonly address = signal<string | undefined>(undefined);

  private readonly sites = inject(CoreSitesProvider);

  constructor() {
    effect((onCleanup) => {
      let isWanted = true;
      onCleanup(() => (isWanted = false));
      void this.findAddress(this.src() ?? '', this.siteId()).then((address) => isWanted && this.address.set(address));
    });
  }

  private async findAddress(src: string, siteId?: string): Promise<string> {
    try {
      return (await this.sites.getSite(siteId)).fixPluginfileURL(src);
    } catch {
      // Without a site the address is all there is.
      return src;
    }
  }
}
