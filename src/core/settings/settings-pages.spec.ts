import { TestBed } from '@angular/core/testing';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreSite } from '@core/sites/site';
import { startApp } from '@testing/start-app';
import { settingsFeature } from './settings.feature';

let site: CoreSite;

beforeEach(async () => {
  const configuration = { appname: 'App', desktopappname: 'Desktop', versionname: '', languages: {} };
  ({ site } = await startApp([settingsFeature, splitViewFeature], {
    configuration: { ...configuration, privacypolicy: 'https://app.example' },
  }));
});

/** Opens the page and gives its element. */
async function open(page: string, params?: CorePageParams): Promise<HTMLElement> {
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot(page, params);
  return fixture.nativeElement;
}

const expectText = (element: HTMLElement, text: string) =>
  vi.waitFor(() => {
    TestBed.tick();
    expect(element.textContent).toContain(text);
  });

test.each([
  { page: undefined, opened: 'core.settings.general' },
  { page: 'CoreSettingsSynchronizationPage', opened: 'core.settings.synchronization' },
])('beside the list stands the page that was asked for, else the first: $opened', async ({ page, opened }) => {
  const element = await open('CoreSettingsListPage', { page });
  await vi.waitFor(() => {
    TestBed.tick();
    expect(element.querySelector('.core-split-item-selected')?.textContent).toContain(opened);
  });
  // Its page does not exist.
  expect(element.textContent).not.toContain('core.settings.spaceusage');
});

test('an account that the site calls by another name is renamed in its row', async () => {
  const element = await open('CoreSettingsSynchronizationPage');
  await expectText(element, 'Lena Hoffmann');
  site.setInfo({ ...site.getInfo()!, fullname: 'Lena Diallo' });
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, site.getId());
  await expectText(element, 'Lena Diallo');
});

test.each([
  { config: { tool_mobile_apppolicy: 'https://one.example', sitepolicy: 'https://two.example' }, policy: 'one' },
  { config: { tool_mobile_apppolicy: '', sitepolicy: 'https://two.example' }, policy: 'two' },
  { config: { tool_mobile_apppolicy: '', sitepolicy: '' }, policy: 'app' },
])(
  "the app's policy on the site comes before that of the site and of the build: $policy",
  async ({ config, policy }) => {
    site.setConfig(config);
    const element = await open('CoreSettingsAboutPage');
    await expectText(element, 'core.settings.appready');
    expect(element.textContent).toContain(`https://${policy}.example`);
    expect(element.textContent).not.toContain('core.settings.versionname');
  },
);
