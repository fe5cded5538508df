import { TestBed } from '@angular/core/testing';
import { readHtmlLines, readWritten } from './html-lines';
import { parseHtml, writeHtml } from './parse-html';
import { CoreTextUtilsProvider } from './text-utils.service';

const textUtils = TestBed.inject(CoreTextUtilsProvider);

async function format(html: string, isQuestion = false): Promise<string> {
  return writeHtml(await textUtils.formatContents(html, false, isQuestion));
}

test.each([
  ['scripts', 'a<script>alert(1)</script>b', 'ab'],
  ['event attributes', '<img src="x" onerror="alert(1)">', '<img src="x">'],
  ['script addresses', '<a href=" java\nscript:alert(1)">a</a>', '<a>a</a>'],
  [
    'pictures of others in a drawing',
    '<svg><image href="https://b.org/1"></image></svg>',
    '<svg><image></image></svg>',
  ],
  ['script addresses of drawn links', '<svg><a xlink:href="javascript:alert(1)">a</a></svg>', '<svg><a>a</a></svg>'],
  ['pages in an address', '<a href="data:text/html,<script>alert(1)</script>">a</a>', '<a>a</a>'],
  [
    'markup that means something else when it is parsed again',
    '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=alert(1)&gt;">',
    '<math><mtext><table></table></mtext></math>',
  ],
  ['style sheets', '<style>ion-header { display: none }</style>a', 'a'],
  [
    'boxes over the app',
    '<p style="color: red; position: FIXED !important; top: 0">a</p><p style="--p: fixed; position: var(--p)">b</p>',
    '<p style="color: red;">a</p><p>b</p>',
  ],
  ['parts that open over the app', '<p id="a" popover="auto">a</p>', '<p id="user-content-a">a</p>'],
  [
    'parts that hide the app from who listens to it',
    '<p role="dialog" aria-label="a" aria-modal="true" aria-owns="b">a</p>',
    '<p role="dialog" aria-label="a">a</p>',
  ],
  ['names that stand for something else', '<a id="API">a</a>', '<a id="user-content-API">a</a>'],
  ['letters against their direction', 'Essay &#x202e;fdp.html<br>', 'Essay fdp.html<br>'],
  ['sound that begins by itself', '<audio autoplay preload="auto" controls></audio>', '<audio controls=""></audio>'],
  ['fields that ask for a password', '<form action="https://x.org">a<input type="password"></form>', 'a'],
  ['pages of the app in a frame', '<iframe src="/x.html"></iframe>a', 'a'],
  ['pages of the app in a frame that seems foreign', `<iframe src="${location.protocol}x.html"></iframe>a`, 'a'],
  ['markup in a frame', '<iframe srcdoc="<script>alert(1)</script>"></iframe>a', 'a'],
  ['scripts in a frame', '<iframe src="javascript:alert(1)"></iframe>a', 'a'],
  ['frames without an address', '<iframe src="http://["></iframe><iframe src="https://v.org/--&gt;"></iframe>a', 'a'],
  [
    'other sizes of a picture, whose addresses belong to another page',
    '<picture><source srcset="2.webp"><img src="https://v.org/1.png" srcset="1.png 1x, 2.png 2x"></picture>',
    '<picture><source><img src="https://v.org/1.png"></picture>',
  ],
])('formatted text has no %s', async (_, html, cleaned) => {
  expect(await format(html)).toBe(cleaned);
});

test.each([
  ['frames of other sites, which may not use the camera', '<iframe src="https://v.org/1" allow="camera"></iframe>'],
  ['media', '<video controls="" poster="https://v.org/1.png"><source src="https://v.org/1.mp4"></video>'],
  ['links to other apps', '<a href="geo:1,2">a</a><a href="mailto:a@b.org">b</a>'],
  ['plain text', "It's so\nas it stands"],
])('formatted text keeps %s', async (_, html) => {
  const expected = html.replace(
    ' allow="camera"',
    ' loading="lazy" sandbox="" tabindex="-1" srcdoc="&lt;body style=font-family:sans-serif&gt;v.org"',
  );
  expect(await format(html)).toBe(expected);
});

