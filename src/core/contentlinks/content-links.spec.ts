import { TestBed } from '@angular/core/testing';
import { CoreLoginHelperProvider } from '@core/login/login-helper.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DeviceError } from '@platform/device-error';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { CoreContentLinksDelegate } from './content-links-delegate.service';
import { CoreContentLinksHelperProvider } from './content-links-helper.service';
import type { CoreContentLinksHandlerAction } from './content-links.records';
import { CoreLinkHandlerBase } from './link-handler-base';

/** Takes the page of a book, and notes what it was asked to do. */
class BookLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'BookLinkHandler';
  readonly pattern = /\/mod\/book\/view\.php.*[?&]id=\d+/g;
  override readonly featureName = 'CoreCourseModuleDelegate_AddonModBook';
  readonly action = vi.fn();

  constructor(private readonly question?: CoreContentLinksHandlerAction['question']) {
    super();
  }

  override async isEnabled(siteId: string): Promise<boolean> {
    if (siteId === 'unreachable') {
      throw new CoreError('unreachable', 'No connection');
    }
    return true;
  }

  override getActions(...asked: Parameters<CoreLinkHandlerBase['getActions']>): CoreContentLinksHandlerAction[] {
    return [{ message: asked[2]['id'], question: this.question, action: this.action }];
  }
}

const BOOK = 'https://school.example/mod/book/view.php?chapter=a%20b&id=12#top';
const showConfirm = vi.fn();
const redirect = vi.fn();
const signInFor = vi.fn();
const visible = { push: vi.fn() };

let warnings: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
  vi.resetAllMocks();
  warnings = vi.spyOn(console, 'warn').mockReturnValue();
  const providers = [
    { provide: CoreDomUtilsProvider, useValue: { showConfirm, showModalLoading: () => ({ dismiss: () => {} }) } },
    { provide: CoreLoginHelperProvider, useValue: { redirect, signInFor } },
    { provide: CoreNavigation, useValue: { currentStack: () => visible } },
  ];
  new MemoryDevice().startApp([], { providers });
  await storeAccount('one');
  await storeAccount('two', 'CoreCourseModuleDelegate_AddonModBook');
  await storeAccount('unreachable');
  await storeAccount('three');
});

test('what only the site shows opens there, for a link from outside once the user has tapped', async () => {
  const url = 'https://school.example/mod/quiz/grade.php?id=1&userid=9';
  const site = await TestBed.inject(CoreSitesProvider).getSite('one');
  const openInBrowser = vi
    .spyOn(site, 'openInBrowserWithAutoLoginIfSameSite')
    .mockResolvedValue({ closed: Promise.resolve(), close: () => {} });
  const open = () => TestBed.inject(CoreContentLinksHelperProvider).openOnSite(url, 'one');
  await open();
  expect(showConfirm).not.toHaveBeenCalled();

  openInBrowser.mockRejectedValueOnce(new DeviceError('windowblocked'));
  await open();
  expect(showConfirm).toHaveBeenCalledTimes(1);
  expect(openInBrowser).toHaveBeenCalledTimes(3);

  openInBrowser.mockRejectedValueOnce(new DeviceError('windowblocked'));
  showConfirm.mockRejectedValue(new CoreError('cancelled', ''));
  await open();
  expect(openInBrowser).toHaveBeenCalledTimes(4);
});

test('a link offers what its handlers do in the sites that allow it', async () => {
  const delegate = TestBed.inject(CoreContentLinksDelegate);
  const book = new BookLinkHandler();
  delegate.registerHandler(book);
  delegate.registerHandler({
    name: 'Broken',
    pattern: /./,
    isEnabled: () => true,
    getActions: () => Promise.reject(new Error('no such file')),
  });

  for (const time of ['first', 'second']) {
    const [action, ...others] = await delegate.getActionsFor(BOOK, 3);
    expect(others, time).toEqual([]);
    expect(action).toMatchObject({ message: '12', sites: ['one', 'three'] });
    await action.action('three');
    expect(book.action).toHaveBeenLastCalledWith('three', undefined);
  }
  // Twice the broken handler. A site that is not reached is no fault.
  expect(warnings).toHaveBeenCalledTimes(2);

  const endless = `https://school.example${'/mod/book/view.php'.repeat(50_000)}`;
  const others = ['https://school.example/mod/book/index.php?id=12', BOOK.replace('school', 'elsewhere'), endless];
  for (const other of others) {
    expect(await delegate.getActionsFor(other), other.slice(0, 80)).toEqual([]);
  }
});

