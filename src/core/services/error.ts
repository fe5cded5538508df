import type { SiteErrorKind } from '@contract/common';

/**
 * Why something failed, for code that decides by it.
 * - what the site answered: refused (the data itself), session, policy, maintenance, notoffered;
 * - unreachable: no usable answer, or no network;
 * - cancelled: the user said no;
 * - local: something on this device, such as a full storage or a value that is missing.
 */
export type CoreErrorKind = SiteErrorKind | 'unreachable' | 'cancelled' | 'local';

const KNOWN: readonly CoreErrorKind[] = ['cancelled', 'session', 'policy'];

/** The one error of the app. `error` is the text for the user, as HTML. */
export class CoreError extends Error {
  override readonly name = 'CoreError';

  constructor(
    readonly kind: CoreErrorKind,
    readonly error: string,
    readonly errorcode?: string,
    /** 1: the site says that it is not to be had at all. */
    readonly available?: 1,
    /** Its user has left the account meanwhile. */
    readonly isLeft = false,
  ) {
    super(error);
  }

  static isCancelled(error: unknown): boolean {
    return error instanceof CoreError && error.kind === 'cancelled';
  }

  /**
   * Whether there is nothing to tell: the user said no, a page asks them for what the site wants before it goes on, or they
   * are in another account by now.
   */
  static isKnown(error: unknown): boolean {
    return error instanceof CoreError && (error.isLeft || KNOWN.includes(error.kind));
  }

  static hasCode(error: unknown, code: string): error is CoreError {
    return error instanceof CoreError && error.errorcode === code;
  }

  /** Whether the site has answered, and does not take the data. With `codes`, for one of these reasons. */
  static isRefusal(error: unknown, codes?: readonly string[]): error is CoreError {
    return error instanceof CoreError && error.kind === 'refused' && (codes?.includes(error.errorcode!) ?? true);
  }

  /** Whether the site says nothing for now, so that what is on the device will do. */
  static isSilence(error: unknown): error is CoreError {
    return error instanceof CoreError && (error.kind === 'unreachable' || error.kind === 'maintenance');
  }
}
