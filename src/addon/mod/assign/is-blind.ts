import type { AssignRecord } from './assign.records';

/** Whether teachers grade without knowing whose work it is. */
export function isBlind({ blindmarking, revealidentities }: AssignRecord): boolean {
  return blindmarking && !revealidentities;
}