test('a tapped link opens in the current account, else in the one that the user chooses', async () => {
  const helper = TestBed.inject(CoreContentLinksHelperProvider);
  expect(await helper.handleLink(BOOK)).toBe(false);

  const book = new BookLinkHandler();
  TestBed.inject(CoreContentLinksDelegate).registerHandler(book);
  expect(await helper.handleLink(BOOK)).toBe(true);
  expect(visible.push).toHaveBeenCalledExactlyOnceWith('CoreContentLinksChooseSitePage', { url: BOOK });

  await TestBed.inject(CoreSitesProvider).loadSite('three');
  expect(await helper.handleLink(BOOK)).toBe(true);
  expect(book.action).toHaveBeenCalledExactlyOnceWith('three', undefined);
});

test.each([
  { kind: 'session', isLoggedOut: true },
  { kind: 'policy', isLoggedOut: false },
] as const)(
  'another account does first what its site wants, and the link opens then: $kind',
  async ({ kind, isLoggedOut }) => {
    const delegate = TestBed.inject(CoreContentLinksDelegate);
    const book = new BookLinkHandler();
    delegate.registerHandler(book);
    const [action] = await delegate.getActionsFor(BOOK);
    const helper = TestBed.inject(CoreContentLinksHelperProvider);
    const ask = () => Promise.reject(new CoreError(kind, 'Not yet.'));
    book.action.mockImplementation((siteId) => helper.openWhenFound(siteId, 'core.linknotopened', ask));
    await action.action('three');
    await action.action('three');
    expect(book.action).toHaveBeenCalledTimes(isLoggedOut ? 1 : 2);
    expect(signInFor.mock.calls).toEqual([
      ['three', BOOK],
      ['three', BOOK],
    ]);
  },
);

test('a link that changes data asks first', async () => {
  const helper = TestBed.inject(CoreContentLinksHelperProvider);
  const book = new BookLinkHandler(async (siteId) => ({ act: 'core.delete', thing: `The book of ${siteId}` }));
  await TestBed.inject(CoreSitesProvider).loadSite('one');
  TestBed.inject(CoreContentLinksDelegate).registerHandler(book);

  showConfirm.mockRejectedValueOnce(new CoreError('cancelled', ''));
  expect(await helper.handleLink(BOOK)).toBe(true);
  expect(book.action).not.toHaveBeenCalled();
  expect(showConfirm.mock.lastCall!.slice(0, 3)).toEqual(['The book of one', 'core.delete', 'core.delete']);

  showConfirm.mockResolvedValueOnce(undefined);
  expect(await helper.handleLink(BOOK)).toBe(true);
  expect(book.action).toHaveBeenCalledOnce();
});

test('a page opens on the given stack, and in another site through the login helper', async () => {
  const given = { pushOnce: vi.fn() };
  const helper = TestBed.inject(CoreContentLinksHelperProvider);
  await TestBed.inject(CoreSitesProvider).loadSite('one');

  await helper.goInSite(given as unknown as CoreNavController, 'BookPage', { id: 1 }, 'one');
  await helper.goInSite(undefined, 'BookPage', { id: 2 });
  await helper.goInSite(given as unknown as CoreNavController, 'BookPage', { id: 3 }, 'two');
  expect(given.pushOnce).toHaveBeenCalledExactlyOnceWith('BookPage', { id: 1 });
  expect(redirect.mock.calls).toEqual([
    ['BookPage', { id: 2 }, 'one'],
    ['BookPage', { id: 3 }, 'two'],
  ]);
});
