/*
 * Tests the way of a file from the user's choice to a draft area on a test site, which is started
 * anew before each test. Files are chosen through `CoreChosenFiles`, uploaded with
 * `CoreFileUploaderProvider`, and then compared with the records of the site itself. The failures
 * covered are an expired token, a refusal, maintenance and a site that is not reached.
 */
import { TestBed } from '@angular/core/testing';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import type { CoreSite } from '@core/sites/site';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { userContext } from '@site/files';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { CoreAcceptedTypes } from './accepted-types.service';
import { CoreChosenFiles } from './chosen-files.service';
import { CoreFileSources } from './file-sources.service';
import { CoreFileUploaderProvider } from './fileuploader.service';

let server: TestSite;
let uploader: CoreFileUploaderProvider;
let site: CoreSite;
let siteId: string;

beforeEach(async () => {
  ({ server, site } = await startApp([]));
  siteId = site.getId();
  letUploadsThrough();
  uploader = TestBed.inject(CoreFileUploaderProvider);
});

/**
 * `keep` returns before the file is stored. Tests that upload the entry at once therefore also
 * need the uploader to wait for it.
 */
const choose = (name: string, text: string) => TestBed.inject(CoreChosenFiles).keep(new File([text], name));
/**
 * Name, type and text of the files in a draft area, read from the records of the site and not
 * through the app.
 */
const draftFiles = (itemid: number) =>
  server
    .control('read', { record: 'files', where: { area: 'draft', itemid } })
    .map((file) => ('mimetype' in file ? [file.filename, file.mimetype, new TextDecoder().decode(file.content)] : []));

/** A file that the site gives out to the learner only. */
async function storeOwnFile(): Promise<[fileurl: string, filename: string]> {
  // The file has to be uploaded first, since its address contains the number of the draft area.
  const draft = await uploader.uploadFiles([choose('own.txt', 'own')], siteId);
  return [`${server.address}/pluginfile.php/${userContext(site.getUserId())}/user/draft/${draft}/own.txt`, 'own.txt'];
}

test('the browser asks whoever leaves while a chosen file is not here yet', async () => {
  // `dispatchEvent` returns false when a listener has called `preventDefault`, which has an effect
  // on cancelable events only.
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const files = [choose('film.mp4', 'frogs'), choose('notes.txt', 'more frogs')];
  // No wait is needed before this: `keep` adds the listener before it returns.
  expect(isAsked()).toBe(true);
  await Promise.all(files.map((file) => TestBed.inject(CoreChosenFiles).whenRead(file)));
  // The listener goes when no file is being read any more, so the first of the two to finish must
  // not remove it.
  expect(isAsked()).toBe(false);
});

test('files can be chosen in a browser that has no recorder', async () => {
  // Makes sure that the test runs under the condition in its name.
  expect('MediaRecorder' in globalThis).toBe(false);
  const letter = new File(['Dear frog'], 'letter.pdf');
  // Plays the user's part: the click that would open the picker sets the file and reports the
  // change at once. `files` has to be defined on the element, as a plain assignment does not take
  // an array.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    Object.defineProperty(this, 'files', { value: [letter] });
    this.dispatchEvent(new Event('change'));
  });
  const types = TestBed.inject(CoreAcceptedTypes).read('.pdf');
  // The sources for video and sound are still asked for their example names, so `findFormat` has
  // to cope without a recorder. Neither fits ".pdf", and the picker opens without an action sheet.
  expect(await TestBed.inject(CoreFileSources).takeFile(types)).toBe(letter);
});

