import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { isConfirmed } from '@core/services/is-confirmed';
import { CoreUnsentList } from '@core/sync/unsent-list.service';

/** Asks before an account goes from this device, and names the unsent work that goes with it. */
@Injectable({ providedIn: 'root' })
export class CoreDeleteQuestion {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly unsent = inject(CoreUnsentList);

  async mayLogOut(siteId: string): Promise<boolean> {
    const warning = await this.describeLoss(siteId);
    return this.ask('core.mainmenu.logoutquestion', '', warning, 'core.mainmenu.logout', warning !== '');
  }

  async mayDelete(siteId: string, sitename: string): Promise<boolean> {
    return this.ask('core.login.deletesitequestion', sitename, await this.describeLoss(siteId), 'core.delete', true);
  }

  private ask(title: string, sitename: string, warning: string, verb: string, isLoss: boolean): Promise<boolean> {
    const text = this.lang.instant('core.login.confirmdeletesite', { sitename }) + warning;
    return isConfirmed(this.domUtils.showConfirm(text, this.lang.instant(title), this.lang.instant(verb), { isLoss }));
  }

  /** Each item once, with how much of it there is. Work that cannot be read may be there. */
  private async describeLoss(siteId: string): Promise<string> {
    const warning = `<p>${this.lang.instant('core.mainmenu.unsentworkdeleted')}</p>`;
    const items = await this.unsent.read(siteId).catch(() => undefined);
    if (!items?.length) {
      return items ? '' : warning;
    }
    const names = items.map(({ name }) => name);
    const lines = [...new Set(names)].map((name) => {
      const { length } = names.filter((other) => other === name);
      return `<li>${length > 1 ? `${name} (${length})` : name}</li>`;
    });
    return `${warning}<ul>${lines.join('')}</ul>`;
  }
}
