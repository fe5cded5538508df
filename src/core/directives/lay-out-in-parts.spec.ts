import { parseHtml } from '@core/services/parse-html';
import { layOutInParts } from './lay-out-in-parts';

const WORDS = 'pond '.repeat(20_000);

function layOut(html: string): HTMLElement {
  const text = document.createElement('div');
  text.innerHTML = html;
  layOutInParts(text);
  return text;
}

test('a long text keeps its words and the order in its lists, tables and boxes that open', () => {
  const lines = `<li>frog</li>\n`.repeat(3000);
  const rows = '<tr><td>frog</td></tr>'.repeat(3000);
  const html = `<p>${WORDS}</p><ol>${lines}</ol><table><tbody>${rows}</tbody></table><details><summary>Frogs</summary><p>${WORDS}</p></details>`;
  const text = layOut(html);
  expect(text.textContent).toBe(parseHtml(html).textContent);
  expect(text.querySelectorAll('ol > li')).toHaveLength(3000);
  expect(text.querySelector('ol')!.children).toHaveLength(3000);
  expect(text.querySelectorAll('tbody > tr > td')).toHaveLength(3000);
  expect(text.querySelector('details')!.firstElementChild!.tagName).toBe('SUMMARY');
});

test.each(['p', 'ul', 'dl', 'ruby', 'b'])('no line of a long text is too long in <%s>', (tag) => {
  const parts = [...layOut(`<${tag}>${WORDS}</${tag}>`).querySelectorAll('.core-text-part')];
  expect(parts.map(({ textContent }) => textContent).join('')).toBe(WORDS);
  expect(Math.max(...parts.map(({ textContent }) => textContent.length))).toBeLessThanOrEqual(10_000);
});
