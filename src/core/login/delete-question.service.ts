import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreUnsentWork } from '@core/sync/unsent-work.service';

/** Asks before an account is deleted from this device, and warns when unsent work goes with it. */
@Injectable({ providedIn: 'root' })
export class CoreDeleteQuestion {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly unsentWork = inject(CoreUnsentWork);

  async isConfirmed(siteId: string, sitename = ''): Promise<boolean> {
    const question = this.lang.instant('core.login.confirmdeletesite', { sitename });
    const isWorkLost = await this.unsentWork.isKeptFor(siteId);
    const warning = isWorkLost ? this.lang.instant('core.mainmenu.unsentworkdeleted') : '';
    return isConfirmed(this.domUtils.showConfirm(`${question} ${warning}`));
  }
}
