import { KeyValueStore } from './key-value-store';

afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

const refuse = () => {
  throw new DOMException('Access is denied', 'SecurityError');
};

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
