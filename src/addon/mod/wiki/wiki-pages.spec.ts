/*
 * Tests the wiki's pages in a started app with its test server, through a `CorePageStack`.
 * `beforeEach` makes app and stack anew; `nav()` and `seen()` read `fixture` on each call, so a
 * test that restarts the app must assign a new one before it goes on. Tests steer the server
 * through `control` and `reached`, navigate, and then wait for text, calls or the stack to settle.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { userFeature } from '@core/user/user.feature';
import { TABS } from '@platform/entrance';
import { TabOwner } from '@platform/tab-owner';
import { SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { AddonModWikiSyncProvider } from './wiki-sync.service';
import { wikiFeature } from './wiki.feature';
import { AddonModWikiProvider } from './wiki.service';

const BIOLOGY = 2;
const MINUTE = 60 * 1000;
const PLACE = { groupid: 0, userid: 0, subwikiid: 0, courseid: BIOLOGY, caneditpage: true };

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(async () => {
  // Only intervals are faked: tests can skip minutes of lock renewal, while `setTimeout` keeps
  // real time. `shouldAdvanceTime` lets the fake clock run along with the real one.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  app = await startApp([courseFeature, filepoolFeature, userFeature, wikiFeature]);
  fixture = TestBed.createComponent(CorePageStack);
});

const nav = () => fixture.componentInstance.nav;
const seen = () => (fixture.nativeElement as HTMLElement).textContent;
const callsOf = (name: 'mod_wiki_get_page' | 'mod_wiki_update_page_lock') =>
  (app.server.control('calls', { function: name }) as unknown as unknown[]).length;
const findModule = async () => {
  const { id } = app.server.state.records.modules.find(({ name }) => name === 'Our pond book')!;
  return TestBed.inject(CoreCourseProvider).getModule(id, BIOLOGY);
};

test('the lock is renewed every minute while the form is open, and the user hears when somebody else has it', async () => {
  const { id: pageId } = app.server.state.records.wikiPages.find(({ title }) => title === 'Common frog')!;
  await nav().setRoot('AddonModWikiIndexPage', { module: await findModule(), courseId: BIOLOGY });
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, pageId, section: 'What it eats' });
  await vi.waitFor(() => expect(seen()).toContain('core.content'));
  await vi.advanceTimersByTimeAsync(3 * MINUTE);
  // Three minutes give exactly 3 calls, so the first renewal comes a minute after the form opens
  // and not at once.
  await vi.waitFor(() => expect(callsOf('mod_wiki_update_page_lock')).toBe(3));

  app.server.control('clock', { seconds: 301 });
  // Another user now takes the page for editing, so the fourth renewal is the one that finds the
  // lock gone.
  app.server.control('act', { userid: SAMIR, function: 'mod_wiki_start_page_edit', args: { pageid: pageId } });
  await vi.advanceTimersByTimeAsync(MINUTE);
  await vi.waitFor(() => expect(seen()).toContain('addon.mod_wiki.locklost'));

  await nav().pop();
  // The count stays at 3 + 1 = 4; an interval that outlived the form could add up to three more in
  // this time.
  await vi.advanceTimersByTimeAsync(3 * MINUTE);
  expect(callsOf('mod_wiki_update_page_lock')).toBe(4);
});

test('a form behind another tab keeps nobody from writing', async () => {
  const { id: pageId } = app.server.state.records.wikiPages.find(({ title }) => title === 'Common frog')!;
  await nav().setRoot('AddonModWikiEditPage', { courseId: BIOLOGY, pageId });
  await vi.waitFor(() => expect(seen()).toContain('core.content'));
  // A channel does not deliver to the object that posted, but it does to others of the same name
  // in this window, so a new one can play the other tab.
  new BroadcastChannel(TABS).postMessage({ type: 'hand over' });
  // The app must have given up its place before the minutes pass, or a renewal could still go out
  // and spoil the 0.
  await vi.waitFor(() => expect(TestBed.inject(TabOwner).state()).toBe('elsewhere'));
  await vi.advanceTimersByTimeAsync(3 * MINUTE);
  expect(callsOf('mod_wiki_update_page_lock')).toBe(0);
});

test('the house leads to the first page of its own wiki, whichever others are open', async () => {
  const module = await findModule();
  // Only the `id` differs, so nothing but the module's `id` can tell the two wikis apart.
  const other = { ...module, id: module.id + 1 };
  await nav().setRoot('AddonModWikiIndexPage', { module: other, courseId: BIOLOGY });
  await nav().push('AddonModWikiIndexPage', { module, courseId: BIOLOGY, pageTitle: 'Common frog' });
  const house = () => (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>('core-icon[name=home]');
  await vi.waitFor(() => expect(house()).toBeTruthy());
  house()!.click();
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(3));
  expect(nav().top()!.params).toMatchObject({ module: { id: module.id } });
});

test('the house leads to the first page, and not back to the map from which the user came', async () => {
  const module = await findModule();
  await nav().setRoot('AddonModWikiIndexPage', { module, courseId: BIOLOGY, action: 'map' });
  await vi.waitFor(() => expect(seen()).toContain('Common frog'));
  await nav().push('AddonModWikiIndexPage', { module, courseId: BIOLOGY, pageTitle: 'Common frog' });
  // The map at the root can still be in the DOM, so the last match is taken, and anew on each call
  // because the house changes the stack.
  const page = () => [...(fixture.nativeElement as HTMLElement).querySelectorAll('page-addon-mod-wiki-index')].at(-1)!;
  const house = () => page().querySelector<HTMLElement>('core-icon[name=home]');
  await vi.waitFor(() => expect(house()).toBeTruthy());
  house()!.click();
  await vi.waitFor(() => expect(nav().top()!.params['pageTitle']).toBeFalsy());
  // The map was opened without a `pageTitle` too, so the check above would also pass there; the
  // selected tab shows that the page was reached.
  await vi.waitFor(() => expect(page().querySelector('[aria-selected=true]')!.textContent).toContain('viewpage'));
});

test('a new page that nobody has touched is left without a question', async () => {
  // It would answer yes, so `pop` could succeed even after a question; the last line is what
  // proves that none was asked.
  const confirmLeaving = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmLeaving').mockResolvedValue(true);
  const module = await findModule();
  await nav().setRoot('AddonModWikiIndexPage', { module, courseId: BIOLOGY });
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance, pageTitle: 'Toads' });
  await vi.waitFor(() => expect(seen()).toContain('core.content'));
  expect(await nav().pop()).toBe(true);
  expect(confirmLeaving).not.toHaveBeenCalled();
});

test('a page that waits on the device turns into that of the site while it is open, and the screen reads that once', async () => {
  const module = await findModule();
  const sync = TestBed.inject(AddonModWikiSyncProvider);
  const row = {
    ...PLACE,
    wikiid: module.instance,
    name: module.name,
    pageid: 0,
    section: '',
    version: 0,
    timecreated: 1,
  };
  const params = { module, courseId: BIOLOGY, groupId: 0, userId: 0, pageTitle: 'Toads' };
  await nav().setRoot('AddonModWikiIndexPage', params);
  await vi.waitFor(() => expect(seen()).toContain('addon.mod_wiki.nocontent'));
  app.server.reached = false;
  await sync.submit({ ...row, title: 'Toads', content: '<p>See [[Common frog]].</p>' });
  await nav().setRoot('AddonModWikiIndexPage', params);
  // Raw double brackets mark the text kept on the device; the site's own reads `See Common frog.`,
  // so the two can be told apart.
  await vi.waitFor(() => expect(seen()).toContain('See [[Common frog]].'));

  // Pages that were read before still link to the form of a new one.
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance, pageTitle: 'toads' });
  const form = () => (fixture.nativeElement as HTMLElement).querySelector('page-addon-mod-wiki-edit');
  // `toads` differs from the stored `Toads` in case alone, and the form still finds the waiting
  // text.
  await vi.waitFor(() => expect(form()?.textContent).toContain('See [[Common frog]].'));
  await nav().setRoot('AddonModWikiIndexPage', params);
  await vi.waitFor(() => expect(form()).toBeNull());

  app.server.reached = true;
  // Cleared so that the 2 below counts only what follows: one reading by the synchronisation and
  // one by the screen.
  app.server.control('calls', { clear: true });
  await sync.syncAll(app.site.getId());
  await vi.waitFor(() => expect(seen()).toContain('See Common frog.'));
  await vi.advanceTimersByTimeAsync(MINUTE);
  // The synchronisation reads it, too.
  expect(callsOf('mod_wiki_get_page')).toBe(2);

  // "Edit" was tapped just before.
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertTranslated').mockResolvedValue();
  // `timeCreated: 1` names the row that was just sent, so the form has nothing to open: it tells
  // the user and leaves, which brings the stack back to 1.
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance, timeCreated: 1 });
  await vi.waitFor(() => expect(nav().pages()).toHaveLength(1));
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('core.notice', 'core.contenteditingsynced');
});

test('a form opens with the new page that was typed last, and whoever goes back while it is sent stays there', async () => {
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(dialogs, 'isRichTextEditorEnabled').mockResolvedValue(false);
  vi.spyOn(dialogs, 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const module = await findModule();
  const sync = TestBed.inject(AddonModWikiSyncProvider);
  const page = { ...PLACE, wikiid: module.instance, name: module.name, pageid: 0, section: '', version: 0 };
  // The draft typed last has `timecreated` 1 and not 2, so the form must go by the order of
  // typing: `Tree frogs`, not `Eels`.
  for (const [timecreated, title] of [[1, 'Toads'] as const, [2, 'Eels'] as const, [1, 'Tree frogs'] as const]) {
    await sync.store.keepDraft({ ...page, timecreated, title, content: '' });
  }
  await nav().setRoot('AddonModWikiIndexPage', { module, courseId: BIOLOGY });
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance });
  const field = () => (fixture.nativeElement as HTMLElement).querySelector<HTMLInputElement>('input[name=title]');
  await vi.waitFor(() => expect(field()?.value).toBe('Tree frogs'));

  const tell = vi.spyOn(dialogs, 'showToast');
  // The delay keeps the request open long enough to go back between its arrival and its answer.
  app.server.control('delay', { function: 'mod_wiki_add_page', milliseconds: 200 });
  (fixture.nativeElement as HTMLElement)
    .querySelector<HTMLElement>('page-addon-mod-wiki-edit ion-button[end]')!
    .click();
  await vi.waitFor(() => expect(app.server.control('calls', { function: 'mod_wiki_add_page' })).toHaveLength(1));
  await nav().pop();
  await vi.waitFor(() => expect(tell).toHaveBeenCalled());
  // A navigation that follows the toast gets 50 real milliseconds to happen, otherwise the check
  // could pass too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(nav().pages()).toHaveLength(1);
});

test('a new page with another title than proposed is there after a reload', async () => {
  const module = await findModule();
  const field = () => (fixture.nativeElement as HTMLElement).querySelector<HTMLInputElement>('input[name=title]');
  await nav().setRoot('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance, pageTitle: 'Toads' });
  await vi.waitFor(() => expect(field()?.value).toBe('Toads'));
  // The blank at the end is part of the test: the draft must come back trimmed, as `Tree frogs`.
  field()!.value = 'Tree frogs ';
  // Setting `value` from code fires no event, so the form would not hear of the change.
  field()!.dispatchEvent(new Event('input', { bubbles: true }));
  const readDrafts = () => TestBed.inject(AddonModWikiSyncProvider).getDrafts(module.instance);
  await vi.waitFor(async () => expect(await readDrafts()).toMatchObject([{ title: 'Tree frogs' }]));
  // Taken from the stack and not from the first `setRoot`, since the form may have changed its
  // parameters, and read before the restart replaces that stack.
  const { name, params } = nav().top()!;

  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await nav().setRoot(name, { ...params });
  await vi.waitFor(() => expect(field()?.value).toBe('Tree frogs'));
});

test('a new page that the site has cannot be written on as a draft, though its wiki was not read since', async () => {
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertTranslated').mockResolvedValue();
  const module = await findModule();
  const sync = TestBed.inject(AddonModWikiSyncProvider);
  // The cast gets past the type of `sync`; with `read` failing, the form cannot learn from it that
  // the page has reached the site.
  vi.spyOn(sync as unknown as { read: () => Promise<unknown> }, 'read').mockRejectedValue(new Error('No network'));
  const page = { ...PLACE, wikiid: module.instance, name: module.name, pageid: 0, section: '', version: 0 };
  await sync.submit({ ...page, timecreated: 1, title: 'Toads', content: '<p>Wet.</p>' });
  await nav().setRoot('AddonModWikiIndexPage', { module, courseId: BIOLOGY });
  await nav().push('AddonModWikiEditPage', { courseId: BIOLOGY, wikiId: module.instance, timeCreated: 1 });
  await vi.waitFor(() => expect(showAlert).toHaveBeenCalledExactlyOnceWith('core.notice', 'core.contenteditingsynced'));
});

test('words that were saved without an answer are not offered as older ones after a reload', async () => {
  const { id: pageid, title } = app.server.state.records.wikiPages.find((page) => page.title === 'Common frog')!;
  const module = await findModule();
  const text = await TestBed.inject(AddonModWikiProvider).lockPageForEditing(pageid);
  const content = `${text.content}<p>Seen again today.</p>`;
  const page = { ...PLACE, wikiid: module.instance, name: module.name, title, section: '', timecreated: 0 };
  // The server does the work, then drops the answer, twice: the words are on the site although
  // `submit` reports it as unreachable.
  app.server.control('drop', { function: 'mod_wiki_update_page', when: 'after', times: 2 });
  // `content` stands after `...text`, or the old words that came with the lock would overwrite the
  // new ones.
  const row = { ...page, ...text, pageid, content };
  const save = TestBed.inject(AddonModWikiSyncProvider).submit(row, undefined, { mayWait: false, isTyped: true });
  await expect(save).rejects.toMatchObject({ kind: 'unreachable' });

  await app.restart();
  fixture = TestBed.createComponent(CorePageStack);
  await nav().setRoot('AddonModWikiEditPage', { courseId: BIOLOGY, pageId: pageid });
  // The form has to be there first, as the check for absent text would pass on an empty screen.
  await vi.waitFor(() => expect(seen()).toContain('core.content'));
  expect(seen()).not.toContain('core.olderdraft');
});
