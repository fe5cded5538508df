import { isLightDrawing } from './light-drawing';

const draw = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg">${content}</svg>`;

/** Each part holds ten elements that name the one before it. */
function nest(tag: string, name: (index: number) => string): string {
  const parts = Array.from(
    { length: 8 },
    (_, index) => `<${tag} id="p${index}">${name(index - 1).repeat(10)}</${tag}>`,
  );
  return draw(`${parts.join('')}${name(7)}`);
}

test.each([
  ['parts that stand for others', nest('g', (index) => `<use href="#p${index}"/>`)],
  ['names with escaped letters', nest('g', (index) => `<use href="#%70${index}"/>`)],
  ['patterns of patterns', nest('pattern', (index) => `<path d="M0 0h9v9z" fill="url(#p${index})"/>`)],
  ['masks in styles', nest('mask', (index) => `<path d="M0 0h9v9z" style="mask: url('#p${index}')"/>`)],
  ['names in disguise', draw('<path fill="u\\72l(#p)"/>')],
  [
    'a style sheet',
    nest('mask', (index) => `<path class="c${index}"/>`).replace(
      '</svg>',
      `<style>${Array.from({ length: 8 }, (_, index) => `.c${index} { mask: url(#p${index}) }`).join('')}</style></svg>`,
    ),
  ],
  ['a drawing in the drawing', draw('<image href="data:image/svg+xml,%3Csvg/%3E"/>')],
  [
    'an endless row of names',
    draw(Array.from({ length: 8000 }, (_, index) => `<use id="p${index}" href="#p${index + 1}"/>`).join('')),
  ],
  ['boxes in boxes', draw(`<foreignObject>${'<div>'.repeat(30)}${'</div>'.repeat(30)}</foreignObject>`)],
])('no browser has to draw %s', (_, drawing) => {
  expect(isLightDrawing(drawing)).toBe(false);
});

test.each([
  [
    'a diagram',
    draw('<switch><foreignObject><div><p>A <b>frog</b></p></div></foreignObject><text>A frog</text></switch>'),
  ],
  [
    'one with a style sheet',
    draw(
      '<style>@import "a"; @font-face{src:url(#sky)} .a{fill:url(#sky)}</style><linearGradient id="sky"/><path class="a"/>',
    ),
  ],
  ['a map with many trees', draw(`<g id="tree"><path/></g>${'<use href="#tree" x="9"/>'.repeat(5000)}`)],
  ['one with colours and a formula', draw('<path fill="#fff" stroke="#123456" data-tex="\\frac{1}{2}"/>')],
  ['one that names itself', draw('<g id="a"><use href="#a"/></g>')],
])('%s shows', (_, drawing) => {
  expect(isLightDrawing(drawing)).toBe(true);
});