describe('uploading', () => {
  test('puts files of the device and of the site into one draft area, each under its own name', async () => {
    // This first upload provides a file that lies on the site, for use by its address below.
    const first = await uploader.uploadFiles([choose('notes.txt', 'from the site')], siteId);
    const [{ filename }] = server.control('read', { record: 'files', where: { area: 'draft', itemid: first } }) as {
      filename: string;
    }[];
    const fileurl = `${server.address}/pluginfile.php/10003/user/draft/${first}/${filename}`;
    const done: number[] = [];

    const files: CoreFileEntry[] = [{ fileurl, filename, filepath: '/' }, choose('notes.txt', 'new')];
    const draft = await uploader.uploadFiles(files, siteId, { onProgress: (part) => done.push(part) });

    // The file of the site is put into a new area, not added to the one it came from.
    expect(draft).not.toBe(first);
    expect(draftFiles(draft)).toEqual([
      ['notes.txt', 'text/plain', 'from the site'],
      ['notes(1).txt', 'text/plain', 'new'],
    ]);
    // With two files, each makes up one half: the first goes from 0 to 0.5, the second from 0.5 to
    // 1.
    expect(done).toEqual([0, 0.5, 0.5, 1]);
  });

  test('makes an empty draft area for no files, which no later upload gets into', async () => {
    const empty = await uploader.uploadFiles([], siteId);
    expect(await uploader.uploadFiles([choose('a.txt', 'a')], siteId)).not.toBe(empty);
    expect(draftFiles(empty)).toEqual([]);
  });

  test('goes on once the user has signed in again, whichever file showed that they have to', async () => {
    const [fileurl, filename] = await storeOwnFile();
    // The file of the site comes first, so here it is the first to meet the expired token.
    const files: CoreFileEntry[] = [{ fileurl, filename, filepath: '/' }, choose('new.txt', 'new')];
    server.control('expire', { userid: site.getUserId(), what: 'token' });
    await expect(uploader.uploadFiles(files, siteId)).rejects.toMatchObject({ kind: 'session' });

    // Gets a new token and stores it for the same site, which the second attempt then uses.
    const signInAgain = async () => {
      const fields = { ...DEMO_ACCOUNTS.learner, service: 'mobile_app' };
      const { token } = await TestBed.inject(CoreSiteClient).requestToken(server.address, fields);
      await TestBed.inject(CoreSitesProvider).updateSiteTokenBySiteId(siteId, token!);
      return true;
    };
    site.forgetInterruptions();
    const { SESSION_EXPIRED } = CoreEventsProvider;
    // The listener has to be in place before the next upload. It calls `signInAgain` only when the
    // event comes, so that upload still starts with the expired token.
    TestBed.inject(CoreEventsProvider).on(SESSION_EXPIRED, () => site.waitFor(SESSION_EXPIRED, signInAgain()), siteId);
    // The same entries are used again, so the failed attempt must have left the chosen file in its
    // place.
    expect(draftFiles(await uploader.uploadFiles(files, siteId))).toEqual([
      ['own.txt', 'text/plain', 'own'],
      ['new.txt', 'text/plain', 'new'],
    ]);
  });

  test('fails with the reason of the site, or because it is not reached', async () => {
    const program = choose('game.exe', 'program');
    await expect(uploader.uploadFiles([program], siteId)).rejects.toMatchObject({
      kind: 'refused',
      errorcode: 'filerefused',
      error: expect.stringContaining('game.exe'),
    });
    const gone = { fileurl: `${server.address}/pluginfile.php/1/nothing/1/a.txt`, filename: 'a.txt', filepath: '/' };
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'refused' });

    // Its answer must not be taken for the file.
    server.control('fail', { address: '/pluginfile.php/1/nothing/1/a.txt', kind: 'maintenance' });
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'maintenance' });
    server.control('fail', { address: '/pluginfile.php/1/nothing/1/a.txt', status: 200 });
    // The failure came with status 200, so the status alone does not prove that the file has
    // arrived.
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'unreachable' });

    server.reached = false;
    // Both directions are tried, as one file has to be fetched from the site and the other sent to
    // it.
    await expect(uploader.uploadFiles([gone], siteId)).rejects.toMatchObject({ kind: 'unreachable' });
    await expect(uploader.uploadFiles([program], siteId)).rejects.toMatchObject({ kind: 'unreachable' });
  });
});
