/*
 * Checks how a student's work on an assignment travels between the device and a simulated site,
 * mainly while the network is gone, the site holds something newer or a page is still open. The
 * tests act through the real services or pages, then compare two sides: what the app reads back,
 * and the records kept in the server's state. Setting server.reached to false cuts the network,
 * and syncing after it is true again delivers what waited. The server, the site and the injector
 * are set up anew before each test, and the short helpers below depend on them.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileSources } from '@core/fileuploader/file-sources.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { getFileName } from '@core/services/file-entries';
import type { CoreDownloadableFile, CoreFileEntry } from '@core/services/files.records';
import { CoreScreens } from '@core/services/screens.service';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { LENA } from '@site/seed/course-plans';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { AddonModAssignHelperProvider } from './assign-helper.service';
import { assignFeature } from './assign.feature';
import type { AssignPluginData } from './assign.records';
import { AddonModAssignProvider } from './assign.service';
import { AddonModAssignViews } from './submission/submission-view.service';
import { AddonModAssignSubmissionFileComponent } from './submission-plugins/file';
import { AddonModAssignSubmissionFileHandler } from './submission-plugins/file.handler';
import { AddonModAssignSubmissionSync } from './submission/submission-sync.service';

const BIOLOGY = 2;
const [LETTER, MAP, FROGS, SILENCE] = [
  'A letter from the pond',
  'A map of our bank',
  'Why do frogs sing?',
  'Ten minutes of silence',
];

let server: TestSite;
let site: CoreSite;
/**
 * Starts the app again and hands back a new site object, so the caller has to assign it to the
 * shared variable that the helpers read.
 */
let restart: () => Promise<CoreSite>;

beforeEach(async () => {
  // The parentheses are needed: without them the opening brace would begin a block instead of an
  // assignment to the variables above.
  ({ server, site, restart } = await startApp([courseFeature, filepoolFeature, userFeature, assignFeature]));
  letUploadsThrough();
});

const moduleOf = (name: string) => server.state.records.modules.find((module) => module.name === name)!;
/**
 * The view is asked for by course module id, whereas the sync service and the site's records go by
 * the instance id of the assignment. The two must not be swapped.
 */
const read = (name: string) => TestBed.inject(AddonModAssignViews).read(BIOLOGY, moduleOf(name).id, site.getId());
const sync = () => TestBed.inject(AddonModAssignSubmissionSync);
/**
 * The file holds its own name as content, so a later look at the content shows whether the right
 * bytes arrived under the right name.
 */
const choose = (name: string) => TestBed.inject(CoreChosenFiles).keep(new File([name], name));
const write = (text: string): AssignPluginData => ({ onlinetext_editor: { text, format: 1 } });

/**
 * Goes on from the row that already waits on the device, if there is one, and otherwise makes one
 * from the submission. Only the keys given in data are replaced: saving files alone leaves a text
 * that was stored before as it is. The result is true when the site took the work, and false when
 * it stays on the device, be it for lack of a network or because it was refused.
 */
async function save(name: string, data: AssignPluginData): Promise<boolean> {
  const { assign, submission, stored } = await read(name);
  const row = stored ?? (await sync().makeRow(assign, submission, site.getId()));
  return sync().submit({ ...row, plugindata: { ...row.plugindata, ...data } }, site.getId());
}

/** On the site. */
const ownOf = (name: string) => {
  // An assignment can have several rows, for other users and for earlier attempts. The last one
  // that is Lena's, or that has no user because it belongs to a team, counts as the current one,
  // so this relies on newer attempts coming later in the records.
  const { instance } = moduleOf(name);
  const own = server.state.records.assignmentSubmissions.filter((other) => other.instance === instance);
  return own.findLast(({ userid }) => userid === LENA || !userid)!;
};
/**
 * Gives pairs of name and decoded content for the current attempt only, because the files are
 * matched by the id of the row that ownOf finds.
 */
const filesOf = (name: string) =>
  server.state.records.files
    .filter(({ area, itemid }) => area === 'submission_files' && itemid === ownOf(name).id)
    .map(({ filename, content }) => [filename, new TextDecoder().decode(content)]);
