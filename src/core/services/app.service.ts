import { Injectable, inject } from '@angular/core';
import { Device } from '@platform/device';
import { Network } from '@platform/network';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreDatabase } from './database';

/** A page to open at the next start. */
export interface CoreRedirectData {
  siteId: string;
  page: string;
  params: CorePageParams;
  /** Milliseconds since 1970. */
  timemodified: number;
}

@Injectable({ providedIn: 'root' })
export class CoreAppProvider {
  private readonly device = inject(Device);
  private readonly network = inject(Network);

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
    throw new Error('not built');
  }

  closeKeyboard(): void {
    throw new Error('not built');
  }

  getDB(): CoreDatabase {
    throw new Error('not built');
  }

  getRootNavController(): CoreNavController {
    throw new Error('not built');
  }

  getRedirect(): CoreRedirectData {
    throw new Error('not built');
  }

  /** Three empty texts clear it. */
  storeRedirect(siteId: string, page: string, params: CorePageParams | ''): void {
    throw new Error(`not built ${siteId} ${page} ${params}`);
  }
}
