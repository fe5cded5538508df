import type { Signal } from '@angular/core';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from './user.records';

export interface CoreUserProfileHandlerEntry {
  readonly name: string;
  readonly priority: number;
  readonly type: NonNullable<CoreUserProfileHandler['type']>;
  readonly data: CoreUserProfileDisplayData;
}

/** What can be done on the profile of a user. */
export abstract class CoreUserDelegate extends CoreDelegateBase<CoreUserProfileHandler> {
  /**
   * The entries for this user, highest priority first. There is one list for the whole app, that of the last call: a
   * profile page asks again whenever it becomes visible.
   */
  abstract getProfileHandlersFor(
    user: CoreUserProfile,
    courseId?: number,
  ): Signal<readonly CoreUserProfileHandlerEntry[]>;

  /** Whether the list is complete. */
  abstract areHandlersLoaded(): boolean;

  abstract clearUserHandlers(): void;
}
