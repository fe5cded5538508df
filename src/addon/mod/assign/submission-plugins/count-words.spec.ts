import { countWords } from './count-words';

test.each([
  ['One<p>two</p>three', 3],
  ['<ul><li>One<ul><li>two</li></ul></li></ul>', 2],
  ['<p>H<b>al</b>f&nbsp;a<br>word</p>', 3],
])('counts the words of %s', (html, words) => {
  expect(countWords(html)).toBe(words);
});
