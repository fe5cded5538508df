/*
 * Checks which text the language service shows when languages are mixed or missing. Two tests set
 * the site's texts by hand and look them up with `instant`. The last one goes through the choice
 * of the language at the start, with cache and network replaced.
 */
import { TestBed } from '@angular/core/testing';
import { MemoryDevice } from '@testing/memory-device';
import configuration from '../../assets/config.json';
import { CoreLangProvider } from './lang.service';
import { loadFirstTexts } from './texts';

// Nearer languages overwrite farther ones: for "es-mx" first all, then English, "es" and "es-mx".
// Bread exists in German only, and that still beats showing the key.
test.each([
  ['es-mx', ['Lonche', 'Sopa', 'Brot']],
  ['es', ['Comida', 'Sopa', 'Brot']],
  ['fr', ['Lunch', 'Soup', 'Brot']],
])('in %s, texts of a site are in the nearest language that has them', (code, texts) => {
  new MemoryDevice().startApp();
  const lang = TestBed.inject(CoreLangProvider);
  lang.setSiteTexts({
    en: { lunch: 'Lunch', soup: 'Soup' },
    'es-mx': { lunch: 'Lonche' },
    es: { lunch: 'Comida', soup: 'Sopa' },
    de: { lunch: 'Mittagessen', soup: 'Suppe', bread: 'Brot' },
  });
  lang.current.set(code);
  expect(['lunch', 'soup', 'bread'].map((key) => lang.instant(key))).toEqual(texts);
});

// Letters decide, not digits or punctuation, so "12" stays as it is in Arabic. Cyrillic runs from
// left to right and is set apart in Hebrew.
test.each([
  ['en', 'Who was that?', false],
  ['en', '¿Quién? 12%', false],
  ['en', 'من هذا؟', true],
  ['ar', 'من هذا؟', false],
  ['ar', '12', false],
  ['ar', 'Who was that?', true],
  ['he', 'Кто это?', true],
])('in %s, "%s" is set apart in a sentence: %s', (code, name, isApart) => {
  new MemoryDevice().startApp();
  const lang = TestBed.inject(CoreLangProvider);
  lang.setSiteTexts({ [code]: { passed: '{{$a.name}}: +' } });
  lang.current.set(code);
  // The two invisible characters isolate the name, so that its direction does not affect the colon
  // and plus behind it.
  expect(lang.instant('passed', { $a: { name } })).toBe(isApart ? `\u2068${name}\u2069: +` : `${name}: +`);
});

test('a start without a network that lacks the texts of the language has the English ones', async () => {
  const { files } = new MemoryDevice();
  // The addresses that the replaced cache claims to hold. As `fetch` always answers, only this set
  // differs between the first two starts.
  const kept = new Set<string>();
  vi.stubGlobal('caches', { match: async (address: string) => (kept.has(address) ? new Response() : undefined) });
  vi.stubGlobal('fetch', async () => new Response('{}'));
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(['es']);
  const start = async () => (await loadFirstTexts(configuration, files)).code;
  expect(await start()).toBe('en');
  kept.add('assets/lang/es.json');
  expect(await start()).toBe('es');

  // A browser may refuse access to the cache altogether. That counts as texts not held, and the
  // app still starts in English.
  vi.stubGlobal('caches', { match: async () => Promise.reject(new DOMException('', 'SecurityError')) });
  expect(await start()).toBe('en');
});