/**
 * Gives one list for each plugin, with its text first and the names of its files after it. A text
 * part without files becomes ['Dear aunt'], and a part with one file but no text becomes ['',
 * 'larva.txt'].
 */
const partsOf = async (name: string) => {
  const { submission } = await read(name);
  const provider = TestBed.inject(AddonModAssignProvider);
  return submission.plugins.map((plugin) => [
    provider.getSubmissionPluginText(plugin),
    ...provider.getSubmissionPluginAttachments(plugin).map(getFileName),
  ]);
};

test('work with files waits on the device, can be changed there, and arrives as it was', async () => {
  await save(LETTER, { ...write('Dear family'), files_filemanager: [choose('larva.txt')] });
  // Read once more while the site still answers, so that the view without a network below already
  // knows the file that was just saved.
  await read(LETTER);
  server.reached = false;
  // This entry describes a file on the site, not one chosen on the device. Saving it together with
  // a new file checks that both kinds survive in one stored row.
  const [onSite] = (await read(LETTER)).submission.plugins[1].fileareas[0].files;
  expect(await save(LETTER, { ...write('Dear aunt'), files_filemanager: [onSite, choose('pond.txt')] })).toBe(false);

  // After the restart nothing is left in memory, so what is read next must come from the storage
  // of the device.
  site = await restart();
  expect(await partsOf(LETTER)).toEqual([['Dear aunt'], ['', 'larva.txt', 'pond.txt'], ['']]);
  expect((await read(LETTER)).state).toMatchObject({ canEdit: true, canSubmit: true });

  server.reached = true;
  expect(await sync().syncStored(moduleOf(LETTER).instance)).toBe(true);
  expect(ownOf(LETTER)).toMatchObject({ status: 'draft', texts: { onlinetext: 'Dear aunt' } });
  // The content is compared as well as the name: larva.txt went to the site, back into an offline
  // row and to the site again, and must still hold its own bytes.
  expect(filesOf(LETTER)).toEqual([
    ['larva.txt', 'larva.txt'],
    ['pond.txt', 'pond.txt'],
  ]);
});

test('a file that is saved again with others stays current on the device, but not one that takes its name', async () => {
  const filepool = TestBed.inject(CoreFilepoolProvider);
  const saveLater = async (...files: CoreFileEntry[]) => {
    // Moves the clock by a minute so that two saves never share a modification time. Otherwise a
    // file that was wrongly taken for current could not be told from one that is.
    server.state.clockMoved += 60;
    await save(LETTER, { files_filemanager: files });
    const [first] = (await read(LETTER)).submission.plugins[1].fileareas[0].files as CoreDownloadableFile[];
    // The state is asked for with the time that the site gives the file now, which is what decides
    // whether the downloaded copy still counts.
    return [first, await filepool.getFileState(site.getId(), first.fileurl, first.timemodified)] as const;
  };
  const [larva] = await saveLater(choose('larva.txt'));
  // Only the first version is downloaded. The two states below both speak of this one copy.
  await filepool.downloadUrl(site.getId(), larva.fileurl, false, 'assign', 1, larva.timemodified);
  const [again, state] = await saveLater(larva, choose('pond.txt'));
  expect([again.fileurl, state]).toEqual([larva.fileurl, 'downloaded']);
  // The newly chosen file takes over the name and so the address of the old one. Its bytes are the
  // same here, so the stale state has to come from the file being another one, not from a
  // comparison of content.
  const [other, otherState] = await saveLater(choose('larva.txt'), again);
  expect([other.fileurl, otherState]).toEqual([larva.fileurl, 'stale']);
});

