import type { Person, UnixSeconds } from '@contract/common';
import { CallLog, type LoggedCall } from './call-log';
import { Disturbances } from './disturbances';
import { PushLane } from './push';
import type { SiteRecords } from './records';
import type { Account } from './records/accounts';
import { type SiteSettings, defaultSettings } from './settings';

/** One site with all that it knows. */
export class SiteState {
  readonly settings: SiteSettings;
  readonly records: SiteRecords;
  readonly calls = new CallLog();
  readonly disturbances = new Disturbances();
  readonly pushLane = new PushLane();
  /** Functions that are switched off. */
  readonly switchedOff = new Set<string>();
  /** The first answer to each `callid` of a user. */
  readonly answers = new Map<string, object>();
  /** Seconds by which the site's clock was moved. */
  clockMoved = 0;

  constructor(
    readonly address: string,
    /** Origins of the app: no other may call the site from a browser. */
    readonly appOrigins: readonly string[],
    /** Names of every function that is built. */
    private readonly functions: readonly string[],
    private readonly seed: (address: string, now: UnixSeconds) => SiteRecords,
  ) {
    this.settings = defaultSettings(address);
    this.records = seed(address, this.now());
  }

  reset(): void {
    Object.assign(this, new SiteState(this.address, this.appOrigins, this.functions, this.seed));
  }

  now(): UnixSeconds {
    return Math.floor(Date.now() / 1000) + this.clockMoved;
  }

  /** Logs a call, and lets it go wrong when a test asked for that. */
  watch(call: Omit<LoggedCall, 'time' | 'answer'>, work: () => Promise<Response>): Promise<Response> {
    const target = call.function ?? call.address ?? '';
    return this.calls.follow({ ...call, time: this.now() }, () => this.disturbances.around(target, work));
  }

  offered(): string[] {
    return this.functions.filter((name) => !this.switchedOff.has(name));
  }

  account(userid: number): Account | undefined {
    return this.records.accounts.find(({ id, deleted }) => id === userid && !deleted);
  }

  personOf(account: Account): Person {
    const { id, firstname, lastname } = account;
    return { id, fullname: `${firstname} ${lastname}`, profileimageurl: this.pictureOf(account) };
  }

  pictureOf({ pictureurl }: Account): string {
    return pictureurl ?? `${this.address}/theme/image.php`;
  }
}