test('an address that names no protocol gets that of the app, and any other one stays as it is', async () => {
  const write = (addresses: readonly string[]) =>
    addresses
      .map((address) => `<a href="${address}">a</a><video src="${address}" poster="${address}"></video>`)
      .join('');
  const others = [
    'https://v.org',
    '/course/view.php?id=2',
    'a b.png',
    '../a//b',
    'http://[',
    '//[',
    '%',
    '//',
    'mailto:a@b.org',
  ];
  const own = ['//v.org/1', '\\\\v.org\\1', '/\t/v.org/1'];
  expect(await format(write([...others, ...own]))).toBe(
    write([...others, ...own.map(() => `${location.protocol}//v.org/1`)]),
  );
});

test('the text of a question keeps its fields, their names and their data, and nothing that acts', async () => {
  const question =
    '<p data-place="1">2 + 2 = <input type="text" name="q1:1_answer" id="q1:1_answer" autocomplete="none"></p><select name="a" autocomplete="none"><option value="1">1</option></select>';
  const traps =
    '<form action="https://x.org"></form><input name="b" onfocus="alert(1)" formaction="javascript:alert(1)">';
  expect(await format(question + traps, true)).toBe(`${question}<input name="b" autocomplete="none">`);
});

test('a field of a question gets no password and no address from the browser', async () => {
  const fields = '<input type="PassWord" name="a"><textarea name="b" autocomplete="street-address"></textarea>';
  expect(await format(fields, true)).toBe(
    '<input name="a" autocomplete="none"><textarea name="b" autocomplete="none"></textarea>',
  );
});

const SHAPE = '<path d="M0 0h8v8z"></path>';

test.each([
  [
    'a drawing with its colours and edges',
    `<svg><clipPath id="a">${SHAPE}</clipPath><linearGradient id="b"></linearGradient><g clip-path="url(#a)" style="fill: url('#b')">${SHAPE}</g></svg>`,
    `<svg><clipPath id="user-content-a">${SHAPE}</clipPath><linearGradient id="user-content-b"></linearGradient><g clip-path="url(#user-content-a)" style="fill: url(&quot;#user-content-b&quot;);">${SHAPE}</g></svg>`,
  ],
  [
    'no part of a drawing that is drawn in itself',
    `<svg><pattern id="a"><g fill="url(#b)"></g></pattern><g style="--a: url(#b)"><mask id="b"><g mask="url(#b)"></g></mask></g></svg>`,
    '<svg><g></g></svg>',
  ],
  [
    'a table with its spans',
    ...twice(
      '<table><tbody><tr><td colspan="1000">a</td></tr><tr><td rowspan="0">b</td><td>c</td></tr></tbody></table>',
    ),
  ],
  [
    'no table of a million places',
    `<table><tbody><tr>${'<td colspan="1000" rowspan="0">a</td>'.repeat(100)}</tr>${'<tr><td>b</td></tr>'.repeat(10)}</tbody></table>`,
    `<table><tbody><tr>${'<td>a</td>'.repeat(100)}</tr>${'<tr><td>b</td></tr>'.repeat(10)}</tbody></table>`,
  ],
  [
    'the pictures that people put there, and the descriptions of thousands more',
    '<img alt="a">'.repeat(2001),
    `${'<img alt="a">'.repeat(2000)}a`,
  ],
  ['a word of any length', ...twice(`&amp;${'a'.repeat(200_000)}`)],
  [
    'lines of any height within each other, with what lies around them',
    ...twice(`${'<div style="line-height: 150%; padding: 3px;">'.repeat(5)}a${'</div>'.repeat(5)}`),
  ],
  [
    'no columns, and no lines that move',
    '<p style="--a: 2; column-count: var(--a); columns: 2; color: red"><marquee>a</marquee></p>',
    '<p style="color: red;">a</p>',
  ],
  [
    'no filter, and the size of its letters',
    '<div style="filter: blur(9px); font-size: 20pt"><svg filter="url(#a)"><filter id="a"></filter></svg></div>',
    '<div style="font-size: 20pt;"><svg></svg></div>',
  ],
  [
    'letters of a size that fits on the screen, also in parts of each other',
    '<p style="font-size: 999px">a</p><div style="font-size: 300%"><p style="font-size: 3em">a</p></div>',
    '<p>a</p><div style="font-size: 300%;"><p>a</p></div>',
  ],
])('formatted text has %s', async (_, html, cleaned) => {
  expect(await format(html)).toBe(cleaned);
});

