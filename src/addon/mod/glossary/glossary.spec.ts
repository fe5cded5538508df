import { TestBed } from '@angular/core/testing';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CorePopovers } from '@core/navigation/popovers.service';
import { CoreConstants } from '@core/services/constants';
import { CoreDates } from '@core/services/dates';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreSite } from '@core/sites/site';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { letUploadsThrough } from '@testing/uploads';
import { listBrowseModes } from './browse-modes';
import { AddonModGlossaryEntryForm, NEW_ENTRY } from './entry-form';
import { AddonModGlossarySyncProvider } from './glossary-sync.service';
import { glossaryFeature } from './glossary.feature';
import { AddonModGlossaryProvider } from './glossary.service';

const [BIOLOGY, ENGLISH] = [2, 4];
const POND = 'Words of the pond';

let server: TestSite;
let site: CoreSite;

beforeEach(async () => {
  ({ server, site } = await startApp([courseFeature, filepoolFeature, glossaryFeature, splitViewFeature, userFeature]));
});

const glossaries = () => TestBed.inject(AddonModGlossaryProvider);
const moduleOf = (name: string) => server.state.records.modules.find((module) => module.name === name)!;
const readMode = (key: string, name = POND) => {
  const { instance } = moduleOf(name);
  const { browsemodes } = server.state.records.glossaries.find((glossary) => glossary.instance === instance)!;
  const { read, getDivider } = listBrowseModes(browsemodes).find((mode) => mode.key === key)!;
  const readAll = glossaries().fetchAllEntries((from) => read(glossaries(), instance, from, site.getId()));
  return readAll.then((entries) => ({
    concepts: entries.map(({ concept }) => concept),
    dividers: [...new Set(entries.map((entry) => getDivider?.(entry, TestBed.inject(CoreDates))))],
  }));
};

test.each([
  [['date'], ['search', 'newest_first', 'recently_updated']],
  [[], ['search']],
  [
    ['author', 'letter', 'later' as never, 'cat'],
    ['search', 'author_all', 'letter_all', 'cat_all'],
  ],
] as const)('a glossary that allows %j is browsed by %j', (allowed, keys) => {
  expect(listBrowseModes([...allowed]).map(({ key }) => key)).toEqual(keys);
});

test('each way to browse is a list of the site, with all its pages and dividers', async () => {
  const alphabet = await readMode('letter_all');
  expect(alphabet.concepts).toHaveLength(60);
  expect(alphabet.dividers.join('')).toBe('ABCDEFGHILMNOPRSTVWZ');
  const categories = await readMode('cat_all');
  expect(categories.dividers).toEqual(['Animals', 'Plants', 'Tools', 'Water', 'Not in a category']);
  expect(categories.concepts.filter((concept) => concept === 'Plankton')).toHaveLength(2);
  expect((await readMode('author_all')).dividers[0]).toBe('Samir Haddad');
  expect((await readMode('newest_first')).concepts[0]).toBe('Zooplankton');
  const changed = await readMode('recently_updated');
  expect([changed.concepts[0], changed.dividers[0]]).toEqual(['Water sample', expect.stringMatching(/^\w+ \d{4}$/)]);
});

test('a new entry reaches the site with all that belongs to it, and is found by its other name', async () => {
  const { instance: glossaryid } = moduleOf(POND);
  const [{ id: category }] = await glossaries().getAllCategories(glossaryid);
  const options = {
    categories: [category],
    aliases: 'Ribbit',
    usedynalink: true,
    casesensitive: true,
    fullmatch: false,
  };
  letUploadsThrough();
  const file = TestBed.inject(CoreChosenFiles).keep(new File(['Green.'], 'frog.txt'));
  const entry = {
    glossaryid,
    courseid: BIOLOGY,
    name: POND,
    userid: LENA,
    concept: 'Frog',
    definition: '<p>Jumps.</p>',
    options,
    attachments: [file],
    timecreated: 1,
  };
  await TestBed.inject(AddonModGlossarySyncProvider).submit(entry);
  expect(server.state.records.glossaryEntries.at(-1)).toMatchObject({ concept: 'Frog', userid: LENA, ...options });
  const { entries } = await glossaries().searchGlossaryEntries('ribbit', glossaryid, 0);
  expect(entries).toMatchObject([{ concept: 'Frog', attachments: [{ filename: 'frog.txt' }] }]);
});

test('an entry that was begun without a text cannot be saved after a restart, either', () => {
  const begun = { ...NEW_ENTRY, concept: 'Fog', definition: '' };
  const form = new AddonModGlossaryEntryForm(TestBed.inject(CoreFileUploaderProvider), NEW_ENTRY, begun);
  expect(form.canSave()).toBe(false);
  form.change({ definition: '<p>A cloud that is tired.</p>' });
  expect(form.canSave()).toBe(true);
});

