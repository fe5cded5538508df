/*
 * Runs the wiki code against a test site that keeps its records in memory. Each test that needs
 * the site calls `start`, which fills `server` and `site`, and then works through the same
 * services as the app. The server can be made to lose answers, move its clock or act as another
 * user, and `server.reached = false` takes the network away. The last test needs none of this and
 * works on plain titles.
 */
import { TestBed } from '@angular/core/testing';
import type { SiteArgs, SiteFunctionName } from '@contract/functions';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreSite } from '@core/sites/site';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { CHLOE, SAMIR } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { constructMap, takePages } from './index/construct-map';
import { AddonModWikiOfflineProvider } from './wiki-offline.service';
import { AddonModWikiSubwikis } from './wiki-subwikis.service';
import { AddonModWikiSyncProvider } from './wiki-sync.service';
import { wikiFeature } from './wiki.feature';
import { AddonModWikiProvider } from './wiki.service';
import { NEW_PAGES_TABLE } from './wiki.table';

const BIOLOGY = 2;
/**
 * The first is written by all together, the second by groups, the third by each person alone.
 */
const [BOOK, BANKS, DIARY] = ['Our pond book', 'Notes from our bank', 'My reading diary'];

let server: TestSite;
let site: CoreSite;

/**
 * Called inside the tests and not before each of them, as the account differs.
 */
async function start(account = DEMO_ACCOUNTS.learner): Promise<void> {
  ({ server, site } = await startApp([courseFeature, filepoolFeature, userFeature, wikiFeature], { account }));
}

/**
 * A function, because the service belongs to the injector of the running test and would be an old
 * one if kept.
 */
const wikis = () => TestBed.inject(AddonModWikiProvider);
const moduleOf = (name: string) => server.state.records.modules.find((module) => module.name === name)!;
/**
 * Gives the server's own record, so pushing to its `versions` is the same as somebody writing on
 * the site.
 */
const pageOf = (title: string) => server.state.records.wikiPages.find((page) => page.title === title)!;
/**
 * Calls a function of the site directly as the given user, past the app and its cache. A refusal
 * is thrown at once.
 */
const act = <Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>) =>
  server.control('act', { userid, function: name, args: { ...args } });
/**
 * Reads the wiki first, since the names need its course and module.
 */
const findSubwikis = async (name: string) => {
  const { courseid, id } = moduleOf(name);
  return TestBed.inject(AddonModWikiSubwikis).find(await wikis().getWiki(courseid, id), site.getId());
};

test.each([
  ['a learner', BOOK, [['core.allparticipants', true]]],
  [
    'a learner',
    BANKS,
    [
      ['North bank', true],
      ['South bank', false],
    ],
  ],
  ['a learner', DIARY, [['Lena Hoffmann', true]]],
  [
    'a teacher',
    BANKS,
    [
      ['North bank', true],
      ['South bank', true],
    ],
  ],
  [
    'a teacher',
    DIARY,
    [
      ['Lena Hoffmann', true],
      ['Chloe Martin', true],
    ],
  ],
])('what %s may write in “%s”', async (who, name, expected) => {
  await start(who === 'a teacher' ? DEMO_ACCOUNTS.teacher : DEMO_ACCOUNTS.learner);
  // The order counts as well: a learner's own bank, which they may change, stands before the
  // other.
  expect((await findSubwikis(name)).map((subwiki) => [subwiki.name, subwiki.canedit])).toEqual(expected);
});

test.each([BANKS, DIARY])('without a network the parts of “%s” are there, if without names', async (name) => {
  await start(DEMO_ACCOUNTS.teacher);
  // Puts the subwikis in the cache but asks for no names, so the missing names are all that fails
  // later.
  await TestBed.inject(AddonModWikiSubwikis).list(moduleOf(name).instance, site.getId());
  const { courseid, id } = moduleOf(name);
  await wikis().getWiki(courseid, id);
  server.reached = false;
  // Names of groups and of people fall back alike, and both parts are still listed.
  expect((await findSubwikis(name)).map((subwiki) => subwiki.name)).toEqual(['core.unknown', 'core.unknown']);
});

