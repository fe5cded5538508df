/*
 * Follows files through the inbox of an app on a device in memory. Most tests write files straight
 * into an inbox, settle the answers to the dialogs in advance and run emptyInbox or sortInbox;
 * then they look at what is left in the inbox and in the site's folder. A restart stands for the
 * next start of the app, when postponed files are offered again. The last cases check the limits
 * of mayWait alone.
 */
import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { INBOX, inboxOf, mayWait } from '@platform/files/inbox';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { MemoryDevice } from '@testing/memory-device';
import { signIn } from '@testing/sign-in';
import { type TestApp, startApp } from '@testing/start-app';
import { CoreSharedFilesHelperProvider } from './sharedfiles-helper.service';
import { sharedFilesFeature } from './sharedfiles.feature';
import { CoreSharedFilesProvider } from './sharedfiles.service';

let app: TestApp;
let device: MemoryDevice;
let site: CoreSite;

const sharedFiles = () => TestBed.inject(CoreSharedFilesProvider);
const helper = () => TestBed.inject(CoreSharedFilesHelperProvider);
const listNames = async (mimetypes?: string[]) =>
  (await sharedFiles().getSiteSharedFiles(site.getId(), '', mimetypes)).map(({ name }) => name);
const listInbox = () => device.files.list(inboxOf(site.getId()));
/**
 * Builds folder and file in one: '0/frog.png' becomes a folder named by the time, '-000' and '0',
 * with frog.png in it. The time comes first because deleteOldFiles reads it with parseInt, and the
 * digit keeps files of the same millisecond in order.
 */
const shared = (file: string, minutesAgo = 0) => `${Date.now() - minutesAgo * 60 * 1000}-000${file}`;
const inInbox = (file: string, daysAgo = 0) => `${inboxOf(site.getId())}/${shared(file, daysAgo * 24 * 60)}`;
/** Answers each dialog as soon as it opens. Without an answer the user leaves it. */
function answerDialogs(...answers: string[]) {
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  // The helper waits for the first page before it touches the inbox, so emptyInbox would not end
  // without this.
  TestBed.inject(CoreInitDelegate).firstPageShown();
  return {
    failed: vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue(),
    stored: vi.spyOn(dialogs, 'showAlertTranslated').mockResolvedValue(),
    asked: vi.spyOn(dialogs, 'showChoice').mockImplementation(async (_title, _text, offered) => {
      // An answer goes to the dialog that offers its key, so 'save' and 'rename' can be given
      // together.
      const answer = answers.find((name) => name in offered);
      if (!answer) {
        throw new CoreError('cancelled', '');
      }
      return answer;
    }),
  };
}

beforeEach(async () => {
  app = await startApp([]);
  ({ device, site } = app);
});

test('a file that cannot be stored does not hold the others back, and is offered again at the next start', async () => {
  await device.files.write(inInbox('0/frog.png'), 'frog');
  await device.files.write(inInbox('1/notes.txt'), 'notes');
  const { failed, stored } = answerDialogs('save');
  const told = vi.fn();
  TestBed.inject(CoreEventsProvider).on(CoreEventsProvider.FILE_SHARED, told);
  // Only the first move fails, which is that of frog.png, as folders are taken in the order of
  // their names. The failure is shown and the loop goes on to notes.txt.
  vi.spyOn(device.files, 'move').mockRejectedValueOnce(new Error('The device is busy'));
  await helper().emptyInbox();
  expect([failed.mock.calls.length, stored.mock.calls.length]).toEqual([1, 1]);
  expect(told).toHaveBeenCalledExactlyOnceWith({ siteId: site.getId() });
  expect(await listNames()).toEqual(['notes.txt']);
  // frog.png is still in the inbox but postponed, so the inbox counts as empty until the restart.
  await expect(sharedFiles().checkIOSNewFiles()).rejects.toBeInstanceOf(CoreError);

  await app.restart();
  answerDialogs('save');
  await helper().emptyInbox();
  expect(await listNames()).toEqual(['frog.png', 'notes.txt']);
  expect(await listNames(['image/*'])).toEqual(['frog.png']);
  expect(await listInbox()).toEqual([]);
});

