import { Component } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { MemoryDevice } from '@testing/memory-device';
import { storeAccount } from '@testing/stored-account';
import { wishFeature } from '@testing/wishes';
import { CoreMainMenuMorePage } from './more.page';

@Component({ template: '' })
class OtherPage {}

const WARNING = 'core.mainmenu.unsentworkdeleted';

let device: MemoryDevice;
let sites: CoreSitesProvider;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(() => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('No network')));
  device = new MemoryDevice();
  device.startApp([wishFeature]);
  sites = TestBed.inject(CoreSitesProvider);
  TestBed.inject(CorePageRegistry).register({
    CoreMainMenuMorePage: async () => CoreMainMenuMorePage,
    CoreLoginSitesPage: async () => OtherPage,
    CoreLoginSitePage: async () => OtherPage,
  });
});

afterEach(() => vi.unstubAllGlobals());

/** Signs in to the first of the accounts and opens the page. */
async function open(...accounts: string[]): Promise<void> {
  for (const account of accounts) {
    await storeAccount(account);
  }
  await sites.loadSite(accounts[0]);
  fixture = TestBed.createComponent(CorePageStack);
  TestBed.inject(CoreNavigation).setRootStack(fixture.componentInstance.nav);
  await fixture.componentInstance.nav.setRoot('CoreMainMenuMorePage');
  await fixture.whenStable();
}

/** Answers the question with yes, and gives it. */
async function logOut(): Promise<string> {
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  fixture.nativeElement.querySelector('.logout').click();
  await vi.waitFor(() => expect(openPage()).not.toBe('CoreMainMenuMorePage'));
  return ask.mock.calls[0][0];
}

function openPage(): string | undefined {
  return fixture.componentInstance.nav.top()?.name;
}

test('logging out deletes the account and leads to the others', async () => {
  await open('ana', 'ben');
  expect(await logOut()).not.toContain(WARNING);
  expect(openPage()).toBe('CoreLoginSitesPage');
  expect(await sites.getSitesIds()).toEqual(['ben']);
});

test('the last account leads to the first sign-in screen, and its unsent work is mentioned', async () => {
  await open('ana');
  await (await sites.getSiteDb()).insertRecord('wishes', { cmid: 4 });
  expect(await logOut()).toContain(WARNING);
  expect(openPage()).toBe('CoreLoginSitePage');
});

test('a deletion that fails after the session has ended does not leave the user in the menu', async () => {
  await open('ana');
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(device.databases, 'delete').mockRejectedValue(new Error('The storage is busy'));
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  const showError = vi.spyOn(domUtils, 'showErrorModalDefault').mockResolvedValue();
  vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue();
  await logOut();
  expect(showError).toHaveBeenCalledOnce();
  expect(openPage()).toBe('CoreLoginSitesPage');
  expect(sites.isLoggedIn()).toBe(false);
});
