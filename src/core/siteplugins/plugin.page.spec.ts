/*
 * Tests the page of a plug-in in a running app with a server that the tests steer. The first test
 * feeds it a made-up template that uses components of the app. The second removes the plug-in
 * while its page is open, then opens the page again.
 */
import { TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreEventsProvider } from '@core/services/events.service';
import { startApp } from '@testing/start-app';
import { sitePluginsFeature } from './siteplugins.feature';

// The compiler and all that templates may use.
beforeAll(() => import('@core/components/compile-html/compiler'), 60_000);

const RAVI = { username: 'ravi', password: 'ravi-learns' };

test('a screen shows courses as the app does', async () => {
  const { server } = await startApp([sitePluginsFeature], { account: RAVI });
  // `card` and `row` are names from `data` of the answer, which the content component puts within
  // reach of the template.
  const html = '<core-courses-course-progress [course]="card" /><core-courses-course-list-item [course]="row" />';
  const card = { id: 2, fullname: 'Frogs', summary: '', progress: 40 };
  const row = { id: 3, fullname: 'Toads', enrollmentmethods: [] };
  const answer = { templates: [{ html }], javascript: '', data: { card, row } };
  server.control('answer', { function: 'core_plugin_get_content', answer, times: 9 });
  const { componentInstance, nativeElement } = TestBed.createComponent(CorePageStack);
  const params = { title: 'plugin.lunch.today', component: 'local_lunch', method: 'showMenu' };
  await componentInstance.nav.setRoot('CoreSitePluginsPluginPage', params);
  // The `s` flag lets the dot match line breaks too, as the two names stand in different
  // components.
  await vi.waitFor(() => expect(nativeElement.textContent).toMatch(/Frogs.*Toads/s));
});

test('a screen stays readable when its plug-in goes, and is not offered from the device afterwards', async () => {
  const { server, site } = await startApp([sitePluginsFeature], { account: RAVI });
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  const page = fixture.nativeElement as HTMLElement;
  const open = () =>
    nav.setRoot('CoreSitePluginsPluginPage', {
      title: 'plugin.lunch.today',
      component: 'local_lunch',
      method: 'showMenu',
    });
  await open();
  await vi.waitFor(() => expect(page.textContent).toContain('Only without meat'));

  server.state.records.plugins.forEach((plugin) => (plugin.installed = false));
  // Forgets the calls made so far, so that the one counted below is the one that the event caused.
  server.control('calls', { clear: true });
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, site.getId());
  await vi.waitFor(() => expect(server.control('calls', { function: 'core_plugin_get_plugins' })).toHaveLength(1));
  // `waitFor` would pass at once, because the text is already there. The pause gives the page time
  // to lose it wrongly after the list was read.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.textContent).toContain('Only without meat');

  // Opening it again makes a new reading, in which the answer kept from the first time must not
  // hide the refusal of the server.
  await open();
  await vi.waitFor(() => expect(page.textContent).toContain('There is no such plug-in here.'));
});
