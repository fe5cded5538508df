import { TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { letUploadsThrough } from '@testing/uploads';
import { startApp } from '@testing/start-app';
import { filesFeature } from './files.feature';
import { AddonFilesProvider } from './files.service';
import { AddonFilesMainMenuHandler } from './mainmenu.handler';

async function upload(siteId: string, name: string, size: number): Promise<void> {
  const file = TestBed.inject(CoreChosenFiles).keep(new File([new Uint8Array(size)], name));
  const draft = await TestBed.inject(CoreFileUploaderProvider).uploadFiles([file], siteId);
  await TestBed.inject(AddonFilesProvider).addFiles(draft, siteId);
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
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonFilesListPage');
  await vi.waitFor(() => expect(element.textContent).toContain('Pond in April.svg'));
  server.reached = false;
  const area = element.querySelector('select')!;
  area.value = 'site';
  area.dispatchEvent(new Event('change'));
  await vi.waitFor(() => expect(area.value).toBe('my'));
  expect(element.textContent).toContain('Pond in April.svg');
});
