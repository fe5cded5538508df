import { DestroyRef, Injectable, Injector, effect, inject, untracked } from '@angular/core';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import type { CoreTableSchema } from '@core/services/database';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { settleAll } from '@core/services/settle-all';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { readStored } from '@platform/device-error';
import { Network } from '@platform/network';
import { TabOwner } from '@platform/tab-owner';

/** A periodic task. */
export interface CoreCronHandler {
  readonly name: string;
  /** The delegate runs it for each stored site. Without a site id it works for all of them. */
  execute(siteId?: string): Promise<unknown>;
  /** Milliseconds. */
  getInterval(): number;
  /** Whether it synchronises, which needs a network that the user allows for that. True when missing. */
  isSync?(): boolean;
  /**
   * It also runs at every start, as soon as there is any network, and soon again after it has failed. What is large in it
   * asks `mayBeLarge`.
   */
  readonly isUrgent?: boolean;
  /** Whether it also runs when the user starts a synchronisation. As `isSync` when missing. */
  canManualSync?(): boolean;
}

interface Task {
  readonly handler: CoreCronHandler;
  timer?: ReturnType<typeof setTimeout>;
  /** When the timer ends, in milliseconds since 1970. */
  due: number;
  /** The run that goes on, or else the last one. */
  run: Promise<void>;
  /** Its time came, and it did not do its work. */
  missed: boolean;
  /** Since the last run that succeeded. */
  failures: number;
}

interface LastRun {
  readonly name: string;
  /** Milliseconds since 1970. */
  readonly time: number;
}

const TABLE: CoreTableSchema = {
  name: 'cron',
  columns: [
    { name: 'name', type: 'TEXT', primaryKey: true },
    { name: 'time', type: 'INTEGER', notNull: true },
  ],
};

/** Milliseconds between the tasks that are due at start, which would slow the app down together. */
const START_GAP = 500;
/** Milliseconds after which an urgent task runs again when it failed once. The time doubles with each further failure. */
const FIRST_RETRY = 2000;
const LONGEST_RETRY = 60_000;

/** Runs the periodic tasks: after the first page shows, and in the tab that owns the databases. */
@Injectable({ providedIn: 'root' })
export class CoreCronDelegate {
  private readonly app = inject(CoreAppProvider);
  private readonly config = inject(CoreConfigProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly featureHandlers = inject(CoreFeatureHandlers);
  private readonly init = inject(CoreInitDelegate);
  private readonly sites = inject(CoreSitesProvider);
  private readonly network = inject(Network);
  private readonly tabOwner = inject(TabOwner);
  private readonly injector = inject(Injector);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreCronDelegate');

  private readonly tasks: Task[] = [];
  private readonly lastRuns = this.start();

  constructor() {
    const wake = () => this.wake();
    document.addEventListener('visibilitychange', wake);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', wake));
  }

  register(handler: CoreCronHandler): void {
    const task: Task = { handler, due: Infinity, run: Promise.resolve(), missed: false, failures: 0 };
    const place = this.tasks.push(task);
    void this.lastRuns.then((lastRuns) => {
      const passed = Date.now() - (lastRuns.get(handler.name) ?? 0);
      const interval = handler.getInterval();
      // A clock that was set back would hold the task for as long.
      const isDue = handler.isUrgent || passed < 0 || passed >= interval;
      this.schedule(task, isDue ? place * START_GAP : interval - passed);
    });
  }

  /** There is new work for the urgent tasks, which could not be done at once. */
  hurry(): void {
    const urgent = this.tasks.filter(({ handler }) => handler.isUrgent);
    urgent.forEach((task) => this.schedule(task, FIRST_RETRY));
  }

  /** The user wants this site synchronised now, whatever was sent lately. Fails when one of the tasks fails. */
  async syncSite(siteId: string): Promise<void> {
    // The tasks come a moment after the first page.
    await this.lastRuns;
    const tasks = this.tasks.filter(({ handler }) => handler.canManualSync?.() ?? this.isSync(handler));
    await settleAll(tasks.map((task) => this.run(task, [siteId])));
  }

  /** Whether the user lets large work use the network, which may cost. */
  async mayBeLarge(): Promise<boolean> {
    return !this.network.limited() || !(await this.onlyOnWifi());
  }

  private async start(): Promise<ReadonlyMap<string, number>> {
    const database = this.app.getDB();
    database.createTablesFromSchema([TABLE]);
    await this.init.afterFirstPage();
    await this.tabOwner.whenOwner();
    await this.featureHandlers.ready('CoreCronDelegate');
    effect(() => this.catchUp(), { injector: this.injector });
    // Whoever has signed in again may have work that waited for it.
    this.events.on(CoreEventsProvider.SITE_UPDATED, () => this.hurry());
    const rows = await readStored(database.getAllRecords<LastRun>(TABLE.name), []);
    return new Map(rows.map(({ name, time }) => [name, time]));
  }

  /** Runs what was missed and what is urgent as soon as the network or the tab has changed. */
  private catchUp(): void {
    this.network.online();
    this.network.limited();
    this.tabOwner.state();
    untracked(() => {
      const due = this.tasks.filter(({ missed, handler }) => missed || handler.isUrgent);
      due.forEach((task) => this.schedule(task, 0));
    });
  }

  /** Timers stand still while a phone sleeps. What fell due meanwhile runs when the user is back. */
  private wake(): void {
    const due = this.tasks.filter((task) => task.due < Date.now());
    due.forEach((task) => this.schedule(task, 0));
  }

  private schedule(task: Task, delay: number): void {
    clearTimeout(task.timer);
    task.due = Date.now() + delay;
    task.timer = setTimeout(() => this.runPeriodically(task), delay);
  }

  private async runPeriodically(task: Task): Promise<void> {
    const { handler, timer } = task;
    task.due = Infinity;
    try {
      task.missed = !(await this.mayRun(handler));
      if (!task.missed) {
        await this.run(task, await this.signedInSites());
        await this.app.getDB().insertRecord(TABLE.name, { name: handler.name, time: Date.now() });
      }
      task.failures = 0;
    } catch (error) {
      task.missed = true;
      task.failures++;
      this.logger.warn(`The periodic task ${handler.name} failed`, error);
    }
    // Meanwhile somebody may have asked for a run that comes earlier.
    if (task.timer === timer) {
      const retries = handler.isUrgent && task.failures > 0;
      this.schedule(task, retries ? Math.min(FIRST_RETRY * 2 ** task.failures, LONGEST_RETRY) : handler.getInterval());
    }
  }

  private async mayRun(handler: CoreCronHandler): Promise<boolean> {
    if (this.tabOwner.state() !== 'owner') {
      return false;
    }
    if (!this.isSync(handler)) {
      return true;
    }
    return this.network.online() && (handler.isUrgent || (await this.mayBeLarge()));
  }

  private isSync(handler: CoreCronHandler): boolean {
    return handler.isSync?.() ?? true;
  }

  private async onlyOnWifi(): Promise<boolean> {
    return (await this.config.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, 1)) === 1;
  }

  /** A handler never runs twice at once: a new run waits for the one that goes on. */
  private run(task: Task, siteIds: readonly string[]): Promise<void> {
    const execute = () => settleAll(siteIds.map(async (siteId) => task.handler.execute(siteId)));
    task.run = task.run.then(execute, execute);
    return task.run;
  }

  private async signedInSites(): Promise<string[]> {
    const ids = await this.sites.getSitesIds();
    const sites = await Promise.all(ids.map((id) => this.sites.getSite(id)));
    return sites.filter((site) => !site.isLoggedOut()).map((site) => site.getId());
  }
}
