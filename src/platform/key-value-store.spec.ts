import { KeyValueStore } from './key-value-store';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

const refuse = () => {
  throw new DOMException('Access is denied', 'SecurityError');
};

test('what names an account goes with it, and nothing else', () => {
  const store = new KeyValueStore();
  store.set('clock:lena', '5');
  store.set('redirect', '{"siteId":"lena"}');
  store.set('clock:marta', '7');
  store.forget('lena');
  expect({ ...localStorage }).toEqual({ 'clock:marta': '7' });
});

test.each([
  ['refuses all storage', () => vi.spyOn(window, 'localStorage', 'get').mockImplementation(refuse)],
  ['has no room left', () => vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse)],
])('texts last until the app closes when the browser %s', (_, breakStorage) => {
  const store = new KeyValueStore();
  store.set('language', 'en');
  breakStorage();
  store.set('language', 'es');
  expect(store.get('language')).toBe('es');
  store.delete('language');
  expect(store.get('language')).toBeUndefined();
});
