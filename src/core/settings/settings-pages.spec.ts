import { TestBed } from '@angular/core/testing';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageParams } from '@core/navigation/page-registry';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreSite } from '@core/sites/site';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { MemoryDevice } from '@testing/memory-device';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { settingsFeature } from './settings.feature';

let site: CoreSite;
let device: MemoryDevice;
let server: TestSite;

beforeEach(async () => {
  const configuration = { appname: 'App', desktopappname: 'Desktop', versionname: '', languages: {} };
  ({ site, device, server } = await startApp([settingsFeature, splitViewFeature, filepoolFeature], {
    configuration: { ...configuration, privacypolicy: 'https://app.example' },
  }));
});

/** Opens the page and gives its element. */
async function open(page: CorePageName, params?: CorePageParams): Promise<HTMLElement> {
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
  expect(element.textContent).not.toContain('core.sharedfiles.sharedfiles');
});

test('an account that the site calls by another name is renamed in its row', async () => {
  const element = await open('CoreSettingsSynchronizationPage');
  await expectText(element, 'Lena Hoffmann');
  site.setInfo({ ...site.getInfo()!, fullname: 'Lena Diallo' });
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, site.getId());
  await expectText(element, 'Lena Diallo');
});

test('a switch stays as it was turned, though what was stored is read only then', async () => {
  let answer: (enabled: boolean) => void = () => {};
  const reading = new Promise<boolean>((resolve) => (answer = resolve));
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'isRichTextEditorEnabled').mockReturnValue(reading);
  const element = await open('CoreSettingsGeneralPage');
  await expectText(element, 'core.settings.enablerichtexteditor');
  const toggle = element.querySelector<HTMLInputElement>('[role=switch]')!;
  toggle.click();
  TestBed.tick();
  answer(true);
  await reading;
  TestBed.tick();
  expect(toggle.checked).toBe(false);
});

test('what was typed and leads nowhere any more can be read and discarded', async () => {
  const database = site.getDb();
  // So did earlier versions keep it.
  await database.insertRecord('core_drafts', { id: 'mod_assign:5:onlinetext', value: '"<p>Dear frog</p>"' });
  const profile = { phone: { value: '0913', over: '0912' } };
  await database.insertRecord('core_drafts', { id: 'profile', value: JSON.stringify(profile) });
  const element = await open('CoreSettingsSynchronizationPage');
  await expectText(element, 'Dear frog');
  await expectText(element, '0913');
  expect(element.textContent).not.toContain('0912');
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  await vi.waitFor(() => {
    element.querySelector<HTMLElement>('core-settings-unsent-list ion-button')?.click();
    TestBed.tick();
    expect(element.textContent).not.toContain('core.notsent');
  });
  expect(await database.getAllRecords('core_drafts')).toEqual([]);
});

test('each account shows what its downloads take, and only they are deleted', async () => {
  const teacher = await signIn(server, DEMO_ACCOUNTS.teacher);
  const folders = [site, teacher].map((account) => `sites/${account.getId()}`);
  const kept = [`${folders[0]}/sharedfiles/report.txt`, `${folders[0]}/unsent/photo.png`];
  for (const path of [`${folders[0]}/downloads/1/book.pdf`, `${folders[1]}/downloads/1/song.mp3`, ...kept]) {
    await device.files.write(path, path.endsWith('.mp3') ? 'la' : 'frog');
  }
  const filepool = TestBed.inject(CoreFilepoolProvider);
  await filepool.setPackageStatus(site.getId(), 'mod_page', 1, 'downloaded');
  vi.spyOn(TestBed.inject(CoreFileProvider), 'calculateFreeSpace').mockResolvedValue(10);

  TestBed.inject(CoreLangProvider).setSiteTexts({ en: { 'core.sizeunits': 'byte, bytes, kB, MB, GB, TB' } });
  const element = await open('CoreSettingsSpaceUsagePage');
  const sizes = () => element.textContent!.match(/\d+ bytes?/g);
  await expectText(element, 'core.settings.total');
  expect(sizes()).toEqual(['4 bytes', '2 bytes', '6 bytes', '10 bytes']);

  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm');
  confirm.mockRejectedValueOnce(new CoreError('cancelled', '')).mockResolvedValue();
  const button = element.querySelector<HTMLElement>('li ion-button')!;
  button.click();
  await vi.waitFor(() => expect(confirm).toHaveBeenCalledOnce());
  expect(await site.getSpaceUsage()).toBe(4);
  await vi.waitFor(async () => {
    button.click();
    TestBed.tick();
    expect(sizes()).toEqual(['0 bytes', '2 bytes', '2 bytes', '14 bytes']);
  });
  expect(await filepool.getPackageStatus(site.getId(), 'mod_page', 1)).toBe('notondevice');
  await Promise.all(kept.map((path) => device.files.read(path)));
});

test('what was downloaded under another tab shows on the way back', async () => {
  TestBed.inject(CoreLangProvider).setSiteTexts({ en: { 'core.sizeunits': 'byte, bytes, kB, MB, GB, TB' } });
  const { componentInstance, nativeElement } = TestBed.createComponent(CorePageStack);
  await componentInstance.nav.setRoot('CoreSettingsSpaceUsagePage');
  await expectText(nativeElement, 'core.settings.total');
  componentInstance.nav.active.set(false);
  TestBed.tick();
  await device.files.write(`sites/${site.getId()}/downloads/1/book.pdf`, 'frog');
  componentInstance.nav.active.set(true);
  await expectText(nativeElement, '4 bytes');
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