test('a draft that is handed in without a network keeps its files', async () => {
  await save(LETTER, { ...write('Dear family'), files_filemanager: [choose('larva.txt')] });
  // Both are read before the network goes, and the same objects are then handed in.
  const { assign, submission } = await read(LETTER);
  server.reached = false;
  await sync().submitForGrading(assign, submission, true, site.getId());
  // The hand-in is still waiting on the device, yet the view already counts it, so the user is not
  // offered to hand in a second time.
  expect((await read(LETTER)).state.canSubmit).toBe(false);
  server.reached = true;
  await sync().syncStored(assign.id);
  expect(ownOf(LETTER)).toMatchObject({ status: 'submitted', texts: { onlinetext: 'Dear family' } });
  expect(filesOf(LETTER)).toHaveLength(1);
});

test('who hands in while the save is on its way hands in what was saved', async () => {
  // Read before anything was saved, so this submission is still empty when it is handed in further
  // down. The text expected at the end can only come from the save.
  const { assign, submission } = await read(LETTER);
  server.reached = false;
  await save(LETTER, { ...write('Dear family'), files_filemanager: [choose('larva.txt')] });
  server.reached = true;
  // Slows the save down, which leaves time to hand in while it is still under way.
  server.control('delay', { function: 'mod_assign_save_submission', milliseconds: 200 });
  // Not awaited on purpose: the hand-in has to overlap with this sync. The promise is awaited
  // further down, before the records are compared.
  const saving = sync().syncAll(site.getId());
  // Without this wait the hand-in could start before the sync has sent the save, and the test
  // would no longer cover the overlap.
  await vi.waitFor(() => expect(server.control('calls', { function: 'mod_assign_save_submission' })).toHaveLength(1));
  await sync().submitForGrading(assign, submission, true, site.getId());
  await saving;
  expect(ownOf(LETTER)).toMatchObject({ status: 'submitted', texts: { onlinetext: 'Dear family' } });
  // Exactly one file and an empty list of stored rows: the save was neither sent twice nor left
  // behind.
  expect([filesOf(LETTER).length, await sync().getStored(assign.id)]).toEqual([1, []]);
});

test.each([
  ['alone', LETTER, 'submitted'],
  ['with a team that still has to', MAP, 'draft'],
])('who has handed in on another device meanwhile, %s, hears of no failure', async (_, name, status) => {
  await save(name, write('Dear family'));
  const { assign, submission } = await read(name);
  server.reached = false;
  await sync().submitForGrading(assign, submission, true, site.getId());
  // Starts with nobody having handed in, so that the call below is the only one that counts for
  // the team.
  ownOf(name).submitters = [];
  const args = { assignmentid: assign.id, submissionstatement: true };
  // Hands in on the site directly, past the app, as another device would. The app still holds its
  // own hand-in and learns of this only when it syncs. For the team the status stays draft,
  // because the other members are missing.
  server.control('act', { userid: LENA, function: 'mod_assign_submit_submission', args });
  server.reached = true;
  await sync().syncAll(site.getId());
  expect([ownOf(name).status, await sync().getStored(assign.id)]).toEqual([status, []]);
});

test('what was written for an older version waits beside the newer one until the user has chosen', async () => {
  // Gives the device the version that the text below is based on. The change on the site must come
  // after it to count as newer.
  await read(MAP);
  server.reached = false;
  await save(MAP, write('Reeds: 15.'));
  // Changes the record behind the app's back, with a new time as well as a new text.
  Object.assign(ownOf(MAP), { texts: { onlinetext: 'Reeds: 16.' }, timemodified: server.state.now() });
  server.reached = true;
  await sync().syncAll(site.getId());
  // The view shows the site's version, not the waiting one. The empty objects leave open what the
  // other two parts hold.
  expect(await partsOf(MAP)).toMatchObject([['Reeds: 16.'], {}, {}]);
  expect((await read(MAP)).state).toMatchObject({ canEdit: false, canSubmit: false });
  const [mine] = await sync().getRefused(moduleOf(MAP).instance);
  expect(mine).toMatchObject({ isReplaced: true, text: 'Reeds: 15.' });
  // Choosing the own text overwrites the newer one on the site: 16 becomes 15 again, and editing
  // is possible once more.
  await mine.sendAgain();
  expect(ownOf(MAP).texts).toEqual({ onlinetext: 'Reeds: 15.' });
  expect((await read(MAP)).state.canEdit).toBe(true);
});