function twice(text: string): [string, string] {
  return [text, text];
}

test.each([
  [
    'an indent for a sheet of paper takes a part of the page',
    '<p style="text-indent: 4cm">a</p>',
    '<p style="text-indent: min(4cm, 42%);">a</p>',
  ],
  [
    'a usual margin stays, whichever way the paragraph runs',
    ...twice(
      '<p style="margin-left: 36pt; text-indent: -18pt;">a</p><p dir="rtl" style="margin-right: 1cm; text-indent: -1cm;">a</p>',
    ),
  ],
  [
    'no line begins outside the page',
    '<p style="margin-left: 1cm; text-indent: -2cm">a</p><p style="margin-left: 2cm; text-indent: -2cm">ב</p>',
    '<p style="margin-left: 1cm;">a</p><p style="margin-left: 2cm;">ב</p>',
  ],
  [
    'lines end with the page, and have room for their letters',
    '<p style="white-space: nowrap; line-height: 6pt; max-width: 700px">a</p>',
    '<p style="max-width: min(700px, 100%);">a</p>',
  ],
  [
    'a box is as high as its words and pictures need, and one for a film stays',
    '<div style="height: 60px">a</div><p style="height: 60px"><img></p><div style="height: 60px"><video></video></div>',
    '<div style="min-height: 60px;">a</div><p><img></p><div style="height: 60px;"><video></video></div>',
  ],
  [
    'a picture keeps its shape',
    '<img style="width: 800px; height: 400px"><img style="height: 40px">',
    '<img style="width: 800px;"><img style="height: 40px;">',
  ],
  [
    'a long form is as high as may be',
    '<iframe src="https://v.org/1" height="2600" style="height: 2600px"></iframe>',
    '<iframe src="https://v.org/1" height="2000" style="height: 2000px;" loading="lazy" sandbox="" tabindex="-1" srcdoc="&lt;body style=font-family:sans-serif&gt;v.org"></iframe>',
  ],
  [
    'the colour of words goes with the picture behind them',
    `<div style="background-image: url(a.png); color: white">a<font color="white">b</font>
      <p style="background-color: navy; color: white">c</p></div><p style="color: white">d</p>`,
    `<div>a<font>b</font>
      <p style="background-color: navy; color: white;">c</p></div><p style="color: white;">d</p>`,
  ],
  [
    'a formula goes without its source',
    '<math><semantics><mi>x</mi><annotation encoding="application/x-tex">\\x</annotation></semantics></math>',
    '<math><mi>x</mi></math>',
  ],
  [
    'a picture in an object shows, and what stands for any other object',
    '<object data="a.svg" width="9">SVG</object><object data="a.pdf"><a href="a.pdf">Plan</a></object>',
    '<img width="9" src="a.svg" alt="SVG"><a href="a.pdf">Plan</a>',
  ],
])('in texts of other tools, %s', async (_, html, cleaned) => {
  expect(await format(html)).toBe(cleaned);
});

test('links inside a text still find their places, also when it is formatted twice', async () => {
  const once = await format('<a href="#part">a</a><h2 id="part">b</h2>');
  expect(once).toBe('<a href="#user-content-part">a</a><h2 id="user-content-part">b</h2>');
  expect(await format(once)).toBe(once);
});

