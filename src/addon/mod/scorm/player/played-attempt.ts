import { CoreError } from '@core/services/error';
import { tryToStore } from '@platform/device-error';
import { joinParts } from '../scorm-offline.service';
import type { AddonModScormSyncProvider } from '../scorm-sync.service';
import type { AddonModScormOfflineAttempt, AddonModScormSavedPart } from '../scorm.records';

/** In milliseconds. */
const LAST_MOMENT = 1000;

/**
 * An attempt while it is played. What the package saves lies on the device a moment later, and leaves from there: one
 * save at a time, with all that came meanwhile.
 */
export class AddonModScormPlayedAttempt {
  /** What is on its way to the device. */
  private leaving: readonly AddonModScormSavedPart[] = [];
  /** What else the device does not have. */
  private unsaved: readonly AddonModScormSavedPart[] = [];
  /** Whether some of that was not tried yet. */
  private isUntried = false;
  private storing?: Promise<void>;
  private sending?: Promise<void>;
  /** Whether the package has saved something since the last sending was begun. */
  private isDue = false;
  private hasNews = false;
  private hasFailed = false;
  /** Packages save their last values while the page ends. */
  private isEnding = false;

  /**
   * @param failed hears once that the attempt goes on without the site, and why when that is no matter of the network
   * @param isOffline whether what was played before still waits. It leaves with that, once the page is closed
   */
  constructor(
    private row: AddonModScormOfflineAttempt,
    private readonly sync: AddonModScormSyncProvider,
    private readonly siteId: string,
    private readonly failed: (error: unknown) => unknown,
    private isOffline = false,
  ) {}

  /**
   * @param row with the new values
   * @param isDraft whether they stay on the device until the package saves them, or is gone
   */
  save(row: AddonModScormOfflineAttempt, part: AddonModScormSavedPart, isDraft = false): void {
    this.row = { ...row, known: this.row.known };
    this.isDue ||= !isDraft;
    this.unsaved = joinParts([...this.unsaved, part]);
    this.isUntried = true;
    this.storing ??= this.store().finally(() => (this.storing = undefined));
    if (this.isEnding) {
      this.keepAtEnd();
    }
  }

  /** Resolves when all is on the device that was saved until now. */
  async whenStored(): Promise<void> {
    await this.storing;
  }

  /** The page ends, and the database may take too long for what is on its way there. */
  end(): void {
    this.isEnding = true;
    // The browser may bring the page back.
    setTimeout(() => (this.isEnding = false), LAST_MOMENT);
    this.keepAtEnd();
  }

  private keepAtEnd(): void {
    if (this.storing) {
      this.sync.store.keepDraftAtEnd(
        { ...this.row, timemodified: Date.now(), saved: [...this.leaving, ...this.unsaved] },
        this.siteId,
      );
    }
  }

  /** What the device does not take comes again with the next save. */
  private async store(): Promise<void> {
    while (this.isUntried) {
      this.isUntried = false;
      this.leaving = this.unsaved;
      this.unsaved = [];
      const row = { ...this.row, timemodified: Date.now(), saved: this.leaving };
      const storing = this.sync.store.keepTyped(row, this.siteId);
      try {
        this.leaving = (await tryToStore(storing)) ? [] : await this.sendUnstored(row, storing);
      } catch (error) {
        this.tell(error);
      }
      this.unsaved = joinParts([...this.leaving, ...this.unsaved]);
      this.leaving = [];
    }
    if (this.isDue && !this.unsaved.length) {
      this.isDue = false;
      this.hasNews = true;
      this.sending ??= this.send().finally(() => (this.sending = undefined));
    }
  }

  /** What cannot lie on the device leaves at once, due or not. Gives what the device still lacks. */
  private async sendUnstored(
    row: AddonModScormOfflineAttempt,
    storing: Promise<unknown>,
  ): Promise<AddonModScormSavedPart[]> {
    // What was played before comes first.
    await (this.isOffline && storing);
    await this.sync.sendAnyway(storing, () => this.sync.sendSaved(row, this.siteId));
    this.row = { ...this.row, known: row.snapshot };
    return joinParts(row.saved!);
  }

  private tell(error: unknown): void {
    if (!this.hasFailed) {
      this.hasFailed = true;
      this.failed(error);
    }
  }

  private async send(): Promise<void> {
    if (this.isOffline) {
      this.tell(undefined);
    }
    while (this.hasNews && !this.isOffline) {
      this.hasNews = false;
      try {
        await this.sync.sendSaved(this.row, this.siteId);
      } catch (error) {
        this.isOffline = true;
        this.tell(CoreError.isRefusal(error) ? error : undefined);
      }
    }
  }
}