test('a download holds every page that the user may read, with its pictures, and gets old with what others write', async () => {
  await start();
  const { id } = moduleOf(BOOK);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const downloads = TestBed.inject(CoreCourseModulePrefetchDelegate);
  // All that is read without the network further down has to come from this call.
  await downloads.prefetchModule(module, BIOLOGY, true);
  const readStatus = async () => {
    // Without this the status could rest on an earlier answer about updates.
    await downloads.invalidateModules([], BIOLOGY);
    return downloads.getModuleStatus(module, BIOLOGY);
  };
  expect(await readStatus()).toBe(CoreConstants.DOWNLOADED);

  // From here on, only what the download has stored can be read.
  server.reached = false;
  const [subwiki] = await findSubwikis(BOOK);
  const pages = await wikis().getSubwikiPages(subwiki);
  const texts = await Promise.all(pages.map((page) => wikis().getPageContents(page.id)));
  // Reading the texts without an error is half of the proof; the count shows that no page was left
  // out.
  expect(texts).toHaveLength(4);
  // The hole skips the whole match, so `picture` is the first address found in a `src`.
  const [, picture] = texts
    .map(({ content }) => content)
    .join('')
    .match(/src="([^"]+)"/)!;
  await TestBed.inject(CoreFilepoolProvider).getFilePathByUrl(site.getId(), picture);

  server.reached = true;
  const { versions } = pageOf('Smooth newt');
  // Written by another user a minute ahead of the server's clock, so it is later than the
  // download.
  versions.push({ content: '', userid: CHLOE, time: server.state.now() + 60 });
  // A new version of one page is enough to make the whole download old.
  expect(await readStatus()).toBe(CoreConstants.STALE);
});

test.each([
  [BANKS, 'core_group_get_allowed_groups', ['North bank', 'South bank']],
  [DIARY, 'core_user_get_profiles', ['Lena Hoffmann', 'Chloe Martin']],
] as const)('a download of “%s” is complete only with the names of its parts', async (name, call, names) => {
  await start(DEMO_ACCOUNTS.teacher);
  const { id, courseid } = moduleOf(name);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const downloads = TestBed.inject(CoreCourseModulePrefetchDelegate);
  // The drop happens before the site handles the call, and the high count makes repeated tries
  // fail too.
  server.control('drop', { function: call, when: 'before', times: 100 });
  await expect(downloads.prefetchModule(module, courseid, true)).rejects.toMatchObject({ kind: 'unreachable' });
  // A download that failed halfway must not look complete, or the names would be missing once the
  // network is gone.
  expect(await downloads.getModuleStatus(module, courseid)).not.toBe(CoreConstants.DOWNLOADED);
  // Ends the drops, so the second download can show that the first left nothing in its way.
  server.control('calm', {});
  await downloads.prefetchModule(module, courseid, true);
  server.reached = false;
  // The names now come from the download alone, in the order in which `list` sorts them.
  expect((await findSubwikis(name)).map((subwiki) => subwiki.name)).toEqual(names);
});

