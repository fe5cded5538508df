import { Injectable, inject } from '@angular/core';
import type { CoreDownloadSize } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isLargeTransfer } from '@core/services/large-transfer';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { Network } from '@platform/network';

/** Asks before a download, with the size of what is still missing. */
@Injectable({ providedIn: 'root' })
export class CoreDownloadQuestion {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly network = inject(Network);
  private readonly sites = inject(CoreSitesProvider);

  /**
   * The user may be anywhere once the size is known. Fails with a "cancelled" error when they decline, or have left the
   * account by then.
   *
   * @param name what is downloaded, such as the name of a course
   * @param always also for a small download
   */
  async ask(measuring: Promise<CoreDownloadSize>, name: string, always = false): Promise<void> {
    const siteId = this.sites.getCurrentSiteId();
    const size = await measuring;
    if (!always && !this.isLarge(size)) {
      return;
    }
    this.sites.requireCurrentSite(siteId);
    await this.domUtils.showConfirm(this.describe(size), name, this.lang.instant('core.download'));
  }

  /** Where bytes cost the user, what nobody knows the size of counts as large. */
  private isLarge({ bytes, isWhole }: CoreDownloadSize): boolean {
    const isLimited = this.network.limited();
    return isLargeTransfer(bytes, isLimited) || (isLimited && !isWhole);
  }

  private describe({ bytes, isWhole }: CoreDownloadSize): string {
    const size = formatBytes(bytes, this.lang);
    if (isWhole) {
      return this.lang.instant('core.course.confirmdownload', { size });
    }
    return bytes
      ? this.lang.instant('core.course.confirmpartialdownloadsize', { size })
      : this.lang.instant('core.course.confirmdownloadunknownsize');
  }
}
