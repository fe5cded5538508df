import type { GlossaryEntryOptions } from '@contract/glossary';

/** Rows of the previous app may lack some, or all. How links are made counts only where there are any. */
export function readOptions(options?: Partial<GlossaryEntryOptions> | null): GlossaryEntryOptions {
  const usedynalink = Boolean(options?.usedynalink);
  return {
    categories: options?.categories ?? [],
    aliases: options?.aliases ?? '',
    usedynalink,
    casesensitive: usedynalink && Boolean(options?.casesensitive),
    fullmatch: usedynalink && Boolean(options?.fullmatch),
  };
}
