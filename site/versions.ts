import type { UnixSeconds } from '@contract/common';
import type { Visitor } from './course-access';
import { refuse } from './failure';

/** Refuses to replace what the caller has not seen. What the same work did before is not newer. */
export function refuseUnseen(
  { earlier }: Visitor,
  modified: UnixSeconds,
  known?: UnixSeconds,
  error = 'Somebody has changed this meanwhile.',
): void {
  const own = (earlier as { readonly timemodified?: UnixSeconds } | undefined)?.timemodified;
  if (known !== undefined && modified > known && modified !== own) {
    refuse('changed', error);
  }
}

/** The time of a change: later than that of the one before, though both may fall into one second. */
export function nextVersion({ site }: Visitor, modified: UnixSeconds): UnixSeconds {
  return Math.max(site.now(), modified + 1);
}
