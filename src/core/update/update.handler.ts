import { Injectable, Injector, inject } from '@angular/core';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreInitDelegate, type CoreInitHandler } from '@core/services/init-delegate.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { KeyValueStore } from '@platform/key-value-store';
import { LegacyStores } from '@platform/legacy-stores';
import { loadCode } from '@platform/load-code';
import { Secrets } from '@platform/secrets';
import { SqlDatabases } from '@platform/sql/databases';

/** Setting: the version to which the device was brought. The key-value store has it too, for the start. */
export const VERSION_APPLIED = 'version_applied';

/** What the previous app stored for all sites. */
export const LEGACY_APP_STORE = 'QuorvelMobile';

/** Upgrades the device before the first page shows, if there is anything to upgrade. Nothing is loaded to find that out. */
@Injectable({ providedIn: 'root' })
export class CoreUpdateHandler implements CoreInitHandler {
  readonly name = 'CoreUpdateManager';
  readonly priority = CoreInitDelegate.MAX_RECOMMENDED_PRIORITY + 300;
  readonly blocking = true;

  private readonly config = inject(CoreConfigProvider);
  private readonly constants = inject(CoreConfigConstants);
  private readonly init = inject(CoreInitDelegate);
  private readonly injector = inject(Injector);
  private readonly sites = inject(CoreSitesProvider);
  private readonly store = inject(KeyValueStore);
  /** Asked while the build configuration comes, and only until a first upgrade has moved everything. */
  private readonly hasLegacyData = this.store.get(VERSION_APPLIED)
    ? Promise.resolve(false)
    : inject(LegacyStores).has(LEGACY_APP_STORE);

  constructor() {
    if (this.store.get(VERSION_APPLIED)) {
      // Who comes again mostly has an account, which needs both at once. They take long to open.
      inject(Secrets).prepare();
      inject(SqlDatabases).prepare();
    }
  }

  async load(): Promise<void> {
    if (this.store.get(VERSION_APPLIED) === String(this.constants.values.versioncode)) {
      return;
    }
    const hasData = await Promise.all([this.hasLegacyData, this.sites.hasSites()]);
    if (hasData.includes(true)) {
      await this.upgrade();
    } else {
      // The database, which opens for it, is ready when somebody signs in.
      void this.init.afterFirstPage().then(() => tryToStore(this.noteVersion()));
    }
  }

  /** This device has all that belongs to the installed version. */
  async noteVersion(): Promise<void> {
    const { versioncode } = this.constants.values;
    await this.config.set(VERSION_APPLIED, versioncode);
    this.store.set(VERSION_APPLIED, String(versioncode));
  }

  private async upgrade(): Promise<void> {
    const { CoreUpdateManagerProvider } = await loadCode(() => import('./update-manager.service'));
    await this.injector.get(CoreUpdateManagerProvider).load();
  }
}