test('two write different sections of a page, and the second change of one is refused', async () => {
  await start();
  const { id } = pageOf('Common frog');
  const [eats, eaten] = ['What it eats', 'Who eats it'];
  // Locks hold for a section, so one user can have two of them on the same page.
  const [own, other] = await Promise.all([wikis().lockPageForEditing(id, eats), wikis().lockPageForEditing(id, eaten)]);
  expect(own.content).toMatch(/^<h2>What it eats<\/h2>\s*<p>Slugs[^<]+<\/p>\s*$/);
  // Without a section this asks for the whole page, which cannot be had while one of its parts is
  // locked.
  expect(() => act(SAMIR, 'mod_wiki_start_page_edit', { pageid: id })).toThrow('Lena is writing here');

  // One second more than the five minutes of a lock.
  server.control('clock', { seconds: 301 });
  act(SAMIR, 'mod_wiki_start_page_edit', { pageid: id, section: eats });
  // The part now belongs to the other user, so the old lock cannot be made longer.
  await expect(wikis().renewPageLock(id, eats)).rejects.toMatchObject({ errorcode: 'locked' });
  // Accepted with `own.version`, because nobody has saved this section since that text was given
  // out.
  act(SAMIR, 'mod_wiki_update_page', { pageid: id, section: eats, content: '<h2>Food</h2>', version: own.version });

  const row = { wikiid: moduleOf(BOOK).instance, groupid: 0, userid: 0, subwikiid: 0, courseid: BIOLOGY, name: BOOK };
  // `own` comes last, so its `version` counts as the one the user had before them; `save` then
  // sets `section` and `content` for each try.
  const change = { ...row, title: '', caneditpage: true, pageid: id, timecreated: 0, ...own };
  const save = (section: string, content: string) =>
    TestBed.inject(AddonModWikiSyncProvider).submit({ ...change, section, content }, undefined, { mayWait: false });
  // The page has a newer version by now, but not in this section, so the older number does no
  // harm.
  await save(eaten, `${other.content}<p>And the pike.</p>`);
  // The same old version is refused here, as this section was replaced by `Food` in the meantime.
  await expect(save(eats, 'Mine')).rejects.toMatchObject({ errorcode: 'changed' });
  // Both accepted changes have to be there: neither section may overwrite the other.
  const { content } = await wikis().getPageContents(id);
  expect(content).toContain('Food');
  expect(content).toContain('And the pike.');
});

test('what its writer adds after a lost answer is no conflict with their own words', async () => {
  await start();
  const page = pageOf('Common frog');
  const { version, content } = await wikis().lockPageForEditing(page.id, 'What it eats');
  const place = { wikiid: moduleOf(BOOK).instance, groupid: 0, userid: 0, subwikiid: 0, courseid: BIOLOGY, name: BOOK };
  const row = {
    ...place,
    title: '',
    caneditpage: true,
    pageid: page.id,
    section: 'What it eats',
    timecreated: 0,
    version,
  };
  // Each call sends the version from before the first save, as `row` is not renewed in between.
  const save = (text: string) =>
    TestBed.inject(AddonModWikiSyncProvider).submit({ ...row, content: text }, undefined, {
      mayWait: false,
      isTyped: true,
    });
  // With `after` the site does save the text and only its answer is lost. Two drops cover a second
  // try as well.
  server.control('drop', { function: 'mod_wiki_update_page', when: 'after', times: 2 });
  // The writer sees a failure, although the site already has the sentence about wasps.
  await expect(save(`${content}<p>Wasps.</p>`)).rejects.toMatchObject({ kind: 'unreachable' });
  // The site is now ahead of `version`, but by the writer's own words, so this must not end in
  // `changed`.
  await save(`${content}<p>Wasps.</p><p>And flies.</p>`);
  expect(page.versions.at(-1)!.content).toContain('<p>Wasps.</p><p>And flies.</p>');
});

