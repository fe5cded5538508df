import { countDrawn } from './light-drawing';

const read = (svg: string) => new DOMParser().parseFromString(svg, 'image/svg+xml');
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
  ['a drawing in disguise', draw('<image href="data:image/s&#9;vg+xml,%3Csvg/%3E"/>')],
  [
    'paints that a group passes on',
    nest('pattern', () => '<path/>')
      .replaceAll(/<pattern id="p(\d)">/g, (tag, index) => `<g fill="url(#p${index - 1})">${tag}`)
      .replaceAll('</pattern>', '</pattern></g>')
      .replace(/<path\/><\/svg>/, '<path fill="url(#p7)"/></svg>'),
  ],
  [
    'markers on the points of markers',
    nest('marker', (index) => `<path d="M0 0h1h1h1" marker-mid="url(#p${index})"/>`),
  ],
  ['what variables name', draw('<style>:root { --a: url(#p0) } path { fill: var(--a) }</style>')],
  [
    'what stands behind a comment',
    draw(
      `<style>.a { /*}*/ fill: url(#p) }</style><pattern id="p">${'<path/>'.repeat(300)}</pattern>${'<path class="a"/>'.repeat(300)}`,
    ),
  ],
  ['another style sheet', `<?xml-stylesheet href="data:text/css,"?>${draw('')}`],
  ['a style sheet without an end', draw(`<style>${'a'.repeat(1_000_000)}</style>${'<path/>'.repeat(60_000)}`)],
  ['paints that come later', draw('<path><set attributeName="fill" to="url(#p)"/></path>')],
  ['a million dashes', draw('<g stroke-dasharray=".0001"><rect width="90"/></g>')],
  ['parts that all move', draw('<path><animate attributeName="x"/></path>'.repeat(1000))],
  ['thousands of filters', draw(`<filter id="f"><feOffset/></filter>${'<path filter="url(#f)"/>'.repeat(1000)}`)],
  [
    'an endless row of names',
    draw(Array.from({ length: 8000 }, (_, index) => `<use id="p${index}" href="#p${index + 1}"/>`).join('')),
  ],
  ['boxes in boxes', draw(`<foreignObject>${'<div>'.repeat(30)}${'</div>'.repeat(30)}</foreignObject>`)],
])('no browser has to draw %s', (_, drawing) => {
  expect(countDrawn(read(drawing))).toBe(Infinity);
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
  [
    'one with dashes, shadows and a picture',
    draw(`<filter id="f">${'<feOffset/>'.repeat(7)}</filter><g filter="url(#f)" stroke-dasharray="4 2"><rect width="90" height="9"/></g>
      <image href="data:image/png;base64,AA=="/>`),
  ],
  [
    'one whose style sheet is long',
    draw(`<style>${'.a { fill: red }'.repeat(20_000)}/* ${'a'.repeat(1_000_000)}</style><path class="a"/>`),
  ],
  ['one that names itself', draw('<g id="a"><use href="#a"/></g>')],
])('%s shows', (_, drawing) => {
  expect(countDrawn(read(drawing))).toBeLessThan(Infinity);
});
