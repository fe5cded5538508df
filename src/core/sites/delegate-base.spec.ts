import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { openTestSite } from '@testing/test-site';
import { CoreDelegateBase, CoreDelegateHandler } from './delegate-base';
import { CoreSitesProvider } from './sites.service';

@Injectable({ providedIn: 'root' })
class MenuDelegate extends CoreDelegateBase<CoreDelegateHandler> {
  /** The names of the enabled handlers, each time that they were told. */
  readonly told: string[][] = [];

  constructor() {
    super('CoreMenuDelegate');
  }

  protected override handlersChanged(): void {
    this.told.push([...this.enabledHandlers().keys()]);
  }
}

let sites: CoreSitesProvider;

beforeEach(async () => {
  new MemoryDevice().startApp();
  sites = TestBed.inject(CoreSitesProvider);
  await storeAccount('one', 'CoreMenuDelegate_Notes');
  await storeAccount('two');
});

test('a delegate knows the handlers that the current site enables', async () => {
  const warnings = vi.spyOn(console, 'warn').mockReturnValue();
  const delegate = TestBed.inject(MenuDelegate);
  delegate.registerHandler({ name: 'Badges', isEnabled: async () => true });
  delegate.registerHandler({ name: 'Notes', isEnabled: () => true });
  delegate.registerHandler({ name: 'Chat', isEnabled: () => false });
  delegate.registerHandler({ name: 'Broken', isEnabled: () => Promise.reject(new Error('no such file')) });

  await sites.loadSite('one');
  await delegate.whenLoaded();
  expect(delegate.told).toEqual([['Badges']]);
  expect(warnings).toHaveBeenCalledOnce();

  delegate.registerHandler({ name: 'Files', isEnabled: () => true });
  delegate.registerHandler({ name: 'Forum', isEnabled: () => true });
  await delegate.whenLoaded();
  expect(delegate.told.slice(1)).toEqual([['Badges', 'Files', 'Forum']]);

  expect(delegate.hasHandler('Notes')).toBe(true);
  expect(delegate.hasHandler('Notes', true)).toBe(false);
  expect(delegate.hasHandler('Files', true)).toBe(true);

  await sites.loadSite('two');
  expect(delegate.told.at(-1)).toEqual([]);
  await delegate.whenLoaded();
  expect(delegate.told.at(-1)).toEqual(['Badges', 'Notes', 'Files', 'Forum']);

  await sites.logout();
  await delegate.whenLoaded();
  expect(delegate.told.at(-1)).toEqual([]);
});

test('an answer that comes after the site has changed is dropped', async () => {
  const delegate = TestBed.inject(MenuDelegate);
  const answers: ((enabled: boolean) => void)[] = [];
  const isEnabled = () => new Promise<boolean>((resolve) => answers.push(resolve));
  delegate.registerHandler({ name: 'Badges', isEnabled });
  void delegate.whenLoaded();
  await sites.loadSite('one');
  await vi.waitFor(() => expect(answers.length).toBe(1));
  await sites.loadSite('two');
  await vi.waitFor(() => expect(answers.length).toBe(2));

  answers[1](false);
  answers[0](true);
  await delegate.whenLoaded();

  expect(delegate.told).toEqual([[]]);
});

test('what a site brings is last, and there only for the account that it was brought to', async () => {
  const delegate = TestBed.inject(MenuDelegate);
  await sites.loadSite('one');
  delegate.registerHandler({ name: 'Lunch', isEnabled: () => true }, 'one');
  delegate.registerHandler({ name: 'Late', isEnabled: () => true }, 'two');
  delegate.registerHandler({ name: 'Badges', isEnabled: () => true });
  await delegate.whenLoaded();
  expect(delegate.told.at(-1)).toEqual(['Badges', 'Lunch']);

  for (const id of ['two', 'one']) {
    await sites.loadSite(id);
    await delegate.whenLoaded();
    expect(delegate.told.at(-1)).toEqual(['Badges']);
  }
});

test('the handlers are worked out again when the information of the site changes', async () => {
  const delegate = TestBed.inject(MenuDelegate);
  let isEnabled = false;
  delegate.registerHandler({ name: 'Badges', isEnabled: () => isEnabled });
  await sites.loadSite('one');
  await delegate.whenLoaded();

  isEnabled = true;
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, 'two');
  await delegate.whenLoaded();
  expect(delegate.told).toEqual([[]]);

  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, 'one');
  await delegate.whenLoaded();
  expect(delegate.told).toEqual([[], ['Badges']]);
});

test('a delegate that the first page does not ask waits until it shows', async () => {
  openTestSite().reached = false;
  vi.useFakeTimers();
  const isEnabled = vi.fn(() => true);
  TestBed.inject(MenuDelegate).registerHandler({ name: 'Badges', isEnabled });
  await sites.loadSite('one');
  await vi.runAllTimersAsync();
  expect(isEnabled).not.toHaveBeenCalled();

  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.runAllTimersAsync();
  expect(isEnabled).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
