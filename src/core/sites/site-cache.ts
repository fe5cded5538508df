import type { CoreDatabase, CoreTableSchema } from '@core/services/database';
import { CoreError } from '@core/services/error';
import type { CoreLogger } from '@core/services/logger.service';
import type { CoreScreens } from '@core/services/screens.service';
import { readStored, tryToStore } from '@platform/device-error';
import { readAnswer } from './read-answer';
import { writeAnswer } from './site-client.service';

export interface CoreReadOptions {
  /** Names the answer in the cache, so that it can be marked stale. */
  readonly cacheKey?: string;
  /**
   * The answer lies under the cache key alone, whatever the parameters. For calls whose parameters hold the time, or a
   * password, which must not be stored.
   */
  readonly getCacheUsingCacheKey?: boolean;
  /** Takes the stored answer whatever its age. */
  readonly preferCache?: boolean;
}

/** An answer as `read` would have got it. */
export interface CoreKeptAnswer<Args = object, Answer = object> extends Pick<CoreReadOptions, 'getCacheUsingCacheKey'> {
  readonly cacheKey: string;
  readonly args: Args;
  readonly answer: Answer;
}

/** Where an answer lies. */
interface Place extends Record<string, string> {
  readonly key: string;
  readonly id: string;
}

interface StoredAnswer {
  /** JSON. */
  readonly data: string;
  /** Milliseconds since 1970; 0 when the answer was marked stale. */
  readonly expirationTime: number;
}

/** Why a stored answer stood in for a new one. Where that was only late, `arrival` tells whether it came. */
interface StandIn {
  readonly error: CoreError;
  readonly arrival?: Promise<boolean>;
}

interface SharedReading {
  readonly key: string;
  /** Milliseconds since 1970. */
  readonly begun: number;
  readonly answer: Promise<unknown>;
}

interface Call<Answer> {
  /** JSON. */
  readonly data: Promise<string>;
  read(): Promise<Answer>;
}

export const ANSWERS_TABLE: CoreTableSchema = {
  name: 'wscache',
  columns: [
    { name: 'key', type: 'TEXT' },
    { name: 'id', type: 'TEXT' },
    { name: 'data', type: 'TEXT' },
    { name: 'expirationTime', type: 'INTEGER' },
  ],
  // In this order they serve as the index on the cache key too.
  primaryKeys: ['key', 'id'],
};
/** In milliseconds. */
export const FRESH_TIME = 5 * 60 * 1000;
/**
 * A screen asks several things in a row. Once the site has let it wait in vain for so long, stored answers serve at once
 * for a while. In milliseconds.
 */
const PATIENCE = 3000;
const SILENCE = 10_000;
/**
 * How long a screen waits for the site where it could show an answer of the last minutes, one that has aged, or one that was
 * marked stale. Where the site is as quick as that, nothing is drawn twice.
 */
const PATIENCE_WITH_RECENT = 200;
const PATIENCE_WITH_AGED = 500;
const PATIENCE_WITH_STALE = 5000;
/** In milliseconds. */
const SHARED_TIME = 5000;
/** An answer of so many characters is handed to the database only after a moment, in which the page draws it. */
const LONG = 100_000;
/** In milliseconds. */
const DRAWING_TIME = 300;
const LAST_CHARACTER = '\u{10ffff}';

/** The answers of one site. They get stale and are replaced, but deleted only with the person of whom they tell. */
export class CoreSiteCache {
  /** The last one of all readings: a record of its own each time. */
  lastStandIn?: StandIn;

  /** By the record that a caller got. */
  private readonly standIns = new WeakMap<object, StandIn>();
  private silence?: { readonly error: CoreError; readonly until: DOMHighResTimeStamp };
  /** Milliseconds since 1970. What expires before then is stale, since a full device could not mark it. */
  private staleUntil = 0;
  private readonly shared = new Map<string, SharedReading>();
  private readonly running = new Map<string, { readonly key: string; readonly data: Promise<string> }>();
  private asked = 0;
  /** Since when the site has answered none of the questions that it was asked. */
  private silentSince: DOMHighResTimeStamp = 0;

  constructor(
    private readonly database: CoreDatabase,
    private readonly logger: CoreLogger,
    private readonly screens: CoreScreens,
  ) {
    this.database.createTablesFromSchema([ANSWERS_TABLE]);
  }

