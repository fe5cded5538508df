import { TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreNavigation } from '@core/navigation/navigation.service';
import type { CorePage } from '@core/navigation/page';
import { nameKeylessAtSite } from '@platform/files/keyless-address';
import { fileRecord, storeFile } from '@site/files';
import { startApp } from '@testing/start-app';
import { CoreFileOpener } from './file-opener.service';

test.each([
  ['a window shows a PDF of the site without its key', 'Map.pdf', true, 'window'],
  ['no window could show it without the service worker', 'Map.pdf', false, 'device'],
  ['the device gets a document of the site that no browser shows', 'Letter.docx', true, 'device'],
  ['nobody gets it once its user has left the page', 'Letter.docx', true, 'nobody'],
])('%s', async (_, filename, served, taker) => {
  const { server, device } = await startApp([filepoolFeature]);
  vi.spyOn(device.files, 'served', 'get').mockReturnValue(served);
  const place = { contextid: 1, component: 'core_admin', area: 'logo', itemid: 5, filepath: '/', filename };
  const file = { ...place, mimetype: '', timemodified: 1000, content: new Uint8Array(1) };
  storeFile(server.state, file);
  const { fileurl } = fileRecord(server.state, file);
  const taken: string[][] = [];
  vi.spyOn(window, 'open').mockImplementation((address) => {
    taken.push(['window', nameKeylessAtSite(String(address))]);
    return {} as Window;
  });
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    taken.push(['device', (file as File).name]);
    return '#';
  });
  const leave = () => ({}) as CorePage;
  if (taker === 'nobody') {
    vi.spyOn(TestBed.inject(CoreNavigation), 'currentPage').mockImplementation(leave);
  }
  await TestBed.inject(CoreFileOpener).open(fileurl);
  expect(taken).toEqual(taker === 'nobody' ? [] : [[taker, taker === 'window' ? fileurl : filename]]);
});