test('a file that the team has removed meanwhile belongs to an older version', async () => {
  await save(MAP, { files_filemanager: [choose('reeds.txt'), choose('stones.txt')] });
  // Kept from before the removal, so the next save names a file that the site no longer has.
  const [reeds] = (await read(MAP)).submission.plugins[1].fileareas[0].files;
  const { id, timemodified } = ownOf(MAP);
  const { records } = server.state;
  records.files = records.files.filter(({ itemid, filename }) => itemid !== id || filename !== 'reeds.txt');
  // One second more is enough to make the site's version newer than the one the device has read.
  ownOf(MAP).timemodified = timemodified + 1;
  // The network is there this time. False means that the row was refused and kept.
  expect(await save(MAP, { files_filemanager: [reeds, choose('frogs.txt')] })).toBe(false);
  expect(await partsOf(MAP)).toMatchObject([{}, ['', 'stones.txt'], {}]);
  const [mine] = await sync().getRefused(moduleOf(MAP).instance);
  // The entry from the site carries its name as filename, the one chosen on the device as name, so
  // the list shows that both kinds were kept.
  expect(mine).toMatchObject({ isReplaced: true, files: [{ filename: 'reeds.txt' }, { name: 'frogs.txt' }] });
  await mine.sendAgain();
  const reason = 'core.fileuploader.filenotread';
  // Sending again settles the question of versions, but reeds.txt can no longer be fetched. The
  // row therefore stays refused, now with a reason and no longer as replaced.
  expect(await sync().getRefused(moduleOf(MAP).instance)).toMatchObject([{ isReplaced: false, reason }]);
});

test('the same words from the team are no newer version', async () => {
  await read(MAP);
  server.reached = false;
  await save(MAP, write('Reeds: 15.'));
  // Only the time is newer, while the text equals the waiting one. A check by time alone would
  // refuse the row here, though there is nothing to choose between.
  Object.assign(ownOf(MAP), { texts: { onlinetext: 'Reeds: 15.' }, timemodified: server.state.now() });
  server.reached = true;
  await sync().syncAll(site.getId());
  expect([ownOf(MAP).texts, await sync().getStored(moduleOf(MAP).instance)]).toEqual([
    { onlinetext: 'Reeds: 15.' },
    [],
  ]);
});

test('where each save hands in, the work of a team waits for its other members only', async () => {
  const { instance } = moduleOf(MAP);
  // Without drafts there is no separate step for handing in, so the save itself has to count as
  // Lena's hand-in.
  server.state.records.assignments.find((own) => own.instance === instance)!.settings.submissiondrafts = false;
  ownOf(MAP).submitters = [];
  expect(await save(MAP, write('Reeds: 15.'))).toBe(true);
  expect(await sync().getStored(instance)).toEqual([]);
  // The status remains draft although Lena has handed in, and nothing may keep waiting on the
  // device for that reason.
  expect(ownOf(MAP)).toMatchObject({ status: 'draft', submitters: [LENA] });
});

test('a save whose answer was lost is no other work', async () => {
  await read(LETTER);
  // The site carries out the save and only its answer is lost. The app has to assume a failure,
  // while the site already holds the work with a newer time.
  server.control('drop', { function: 'mod_assign_save_submission', when: 'after', times: 2 });
  expect(await save(LETTER, { ...write('Dear family'), files_filemanager: [choose('larva.txt')] })).toBe(false);
  await sync().syncAll(site.getId());
  // The app must recognise its own work on the site. Otherwise the row would be refused as older,
  // or the file would be there twice.
  expect([filesOf(LETTER).length, await sync().getStored(moduleOf(LETTER).instance)]).toEqual([1, []]);
});