test.each<[string, string, ...Parameters<CoreTextUtilsProvider['formatText']>]>([
  ['entities', 'Tom & Ann <3', '<b>Tom &amp; Ann</b> &lt;3<script>x</script>', true],
  ['lines', 'One\nTwo\nThree', 'One<ul><li>Two<br>Three</li></ul>', true],
  ['one line', 'One Two Three', '<p>One</p>\n<ul><li>Two<br>Three</li></ul>', true, true],
  ['one line of HTML', '<b>One</b> Two', '<b>One</b><br>Two', false, true],
  ['cut at a word', 'Introduction to…', 'Introduction to <b>cells</b>', true, true, 18],
  ['cut at its end', 'Introduction…', 'Introduction to cells', true, true, 12],
  ['cut in a long word', '光合作用と…', '光合作用と呼吸', true, true, 5],
  ['not longer than allowed', 'Cells', 'Cells', true, true, 5],
  ['short HTML', 'Tom &amp; Ann…', '<b>Tom &amp; Ann</b> Smith', false, true, 11],
])('plain text: %s', async (_, expected, ...args) => {
  expect(await textUtils.formatText(...args)).toBe(expected);
});

test.each([
  'Stop when a<b and c>d.',
  'Marta <marta@school.example>',
  'See <https://school.example/a=b>',
  '#include <stdio.h>\nfor (int i=0; i<n; i++) {\n  if (a<i && b>i) list<string> x;\n}',
  'a <b',
  `It's "1 > 0" & so on`,
  `<${'a'.repeat(100_000)}`,
])('plain text stays as it was typed: %j', (text) => {
  const html = textUtils.formatHtmlLines(text);
  expect(readHtmlLines(html)).toBe(text);
  expect(textUtils.formatHtmlLines(html)).toBe(html);
  expect(parseHtml(textUtils.formatHtmlLines(`<p>${text}</p>`)).textContent).toBe(text);
});

test.each([
  '<IMG alt="a > b" src=https://a.org/?a=b><br/><video controls><ol reversed start=2></ol>',
  '<p>a<o:p></o:p> <tex>x</tex> <my-part></my-part> 1 < 2</p>',
  '<p>a</p><script>if (a<b and c>d) {}</script>',
])('markup stays as it is: %j', (html) => {
  expect(textUtils.formatHtmlLines(html)).toBe(html);
  expect(readHtmlLines(html)).toBe(html);
});

test.each<[unknown, unknown]>([
  [textUtils.concatenatePaths('https://a.org/', '/enrol/index.php?id=2'), 'https://a.org/enrol/index.php?id=2'],
  [textUtils.concatenatePaths('', 'media/'), 'media/'],
  [textUtils.escapeHTML('<a title="1">&\'</a>'), '&lt;a title=&quot;1&quot;&gt;&amp;&#39;&lt;/a&gt;'],
  [textUtils.decodeURIComponent('100%25 %C3%A9'), '100% é'],
  [textUtils.decodeURIComponent('100%'), '100%'],
  [textUtils.formatHtmlLines('if a < b\r\nthen'), '<p>if a &lt; b<br>then</p>'],
  [textUtils.formatHtmlLines('<p>a</p>\n'), '<p>a</p>\n'],
  [textUtils.formatHtmlLines(''), ''],
  [readWritten('a <b\nc', '<p>a</p>'), '<p>a &lt;b<br>c</p>'],
  [readWritten('a\nb', '<p>a<br>b</p>'), '<p>a<br>b</p>'],
  [readWritten('a &amp;\nb', 'a &amp;\r\nb'), 'a &amp;\r\nb'],
  [textUtils.parseJSON('{"a":1}'), { a: 1 }],
  [textUtils.parseJSON('a'), 'a'],
  [
    textUtils.replacePluginfileUrls('<img src="@@files@@/a/$&.png">', [
      { filepath: '/a/', filename: '$&.png', fileurl: 'https://a.org/$&.png' },
    ]),
    '<img src="https://a.org/$&.png">',
  ],
  [textUtils.roundToDecimals(66.666, 1), 66.7],
  [textUtils.buildMessage([{ item: 'x', message: 'One' }, 'Two']), 'One\n\nTwo'],
  [textUtils.buildMessage([]), ''],
])('gives %j', (given, expected) => {
  expect(given).toEqual(expected);
});
