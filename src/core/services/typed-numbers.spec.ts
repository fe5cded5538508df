import { isNumber, readNumber, writeNumber } from './typed-numbers';

test.each([
  ['en', '-7.5', '-7.5'],
  ['en', '.5', '0.5'],
  ['en', '7.', '7'],
  ['de', '7,5', '7.5'],
  ['de', '7.5', '7.5'],
  ['de', '0,125', '0.125'],
  ['fa', '۱۲٫۵', '12.5'],
  ['ja', '－１２．５', '-12.5'],
  ['en', '12345678901234567890', '12345678901234567890'],
])('in %s "%s" is the number %s', (language, text, number) => {
  expect(readNumber(text, language)).toBe(number);
  expect(isNumber(number)).toBe(true);
  expect(readNumber(writeNumber(number, language), language)).toBe(number);
});

test.each([
  ['en', '4-5'],
  ['en', '1,000'],
  ['de', '1.000'],
  ['de', '1.000,5'],
  ['en', '-'],
  ['en', '.'],
  ['en', '1e3'],
])('in %s "%s" is no number, and comes back as it was typed', (language, text) => {
  const read = readNumber(text, language);
  expect(isNumber(read)).toBe(false);
  expect(writeNumber(read, language)).toBe(text);
});
