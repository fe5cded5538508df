import { UNFINISHED } from '@platform/files/folders';

/** Some systems cannot store these characters. The last ones turn the writing around, so that a name looks like another. */
const FORBIDDEN = /[\p{Cc}"*:<>?|\u202a-\u202e\u2066-\u2069]/gu;
/** In bytes. Devices take 255, and a file that is still being written has a longer name. */
const LONGEST = 200;
const encoder = new TextEncoder();

/** A name that every device and site can store. Of a path only the last part is kept. */
export function cleanFileName(name: string): string {
  const last = name.normalize().split(/[/\\]/).at(-1)!;
  // Some systems drop dots and blanks at the end of a name.
  const clean = last
    .replace(FORBIDDEN, '_')
    .trim()
    .replace(/(?<![. ])[. ]+$/, '');
  const short = shorten(clean || 'file');
  // Nobody would see the file.
  return short.endsWith(UNFINISHED) ? `${short.slice(0, -1)}_` : short;
}

/** The same names, but for those that would hide an earlier one: "photo.jpg" becomes "photo(1).jpg". */
export function makeNamesUnique(names: readonly string[], taken: readonly string[] = []): string[] {
  // Some systems take names that differ only in case for the same.
  const used = new Set(taken.map((name) => name.toLowerCase()));
  return names.map((name) => {
    const [base, extension] = splitFileName(name);
    let unique = name;
    for (let number = 1; used.has(unique.toLowerCase()); number++) {
      unique = `${base}(${number})${extension}`;
    }
    used.add(unique.toLowerCase());
    return unique;
  });
}

/** The extension comes with its dot. */
export function splitFileName(name: string): [string, string] {
  const [, base, extension] = /^(.+?)(\.[^. ]{1,15})?$/su.exec(name)!;
  return [base, extension ?? ''];
}

function shorten(name: string): string {
  const [base, extension] = splitFileName(name);
  const letters = [...base].slice(0, LONGEST);
  while (encoder.encode(letters.join('') + extension).length > LONGEST) {
    letters.pop();
  }
  return letters.join('') + extension;
}
