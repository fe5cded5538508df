import { TestBed } from '@angular/core/testing';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from './error';
import { CoreUtilsProvider } from './utils.service';

let utils: CoreUtilsProvider;

beforeEach(() => (utils = TestBed.inject(CoreUtilsProvider)));

test('flags come as values and as texts', () => {
  const flags = [true, 1, 'true', '1', false, 0, 'false', '0', '', null, undefined, 2];
  expect(flags.filter((flag) => utils.isTrueOrOne(flag))).toEqual([true, 1, 'true', '1']);
  expect(flags.filter((flag) => utils.isFalseOrZero(flag))).toEqual([false, 0, 'false', '0']);
});

test('a long press copies once the finger has left the screen, before which some browsers refuse it', async () => {
  const writeText = vi.fn(() => Promise.resolve());
  const userActivation = { isActive: false };
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { clipboard: { writeText }, userActivation }));
  const copying = utils.copyToClipboard('We leave at ten.');
  await Promise.resolve();
  expect(writeText).not.toHaveBeenCalled();
  dispatchEvent(new Event('pointerup'));
  await copying;
  userActivation.isActive = true;
  await utils.copyToClipboard('We leave at eleven.');
  expect(writeText.mock.calls).toEqual([['We leave at ten.'], ['We leave at eleven.']]);
});

test('only a refusal of the data is an error of the web service', () => {
  expect(utils.isWebServiceError(new CoreError('refused', 'Too late'))).toBe(true);
  const others = [
    new CoreError('session', ''),
    new CoreError('unreachable', ''),
    new TypeError('Failed to fetch'),
    null,
  ];
  expect(others.some((error) => utils.isWebServiceError(error))).toBe(false);
});

test('a list becomes a tree in its own order, without items that hang on nothing', () => {
  const posts = [
    { id: 3, parent: 1 },
    { id: 1, parent: 0 },
    { id: 4, parent: 3 },
    { id: 2, parent: 1 },
    { id: 5, parent: 9 },
  ];
  expect(utils.formatTree(posts, 'parent', 'id', 0)).toEqual([
    {
      id: 1,
      parent: 0,
      children: [
        { id: 3, parent: 1, children: [{ id: 4, parent: 3, children: [] }] },
        { id: 2, parent: 1, children: [] },
      ],
    },
  ]);
});

test.each([
  [{ a: 1 }, { a: 1, b: 2 }, true],
  [{ a: 1, b: 2 }, { a: 1 }, false],
  [{ a: { b: { c: 1 } } }, { a: { b: { c: 2 } } }, false],
  [{ a: { b: { c: { d: 1 } } } }, { a: { b: { c: { d: 2 } } } }, true],
  [{ a: [1] }, { a: null }, false],
  ['a', 'a', true],
])('whether %j is found in %j', (first, second, expected) => {
  expect(utils.basicLeftCompare(first, second)).toBe(expected);
});

test('lists and maps', () => {
  const [a, b, c] = [{ id: 2 }, { id: 1 }, { id: 3 }];
  expect(utils.arrayToObject([a, b], 'id')).toEqual({ 1: b, 2: a });
  expect(utils.objectToArray({ 2: a, 1: b })).toEqual([b, a]);
  expect(utils.mergeArraysWithoutDuplicates([a, b], [{ id: 1 }, c], 'id')).toEqual([a, b, c]);
});

test('countries come in the language of the app, in the order of their names there', async () => {
  const lists: Record<string, object> = { en: { ES: 'Spain', AT: 'Austria' }, es: { ES: 'España' } };
  const answer = (list?: object) => new Response(JSON.stringify(list), { status: list ? 200 : 404 });
  vi.stubGlobal('fetch', async (address: string) => answer(lists[/(\w+)\.json/.exec(address)![1]]));
  onTestFinished(() => void vi.unstubAllGlobals());
  const lang = TestBed.inject(CoreLangProvider);

  lang.current.set('es');
  expect(await utils.getCountryList()).toEqual(lists['es']);
  lang.current.set('da');
  expect(Object.entries(await utils.getCountryList())).toEqual([
    ['ES', 'Spanien'],
    ['AT', 'Østrig'],
  ]);
});
