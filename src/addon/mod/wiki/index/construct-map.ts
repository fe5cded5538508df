import type { AddonModWikiMapLetter, AddonModWikiMapPage } from '../wiki.records';

/** The pages by the alphabet, with a letter above those that begin with it. */
export function constructMap(pages: readonly AddonModWikiMapPage[]): AddonModWikiMapLetter[] {
  const letters: { label: string; pages: AddonModWikiMapPage[] }[] = [];
  for (const page of pages.toSorted((a, b) => a.title.trim().localeCompare(b.title.trim()))) {
    const [letter = ''] = page.title;
    const label = letter.toLocaleUpperCase();
    if (letters.at(-1)?.label !== label) {
      letters.push({ label, pages: [] });
    }
    letters.at(-1)!.pages.push(page);
  }
  return letters;
}
