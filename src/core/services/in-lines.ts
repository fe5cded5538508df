import { settleAll } from './settle-all';

/**
 * Does the work for each item, so many at the same time. Work that fails ends its line; the others go on with the rest,
 * and then it fails with the first failure.
 */
export function inLines<Item>(
  items: readonly Item[],
  lines: number,
  work: (item: Item) => Promise<void>,
): Promise<void> {
  const rest = items.values();
  return settleAll(
    Array.from({ length: lines }, async () => {
      for (const item of rest) {
        await work(item);
      }
    }),
  );
}
