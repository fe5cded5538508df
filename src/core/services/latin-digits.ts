const DIGIT = /\p{Nd}/u;
const DIGITS = new RegExp(DIGIT, 'gu');
const ARABIC_DECIMAL_SIGN = '٫';
/** From plus to full stop, as wide as the letters of Chinese and Japanese. */
const WIDE_SIGNS = /[\uff0b-\uff0e]/g;
const FROM_WIDE = 0xfee0;

/** A number as every program reads it, whatever digits it was typed in: "۷٫۵" is "7.5". */
export function toLatinDigits(text: string): string {
  return text
    .replace(DIGITS, toLatinDigit)
    .replace(WIDE_SIGNS, (sign) => String.fromCharCode(sign.charCodeAt(0) - FROM_WIDE))
    .replaceAll(ARABIC_DECIMAL_SIGN, '.');
}

/** In each script the digits stand one after the other, from zero on. */
function toLatinDigit(digit: string): string {
  const code = digit.codePointAt(0)!;
  let value = 0;
  while (DIGIT.test(String.fromCodePoint(code - value - 1))) {
    value++;
  }
  return String(value);
}
