import { TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreWatchedUpload } from '@core/sync/watched-upload.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { signIn } from '@testing/sign-in';
import { letUploadsThrough } from '@testing/uploads';
import { startApp } from '@testing/start-app';
import { filesFeature } from './files.feature';
import { AddonFilesSyncProvider } from './files-sync.service';
import { AddonFilesProvider } from './files.service';
import { AddonFilesMainMenuHandler } from './mainmenu.handler';

const sync = () => TestBed.inject(AddonFilesSyncProvider);
const choose = (name: string, size: number) =>
  TestBed.inject(CoreChosenFiles).keep(new File([new Uint8Array(size)], name));
const upload = (siteId: string, name: string, size: number) =>
  sync().submit({ timecreated: size, files: [choose(name, size)] }, siteId);

async function openPage(): Promise<HTMLElement> {
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonFilesListPage');
  return fixture.nativeElement;
}

test('what is uploaded joins the private files, and takes no other file’s place', async () => {
  const { site } = await startApp([filesFeature]);
  letUploadsThrough();
  const files = TestBed.inject(AddonFilesProvider);
  const before = await files.getSummary();
  await upload(site.getId(), 'Newt.txt', 10);
  await upload(site.getId(), 'Newt.txt', 20);
  const names = (await files.getFiles('my')).map(({ filename }) => filename);
  expect(names).toEqual(expect.arrayContaining(['Drawings', 'Newt.txt', 'Newt (1).txt']));
  const { filecount, filesize } = await files.getSummary();
  expect([filecount - before.filecount, filesize - before.filesize]).toEqual([2, 30]);
});

test('above the quota the site says so, and adds nothing', async () => {
  const { site } = await startApp([filesFeature], { account: DEMO_ACCOUNTS.teacher });
  letUploadsThrough();
  const files = TestBed.inject(AddonFilesProvider);
  const before = await files.getSummary();
  await expect(upload(site.getId(), 'Newt.txt', 200_000)).rejects.toMatchObject({ errorcode: 'quotaexceeded' });
  await files.invalidate();
  expect(await files.getSummary()).toEqual(before);
});

test('a file joins the private ones once, though its answer was lost and the app closed', async () => {
  const { server, site, restart } = await startApp([filesFeature]);
  letUploadsThrough();
  server.control('drop', { function: 'core_file_add_files', when: 'after', times: 2 });
  expect(await upload(site.getId(), 'Newt.txt', 10)).toBe(false);
  await restart();
  expect(await sync().getUnsent(site.getId())).toMatchObject([{ name: 'Newt.txt' }]);
  await sync().syncAll(site.getId());
  const names = (await TestBed.inject(AddonFilesProvider).getFiles('my')).map(({ filename }) => filename);
  expect(names.filter((name) => name.startsWith('Newt'))).toEqual(['Newt.txt']);
  expect(await sync().getStored(AddonFilesSyncProvider.ID)).toEqual([]);
});

test('a file that the site does not take, or does not get, stays in sight with what its user can do', async () => {
  const { server, site } = await startApp([filepoolFeature, filesFeature], { account: DEMO_ACCOUNTS.teacher });
  letUploadsThrough();
  const failed = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const take = vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile');
  const element = await openPage();
  const add = () => element.querySelector<HTMLElement>('ion-fab-button')!.click();
  await vi.waitFor(() => expect(element.textContent).toContain('Sounds of the pond.wav'));

  take.mockImplementationOnce(async () => choose('Talk.m4a', 200_000));
  add();
  await vi.waitFor(() => expect(element.querySelector('core-refused-work')?.textContent).toContain('Talk.m4a'));
  expect(failed).not.toHaveBeenCalled();

  server.control('delay', { address: '/service/upload', milliseconds: 300 });
  const close = (role: string) =>
    vi.waitFor(async () => expect(await document.querySelector('ion-alert')?.dismiss(undefined, role)).toBe(true));
  const list = () => element.querySelector('.core-folder')?.textContent;
  take.mockImplementationOnce(async () => choose('Walk.m4a', 10));
  add();
  await close('cancel');
  await vi.waitFor(() => expect(element.textContent).toContain('core.hasdatatosync'));
  expect(list()).toContain('Walk.m4a');

  // Whoever is asked has not agreed yet.
  let unsent: string[] = [];
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmLoss').mockImplementationOnce(async () => {
    unsent = (await sync().getUnsent(site.getId())).map(({ name }) => name);
    return false;
  });
  take.mockImplementationOnce(async () => choose('Rain.m4a', 10));
  add();
  await close('stop');
  await vi.waitFor(() => expect(unsent).toContain('Rain.m4a'));
  await vi.waitFor(() => expect(list()).toContain('Rain.m4a'));

  server.reached = false;
  take.mockImplementationOnce(async () => choose('Song.m4a', 10));
  add();
  await vi.waitFor(() => expect(list()).toContain('Song.m4a'));
  server.reached = true;
  await sync().syncAll(TestBed.inject(CoreSitesProvider).getCurrentSiteId());
  await vi.waitFor(() => expect(element.textContent).not.toContain('core.hasdatatosync'));
  expect(['Walk.m4a', 'Rain.m4a', 'Song.m4a'].filter((name) => !element.textContent!.includes(name))).toEqual([]);
});

