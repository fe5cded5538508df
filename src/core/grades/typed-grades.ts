import { toLatinDigits } from '@core/services/latin-digits';

/** A grade as people write it there, such as "7,5". */
export function writeGrade(grade: number, locales: string | string[]): string {
  return makeFormat(locales).format(grade);
}

/**
 * What was typed; `NaN` when it is no number. The keys of a phone follow the phone and not the app, so the decimal sign of
 * another language is read, too, unless it could stand before thousands.
 */
export function readGrade(text: string, locales: string | string[]): number {
  const own = makeFormat(locales)
    .formatToParts(0.5)
    .find(({ type }) => type === 'decimal')!.value;
  const [, whole, sign, decimals] = /^(\d*)(\D?)(\d*)$/.exec(toLatinDigits(text).trim()) ?? [];
  const isSign = !sign || sign === own || ('.,'.includes(sign) && decimals.length < 3);
  return isSign && (whole || decimals) ? Number(`${whole}.${decimals}`) : Number.NaN;
}

function makeFormat(locales: string | string[]): Intl.NumberFormat {
  return new Intl.NumberFormat(locales, { useGrouping: false, maximumFractionDigits: 5 });
}
