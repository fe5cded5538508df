/*
 * Reads and changes what one user has decided about others. Decisions have a direction: an entry
 * belongs to userid and says nothing about how otherid sees it.
 */
import type { Done } from '@contract/common';
import type { Visitor } from '../../course-access';
import type { Acquaintance } from './records';

export function acquaintancesOf({ site, account }: Visitor): Acquaintance[] {
  return site.records.acquaintances.filter(({ userid }) => userid === account.id);
}

/** What the user has decided about the other one; nothing as yet is a decision, too. */
export function acquaintanceWith(visitor: Visitor, otherid: number): Acquaintance {
  const known = acquaintancesOf(visitor).find((own) => own.otherid === otherid);
  return known ?? { userid: visitor.account.id, otherid, isContact: false, isBlocked: false };
}

export function decide(
  visitor: Visitor,
  { id: otherid }: { id: number },
  decision: Partial<Pick<Acquaintance, 'isContact' | 'isBlocked'>>,
): Done {
  const { records } = visitor.site;
  const known = acquaintanceWith(visitor, otherid);
  // The old entry is dropped by identity; a default one was never stored, so nothing is dropped
  // then. Flags that the decision leaves out stay, so a blocked contact keeps isContact.
  records.acquaintances = [...records.acquaintances.filter((own) => own !== known), { ...known, ...decision }];
  return { status: true };
}
