import { readAnswer } from './read-answer';

const MARK = '\u0301';

function escape(json: string): string {
  return json.replace(/[^\0-~]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);
}

test.each([
  [{ subject: `a${MARK.repeat(5000)}b` }, { subject: `a${MARK.repeat(20)}b` }],
  [{ fullname: 'Ann \u202eAnel' }, { fullname: 'Ann Anel' }],
  [{ filename: 'a\u2067b\u202efdp.html' }, { filename: 'abfdp.html' }],
])('tames %j, as it stands and in numbers', (given, tamed) => {
  const json = JSON.stringify(given);
  expect(readAnswer(json)).toEqual(tamed);
  expect(readAnswer(escape(json))).toEqual(tamed);
});

test('reads a text with thousands of tags in a row at once', () => {
  const answer = { text: `\u202aa\u202c${'<i></i>'.repeat(40_000)}` };
  expect(readAnswer(JSON.stringify(answer))).toEqual(answer);
});

test.each([
  'Tiê\u0301ng Viê\u0323t',
  'मेंढक तालाब के पास',
  'กบนั่งอยู่ข้างสระน้ำและมองดูต้นกกอย่างเงียบๆ',
  'مُحَمَّدٌ \u2067abc\u2069',
  '\u{1f469}\u{1f3fd}\u200d\u{1f469}\u{1f3fd}\u200d\u{1f467}\u{1f3f4}\u{e0067}\u{e0062}\u{e0073}\u{e0063}\u{e0074}\u{e007f}',
  String.raw`C:\u0301\u0301`.repeat(30),
])('leaves %j as it is', (name) => {
  const json = JSON.stringify({ name, filename: 'תרגיל\u200f (1).pdf', items: [1, null, true] });
  expect(JSON.stringify(readAnswer(json))).toBe(json);
  expect(JSON.stringify(readAnswer(escape(json)))).toBe(json);
});
