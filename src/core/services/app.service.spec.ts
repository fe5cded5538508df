/*
 * Tests the app service: the redirect it stores, the state of a sign-in in a browser window, and
 * the closing of the keyboard. Tests get the service from TestBed, and the first one gets it twice
 * to stand for a restart.
 */
import { TestBed } from '@angular/core/testing';
import { Device } from '@platform/device';
import { CoreAppProvider } from './app.service';

test('the stored redirect survives a restart and is cleared by three empty texts', () => {
  TestBed.inject(CoreAppProvider).storeRedirect('site', 'AddonModBookIndexPage', { courseId: 3 });
  // Drops the injector, so that the next inject builds a new service, which can know the redirect
  // from the store alone.
  TestBed.resetTestingModule();
  const app = TestBed.inject(CoreAppProvider);

  const redirect = app.getRedirect();
  expect(redirect).toMatchObject({ siteId: 'site', page: 'AddonModBookIndexPage', params: { courseId: 3 } });
  expect(Date.now() - redirect.timemodified).toBeLessThan(1000);

  app.storeRedirect('', '', '');
  expect(app.getRedirect()).toMatchObject({ siteId: '', page: '' });
});

test('a sign-in in a browser window goes on until the window opened last is closed', async () => {
  const app = TestBed.inject(CoreAppProvider);
  let closeLast!: () => void;
  // This end has already come. By the time its callback runs, the second promise has taken its
  // place, so the callback must leave the state alone.
  app.startSSOAuthentication(Promise.resolve());
  app.startSSOAuthentication(new Promise((resolve) => (closeLast = resolve)));
  // Lets the callback of the first end run before the state is checked.
  await Promise.resolve();
  expect(app.isSSOAuthenticationOngoing()).toBe(true);

  closeLast();
  await vi.waitFor(() => expect(app.isSSOAuthenticationOngoing()).toBe(false));
});

test.each([
  { device: 'phone', isMobile: true, focused: false },
  { device: 'computer', isMobile: false, focused: true },
])('closing the keyboard of a $device', ({ isMobile, focused }) => {
  // Has to come before the first inject, after which TestBed accepts no overrides.
  TestBed.overrideProvider(Device, { useValue: { isMobile } });
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();

  TestBed.inject(CoreAppProvider).closeKeyboard();

  expect(document.activeElement === field).toBe(focused);
  field.remove();
});