test.each([
  [true, 'draft'],
  [false, 'reopened'],
])('a new attempt can begin as a copy, which only its user hands in (drafts: %s)', async (submissiondrafts, status) => {
  const { instance } = moduleOf(FROGS);
  server.state.records.assignments.find((own) => own.instance === instance)!.settings.submissiondrafts =
    submissiondrafts;
  const { assign, submission, previous } = await read(FROGS);
  // This is the record itself, not a copy, so the last check of the test would notice if the
  // earlier attempt had been changed.
  const [before] = server.state.records.assignmentSubmissions.filter((own) => own.instance === instance);
  await TestBed.inject(AddonModAssignHelperProvider).copyPreviousAttempt(assign, submission, previous!, site.getId());
  // Copying alone must not hand anything in, even where each save does so. In that case the new
  // attempt is merely reopened until its user saves.
  expect(ownOf(FROGS)).toMatchObject({ attemptnumber: 2, status });
  // They wait in the form.
  const typed = await sync().getDrafts(instance);
  await Promise.all(typed.map((row) => sync().submit(row)));
  expect(ownOf(FROGS).texts).toEqual(before.texts);
  expect(filesOf(FROGS).map(([name]) => name)).toEqual(['Frog.pdf']);
  expect(before).toMatchObject({ attemptnumber: 1, status: 'submitted' });
});

test('a new attempt that was begun is edited', async () => {
  const { assign, submission } = await read(FROGS);
  const row = await sync().makeRow(assign, submission, site.getId());
  // Keeps the row as something typed, without sending it. The page has to find it and offer to go
  // on, instead of offering another attempt.
  await sync().store.keepDraft({ ...row, plugindata: write('They call') });
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModAssignIndexPage', {
    module: moduleOf(FROGS),
    courseId: BIOLOGY,
  });
  await vi.waitFor(() => expect(element.textContent).toContain('addon.mod_assign.editsubmission'));
  expect(element.textContent).not.toContain('addon.mod_assign.addnewattempt');
});

test('a part that the app does not know shows what it holds, and keeps the work from being edited', async () => {
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  const module = moduleOf(SILENCE);
  await fixture.componentInstance.nav.setRoot('AddonModAssignIndexPage', { module, courseId: BIOLOGY });
  // The file of the unknown part is still listed, so the user can see the work even though the
  // button for editing is missing.
  await vi.waitFor(() => expect(element.textContent).toContain('Minute four.wav'));
  expect(element.textContent).toContain('addon.mod_assign.submissionnotsupported');
  expect(element.textContent).toContain('addon.mod_assign.erroreditpluginsnotsupported');
  expect(element.textContent).not.toContain('addon.mod_assign.editsubmission');
});

test('a downloaded assignment shows everything without a network', async () => {
  const module = { ...moduleOf(FROGS), uservisible: true };
  const prefetch = TestBed.inject(CoreCourseModulePrefetchDelegate);
  await prefetch.whenLoaded('mod_assign');
  // Has to be complete before the network goes: the names of the user and the grader and the
  // feedback are expected from the device afterwards.
  await prefetch.prefetchModule(module, BIOLOGY, true);
  server.reached = false;
  const view = await read(FROGS);
  expect(view).toMatchObject({ user: { fullname: 'Lena Hoffmann' }, grader: { fullname: 'Marta Lindqvist' } });
  expect(view.feedback?.plugins).toHaveLength(3);
});

test('what was typed can be reached though the assignment was closed meanwhile', async () => {
  const { assign, submission } = await read(LETTER);
  const row = await sync().makeRow(assign, submission, site.getId());
  await sync().store.keepDraft({ ...row, plugindata: write('Dear family') });
  const { settings } = server.state.records.assignments.find(({ instance }) => instance === assign.id)!;
  // A moment far in the past, so the assignment is closed at once.
  Object.assign(settings, { cutoffdate: 1 });
  // Drops the stored answers, so that the next read asks the site and learns of the new date.
  await TestBed.inject(AddonModAssignProvider).invalidateAllSubmissionData(assign.id);
  const view = await read(LETTER);
  // The site itself says no to editing, but the view still allows it because a draft is waiting.
  // Handing in stays closed.
  expect([view.lastAttempt?.canedit, view.state.canEdit, view.state.canSubmit]).toEqual([false, true, false]);
});