test('a download holds every entry with its pictures, files and author, in each order', async () => {
  const { id, instance } = moduleOf(POND);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const downloads = TestBed.inject(CoreCourseModulePrefetchDelegate);
  const download = () => downloads.prefetchModule(module, BIOLOGY, true);
  server.control('fail', { function: 'mod_glossary_get_entries_by_category', error: 'Not now.' });
  await expect(download()).rejects.toMatchObject({ error: 'Not now.' });
  await download();
  // The entries came with their list.
  expect(server.control('calls', { function: 'mod_glossary_get_entry' })).toEqual([]);

  server.reached = false;
  const entries = server.state.records.glossaryEntries.filter((entry) => entry.instance === instance);
  const stored = await Promise.all(entries.map((entry) => glossaries().getEntry(entry.id)));
  expect(stored).toHaveLength(60);
  for (const key of ['letter_all', 'cat_all', 'newest_first', 'recently_updated', 'author_all']) {
    expect(new Set((await readMode(key)).concepts).size).toBe(60);
  }
  const { entries: found } = await glossaries().searchGlossaryEntries('HEART beat', instance, 0);
  expect(found).toMatchObject([{ concept: 'Water flea' }]);
  const files = server.state.records.files.filter(({ component }) => component === 'mod_glossary');
  expect(files).toHaveLength(3);
  const [picture] = stored.flatMap(({ definition }) => /src="(.*?)"/.exec(definition)?.[1] ?? []);
  const addresses = [picture, ...stored.flatMap(({ attachments }) => attachments.map(({ fileurl }) => fileurl))];
  expect(addresses).toHaveLength(3);
  const pool = TestBed.inject(CoreFilepoolProvider);
  await Promise.all(addresses.map((address) => pool.getFilePathByUrl(site.getId(), address)));
  expect(await TestBed.inject(CoreUserProvider).getProfile(SAMIR, BIOLOGY, true)).toMatchObject({ id: SAMIR });

  server.reached = true;
  const args = { glossaryid: instance, concept: 'Otter', definition: '<p>Rare.</p>' };
  const options = { categories: [], aliases: '', usedynalink: false, casesensitive: false, fullmatch: false };
  server.control('clock', { seconds: 60 });
  server.control('act', { userid: CHLOE, function: 'mod_glossary_add_entry', args: { ...args, options } });
  await downloads.invalidateModules([], BIOLOGY);
  expect(await downloads.getModuleStatus(module, BIOLOGY)).toBe(CoreConstants.STALE);
});

test('the list that the user chose last is shown, whatever comes late of another one', async () => {
  server.control('delay', { function: 'mod_glossary_get_entries_by_letter', milliseconds: 100 });
  vi.spyOn(TestBed.inject(CorePopovers), 'open').mockResolvedValue('cat_all');
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  const count = (selector: string) => element.querySelectorAll(selector).length;
  await fixture.componentInstance.nav.setRoot('AddonModGlossaryIndexPage', {
    module: moduleOf(POND),
    courseId: BIOLOGY,
  });
  await vi.waitFor(() => expect(count('.core-split-row')).toBe(25));
  element.querySelector<HTMLElement>('[name="funnel"]')!.click();
  await vi.waitFor(() => expect(count('.core-split-row')).toBe(63));
  expect(count('h2')).toBe(5);
});

test.each([
  ['Water flea', { author: true, date: true }],
  ['Captain Ilse', { author: false, date: true }],
  ['Hypotenuse', { author: false, date: false }],
])('the format of its glossary says what “%s” shows', async (concept, shown) => {
  const { id: entryId, instance } = server.state.records.glossaryEntries.find((entry) => entry.concept === concept)!;
  const { courseid: courseId } = server.state.records.modules.find((module) => module.instance === instance)!;
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModGlossaryEntryPage', { courseId, entryId });
  await vi.waitFor(() => expect(element.querySelector('h2')?.textContent).toBe(concept));
  const has = (selector: string) => element.querySelector(selector) !== null;
  expect({ author: has('.core-author img'), date: has('.core-author p') }).toEqual(shown);
});

test('what waits for approval only its author and teachers read', async () => {
  const { instance: glossaryid } = moduleOf('Words we had to look up');
  const { id: entryid } = server.state.records.glossaryEntries.find(({ concept }) => concept === 'Brackish')!;
  const read = (userid: number) =>
    server.control('act', { userid, function: 'mod_glossary_get_entry', args: { entryid } });
  expect([read(LENA), read(MARTA)]).toEqual([0, 0].map((approved) => expect.objectContaining({ approved })));
  expect(() => read(CHLOE)).toThrow('approval');
  const args = { glossaryid, letter: 'ALL', from: 0, limit: 9 };
  const list = server.control('act', { userid: CHLOE, function: 'mod_glossary_get_entries_by_letter', args });
  expect(list).toMatchObject({ total: 2 });
});

test('an address of an entry opens it, in its course', async () => {
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue(undefined);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => {} });
  const showError = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault')
    .mockResolvedValue(undefined);
  const { id: entryId } = server.state.records.glossaryEntries.find(({ concept }) => concept === 'Isthmus')!;
  const follow = async (id: number, courseId?: number) => {
    const address = `${server.address}/mod/glossary/showentry.php?courseid=99&eid=${id}`;
    const [action] = await TestBed.inject(CoreContentLinksDelegate).getActionsFor(address, courseId);
    await action.action();
  };
  await follow(entryId);
  await follow(9999, 7);
  await follow(9999);
  const open = (params: object) => [undefined, 'AddonModGlossaryEntryPage', params, site.getId()];
  expect(goInSite.mock.calls).toEqual([open({ courseId: ENGLISH, entryId }), open({ courseId: 7, entryId: 9999 })]);
  expect(showError).toHaveBeenCalledOnce();
});
