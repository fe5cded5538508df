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

/** The letters of the first pages: a class may have thousands. */
export function takePages(letters: readonly AddonModWikiMapLetter[], count: number): AddonModWikiMapLetter[] {
  let left = count;
  return letters.flatMap(({ label, pages }) => {
    const taken = pages.slice(0, left);
    left -= taken.length;
    return taken.length ? [{ label, pages: taken }] : [];
  });
}