  /** The site is there again. */
  forgetSilence(): void {
    this.silence = undefined;
  }

  /** Why this record, as `read` gave it, is not what the site says now. */
  whyOld(answer: object): CoreError | undefined {
    return this.standIns.get(answer)?.error;
  }

  /** Every caller gets a record of its own. `ask` calls the site. */
  async read<Answer extends object>(
    name: string,
    args: object,
    options: CoreReadOptions,
    ask: () => Promise<Answer>,
  ): Promise<Answer> {
    const place = findPlace(name, args, options);
    const stored = await this.find(place);
    if (stored && (options.preferCache || this.isFresh(stored))) {
      return readAnswer(stored.data) as Answer;
    }
    try {
      const call = this.askOnce(place, stored ? () => this.askUnlessSilent(ask) : ask);
      if (stored && (await this.isLate(call.data, stored))) {
        const newer = call.data.then(
          (data) => data !== stored.data,
          () => undefined,
        );
        const arrival = newer.then((isNewer) => isNewer !== undefined);
        return this.standIn(stored, { error: new CoreError('unreachable', ''), arrival }, newer);
      }
      return await call.read();
    } catch (error) {
      if (stored && CoreError.isSilence(error)) {
        return this.standIn(stored, { error });
      }
      throw error;
    }
  }

  /**
   * For callers that look for something in a long answer, and leave it as it is. They share one record for a moment,
   * since to read it anew for each activity of a long course takes too long.
   */
  readShared<Answer extends object>(
    name: string,
    args: object,
    options: CoreReadOptions,
    ask: () => Promise<Answer>,
  ): Promise<Answer> {
    const id = name + JSON.stringify(args);
    const known = this.shared.get(id);
    if (known && known.begun >= this.screens.newSince) {
      return known.answer as Promise<Answer>;
    }
    const reading = {
      key: options.cacheKey ?? name,
      begun: Date.now(),
      answer: this.read(name, args, options, ask),
    };
    const forget = () => this.shared.get(id) === reading && this.shared.delete(id);
    this.shared.set(id, reading);
    // Whoever asks next must hear that an old answer had to do.
    reading.answer.then((answer) => (this.whyOld(answer) ? forget() : setTimeout(forget, SHARED_TIME)), forget);
    return reading.answer;
  }

  /** Answers that came along with another one. Each then counts as asked for by itself. */
  async keep(name: string, answers: readonly CoreKeptAnswer[]): Promise<void> {
    const expirationTime = Date.now() + FRESH_TIME;
    const rows = answers.map(({ args, answer, ...options }) => ({
      ...findPlace(name, args, options),
      data: JSON.stringify(answer),
      expirationTime,
    }));
    await this.database.insertRecords(ANSWERS_TABLE.name, rows);
  }

  async invalidate(key: string): Promise<void> {
    this.forgetRunning((running) => running === key);
    await this.mark(this.database.updateRecords(ANSWERS_TABLE.name, { expirationTime: 0 }, { key }));
  }

  /** With a time since 1970 the answers have only aged, and have to do while the site takes long. */
  async invalidateStartingWith(start: string, expirationTime = 0): Promise<void> {
    this.forgetRunning((running) => running.startsWith(start));
    const sql = 'update wscache set expirationTime = min(expirationTime, ?) where key >= ? and key < ?';
    await this.mark(this.database.query(sql, [expirationTime, start, start + LAST_CHARACTER]));
  }

  async delete(key: string): Promise<void> {
    this.forgetRunning((running) => running === key);
    await this.database.deleteRecords(ANSWERS_TABLE.name, { key });
  }

  private standIn<Answer extends object>(
    { data }: StoredAnswer,
    reason: StandIn,
    newer: Promise<boolean | undefined> = Promise.resolve(undefined),
  ): Answer {
    const answer = readAnswer(data) as Answer;
    this.standIns.set(answer, reason);
    this.lastStandIn = reason;
    void this.screens.standIn(newer);
    return answer;
  }

  /** Where there is no room to mark some answers as stale, all that are stored by now are. */
  private async mark(update: Promise<unknown>): Promise<void> {
    if (!(await tryToStore(update))) {
      this.staleUntil = Date.now() + FRESH_TIME;
    }
  }

