/*
 * Runs the More page on a device kept in memory, with stored accounts and a network that refuses
 * each request. The tests sign in through `open`, act on the page, and then look at its rows, the
 * top page of the stack, the accounts that are left or the text of the question. The first two
 * cover the rows and the site's links; the others cover the deletion of an account, what is asked
 * before it and where the user ends up.
 */
import { Component, signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import type { SiteConfig } from '@contract/site';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDeleteQuestion } from '@core/login/delete-question.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { wishFeature } from '@testing/wishes';
import { CoreMainMenuDelegate } from '../mainmenu-delegate.service';
import { CoreMainMenuMorePage } from './more.page';

/**
 * The tests look at the name and parameters under which a page was opened, so it has nothing to
 * draw.
 */
@Component({ template: '' })
class OtherPage {}

const WARNING = 'core.mainmenu.unsentworkdeleted';

let device: MemoryDevice;
let sites: CoreSitesProvider;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(() => {
  // `fetch` rejects with a `TypeError`, as browsers do when a request can't reach the network, so
  // no test depends on a server.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('No network')));
  device = new MemoryDevice();
  device.startApp([wishFeature]);
  sites = TestBed.inject(CoreSitesProvider);
  TestBed.inject(CorePageRegistry).register({
    CoreMainMenuMorePage: async () => CoreMainMenuMorePage,
    CoreLoginSitesPage: async () => OtherPage,
    CoreViewerIframePage: async () => OtherPage,
    CoreLoginSitePage: async () => OtherPage,
  });
});

// A stubbed global belongs to the whole environment and would otherwise stay in place after the
// test.
afterEach(() => vi.unstubAllGlobals());

/** Signs in to the first of the accounts and opens the page. */
async function open(...accounts: string[]): Promise<void> {
  for (const account of accounts) {
    await storeAccount(account);
  }
  // Only the first account becomes the current one; the others are merely stored, so that logging
  // out has somewhere to lead.
  await sites.loadSite(accounts[0]);
  fixture = TestBed.createComponent(CorePageStack);
  // The page logs out through the root stack of `CoreNavigation`. That has to be this fixture's
  // stack, or the tests would watch one stack while the page asks and changes another.
  TestBed.inject(CoreNavigation).setRootStack(fixture.componentInstance.nav);
  await fixture.componentInstance.nav.setRoot('CoreMainMenuMorePage');
  await fixture.whenStable();
}

const rows = () => [...fixture.nativeElement.querySelectorAll('.core-moremenu-handler')].map((row) => row.textContent);

test('what found no tab is a row, which shows at once what its feature changes', async () => {
  const badge = signal('');
  const loading = signal(true);
  const delegate = TestBed.inject(CoreMainMenuDelegate);
  // With equal priorities the stable sort keeps the order of registration. The first four take the
  // tabs, and Files is the only row.
  for (const name of ['Home', 'Courses', 'Chats', 'Calendar', 'Files']) {
    const getDisplayData = () => ({
      icon: '',
      title: name,
      page: 'First' as const,
      class: '',
      showBadge: true,
      badge,
      loading,
    });
    delegate.registerHandler({ name, priority: 0, isEnabled: () => true, getDisplayData });
  }
  await open('ana');
  await vi.waitFor(() => expect(rows()).toEqual(['Files']));
  expect(fixture.nativeElement.querySelector('ion-spinner')).toBeTruthy();
  // Both signals change after the row is drawn. The row has to follow them by itself, since no
  // handler is registered again.
  badge.set('3');
  loading.set(false);
  await fixture.whenStable();
  expect(rows()).toEqual(['Files3']);
});

test('the entries of the site follow the language, and open as the site asks', async () => {
  // Address and type are the same, so both lines make one item with two labels, and one entry is
  // shown at a time.
  const lines = ['Help|https://a.example/help|embedded|en', 'Ayuda|https://a.example/help|embedded|es'];
  await open('ana');
  // The page has already read its links by now. It sees this configuration only when an event
  // makes it read again, which is why even the first round, in English, triggers one.
  sites.getCurrentSite()!.setConfig({ tool_mobile_custommenuitems: lines.join('\n') } as SiteConfig);
  const lang = TestBed.inject(CoreLangProvider);
  const entry = () => fixture.nativeElement.querySelector('.core-moremenu-customitem');
  for (const [language, label] of [
    ['en', 'Help'],
    ['es', 'Ayuda'],
  ]) {
    // The language has to be set before the event, because the page asks for the current language
    // while it handles that event.
    lang.current.set(language);
    TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.LANGUAGE_CHANGED);
    await vi.waitFor(() => expect(entry()?.textContent).toBe(label));
  }
  entry().click();
  await vi.waitFor(() => expect(openPage()).toBe('CoreViewerIframePage'));
  expect(fixture.componentInstance.nav.top()!.params).toEqual({ title: 'Ayuda', url: 'https://a.example/help' });
});