test('a draft keeps its files while the part of the form that shows them is still being loaded', async () => {
  const { assign, submission } = await read(LETTER);
  const row = await sync().makeRow(assign, submission, site.getId());
  const plugindata = { ...write('Dear family'), files_filemanager: [choose('larva.txt')] };
  await sync().store.keepDraft({ ...row, plugindata });
  let arrive!: () => void;
  const getComponent = vi.spyOn(AddonModAssignSubmissionFileHandler.prototype, 'getComponent');
  // The loader gives a promise that stays open until arrive is called. That function exists only
  // once the form has asked for the component, so it must not be called earlier.
  getComponent.mockReturnValue(
    () => new Promise((resolve) => (arrive = () => resolve(AddonModAssignSubmissionFileComponent))),
  );
  // Only watches: the real method still runs, and the draft is really written.
  const keep = vi.spyOn(sync().store, 'keepTyped');
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModAssignEditPage', {
    moduleId: moduleOf(LETTER).id,
    courseId: BIOLOGY,
  });
  // Counts the calls first and then waits for one more, so that the draft is read after this input
  // was kept and not after an earlier one.
  const areKept = async () => {
    const known = keep.mock.calls.length;
    document.dispatchEvent(new Event('input'));
    await vi.waitFor(() => expect(keep.mock.calls.length).toBeGreaterThan(known));
    const [draft] = await sync().getDrafts(assign.id, site.getId());
    expect(draft.plugindata.files_filemanager).toHaveLength(1);
  };
  // The text field is there while the part for the files is still missing. Keeping the input now
  // must not store an empty list of files.
  await vi.waitFor(() => expect(element.querySelector('[name=onlinetext_editor_text]')).toBeTruthy());
  await areKept();
  arrive();
  await vi.waitFor(() => expect(element.textContent).toContain('larva.txt'));
  // The spy sits on the prototype, which outlives the injector of this test, so the real loader is
  // put back.
  getComponent.mockRestore();
});

test('a page that was left open past the end of its assignment offers no form, and then says how late it is', async () => {
  const DAY = 24 * 60 * 60;
  const { instance } = moduleOf(LETTER);
  const { settings } = server.state.records.assignments.find((own) => own.instance === instance)!;
  // The end lies one day ahead when the page opens. The clock later moves by two days, which makes
  // the work one day late while the page still shows its button.
  const end = server.state.now() + DAY;
  Object.assign(settings, { duedate: end, cutoffdate: end });
  // Replaces the alert with one that is closed at once, so the click can run to its end.
  const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertTranslated').mockResolvedValue();
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModAssignIndexPage', {
    module: moduleOf(LETTER),
    courseId: BIOLOGY,
  });
  const findButton = () => element.querySelector<HTMLElement>('addon-mod-assign-submission .core-actions ion-button');
  await vi.waitFor(() => expect(findButton()).toBeTruthy());
  server.state.clockMoved += 2 * DAY;
  findButton()!.click();
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith('core.notice', 'addon.mod_assign.submissionnoteditable'));
  await vi.waitFor(() => expect(element.textContent).toContain('addon.mod_assign.overdue'));
  expect(findButton()).toBeNull();
  expect(element.querySelector('form')).toBeNull();
});

test('nobody hands in what they have begun to change under another tab of the menu', async () => {
  await save(LETTER, write('Dear family'));
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  const module = moduleOf(LETTER);
  await nav.setRoot('AddonModAssignIndexPage', { module, courseId: BIOLOGY });
  const findForm = () => (fixture.nativeElement as HTMLElement).querySelector('form.submit');
  await vi.waitFor(() => expect(findForm()).toBeTruthy());
  // Stands for a change to another tab: the page stays alive but is not the active one while the
  // draft is written.
  nav.active.set(false);
  await fixture.whenStable();
  const { assign, submission } = await read(LETTER);
  const row = await sync().makeRow(assign, submission, site.getId());
  await sync().store.keepDraft({ ...row, plugindata: write('Dear aunt') });
  nav.active.set(true);
  // The page showed the form for handing in before. It must look again on becoming active, or the
  // user would hand in the saved text and not the one begun since.
  await vi.waitFor(() => expect(findForm()).toBeNull());
});

