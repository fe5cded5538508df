import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreAppProvider } from '@core/services/app.service';
import { KeyValueStore } from '@platform/key-value-store';
import { startApp } from '@testing/start-app';
import { Reload } from './reload';

@Component({ selector: 'core-text-page', template: '' })
class TextPage {}

@Component({ selector: 'core-menu-page', imports: [CorePageStack], template: '<core-page-stack root="Form" />' })
class MenuPage {}

test('a reload brings back the page of the menu, unless another account is open since', async () => {
  await startApp([]);
  const pages = { CoreMainMenuPage: async () => MenuPage, Form: async () => TextPage, Question: async () => TextPage };
  TestBed.inject(CorePageRegistry).register(pages);
  const { nav } = TestBed.createComponent(CorePageStack).componentInstance;
  vi.spyOn(TestBed.inject(CoreNavigation), 'rootStack').mockReturnValue(nav);
  TestBed.inject(Reload).listen();
  await nav.setRoot('CoreMainMenuPage');
  await vi.waitFor(() => expect(nav.innermost().top()?.name).toBe('Form'));
  await nav.push('Question');
  dispatchEvent(new Event('pagehide'));
  const app = TestBed.inject(CoreAppProvider);
  expect(app.getRedirect().params).toMatchObject({ redirectPage: 'Form' });
  app.storeRedirect('', '', '');

  // What another tab has stored.
  TestBed.inject(KeyValueStore).set('account', 'another');
  dispatchEvent(new Event('pagehide'));
  expect(app.getRedirect().page).toBe('');
});
