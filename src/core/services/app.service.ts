import { DOCUMENT, Injectable, inject } from '@angular/core';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { Device } from '@platform/device';
import { KeyValueStore } from '@platform/key-value-store';
import { Network } from '@platform/network';
import { SqlDatabases } from '@platform/sql/databases';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CoreConfigConstants } from './config-constants';
import { CoreDatabase } from './database';

/** A page to open at the next start. */
export interface CoreRedirectData {
  siteId: string;
  /** Empty for none. */
  page: CorePageName | '';
  params: CorePageParams;
  /** Milliseconds since 1970. */
  timemodified: number;
}

const DATABASE = 'app';
const STORED_REDIRECT = 'redirect';
const NO_REDIRECT: CoreRedirectData = { siteId: '', page: '', params: {}, timemodified: 0 };
export const TEXT_FIELDS = 'input, textarea, [contenteditable]';

/** The app itself: its device, its database, its first page. */
@Injectable({ providedIn: 'root' })
export class CoreAppProvider {
  private readonly config = inject(CoreConfigConstants);
  private readonly device = inject(Device);
  private readonly network = inject(Network);
  private readonly store = inject(KeyValueStore);
  private readonly navigation = inject(CoreNavigation);
  private readonly document = inject(DOCUMENT);
  private readonly database = new CoreDatabase(inject(SqlDatabases), DATABASE);
  private browserSignIn?: Promise<void>;

  /** What the app is called on this kind of device. */
  getName(): string {
    const { appname, desktopappname } = this.config.values;
    return this.isDesktop() ? desktopappname : appname;
  }

  isOnline(): boolean {
    return this.network.online();
  }

  isNetworkAccessLimited(): boolean {
    return this.network.limited();
  }

  isMobile(): boolean {
    return this.device.isMobile;
  }

  isDesktop(): boolean {
    return !this.device.isMobile;
  }

  isWide(): boolean {
    return this.device.isWide();
  }

  /** Whether a sign-in in a browser window was begun and has not come back yet. */
  isSSOAuthenticationOngoing(): boolean {
    return this.browserSignIn !== undefined;
  }

  /** Whoever opens the window of such a sign-in names its end, which is that of the window. */
  startSSOAuthentication(end: Promise<void>): void {
    this.browserSignIn = end;
    void end.finally(() => {
      if (this.browserSignIn === end) {
        this.browserSignIn = undefined;
      }
    });
  }

  /** On a computer, where no keyboard covers the page, the field keeps the focus. */
  closeKeyboard(): void {
    const field = this.document.activeElement;
    if (this.isMobile() && field instanceof HTMLElement && field.matches(TEXT_FIELDS)) {
      field.blur();
    }
  }

  getDB(): CoreDatabase {
    return this.database;
  }

  getRootNavController(): CoreNavController {
    return this.navigation.rootStack();
  }

  getRedirect(): CoreRedirectData {
    const stored = this.store.get(STORED_REDIRECT);
    return stored ? JSON.parse(stored) : NO_REDIRECT;
  }

  /** Three empty texts clear it. The parameters come back as plain data. */
  storeRedirect(siteId: string, page: CorePageName | '', params: CorePageParams | ''): void {
    if (!siteId && !page && !params) {
      this.store.delete(STORED_REDIRECT);
      return;
    }
    const redirect: CoreRedirectData = { siteId, page, params: params || {}, timemodified: Date.now() };
    this.store.set(STORED_REDIRECT, JSON.stringify(redirect));
  }
}