/** Answers the question with yes, and gives it. */
async function logOut(): Promise<string> {
  // `showConfirm` says yes by resolving and no by rejecting, so an empty resolved value is enough
  // to agree.
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  fixture.nativeElement.querySelector('.logout').click();
  // The click returns before the deletion is done; a new top page shows that the user has been led
  // away.
  await vi.waitFor(() => expect(openPage()).not.toBe('CoreMainMenuMorePage'));
  return ask.mock.calls[0][0];
}

function openPage(): string | undefined {
  return fixture.componentInstance.nav.top()?.name;
}

test('logging out deletes the account and leads to the others', async () => {
  await open('ana', 'ben');
  expect(await logOut()).toBe('core.login.confirmdeleteaccount');
  // ben is still stored, so `hasSites` answers yes and the list of accounts opens rather than the
  // sign-in screen.
  expect(openPage()).toBe('CoreLoginSitesPage');
  expect(await sites.getSitesIds()).toEqual(['ben']);
});

test('an open page with something unsaved is asked once its user wants to log out, and keeps the account', async () => {
  await open('ana');
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm');
  // A page answers `false` to stay open. The call count shows whether it was asked at all.
  const mayLeave = vi.fn(async () => false);
  fixture.componentInstance.nav.top()!.checkBeforeLeaving(mayLeave);
  const button = fixture.nativeElement.querySelector('.logout');
  // The first question is refused and the later ones are accepted. So the first tap has to stop
  // before the open page is asked, and the second has to get as far as that page.
  ask.mockRejectedValueOnce(new CoreError('cancelled', '')).mockResolvedValue();
  button.click();
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce());
  await fixture.whenStable();
  expect(mayLeave).not.toHaveBeenCalled();
  await vi.waitFor(() => {
    // It takes no tap until the one before is done.
    if (ask.mock.calls.length < 2) {
      button.click();
    }
    expect(mayLeave).toHaveBeenCalledOnce();
  });
  await fixture.whenStable();
  // The page has refused, so `logout` returns before `forget` and the account is still stored.
  expect(await sites.getSitesIds()).toEqual(['ana']);
});

test('the last account leads to the first sign-in screen, and its unsent work is mentioned', async () => {
  await open('ana');
  const database = await sites.getSiteDb();
  // Unsent work of activity 4, to which the drafts below add a second piece.
  await database.insertRecord('wishes', { cmid: 4 });
  for (const [id, value] of [
    ['wishes {"cmid":4} ', { cmid: 4, done: true }],
    ['wishes {"cmid":7} ', { cmid: 7, done: true }],
    // Earlier versions kept such ones, and no form asks for them any more.
    ['survey:5', { q1: 'A pond' }],
    ['survey:6', {}],
  ] as const) {
    await database.insertRecord('core_drafts', { id, value: JSON.stringify(value) });
  }
  // Activity 4 has one unsent record and one draft, hence the 2. Activity 7 has a draft alone, and
  // a single piece gets no number.
  const lost = '<li>activity 4 (2)</li><li>activity 7</li><li>core.otherdrafts</li>';
  expect(await logOut()).toContain(`${WARNING}</p><ul>${lost}</ul>`);
  expect(openPage()).toBe('CoreLoginSitePage');
});

test('what somebody has written in an account that is logged out is mentioned, but not named', async () => {
  await open('ana', 'ben');
  // ana is the current account, so the database of ben has to be asked for by its id.
  await (await sites.getSiteDb('ben')).insertRecord('wishes', { cmid: 4 });
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  const [ben] = await sites.getSites(['ben']);
  const question = TestBed.inject(CoreDeleteQuestion);
  // The same question is put twice about the same data. Only the login state changes in between,
  // so any difference in the text comes from that.
  await question.isConfirmed('ben', ben);
  await sites.setSiteLoggedOut('ben', true);
  await question.isConfirmed('ben', ben);
  const [named, locked] = ask.mock.calls.map(([text]) => text);
  expect(named).toContain(`${WARNING}</p><ul><li>activity 4</li></ul>`);
  // The `$` carries the check: the text has to end right after the warning, so a list of
  // activities would make it fail.
  expect(locked).toMatch(new RegExp(`${WARNING}</p>$`));
});

test('a deletion that breaks off is left to the next start, and does not leave the user in the menu', async () => {
  await open('ana');
  vi.spyOn(console, 'warn').mockReturnValue();
  // The account's entry and its database are separate things. Here just the removal of the
  // database fails.
  vi.spyOn(device.databases, 'delete').mockRejectedValue(new Error('The storage is busy'));
  await logOut();
  // This screen opens when `hasSites` answers no, so the account no longer counts although its
  // database could not be removed.
  expect(openPage()).toBe('CoreLoginSitePage');
  expect(sites.isLoggedIn()).toBe(false);
});
