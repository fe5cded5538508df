/*
 * Checks the pipes for sizes, clock-like durations and links by their exact output. Only the size
 * pipe needs an injection context, as it asks for the language; the others are simply constructed.
 */
import { TestBed } from '@angular/core/testing';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreBytesToSizePipe } from './bytes-to-size';
import { CoreSecondsToHMSPipe } from './seconds-to-hms';
import { CoreUrlLinksPipe } from './url-links';

// Fractions are cut off, not rounded, and hours run on past 24 and past two digits.
test.each([
  [0, '00:00:00'],
  [59.9, '00:00:59'],
  [3725, '01:02:05'],
  [360_000, '100:00:00'],
])('%s seconds read as %s', (seconds, text) => {
  expect(new CoreSecondsToHMSPipe().transform(seconds)).toBe(text);
});

// 1536 has a binary logarithm of about 10.6, so it is divided by 1024 once: 1.5, written with the
// comma of the stubbed texts.
test.each([
  [0, '0 bytes'],
  [1, '1 byte'],
  [1023, '1023 bytes'],
  [1536, '1,5 kB'],
  [5 * 1024 ** 4, '5 TB'],
])('%s bytes read as %s', (bytes, text) => {
  const texts: Record<string, string> = { 'core.decimalsep': ',', 'core.sizeunits': 'byte, bytes, kB, MB, GB, TB' };
  vi.spyOn(TestBed.inject(CoreLangProvider), 'instant').mockImplementation((key) => texts[key]);
  expect(TestBed.runInInjectionContext(() => new CoreBytesToSizePipe()).transform(bytes)).toBe(text);
});

const A = 'https://a.org/x?y=1&amp;z';

// What follows a stretch of text decides: before an opening tag or at the very end it is linked,
// before a closing tag it is not.
test.each([
  [
    'the end of a sentence stays outside',
    `See ${A}. Then HTTP://b.org!`,
    `See <a href="${A}">${A}</a>. Then <a href="HTTP://b.org">HTTP://b.org</a>!`,
  ],
  ['line breaks do not matter', `<p>${A}<br>x</p>`, `<p><a href="${A}">${A}</a><br>x</p>`],
  ['links stay as they are', `<a href="${A}">${A}</a>`, `<a href="${A}">${A}</a>`],
  ['so does the last text of an element', `<p>See ${A} now</p>`, `<p>See ${A} now</p>`],
  ['an accent ends an address', 'http://a.org/é', '<a href="http://a.org/">http://a.org/</a>é'],
  ['other schemes are no links', 'javascript://a xhttp://b.org', 'javascript://a xhttp://b.org'],
])('links addresses: %s', (_, html, linked) => {
  expect(new CoreUrlLinksPipe().transform(html)).toBe(linked);
});

// The addresses form one single stretch, so a pattern that went back over it for each would exceed
// the limit.
test('links a post full of addresses before anybody waits', () => {
  const start = performance.now();
  const html = new CoreUrlLinksPipe().transform(`<p>${'ftp://a '.repeat(100_000)}<br></p>`);
  expect(html.match(/<a /g)).toHaveLength(100_000);
  expect(performance.now() - start).toBeLessThan(2000);
});
