import type { RefusalCode, SiteError, SiteErrorKind } from '@contract/common';

/** Thrown by whatever works for a call; the caller gets its record. */
export class SiteFailure extends Error {
  constructor(readonly record: SiteError) {
    super(record.error);
  }
}

/** The call cannot be done now, whatever its data. */
export function fail(kind: Exclude<SiteErrorKind, 'refused'>, error: string): never {
  throw new SiteFailure({ error, errorcode: kind, kind });
}

export function refuse(errorcode: RefusalCode, error: string): never {
  throw new SiteFailure({ error, errorcode, kind: 'refused' });
}

/** The answer, or the error that stands in its place. */
export function outcome(work: () => object): object {
  try {
    return work();
  } catch (error) {
    if (error instanceof SiteFailure) {
      return error.record;
    }
    throw error;
  }
}
