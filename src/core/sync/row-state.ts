import { CoreError } from '@core/services/error';

/** What the site said to a row. Without a text it has taken it. */
export interface CoreRowAnswer {
  readonly error?: string;
  readonly errorcode?: string;
}

/** How far a row is, which the road notes beside what the user wrote. */
export interface CoreRowState {
  /** Names the thing that the user wrote and, after a point, its present content. */
  readonly callid: string;
  /** Nothing while the row waits. One that the site has taken stays until its item was read anew. */
  readonly answer?: CoreRowAnswer | null;
  /** Whether a call has left with it: then the site may have it, though no answer came. */
  readonly tried?: boolean;
}

type Answered = Pick<CoreRowState, 'answer'>;

/** The site has something newer. The item shows both, and the work waits until the user has chosen. */
export const NEWER = 'changed';
/** The site has it from an earlier call, as it was then. */
const ARRIVED = 'alreadydone';
/** There is no such item any more. */
export const GONE = 'notfound';
/** After these the site takes no part of the same thing any more. */
const ENDED = ['exists', 'finished', GONE, 'notopen', 'timeover'];
/** The end of a `callid`. */
const CONTENT = /\.[\w-]+$/;

/**
 * The site does nothing twice under one name. So the same words keep the name of the row before, which may have arrived.
 * Other words are another content of the same thing, unless that is over.
 *
 * @param isShared whether others may change the thing, too: then it is the same for good
 */
export function nameCall(earlier: CoreRowState | undefined, isSame: boolean, isShared: boolean): string {
  if (earlier && isSame && isWaiting(earlier)) {
    return earlier.callid;
  }
  const isOver = !earlier || earlier.answer?.errorcode === ARRIVED || (isTaken(earlier) && !isShared);
  const thing = isOver ? crypto.randomUUID() : earlier.callid.replace(CONTENT, '');
  return `${thing}.${crypto.randomUUID()}`;
}

/** Whether the row waits for the site. */
export function isWaiting({ answer }: Answered): boolean {
  return !answer;
}

/** Whether the site has it, and its item was not read anew since. */
export function isTaken(row: Answered): boolean {
  return !isWaiting(row) && !isRefused(row);
}

/** Whether the row waits for its user, and not for the site. */
export function isRefused({ answer }: Answered): boolean {
  return answer?.error !== undefined;
}

/** Whether the site will take no part of the same thing. */
export function hasEnded({ answer }: Answered): boolean {
  return ENDED.includes(answer?.errorcode ?? '');
}

/** Whether the site has something newer, which the user did not see when writing. */
export function isReplaced({ answer }: Answered): boolean {
  return answer?.errorcode === NEWER;
}

/** Whether the site has the same work already, as the user had written it before. */
export function hasArrived(error: unknown): boolean {
  return CoreError.hasCode(error, ARRIVED);
}