test('of two sections with the same title each link leads to its own', async () => {
  await start();
  const { id, versions } = pageOf('Common frog');
  // Four sections with three different titles: `Where` comes twice.
  const content = ['Seen by us', 'Where', 'Seen by others', 'Where'].map((title) => `<h2>${title}</h2>`).join('\n');
  // Pushed last, which makes it the current text whatever its `time`. The paragraph about the pike
  // gives one section more than its heading.
  versions.push({ content: content.replace('others</h2>', 'others</h2><p>A pike.</p>'), userid: CHLOE, time: 1 });
  const shown = (await wikis().getPageContents(id)).content;
  // Takes the names from the links in the shown text, so the test uses the ones a reader would
  // follow.
  const sections = [...shown.matchAll(/section=([^"]+)/g)].map(([, name]) => decodeURIComponent(name));
  const texts = await Promise.all(sections.map((name) => wikis().lockPageForEditing(id, name)));
  // Put together, the four parts give the whole page again: none is missing, doubled or cut at the
  // wrong place.
  expect(texts.map((text) => text.content).join('')).toBe(versions.at(-1)!.content);
  // Four names for three titles, so the two `Where` links differ.
  expect(new Set(sections).size).toBe(4);
});

test('pages that waited in the previous app arrive, each once', async () => {
  await start();
  const { instance: wikiid } = moduleOf(BOOK);
  // These rows give no `pageid`, `section` or `timecreated`, and they share the wiki. Nothing they
  // hold of the primary key tells them apart, yet both have to be sent.
  const place = { wikiid, groupid: 0, userid: 0, caneditpage: 1 };
  const rows = ['Toads', 'Leeches'].map((title) => ({ ...place, title, content: `<p>${title}</p>` }));
  await site.getDb().insertRecords(NEW_PAGES_TABLE.name, rows);
  await TestBed.inject(AddonModWikiSyncProvider).syncAll(site.getId());
  // One version each means that each page was created once and not written again.
  expect([pageOf('Toads'), pageOf('Leeches')].map(({ versions }) => versions.length)).toEqual([1, 1]);
  // Rows that were sent must be gone, or the next sync would send them again.
  expect(await TestBed.inject(AddonModWikiOfflineProvider).find()).toEqual([]);
});

// The first address shows the decoding: `+` becomes a space and `%26` becomes `&`, which gives
// `Eggs & leaves`.
test.each([
  ['edit.php?pageid=3&section=Eggs+%26+leaves', 'AddonModWikiEditPage', { pageId: 3, section: 'Eggs & leaves' }],
  ['edit.php?courseid=2&pageid=3', 'AddonModWikiEditPage', { courseId: 2, pageId: 3, section: '' }],
  [
    'create.php?swid=0&wid=7&group=1&uid=0&title=Toads',
    'AddonModWikiEditPage',
    { wikiId: 7, groupId: 1, pageTitle: 'Toads' },
  ],
  ['view.php?pageid=3', 'AddonModWikiIndexPage', { pageId: 3, action: 'page' }],
  ['map.php?pageid=3', 'AddonModWikiIndexPage', { pageId: 3, action: 'map' }],
])('the address %s opens %s', async (path, page, params) => {
  await start();
  // Stands in for the loading window, which is not wanted here; the action still gets something to
  // dismiss.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => {} });
  // Nothing is opened: the test looks only at what the link asks for.
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue();
  const [link] = await TestBed.inject(CoreContentLinksDelegate).getActionsFor(`${site.getURL()}/mod/wiki/${path}`);
  await link.action(site.getId());
  // Only the listed parameters are compared, so an action may pass others as well.
  expect(goInSite).toHaveBeenCalledWith(undefined, page, expect.objectContaining(params), site.getId());
});

test('the map has a letter above the pages that begin with it, also while only the first ones are drawn', () => {
  const pages = ['newts', 'algae', 'Ångström', 'Nests', '', '🐸 frogs'].map((title) => ({ title }));
  // Turns each letter into its label and the number of its pages, after `takePages` has cut the
  // map to `drawn` pages.
  const count = (drawn: number) =>
    takePages(constructMap(pages), drawn).map(({ label, pages: own }) => [label, own.length]);
  // `newts` and `Nests` share `N`, as case does not count, while `Å` is kept apart from `A`. The
  // frog is one label though it takes two UTF-16 units, and a page without a title gets an empty
  // label.
  expect(count(6)).toEqual([
    ['', 1],
    ['🐸', 1],
    ['A', 1],
    ['Å', 1],
    ['N', 2],
  ]);
  // The limit counts pages and not letters: four letters use up four of the five, so one of the
  // two pages under `N` is left.
  expect(count(5).at(-1)).toEqual(['N', 1]);
  // Letters without a drawn page are dropped and do not stay as empty headings.
  expect(count(1)).toEqual([['', 1]]);
});
