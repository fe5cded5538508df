import { Injectable, inject } from '@angular/core';
import type { CoreDownloadSize } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { formatBytes } from '@core/pipes/bytes-to-size';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { isLargeTransfer } from '@core/services/large-transfer';
import { Network } from '@platform/network';

/** Asks before a download, with the size of what is still missing. */
@Injectable({ providedIn: 'root' })
export class CoreDownloadQuestion {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly network = inject(Network);

  /**
   * Fails with a "cancelled" error when the user declines, or has left the page before the site told the size.
   *
   * @param name what is downloaded, such as the name of a course
   * @param always also for a small download
   */
  async ask(measuring: Promise<CoreDownloadSize>, name = '', always = false): Promise<void> {
    const page = this.navigation.currentPage();
    const size = await measuring;
    if (!always && !this.isLarge(size)) {
      return;
    }
    if (this.navigation.currentPage() !== page) {
      throw new CoreError('cancelled', '');
    }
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
