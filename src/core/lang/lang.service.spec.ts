import { TestBed } from '@angular/core/testing';
import { MemoryDevice } from '@testing/memory-device';
import { CoreLangProvider } from './lang.service';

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