test('what the site refuses while its user watches is not sent again by itself', async () => {
  const { server, site } = await startApp([filesFeature]);
  letUploadsThrough();
  server.control('delay', { address: '/service/upload', milliseconds: 200 });
  server.control('fail', { function: 'core_file_add_files', error: 'Not now.' });
  const file = choose('Walk.m4a', 10);
  const row = { timecreated: 1, files: [file] };
  const sending = TestBed.inject(CoreWatchedUpload).send(sync(), row, file, site.getId());
  await vi.waitFor(async () => expect(await sync().getStored(AddonFilesSyncProvider.ID)).toHaveLength(1));
  await Promise.allSettled([sending, sync().syncAll(site.getId())]);
  expect(await sync().getRefused(AddonFilesSyncProvider.ID)).toHaveLength(1);
  expect(server.control('calls', { function: 'core_file_add_files' })).toHaveLength(1);
});

test('whoever has gone on to another account, or logged out, hears nothing of an upload', async () => {
  const { server, site } = await startApp([filepoolFeature, filesFeature]);
  letUploadsThrough();
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  const confirm = vi.spyOn(domUtils, 'showConfirm');
  const failed = vi.spyOn(domUtils, 'showErrorModalDefault');
  const take = vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile');
  const element = await openPage();
  await vi.waitFor(() => expect(element.querySelector('ion-fab-button')).not.toBeNull());
  const sites = TestBed.inject(CoreSitesProvider);
  const learner = site.getId();
  const uploadDuring = async (name: string, leave: () => Promise<unknown>) => {
    failed.mockClear();
    take.mockImplementationOnce(async () => choose(name, 10));
    element.querySelector<HTMLElement>('ion-fab-button')!.click();
    await vi.waitFor(() => expect(document.querySelector('ion-alert')).not.toBeNull());
    await leave();
    await vi.waitFor(() => expect(failed).toHaveBeenCalled());
    expect(failed.mock.lastCall![0]).toMatchObject({ kind: 'cancelled' });
  };
  server.control('delay', { address: '/service/upload', milliseconds: 700 });
  server.control('fail', { function: 'core_file_add_files' });
  await uploadDuring('Walk.m4a', () => signIn(server, DEMO_ACCOUNTS.teacher));
  expect(await sync().getRefused(AddonFilesSyncProvider.ID, learner)).toHaveLength(1);

  await sites.loadSite(learner);
  await uploadDuring('Rain.m4a', () => sites.deleteSite(learner));
  expect(confirm).not.toHaveBeenCalled();
});

test('each area goes when the site switches it off, and the entry of the menu with the last one', async () => {
  const { site } = await startApp([filesFeature]);
  const files = TestBed.inject(AddonFilesProvider);
  const offered = () => [
    files.canViewPrivateFiles(),
    files.canUploadFiles(),
    files.canViewSiteFiles(),
    TestBed.runInInjectionContext(() => new AddonFilesMainMenuHandler()).isEnabled(),
  ];
  const disable = async (disabledfeatures: string) => site.setConfig({ ...(await site.getConfig()), disabledfeatures });
  expect(offered()).toEqual([true, true, true, true]);
  await disable('AddonFiles_privateFiles');
  expect(offered()).toEqual([false, false, true, true]);
  await disable('AddonFiles_privateFiles,AddonFiles_siteFiles');
  expect(offered()).toEqual([false, false, false, false]);
});

test('files of an area that does not come are not said to be those of another one', async () => {
  const { server } = await startApp([filepoolFeature, filesFeature]);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const element = await openPage();
  await vi.waitFor(() => expect(element.textContent).toContain('Pond in April.svg'));
  server.reached = false;
  const area = element.querySelector('select')!;
  area.value = 'site';
  area.dispatchEvent(new Event('change'));
  await vi.waitFor(() => expect(area.value).toBe('my'));
  expect(element.textContent).toContain('Pond in April.svg');
});
