import { toLatinDigits } from './latin-digits';

export function isNumber(text: string): boolean {
  return /^-?\d+(\.\d+)?$/.test(text);
}

/**
 * What was typed, with the signs of English: "7,5" is "7.5" where people write it so. The keys of a phone follow the phone
 * and not the app, so the decimal sign of another language is read, too, unless it could stand before thousands. What is no
 * number is none here either, and `writeNumber` gives it back.
 */
export function readNumber(text: string, locales: string | string[]): string {
  return writeNumber(toLatinDigits(text).trim(), locales)
    .replace(/^(-?\d*),(\d{0,2})$/, '$1.$2')
    .replace(/^-?(?=\.\d)/, '$&0')
    .replace(/^(-?\d+)\.$/, '$1');
}

/** As it is typed there. */
export function writeNumber(text: string, locales: string | string[]): string {
  const hasComma = (0.5).toLocaleString(locales).includes(',');
  return hasComma ? text.replace(/[.,]/g, (sign) => (sign === '.' ? ',' : '.')) : text;
}