  /** Who opens a screen sees what is there now. What reads for no screen makes do with an answer of the last minutes. */
  private isFresh(stored: StoredAnswer): boolean {
    return this.isRecent(stored) && stored.expirationTime - FRESH_TIME >= this.screens.newSince;
  }

  /** A time that lies too far ahead comes from a clock that was set back. */
  private isRecent({ expirationTime }: StoredAnswer): boolean {
    const left = expirationTime - Date.now();
    return left > 0 && left <= FRESH_TIME && expirationTime > this.staleUntil;
  }

  /** On a device without room the app goes on with what the site answers. */
  private async find(place: Place): Promise<StoredAnswer | undefined> {
    const [stored] = await readStored(this.database.getRecords<StoredAnswer>(ANSWERS_TABLE.name, place), []);
    return stored;
  }

  /** Whether a screen waits for the new answer so long that it shows the stored one. */
  private async isLate(data: Promise<string>, stored: StoredAnswer): Promise<boolean> {
    const patience = this.getPatience(stored);
    const wait = async () => {
      await new Promise((resolve) => setTimeout(resolve, this.silentSince + patience - performance.now()));
      await this.screens.whenReading();
      return true;
    };
    const isHere = data.then(
      () => false,
      () => false,
    );
    return Promise.race([isHere, wait()]);
  }

  private getPatience(stored: StoredAnswer): number {
    if (this.isRecent(stored)) {
      return PATIENCE_WITH_RECENT;
    }
    return stored.expirationTime > this.staleUntil ? PATIENCE_WITH_AGED : PATIENCE_WITH_STALE;
  }

  /** The same question twice at once is one call. */
  private askOnce<Answer extends object>(place: Place, ask: () => Promise<Answer>): Call<Answer> {
    const name = JSON.stringify(place);
    const running = this.running.get(name);
    if (running) {
      return { data: running.data, read: async () => readAnswer(await running.data) as Answer };
    }
    const answer = this.measureSilence(ask);
    const call = { key: place.key, data: answer.then(writeAnswer) };
    const end = () => this.running.get(name) === call && this.running.delete(name);
    call.data.then(async (data) => {
      if (data.length > LONG) {
        await new Promise((resolve) => setTimeout(resolve, DRAWING_TIME));
      }
      await this.store(place, data, end());
    }, end);
    this.running.set(name, call);
    // Long answers take their time to be read, so the first to ask gets the record itself once it is written down.
    return { data: call.data, read: () => call.data.then(() => answer) };
  }

  private async measureSilence<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    if (!this.asked++) {
      this.silentSince = performance.now();
    }
    try {
      return await ask();
    } finally {
      this.asked--;
      this.silentSince = performance.now();
    }
  }

  private async askUnlessSilent<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    if (this.silence && performance.now() < this.silence.until) {
      throw this.silence.error;
    }
    return this.noticeSilence(ask);
  }

  /** For writes, too, which ask in any case: the readings that follow one need not wait in vain again. */
  async noticeSilence<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    const start = performance.now();
    try {
      return await ask();
    } catch (error) {
      const now = performance.now();
      if (CoreError.isSilence(error) && now - start > PATIENCE) {
        this.silence = { error, until: now + SILENCE };
      }
      throw error;
    }
  }

  /** An answer that got stale on its way does not take the place of one that may be newer. */
  private async store(place: Place, data: string, isCurrent: boolean): Promise<void> {
    try {
      if (isCurrent) {
        await this.database.insertRecord(ANSWERS_TABLE.name, {
          ...place,
          data,
          expirationTime: Date.now() + FRESH_TIME,
        });
      } else {
        const sql = 'insert or ignore into wscache (key, id, data, expirationTime) values (?, ?, ?, 0)';
        await this.database.query(sql, [place.key, place.id, data]);
      }
    } catch (error) {
      this.logger.warn('An answer could not be stored', error);
    }
  }

  private forgetRunning(matches: (key: string) => boolean): void {
    for (const readings of [this.running, this.shared]) {
      for (const [name, { key }] of readings) {
        if (matches(key)) {
          readings.delete(name);
        }
      }
    }
  }
}

function findPlace(name: string, args: object, { cacheKey = name, getCacheUsingCacheKey }: CoreReadOptions): Place {
  return { key: cacheKey, id: getCacheUsingCacheKey ? name : name + JSON.stringify(args) };
}
