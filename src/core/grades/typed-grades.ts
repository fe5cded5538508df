import { isNumber, readNumber } from '@core/services/typed-numbers';

/** A grade as people write it there, such as "7,5". */
export function writeGrade(grade: number, locales: string | string[]): string {
  return makeFormat(locales).format(grade);
}

/** What was typed; `NaN` when it is no grade. */
export function readGrade(text: string, locales: string | string[]): number {
  const grade = readNumber(text, locales);
  return isNumber(grade) && !grade.startsWith('-') ? Number(grade) : Number.NaN;
}

function makeFormat(locales: string | string[]): Intl.NumberFormat {
  return new Intl.NumberFormat(locales, { useGrouping: false, maximumFractionDigits: 5 });
}