test.each([
  { answer: 'rename', files: { 'notes.txt': 'old', 'notes(1).txt': 'new' }, waits: 0 },
  { answer: 'replace', files: { 'notes.txt': 'new' }, waits: 0 },
  { answer: 'none', files: { 'notes.txt': 'old' }, waits: 1 },
])('a file whose name is taken: $answer', async ({ answer, files, waits }) => {
  const folder = sharedFiles().getSiteSharedFilesDirPath(site.getId());
  await device.files.write(`${folder}/notes.txt`, 'old');
  await device.files.write(inInbox('0/notes.txt'), 'new');
  // No dialog offers 'none', so the question about the name is cancelled, storing fails and the
  // file stays in the inbox.
  answerDialogs('save', answer);
  await helper().emptyInbox();
  const names = await listNames();
  const texts = names.map(async (name) => [name, await (await device.files.read(`${folder}/${name}`)).text()]);
  expect(Object.fromEntries(await Promise.all(texts))).toEqual(files);
  expect(await listInbox()).toHaveLength(waits);
});

test('nothing is stored before the user wants it, and what nobody answers for goes', async () => {
  // A wait of 31 days is past the limit of 30, so this file goes unasked; 29 days is within it,
  // and notes.txt waits with song.mp3. One question covers both, hence a single dialog and two
  // folders left.
  await device.files.write(inInbox('0/frog.png', 31), 'frog');
  await device.files.write(inInbox('1/notes.txt', 29), 'notes');
  await device.files.write(inInbox('0/song.mp3'), 'la');
  const left = answerDialogs();
  await helper().emptyInbox();
  expect(left.asked).toHaveBeenCalledOnce();
  expect(await listInbox()).toHaveLength(2);

  await app.restart();
  answerDialogs('delete');
  await helper().emptyInbox();
  expect(await listInbox()).toEqual([]);
  expect(await listNames()).toEqual([]);
});

test('what was shared is offered to who did it, or signs in soon after it', async () => {
  const sites = TestBed.inject(CoreSitesProvider);
  const offered = async () => {
    await sharedFiles().sortInbox();
    return (await sharedFiles().getInboxFiles()).map(({ name }) => name);
  };
  await device.files.write(inInbox('0/diary.txt'), 'Dear diary');
  await sites.logout();
  // The 16 and 14 minutes have to lie on either side of LONGEST_VISIT, the limit for files that
  // belong to no account yet, so that only notes.txt outlives sortInbox.
  await device.files.write(`${INBOX}/${shared('0/earlier.txt', 16)}`, 'of somebody else');
  await device.files.write(`${INBOX}/${shared('1/notes.txt', 14)}`, 'notes');
  expect(await offered()).toEqual(['notes.txt']);
  await signIn(app.server, DEMO_ACCOUNTS.teacher);
  // sortInbox has now moved notes.txt to the teacher's own inbox, which is why the first account
  // is offered only its diary.txt afterwards.
  expect(await offered()).toEqual(['notes.txt']);
  await sites.loadSite(site.getId());
  expect(await offered()).toEqual(['diary.txt']);
  expect(await device.files.list(INBOX)).toEqual([]);
});

test('whoever chooses an account without its password hears of no file, and its user does after that', async () => {
  app = await startApp([sharedFilesFeature]);
  ({ device, site } = app);
  const sites = TestBed.inject(CoreSitesProvider);
  const id = site.getId();
  const { asked } = answerDialogs();
  await device.files.write(inInbox('0/diary.txt'), 'Dear diary');
  await sites.setSiteLoggedOut(id, true);
  await sites.loadSite(id);
  expect(await sharedFiles().getInboxFiles()).toEqual([]);

  const { username, password } = DEMO_ACCOUNTS.learner;
  const { token } = await sites.getUserToken(app.server.address, username, password, 'mobile_app');
  await sites.updateSiteTokenBySiteId(id, token);
  await sites.updateSiteInfo(id);
  // The question comes from an event handler that the test does not await, so the check is
  // repeated until it holds.
  await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce());
});

// Number and size are limited apart: 101 files fail even without a byte, while 2 files fail
// through their size.
test.each([
  { count: 100, size: 1_000_000, fits: true },
  { count: 101, size: 0, fits: false },
  { count: 2, size: 2_000_000_000, fits: false },
])('$count files of $size bytes may wait: $fits', ({ count, size, fits }) => {
  expect(mayWait(Array(count).fill({ size }))).toBe(fits);
});
