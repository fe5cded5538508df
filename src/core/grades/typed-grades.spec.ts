/*
 * Checks how typed grades are read and written in several languages. What looks like a thousands
 * separator gives `NaN` rather than a guess: "1,000" is refused in English, while "7,5" is 7.5.
 */
import { readGrade, writeGrade } from './typed-grades';

test.each([
  ['en', '7.5', 7.5],
  ['en', ' 12 ', 12],
  ['en', '7,5', 7.5],
  ['en', '1,000', Number.NaN],
  ['es', '7,5', 7.5],
  ['es', '7,125', 7.125],
  ['es', '7.5', 7.5],
  ['es', '1.000', Number.NaN],
  ['es', '1.000,5', Number.NaN],
  ['en', '.5', 0.5],
  ['ar', '٧٫١٢٥', 7.125],
  ['fa', '۱۷٫۵', 17.5],
  ['mr', '१९', 19],
  ['en', '', Number.NaN],
  ['en', '.', Number.NaN],
  ['en', '-1', Number.NaN],
  ['en', '7 of 10', Number.NaN],
  ['en', '1e3', Number.NaN],
])('in %s "%s" is read as %d', (language, text, grade) => {
  expect(readGrade(text, language)).toBe(grade);
});

// No grouping, as `readGrade` refuses "1.234,5".
test('a grade is written as it is typed', () => {
  expect([writeGrade(1234.5, 'es'), writeGrade(1234.5, 'en'), writeGrade(12, 'es')]).toEqual([
    '1234,5',
    '1234.5',
    '12',
  ]);
});
