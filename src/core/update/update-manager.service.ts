import { Injectable, inject } from '@angular/core';
import { CoreLocalNotificationsProvider } from '@core/localnotifications/local-notifications.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreStoredSites } from '@core/sites/stored-sites.service';
import { DeviceError } from '@platform/device-error';
import { LegacyStores } from '@platform/legacy-stores';
import { CoreLegacyTables } from './legacy-tables.service';
import { CoreUpdateHandler, LEGACY_APP_STORE, VERSION_APPLIED } from './update.handler';
import type { CoreTableMigration } from './update.records';

interface VersionStep {
  readonly versionCode: number;
  readonly run: () => Promise<void>;
}

/**
 * Brings what is stored on the device up to the installed version. Features register their share with their handlers,
 * which an upgrade waits for.
 */
@Injectable({ providedIn: 'root' })
export class CoreUpdateManagerProvider {
  private readonly app = inject(CoreAppProvider);
  private readonly config = inject(CoreConfigProvider);
  private readonly constants = inject(CoreConfigConstants);
  private readonly featureHandlers = inject(CoreFeatureHandlers);
  private readonly handler = inject(CoreUpdateHandler);
  private readonly legacyTables = inject(CoreLegacyTables);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreUpdateManagerProvider');
  private readonly notifications = inject(CoreLocalNotificationsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly storedSites = inject(CoreStoredSites);
  private readonly legacyStores = inject(LegacyStores);

  private readonly appTables: CoreTableMigration[] = [];
  private readonly siteTables: CoreTableMigration[] = [];
  private readonly notificationComponents = new Map<string, string>();
  private readonly steps: VersionStep[] = [];

  /** Moves a table of the previous app into the app's database. */
  registerAppTableMigration(table: CoreTableMigration): void {
    this.appTables.push(table);
  }

  registerAppTablesMigration(tables: readonly CoreTableMigration[]): void {
    this.appTables.push(...tables);
  }

  /** Moves a table of the previous app into the database of each stored site. */
  registerSiteTableMigration(table: CoreTableMigration): void {
    this.siteTables.push(table);
  }

  registerSiteTablesMigration(tables: readonly CoreTableMigration[]): void {
    this.siteTables.push(...tables);
  }

  /** Local notifications of the old component become those of the new one. */
  registerLocalNotifComponentMigration(oldName: string, newName: string): void {
    this.notificationComponents.set(oldName, newName);
  }

  /**
   * Runs once on devices that come from a version before `versionCode`. After a failure it runs again at the next start,
   * so it must bear that.
   */
  registerVersionStep(versionCode: number, run: () => Promise<void>): void {
    this.steps.push({ versionCode, run });
  }

  /** Never fails: what did not work is tried again at the next start. */
  async load(): Promise<void> {
    const { versioncode } = this.constants.values;
    let applied = 0;
    try {
      await this.featureHandlers.ready('CoreUpdateManagerProvider');
      const isMoved = await this.moveLegacyData();
      // The previous app may have left its own.
      applied = await this.config.get(VERSION_APPLIED, 0);
      await this.runSteps(applied, versioncode);
      if (isMoved) {
        await this.handler.noteVersion();
      }
    } catch (error) {
      // A full device tells the user as soon as something of theirs is to be stored.
      const level = error instanceof DeviceError ? 'debug' : 'error';
      this.logger[level](`Error applying update from ${applied} to ${versioncode}`, error);
    }
  }

  /** Answers whether nothing is left to move. */
  private async moveLegacyData(): Promise<boolean> {
    if (!(await this.legacyStores.has(LEGACY_APP_STORE))) {
      return true;
    }
    let isMoved = await this.legacyTables.move(LEGACY_APP_STORE, this.app.getDB(), this.appTables);
    await this.storedSites.noticeMovedRows();
    for (const id of await this.sites.getSitesIds()) {
      const database = await this.sites.getSiteDb(id);
      isMoved = (await this.legacyTables.move(`Site-${id}`, database, this.siteTables)) && isMoved;
    }
    await this.renameNotificationComponents();
    return isMoved;
  }

  private async renameNotificationComponents(): Promise<void> {
    if (!this.notifications.isAvailable()) {
      return;
    }
    for (const [oldName, newName] of this.notificationComponents) {
      try {
        await this.notifications.updateComponentName(oldName, newName);
      } catch (error) {
        this.logger.error(`Error migrating local notif component from ${oldName} to ${newName}:`, error);
      }
    }
  }

  /** One after the other, by their versions. A step that fails does not keep the later ones from running. */
  private async runSteps(applied: number, installed: number): Promise<void> {
    const due = this.steps.filter(
      ({ versionCode }) => applied > 0 && applied < versionCode && versionCode <= installed,
    );
    let last = Promise.resolve();
    const runs = due.toSorted((a, b) => a.versionCode - b.versionCode).map(({ run }) => (last = last.then(run, run)));
    await settleAll(runs);
  }
}
