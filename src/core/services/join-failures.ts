import { CoreError } from './error';

/** One failure that stands for all: of the kind of the first, and with every text once. */
export function joinFailures(failures: readonly unknown[]): unknown {
  const [first] = failures;
  const texts = failures.flatMap((failure) => (failure instanceof CoreError ? failure.error.split('\n') : []));
  return first instanceof CoreError && failures.length > 1
    ? new CoreError(first.kind, [...new Set(texts.filter(Boolean))].join('\n'), first.errorcode)
    : first;
}