test('work that the site would not take stays in the form', async () => {
  const { assign, submission } = await read(LETTER);
  const helper = TestBed.inject(AddonModAssignHelperProvider);
  const check = (text: string) => helper.checkSubmission(assign, helper.replaceContent(submission, write(text)));
  // Each repeat adds one word, so 150 words pass and 151 do not: the limit itself is still
  // allowed, and the tags do not count.
  await expect(check('<p>wet </p>'.repeat(150))).resolves.toBeUndefined();
  await expect(check('<p>wet </p>'.repeat(151))).rejects.toMatchObject({ kind: 'local' });
  await expect(check('')).rejects.toMatchObject({ error: 'addon.mod_assign.nothingsubmitted' });
});

describe('while the user chooses a file', () => {
  /** The form, with the dialog of the system open. */
  async function open() {
    const fixture = TestBed.createComponent(CorePageStack);
    const element: HTMLElement = fixture.nativeElement;
    const { id: moduleId, instance } = moduleOf(LETTER);
    // Set up before the page opens, so that the call made by the page is recorded. The function it
    // passed as second argument is later used to renew the page.
    const read = vi.spyOn(TestBed.inject(CoreScreens), 'read');
    await fixture.componentInstance.nav.setRoot('AddonModAssignEditPage', { moduleId, courseId: BIOLOGY });
    let choose!: (file: File) => void;
    // Stays open until the test chooses a file, just as the dialog would.
    const choice = new Promise<File>((resolve) => (choose = resolve));
    const take = vi.spyOn(TestBed.inject(CoreFileSources), 'takeFile').mockReturnValue(choice);
    const findButton = () => element.querySelector<HTMLElement>('core-attachments > ion-button');
    await vi.waitFor(() => expect(findButton()).toBeTruthy());
    findButton()!.click();
    expect(take).toHaveBeenCalledOnce();
    return {
      fixture,
      element,
      instance,
      renew: read.mock.lastCall![1],
      choose: () => choose(new File(['…'], 'larva.txt')),
    };
  }

  test('a newer answer of the site does not take the form away from it', async () => {
    const { element, renew, choose } = await open();
    // Started without waiting, because the choice is still open. The pause after it gives the
    // newer answer time to reach the page.
    void renew();
    await new Promise((resolve) => setTimeout(resolve, 100));
    choose();
    await vi.waitFor(() => expect(element.textContent).toContain('larva.txt'));
  });

  test('another account opens: the file waits in the form that asked for it', async () => {
    const { fixture, instance, choose } = await open();
    await TestBed.inject(CoreSitesProvider).logout();
    await signIn(server, DEMO_ACCOUNTS.teacher);
    // The page is gone before the file arrives, so the file can only be kept by way of the stored
    // draft.
    fixture.destroy();
    choose();
    // The variable still holds the first account's site, since signing in does not assign it. The
    // file has to lie in that account's folder, not in the one of the teacher.
    const folder = expect.stringContaining(site.getId());
    await vi.waitFor(async () => {
      const [typed] = await sync().getDrafts(instance, site.getId());
      expect(typed?.plugindata.files_filemanager).toMatchObject([{ name: 'larva.txt', fullPath: folder }]);
    });
  });
});

test('pages that show the progress in the course hear of work that was handed in', async () => {
  const heard = vi.fn();
  // The result is not used: injecting is enough to have the provider created before anything
  // happens.
  TestBed.inject(CoreCourseProvider);
  TestBed.inject(CoreEventsProvider).on(CoreCourseProvider.COMPLETION_CHANGED, heard);
  await read(LETTER);
  server.reached = false;
  await save(LETTER, write('<p>Hello.</p>'));
  // Work that only waits on the device must not be announced yet. The event belongs to the sync
  // that delivers it.
  expect(heard).not.toHaveBeenCalled();
  server.reached = true;
  await sync().syncAll(site.getId());
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith({ courseId: BIOLOGY, siteId: site.getId() }));
});
