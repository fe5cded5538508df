import type { CoreTableMigration } from './update.records';

/**
 * Brings what is stored on the device up to the installed version, before the first page shows. Features register their
 * share when they register themselves.
 */
export abstract class CoreUpdateManagerProvider {
  /** Moves a table of the previous app into the app's database. */
  abstract registerAppTableMigration(table: CoreTableMigration): void;
  abstract registerAppTablesMigration(tables: readonly CoreTableMigration[]): void;

  /** Moves a table of the previous app into the database of each stored site. */
  abstract registerSiteTableMigration(table: CoreTableMigration): void;
  abstract registerSiteTablesMigration(tables: readonly CoreTableMigration[]): void;

  /** Local notifications of the old component become those of the new one. */
  abstract registerLocalNotifComponentMigration(oldName: string, newName: string): void;

  /**
   * Runs once on devices that come from a version before `versionCode`. After a failure it runs again at the next start,
   * so it must bear that.
   */
  abstract registerVersionStep(versionCode: number, run: () => Promise<void>): void;
}
