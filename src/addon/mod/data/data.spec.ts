/*
 * Runs the database activity against a simulated site, from the pages down to the rows that wait
 * on the device. Apart from the one on style sheets, the tests start the app with `startApp` and
 * then change `server.state.records` to play the part of the site. `server.reached` cuts the
 * network, and `server.control` makes calls fail, loses them or acts for a user elsewhere. The app
 * caches what it reads, so a record that is changed after a reading shows only once that cache is
 * outdated; hence the order of changes, invalidations and openings matters.
 */
import { TestBed } from '@angular/core/testing';
import type { DatabaseEntry } from '@contract/database';
import { commentsFeature } from '@core/comments/comments.feature';
import { contentLinksFeature } from '@core/contentlinks/content-links.feature';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreFeatureHandlers } from '@core/services/feature-handlers.service';
import { CoreLegacyTables } from '@core/update/legacy-tables.service';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { userFeature } from '@core/user/user.feature';
import { LegacyStores } from '@platform/legacy-stores';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { dataFeature } from './data.feature';
import { AddonModDataHelperProvider } from './data-helper.service';
import { AddonModDataSyncProvider } from './data-sync.service';
import type { AddonModDataOfflineAction, AddonModDataSearchState } from './data.records';
import { AddonModDataProvider } from './data.service';
import { DATA_ENTRY_TABLE } from './data.table';
import { AddonModDataEntryChanges } from './entry-changes.service';
import { AddonModDataFieldsDelegate } from './fields/fields-delegate.service';
import { addStyles, findPictures } from './template/style-sheet';

/**
 * The course of the modules used with it. `getDatabase` looks for a module among the databases of
 * this course, so a module of another course would not be found.
 */
const BIOLOGY = 2;
const FEATURES = [dataFeature, userFeature, commentsFeature, contentLinksFeature, courseFeature, filepoolFeature];

/**
 * Takes the first module of that name. In what it returns, `id` is the course module and
 * `instance` the database itself; rows need both, as `cmid` and `dataid`. The `!` hides a wrong
 * name, which then fails where the result is taken apart.
 */
function findModule({ state }: TestSite, name: string) {
  return state.records.modules.find((module) => module.name === name)!;
}

/** Opens a page of the activity. */
async function open(server: TestSite, activity: string, page: CorePageName = 'AddonModDataIndexPage', params = {}) {
  // `params` is spread last below, so a test can add an `entryId` or `page` and could even replace
  // the module.
  const { id, courseid } = findModule(server, activity);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  await nav.setRoot(page, { module, courseId: courseid, ...params });
  const element: HTMLElement = fixture.nativeElement;
  // Tries again until the text matches. Runs of white space become one space, so that a pattern
  // with `.*` can reach across elements and lines. A plain string has to occur somewhere in the
  // text and is not read as a pattern.
  const shows = (text: string | RegExp) =>
    vi.waitFor(() => {
      // Inside the retried function, since an answer may arrive between two tries and shows only
      // after change detection.
      TestBed.tick();
      expect(element.textContent.replace(/\s+/g, ' ')).toMatch(text);
    });
  // Takes the first button in the whole stack that holds the text, without waiting. Where there is
  // none, the `click` throws, so tests wait for the button or its page beforehand. Labels are
  // translation keys such as "core.next".
  const press = (text: string) =>
    [...element.querySelectorAll<HTMLElement>('ion-button')].find((b) => b.textContent.includes(text))!.click();
  return { element, nav, shows, press };
}

// The template mixes marks that can be filled with ones that cannot. `[[NAME]]` gives the name in
// spite of its capitals, `[[mood]]` and `##delete##` leave nothing, `[[nobody]]` stays as typed
// because no field has that name, and `{{ 1 + 1 }}` remains text instead of being worked out by
// Angular.
test('the site lays the entries out, whatever its templates hold', async () => {
  const { server } = await startApp(FEATURES);
  const { settings, fields } = server.state.records.databases[0];
  const [name, , date] = fields;
  // The name has brackets of its own, and its first letter becomes two code units in lower case,
  // so positions found in a lowercased copy would not fit the template. `[[[İç [cm]]]]` has to
  // become `[4.5]`, with the outer pair left as text.
  fields.push({ ...date, id: 997, name: 'İç [cm]', type: 'number' });
  server.state.records.databaseEntries[0].contents.push({ id: 1, fieldid: 997, value: '4.5' });
  // The second "NAME" differs from the first field only in its capitals and has no content. As
  // "Smooth newt" is expected for `[[NAME]]`, the earlier field has to win. "Mood" has a type that
  // the app has no handling for.
  fields.push({ ...date, id: 998, name: 'NAME' }, { ...date, id: 999, name: 'Mood', type: 'colour' });
  settings.listtemplate = `<p title="[[Name]]">[[NAME]] & [[mood]] {{ 1 + 1 }} [[nobody]] ##delete## ##user## [[[İç [cm]]]]
    <script>window.hacked = 1</script><img src="x" onerror="window.hacked = 2"><b id="[[name#id]]">`;
  const { element, shows } = await open(server, 'Our finds');
  await shows(/Smooth newt & {{ 1 \+ 1 }} \[\[nobody\]\] Lena Hoffmann \[4.5\]/);
  // Compared by its end, since the id may get a prefix on the page.
  expect(element.querySelector(`[id$="field_${name.id}"]`)).toBeTruthy();
  // A mark inside an attribute is not filled; the attribute goes altogether.
  expect(element.querySelector('addon-mod-data-template p')!.getAttribute('title')).toBeNull();
  // Both the script and the `onerror` would have set this property on the window.
  expect(window).not.toHaveProperty('hacked');
});

// `addStyles` has to rebuild a sheet from the parts it knows rather than copy it. The cases go
// from plain rules over selectors that reach too far to nesting and sheer size. With `&, & {`
// twelve levels deep the selectors double at each level, up to 4096, which is why such a rule is
// dropped instead of being written out.
test('a style sheet is made anew of what is good in it', () => {
  const address = 'https://site/pond.svg';
  // Gives back the text of the sheet that `addStyles` makes. The map turns `address` into
  // "blob:pond" and leaves `drawing` as it is; without a drawing it merely has an entry from an
  // empty string to itself.
  const read = (css: string, drawing = '') => {
    const sheet = new CSSStyleSheet();
    const pictures = new Map([address, drawing].map((one) => [one, one.replace(address, 'blob:pond')]));
    addStyles(sheet, '.e', css, pictures);
    // Everything has to lie within the one rule for ".e". A second rule at the top would apply to
    // the page around the entry as well.
    expect(sheet.cssRules).toHaveLength(1);
    return sheet.cssRules[0].cssText.replace(/\s+/g, ' ');
  };
  // One sample of each thing that must survive: an element, an id, a colour, a known picture and a
  // media query. The id comes back as "#user-content-top", so a sheet can style ids of the
  // template but not those of the app.
  const good = `h2, #top { color: red; } b { background-image: url("${address}"); } @media print { a { top: 0px; } }`;
  const css = read(good);
  for (const part of [
    '.e {',
    'h2',
    '#user-content-top',
    'color: red',
    'url("blob:pond")',
    '@media print',
    'top: 0px',
  ]) {
    expect(css).toContain(part);
  }
  // Each of the first five sets `top` as a marker, so that a single look for that word covers
  // them. They test attributes or contents of elements, open a scope of their own, or, like `& ~
  // p`, reach elements beside the entry. The last two load a sheet and name a font.
  const thieves = [
    'p:has(img) { top: 0 }',
    '[src*="key=4"] { top: 0 }',
    '@scope ([src*="key=4"]) { p { top: 0 } }',
    'a { &:not([src]) { top: 0 } }',
    '& ~ p { top: 0 }',
    '@import "x.css";',
    '@font-face { font-family: x }',
  ];
  expect(read(thieves.join(' '))).not.toMatch(/top|import|font|scope/);
  // An address that is not in the map must not stay, not even in a custom property, where it could
  // be picked up by `var()` later. `filter` goes as well, as a property that is not among the
  // accepted ones.
  expect(
    read('b { background-image: url("https://thief/"); --x: url("https://thief/"); filter: blur(9px) }'),
  ).not.toMatch(/thief|blur/);
  expect(findPictures(`${good} @import "x.css"; b { background-image: url("${address}") }`)).toEqual([address]);

  // Nested rules are written out with their parents: `b` within `h3` becomes `h3 b`, and `&:hover`
  // becomes `h3:hover`. `bottom` stands behind the nested rules in the source and has to stay
  // behind them, because later declarations win. `& ~ b` is dropped here too, which the missing
  // `left` proves.
  const nested = read(`h3 { b { top: 0 } & ~ b { left: 0 } @media print { right: 0; &:hover { top: 1px } } bottom: 2px }
    i { u { background-image: url(${address}) } }`);
  expect(nested).toMatch(/h3 b {.*top: 0px.*@media print {.*h3 {.*right: 0px.*h3:hover {.*top: 1px.*h3 {.*bottom: 2px/);
  expect(nested).toContain('blob:pond');
  expect(nested).not.toContain('left');
  // Two parents times two nested selectors make four. Where the nested one holds `&`, the parent
  // is put in its place, giving `:not(b)`; otherwise the parent goes in front, giving `b u`. All
  // four then get the leading `&` that keeps them inside the entry.
  expect(read('b, i { :not(&), u { top: 0 } }')).toMatch(/& :not\(b\), & b u, & :not\(i\), & i u {/);
  // Browsers would need minutes for it.
  expect(read(`b { ${'&, & { '.repeat(12)} top: 0 ${'}'.repeat(12)} }`)).not.toContain('top');

  // Long enough to show that pictures embedded in a sheet are neither cut off nor count against
  // its size as rules do.
  const letters = 'A'.repeat(60_000);
  const embedded = `b { background: url(data:image/png,${letters}) } u { background: url('data:image/svg+xml,<svg id="${letters}"/>') }`;
  // The form in which a drawing is looked up: its quotation marks are written as `%22`. The map
  // has to use exactly this key, and `findPictures` answers with it below.
  const drawing = `data:image/svg+xml,<svg id=%22${letters}%22/>`;
  expect(read(`${embedded} a { top: 0 }`, drawing)).toMatch(
    /url\("data:image\/png,A+"\).*<svg id=%22A+%22\/>"\).*a { top: 0px/,
  );
  // One that the browser would never finish is left out.
  expect(read(embedded)).not.toContain('svg');
  // The PNG is not listed, since it stays in the sheet as it is. The drawing is listed like an
  // address and comes through only if the map has something for it.
  expect(findPictures(`${embedded} a { background: url(${address}) }`)).toEqual([drawing, address]);
  // Twenty thousand blocks inside each other have to be given up quietly; going down into them one
  // call per level could exhaust the stack.
  expect(read('a{'.repeat(20_000))).not.toContain('a {');
  // A rule behind 6000 others does not get through any more, so the size of the result has a
  // bound.
  expect(read(`${'a{top:0}'.repeat(6000)} b { top: 0 }`)).not.toContain('b {');
});

// The direction comes from the words that fill the template. The name of the first entry is Arabic
// and that of the second English, so the same template has to give "rtl" for one block and "ltr"
// for the other.
test('each line of an entry runs as its words do, and all of it stands on one side', async () => {
  const { server } = await startApp(FEATURES);
  const { settings, fields } = server.state.records.databases[0];
  const [{ contents }] = server.state.records.databaseEntries;
  contents.find(({ fieldid }) => fieldid === fields[0].id)!.value = 'سمندل';
  settings.listtemplateheader = '';
  settings.listtemplate =
    '<div class="one"><p>[[Name]]: [[Kind]]</p><p>[[How many]]</p><p>[[Kind]]</p></div><h3>[[Name]]</h3>';
  const { element, shows } = await open(server, 'Our finds');
  // "Emperor dragonfly" is the second entry in the list, and the comparisons below need the first
  // two.
  await shows('Emperor');
  const find = (selector: string) => [...element.querySelectorAll<HTMLElement>(selector)].map(({ dir }) => dir);
  expect(find('.one').slice(0, 2)).toEqual(['rtl', 'ltr']);
  expect(find('h3').slice(0, 2)).toEqual(['rtl', 'ltr']);
  // Three paragraphs for each of two entries. The number alone has no letters to tell a direction,
  // so its paragraph gets none and follows the block around it. The kind is an English word and
  // runs "ltr" even within the Arabic entry.
  expect(find('.one p').slice(0, 6)).toEqual(['rtl', '', 'ltr', 'ltr', '', 'ltr']);
  const form = await open(server, 'Our finds', 'AddonModDataEntryPage', { entryId: 1 });
  await form.shows('Kind');
  expect(form.element.querySelector<HTMLElement>('.addon-data-side')!.dir).toBe('rtl');
});

// The list comes in pages of 25, while a reader of single entries moves through it as if it were
// one. Checked here are the ends, the seam between two pages, a long list, and a list that grows
// between two readings.
test('neighbours go beyond the page, and keep to the group', async () => {
  const { server } = await startApp(FEATURES);
  const helper = TestBed.inject(AddonModDataHelperProvider);
  const { instance } = findModule(server, 'Our finds');
  const data = TestBed.inject(AddonModDataProvider);
  const all: DatabaseEntry[] = [];
  for await (const entries of data.readAllPages(instance, 0)) {
    all.push(...entries);
  }
  // Lena does not see what waits for approval.
  expect(all).toHaveLength(29);
  const ids = all.map(({ id }) => id);
  // `place` is the position in the list from 0, and the final 0 stands for all groups.
  const neighbours = (place: number) => helper.getPageInfoByEntry(instance, ids[place], 0);
  expect(await neighbours(0)).toEqual({ previousId: undefined, nextId: ids[1] });
  // Position 24 is the last on the first page, so its next neighbour has to be fetched from the
  // second one.
  expect(await neighbours(24)).toEqual({ previousId: ids[23], nextId: ids[25] });
  // The last of 29 has no next one. `toEqual` treats a missing property like one that is
  // undefined.
  expect(await neighbours(28)).toEqual({ previousId: ids[27] });
  // Here pages count single entries from 1, and 0 means the first as well. So 26 gives the entry
  // at position 25, and 30 is beyond the 29 there are.
  const places = [0, 1, 26, 30].map((page) => helper.getPageInfoByPage(instance, page, 0));
  expect(await Promise.all(places)).toEqual([ids[0], ids[0], ids[25], undefined]);

  // An old one among thousands is found in a few steps.
  const { records, calls } = server.state;
  const first = records.databaseEntries[0];
  // The copies share their time of creation, so the id decides among them: the greater id comes
  // first, which makes 1101 the one before 1100.
  const more = Array.from({ length: 5000 }, (_, index) => ({ ...first, id: 1000 + index }));
  records.databaseEntries.push(...more);
  // Without this the pages from above would be answered from the cache, with the old total of 29.
  await data.invalidateEntriesData(instance);
  // Forgets the calls made so far, since the limit below is for this one search.
  calls.clear();
  expect(await helper.getPageInfoByEntry(instance, 1100, 0)).toEqual({ previousId: 1101, nextId: 1099 });
  // There are 5029 entries now, which makes 202 pages, and entry 1100 stands near the end of them.
  // Reading page after page would take far more than twelve calls; the search has to halve the
  // range or do something of that kind.
  expect(calls.of('mod_data_get_entries').length).toBeLessThan(12);
  records.databaseEntries.splice(-more.length);

  // Somebody adds one between the two pages.
  await data.invalidateEntriesData(instance);
  // Puts the first page into the cache as it is before the new entry arrives.
  expect(await neighbours(1)).toEqual({ previousId: ids[0], nextId: ids[2] });
  // The present time makes it the newest, so on the site everything moves one place on. The cached
  // first page still ends with `ids[24]`, and the second page, read now, starts with `ids[24]`
  // again. That repeated one must be passed over, or an entry would become its own neighbour.
  records.databaseEntries.push({ ...first, id: 1000, timecreated: server.state.now() });
  expect(await neighbours(24)).toEqual({ previousId: ids[23], nextId: ids[25] });
  records.databaseEntries.pop();
  // The cached second page still has the shifted order and would otherwise outlive the entry that
  // was taken away.
  await data.invalidateEntriesData(instance);

  const { shows, element } = await open(server, 'Nest boxes', 'AddonModDataEntryPage', { group: 1 });
  await shows('Great tits');
  const groups = element.querySelector('select')!;
  // Setting the index by code fires no event, so the one that a user's choice would fire follows
  // by hand.
  groups.selectedIndex = 1;
  groups.dispatchEvent(new Event('change'));
  await shows('addon.mod_data.norecords');
  expect(element.textContent).not.toContain('Great tits');
});

// What is typed into the search form, and how many entries the site finds for it. Two ticked
// options find entries with either of them, 5 in all; with "_allreq" an entry needs both, which
// leaves 1. Capitals do not matter in "NEWT", and a decimal comma is accepted in "52,516". Empty
// controls are no criteria, hence `undefined`.
test.each([
  [{ Name: 'NEWT' }, 4],
  [{ Kind: 'Bird', 'Part of the pond': 'Reeds' }, 3],
  [{ 'It was': ['Hunting', 'Sitting still'] }, 5],
  [{ 'It was': ['Hunting', 'Sitting still'], 'It was_allreq': true }, 1],
  [{ 'How many': '4', firstname: 'lena' }, 1],
  [{ Where: '52,516', Notes: 'belly' }, 1],
  [{ Name: '', Kind: '', 'It was': '', 'How many': '' }, undefined],
])('the site finds entries by %o', async (form, count) => {
  const { server } = await startApp(FEATURES);
  const { instance, fields } = server.state.records.databases[0];
  const delegate = TestBed.inject(AddonModDataFieldsDelegate);
  // Turns the readable names into those of the controls. "It was_allreq" begins with the name of
  // the field "It was", so the id replaces that part and the ending stays: `f_<id>_allreq`.
  // "firstname" belongs to no field and is kept.
  const named = Object.entries(form).map(([name, value]) => {
    const field = fields.find((other) => name.startsWith(other.name));
    return [field ? `f_${field.id}${name.slice(field.name.length)}` : name, value];
  });
  const values = Object.fromEntries(named);
  // The author is not a field of the database, so the delegate yields nothing for it and the
  // criterion is added by hand.
  const authors = 'firstname' in form ? [{ name: 'firstname', value: form.firstname }] : [];
  const found = [...fields.flatMap((field) => delegate.getFieldSearchData(field, values)), ...authors];
  expect(found.length > 0).toBe(count !== undefined);
  // The site takes each value as JSON: a text gets quotation marks, and a choice of several
  // becomes a list.
  const advanced = found.map(({ name, value }) => ({ name, value: JSON.stringify(value) }));
  const search: AddonModDataSearchState = { ...AddonModDataProvider.INITIAL_SEARCH, searchingAdvanced: true, advanced };
  const { totalcount } = await TestBed.inject(AddonModDataProvider).searchEntries(instance, 0, search);
  // A search without criteria finds the same 29 entries as the plain list.
  expect(totalcount).toBe(count ?? 29);
});

// Moving on may fail in the list and on the page of an entry. In both, the old content has to
// stay, with one message for each failure, and the same button has to work once the site answers
// again.
test('a page or an entry that does not come leaves what was shown', async () => {
  const { server } = await startApp(FEATURES);
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const { shows, press } = await open(server, 'Our finds');
  await shows('Smooth newt');
  server.reached = false;
  press('core.next');
  // Waits for the failure first. The text below is on the page from the start and would match
  // before anything had happened.
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  await shows('Smooth newt');
  server.reached = true;
  press('core.next');
  await shows('Reed warbler');

  const entry = await open(server, 'Nest boxes', 'AddonModDataEntryPage', { entryId: 31 });
  await entry.shows(/Box 1.*core.next/);
  server.control('fail', { function: 'mod_data_get_entry', error: 'Not now.', times: 100 });
  // Entries of a list are kept one by one as if each had been read, so "Box 2" could open without
  // any call. Only once the cache is outdated does the page need the call that fails.
  await TestBed.inject(AddonModDataProvider).invalidateEntriesData(findModule(server, 'Nest boxes').instance);
  entry.press('core.next');
  await vi.waitFor(() => expect(showError).toHaveBeenCalledTimes(2));
  await entry.shows('Box 1');
  // Ends the failures ordered above, of which most of the hundred are still left.
  server.control('calm', {});
  entry.press('core.next');
  await entry.shows('Box 2');
});

// The entry itself does not change, so the number has to be asked for separately when the user
// pulls the page down.
test('a pull renews the number of comments on an entry', async () => {
  const { server } = await startApp(FEATURES);
  const { element, shows } = await open(server, 'Our finds', 'AddonModDataEntryPage', { entryId: 1 });
  // A function, because the button may be taken away or made anew; an element kept from before
  // would tell nothing.
  const button = () => element.querySelector('core-comments button');
  await shows('core.commentscount');
  await vi.waitFor(() => expect(button()).toBeTruthy());
  server.state.records.comments = [];
  // A page that handles the pull may call `complete` on the event, so the detail has to provide
  // it.
  const pull = new CustomEvent('ionRefresh', { detail: { complete: () => undefined } });
  await vi.waitFor(() => expect(element.querySelector('ion-refresher')).toBeTruthy());
  element.querySelector('ion-refresher')!.dispatchEvent(pull);
  await vi.waitFor(() => {
    TestBed.tick();
    expect(button()).toBeNull();
  });
});

// The list stands on its second page when that page becomes empty. An empty page would look like
// an empty database, so the list has to go back to the one before.
test('a page that has lost its last entry gives way to the one before', async () => {
  const { server, site } = await startApp(FEATURES);
  const { records } = server.state;
  const { id, instance } = findModule(server, 'Our finds');
  const { shows, press } = await open(server, 'Our finds');
  await shows('Smooth newt');
  press('core.next');
  await shows('Reed warbler');
  // The deletion has to be allowed, so the entry is one that the signed-in user wrote in this
  // activity.
  const own = records.databaseEntries.findLast(
    (entry) => entry.instance === instance && entry.userid === site.getUserId(),
  )!;
  // Leaves that entry and those with the ids 1 and 2, far fewer than the 25 of a page. This
  // happens behind the back of the app, which finds out when it reads the list again after the
  // deletion.
  records.databaseEntries = records.databaseEntries.filter((entry) => entry === own || entry.id < 3);
  const database = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, id);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  await TestBed.inject(AddonModDataEntryChanges).delete(database, own.id);
  await shows('Smooth newt');
});

// Four activities, each closed in its own way: entries still to be written before others show or
// before the task is done, a period that has ended, one that has not begun, and a group to which
// the user does not belong.
test('what a database withholds or closes shows with its reason', async () => {
  const { server } = await startApp(FEATURES);
  await (await open(server, 'Books to pass on')).shows(/entrieslefttoaddtoview.*entrieslefttoadd.*The salt road Lena/);
  await (await open(server, 'Birds in winter')).shows('addon.mod_data.expired');
  await (await open(server, 'Right angles around us')).shows('addon.mod_data.notopenyet');
  // Lena is in the first of the groups only.
  const { element, shows } = await open(server, 'Nest boxes');
  await shows('Great tits');
  const groups = element.querySelector('select')!;
  groups.selectedIndex = 1;
  groups.dispatchEvent(new Event('change'));
  await shows('addon.mod_data.norecords');
  // Looks at the HTML rather than the text, because a button may carry its label in an attribute
  // alone.
  expect(element.innerHTML).not.toContain('addon.mod_data.addentries');
});

// The database is downloaded, the network cut and the app started again, so that what shows can
// come only from the storage of the device. Then the test goes through the entries with the "next"
// button, as a user would.
test('a downloaded database shows every entry without a network, with comments and files', async () => {
  const { server, restart } = await startApp(FEATURES);
  const { id, instance } = findModule(server, 'Our finds');
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, BIOLOGY, true);
  server.reached = false;
  // Services taken before the restart belong to the app that is gone. `open` injects its own
  // afterwards.
  await restart();

  const { shows, press, element } = await open(server, 'Our finds', 'AddonModDataEntryPage', { page: 1 });
  // Relies on the records standing in the order of the list, and on the name being the first
  // content of each entry.
  const names = server.state.records.databaseEntries
    .filter((entry) => entry.instance === instance && entry.approved)
    .map(({ contents }) => contents[0].value);
  for (const name of names) {
    await shows(new RegExp(`${name}.*core.commentscount`));
    // The picture has to come from a file of the device, not from an address of the site, which
    // nobody could reach now.
    await vi.waitFor(() =>
      expect(element.querySelector('addon-mod-data-template img')!.getAttribute('src')).toContain('/files/'),
    );
    // At the last entry there is no next one, and `press` would throw.
    if (name !== names.at(-1)) {
      await shows('core.next');
      press('core.next');
    }
  }
}, 60_000);

// The button is there before the app knows where it leads. A tap in between must not get lost or
// stay on the same entry, but take effect when the neighbours arrive.
test('a tap on "next" waits until the neighbours of the entry are known', async () => {
  const { server } = await startApp(FEATURES);
  const helper = TestBed.inject(AddonModDataHelperProvider);
  // Bound before the spy takes its place; called through `helper` later, the delayed version would
  // call itself without end.
  const find = helper.getPageInfoByEntry.bind(helper);
  vi.spyOn(helper, 'getPageInfoByEntry').mockImplementation(async (...place) => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    return find(...place);
  });
  const { shows, press } = await open(server, 'Our finds', 'AddonModDataEntryPage', { page: 1 });
  await shows(/Smooth newt.*core.next/);
  press('core.next');
  await shows('Emperor dragonfly');
  press('core.next');
  await shows('Great pond snail');
});

// The ways in which an address names a single entry: by its id, as the first of the list, or by
// its place counted from 1. The second place belongs to entry 3, as entry 2 waits for approval and
// this user does not see it.
test.each([
  ['rid=3', 'Emperor dragonfly'],
  ['mode=single', 'Smooth newt'],
  ['mode=single&page=2', 'Emperor dragonfly'],
])('an address with "%s" opens the entry', async (query, name) => {
  const { server, site } = await startApp(FEATURES);
  // Starts in another activity, so that the name expected below can come only from the page that
  // the link opens.
  const { nav, shows } = await open(server, 'Nest boxes');
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { instance } = findModule(server, 'Our finds');
  const url = `${site.getURL()}/mod/data/view.php?d=${instance}&${query}`;
  expect(await TestBed.inject(CoreContentLinksHelperProvider).handleLink(url, nav)).toBe(true);
  await shows(name);
});

// Follows four entries that were changed without a network. Entry 1 is edited, deleted and
// restored, so the edit has to be sent. Entry 4 is deleted. Of two new ones, -5000 is to arrive
// and -6000 is deleted before the site ever hears of it. A page that shows -5000 has to go on
// under the id that the site gives it.
test('what waits of an entry outlives its deletion, and an open page goes on with the id of the site', async () => {
  const { server } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { id: cmid, instance: dataid } = findModule(server, 'Our finds');
  const [field] = server.state.records.databases[0].fields;
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const changes = TestBed.inject(AddonModDataEntryChanges);
  const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
  const row = (entryid: number, value: string): AddonModDataOfflineAction => {
    const fields = [{ fieldid: field.id, part: '' as const, value }];
    // Entries that the site does not have yet carry negative ids, so the sign alone tells an
    // addition from an edit.
    const action = entryid < 0 ? 'add' : 'edit';
    return { dataid, entryid, groupid: 0, courseid: BIOLOGY, cmid, name: '', action, fields, words: '', known: 0 };
  };
  // The edit has to name the version that its user saw. With the 0 from `row` it would count as
  // made on an outdated one.
  const known = server.state.records.databaseEntries[0].timemodified;
  await (await open(server, 'Our finds')).shows('Smooth newt');
  server.reached = false;
  await sync.submit({ ...row(1, 'Old newt'), known });
  await sync.submit(row(-5000, 'New newt'));
  await sync.submit(row(-6000, 'No newt'));
  const { shows } = await open(server, 'Our finds', 'AddonModDataEntryPage', { entryId: -5000 });
  await shows(/core.hasdatatosync.*New newt/);
  await changes.delete(data, 1);
  // Taking the deletion back must bring the waiting edit back with it, not just remove the row.
  await changes.restore(dataid, 1);
  await changes.delete(data, 4);
  await changes.delete(data, -6000);

  server.reached = true;
  await sync.syncStored(dataid);
  const names = server.state.records.databaseEntries
    .filter((entry) => entry.instance === dataid)
    .map(({ contents }) => contents.find(({ fieldid }) => fieldid === field.id)?.value);
  expect(names).toEqual(expect.arrayContaining(['Old newt', 'New newt']));
  expect(names).not.toContain('Great pond snail');
  expect(names).not.toContain('No newt');
  // The page was opened for -5000 and learns from the event about the sent entry which id it has
  // now. The lookahead at the start demands that the notice about waiting data is gone while the
  // entry still shows.
  await vi.waitFor(() => shows(/^(?!.*hasdatatosync).*New newt/));

  // The row was tapped just before.
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertTranslated').mockResolvedValue();
  const { nav } = await open(server, 'Our finds');
  // By now -5000 is neither on the device nor on the site. The page has to close itself, which
  // leaves one in the stack, and say once that the entry was sent.
  await nav.push('AddonModDataEntryPage' as CorePageName, { ...nav.top()!.params, entryId: -5000 });
  await vi.waitFor(() => expect(nav.pages()).toHaveLength(1));
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('core.notice', 'core.contenteditingsynced');
});

// While the deletion waits, the page stays open and offers to take it back. Once the site has
// carried it out there is nothing left to show.
test('the page of an entry closes when its deletion is sent', async () => {
  const { server, site } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { nav, element } = await open(server, 'Our finds');
  await nav.push('AddonModDataEntryPage' as CorePageName, { ...nav.top()!.params, entryId: 4 });
  const count = () => nav.pages().length;
  const offers = (action: string) =>
    vi.waitFor(() => {
      TestBed.tick();
      expect(element.querySelector(`page-addon-mod-data-entry [title="${action}"]`)).toBeTruthy();
    });
  await offers('core.delete');
  const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, findModule(server, 'Our finds').id);
  server.reached = false;
  await TestBed.inject(AddonModDataEntryChanges).delete(data, 4);
  await offers('core.restore');
  server.reached = true;
  await TestBed.inject(AddonModDataSyncProvider).syncAll(site.getId());
  await vi.waitFor(() => expect(count()).toBe(1));
});

// The first round is harmless: the deletion had not left the device, so taking it back needs no
// message. In the second round the site deletes the entry and only the answer gets lost. The app
// cannot know that by itself, so restoring has to ask the site and report what it finds.
test('whoever keeps an entry after all hears when the site has deleted it already', async () => {
  const { server } = await startApp(FEATURES);
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(dialogs, 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const tell = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue();
  const { id: cmid, instance: dataid } = findModule(server, 'Our finds');
  const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
  const changes = TestBed.inject(AddonModDataEntryChanges);
  server.reached = false;
  await changes.delete(data, 4);
  server.reached = true;
  await changes.restore(dataid, 4);
  expect(tell).not.toHaveBeenCalled();
  // "after" lets the site do the work and then loses the answer. Two times, so that a second try
  // does not get through either.
  server.control('drop', { function: 'mod_data_delete_entry', when: 'after', times: 2 });
  await changes.delete(data, 4);
  await changes.restore(dataid, 4);
  expect(tell).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ kind: 'refused' }), 'core.errorsync', true);
});

// An edit waits, the entry is deleted on the site with the answer lost, and then the user takes
// the deletion back. The edit can no longer be applied, but its words must not vanish: they have
// to turn up among the refused work with the reason.
test('what was changed in an entry outlives a deletion that is taken back too late', async () => {
  const { server, site } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const [{ id: fieldid }] = server.state.records.databases[0].fields;
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const changes = TestBed.inject(AddonModDataEntryChanges);
  const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
  const { timemodified: known } = server.state.records.databaseEntries[0];
  const fields = [{ fieldid, part: '' as const, value: 'Old newt' }];
  const place = { dataid, entryid: 1, groupid: 0, courseid: BIOLOGY, cmid, name, known };
  server.reached = false;
  await sync.submit({ ...place, action: 'edit', fields, words: 'Old newt' });
  server.reached = true;
  // Ordered before the deletion, since `delete` tries to send at once when the site can be
  // reached.
  server.control('drop', { function: 'mod_data_delete_entry', when: 'after', times: 2 });
  await changes.delete(data, 1);
  await changes.restore(dataid, 1);
  await sync.syncAll(site.getId());
  expect(await sync.getRefused(dataid)).toMatchObject([{ text: 'Old newt', reason: 'This entry is gone.' }]);
});

// Two deletions wait while both entries are changed elsewhere. The new one is recognised by its
// times: once modified after its creation, it is kept without a word. The old one is compared with
// the version its user had seen, and the site refuses the call. Only sending again, with the newer
// version in view, deletes it.
test('what was written in an entry since is not deleted unseen', async () => {
  const { server, site } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const [{ id: fieldid }] = server.state.records.databases[0].fields;
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
  const isThere = (id: number) => server.state.records.databaseEntries.some((entry) => entry.id === id);
  // Writes to the entry as the same user would from another device, without the app noticing.
  const change = (entryid: number) =>
    server.control('act', {
      userid: site.getUserId(),
      function: 'mod_data_update_entry',
      args: { entryid, contents: [{ fieldid, part: '', value: 'Newer newt' }] },
    });
  // The site has the new entry after this, while the device still knows it as -5000 and has no id
  // for it.
  server.control('drop', { function: 'mod_data_add_entry', when: 'after', times: 2 });
  const place = { dataid, entryid: -5000, groupid: 0, courseid: BIOLOGY, cmid, name, words: '', known: 0 };
  await sync.submit({ ...place, action: 'add', fields: [{ fieldid, part: '', value: 'New newt' }] });
  const { id: added } = server.state.records.databaseEntries.at(-1)!;
  server.reached = false;
  const changes = TestBed.inject(AddonModDataEntryChanges);
  await changes.delete(data, -5000);
  // The third argument is the entry as the user saw it; its time of change is what the site can
  // compare.
  await changes.delete(data, 1, server.state.records.databaseEntries[0]);
  server.reached = true;
  [added, 1].forEach(change);
  await sync.syncAll(site.getId());
  expect([isThere(added), isThere(1)]).toEqual([true, true]);
  const [work] = await sync.getRefused(dataid);
  expect(work).toMatchObject({ isReplaced: false, reason: 'Somebody has changed this meanwhile.' });
  await work.sendAgain();
  expect([isThere(1), await sync.getStored(dataid)]).toEqual([false, []]);
});

// The user looks at the newer version on the site and decides to send anyway. If yet another
// version arrives while that one is being read, the consent does not cover it, and the row has to
// be refused again.
test('what comes while a newer version is read is not replaced unseen', async () => {
  const { server, site } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const { fields: all } = server.state.records.databases[0];
  const [{ id: fieldid }] = all;
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const data = TestBed.inject(AddonModDataProvider);
  const { timemodified: known } = await data.getEntry(dataid, 1);
  const write = (value: string) => {
    // Times of change decide here, so the clock moves on before each writing; two within the same
    // second could not be told apart.
    server.state.clockMoved += 60;
    const args = { entryid: 1, contents: [{ fieldid, part: '', value }] };
    server.control('act', { userid: site.getUserId(), function: 'mod_data_update_entry', args });
  };
  write('Newer newt');
  const place = { dataid, entryid: 1, groupid: 0, courseid: BIOLOGY, cmid, name, known };
  const fields = [{ fieldid, part: '' as const, value: 'Old newt' }];
  await sync.submit({ ...place, action: 'edit', fields, words: 'Old newt' });

  const readList = data.getEntries.bind(data);
  // Slips in a writing after the list was read and before it is handed over. The caller holds
  // "Newer newt" while the site has "Newest newt" already. The invalidation makes sure that the
  // next reading sees the difference. Later calls go to the real method again.
  vi.spyOn(data, 'getEntries').mockImplementationOnce(async (...list) => {
    const seen = await readList(...list);
    write('Newest newt');
    await data.invalidateEntriesData(dataid);
    return seen;
  });
  const [work] = await sync.getRefused(dataid);
  await work.sendAgain();
  expect(await sync.getRefused(dataid)).toMatchObject([{ isReplaced: true, text: 'Old newt' }]);
  expect(JSON.stringify(server.state.records.databaseEntries[0])).toContain('Newest newt');

  // The list shows no more than its template names.
  const { listtemplate } = server.state.records.databases[0].settings;
  // Takes the field out of the list, so "Newest newt" cannot come from the list itself. The
  // refused work has to read the entry and show it from there.
  server.state.records.databases[0].settings.listtemplate = listtemplate.replaceAll(`[[${all[0].name}]]`, '');
  const { element } = await open(server, name);
  await vi.waitFor(() => expect(element.querySelector('core-refused-work')!.textContent).toContain('Newest newt'));
});

// Sends the whole form with a single change, the alternative text of the picture. The picture, the
// value of an unknown type and the date that has no content must come out as they went in. Only
// fields that differ from the version on the site are sent, so the others cannot be emptied by
// accident.
test('what nobody touched stays the same on the site: a picture, a field that the app does not know, a missing date', async () => {
  const { server } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const { settings, fields: all } = server.state.records.databases[0];
  const { contents } = server.state.records.databaseEntries[0];
  all.push({ id: 999, name: 'Mood', type: 'colour', required: false });
  settings.addtemplate += '[[Mood]]';
  contents.push({ id: 1999, fieldid: 999, value: 'Calm\nBlue' });
  // Removes the content of the date. A form that filled in today's date for it would show in the
  // comparison below.
  contents.splice(
    contents.findIndex(({ fieldid }) => fieldid === all.find(({ type }) => type === 'date')!.id),
    1,
  );
  const data = TestBed.inject(AddonModDataProvider);
  const database = await data.getDatabase(BIOLOGY, cmid);
  const entry = await data.getEntry(dataid, 1);
  const fields = TestBed.inject(AddonModDataHelperProvider)
    .readForm(database, await data.getFields(dataid), entry)
    .map((value) => (value.part === 'alttext' ? { ...value, value: 'A newt from above' } : value));
  server.state.clockMoved += 60;
  const place = { dataid, entryid: 1, groupid: 0, courseid: BIOLOGY, cmid, name, words: '' };
  const row = { ...place, action: 'edit' as const, fields, known: entry.timemodified };
  expect(await TestBed.inject(AddonModDataSyncProvider).submit(row)).toBe(true);
  // What the site should hold: the contents as read before, with nothing but the new text in
  // place.
  const changed = entry.contents.map((own) => (own.alttext ? { ...own, alttext: 'A newt from above' } : own));
  // The site may put contents in another order when it saves, and that order does not matter here.
  const sort = (list: DatabaseEntry['contents']) => list.toSorted((one, other) => one.fieldid - other.fieldid);
  expect(sort((await data.getEntry(dataid, 1)).contents)).toEqual(sort(changed));
});

// The site no longer accepts "Swimming" or "Amphibian" as they stand in the entry. Changing the
// name alone must still work and leave both in place. Once the user ticks a box, that field is
// sent as the form has it and the outdated option is lost, while the untouched menu keeps its own.
test('an entry is saved after its options were renamed, and loses them only where its user chooses anew', async () => {
  const { server } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { fields } = server.state.records.databases[0];
  const findField = (name: string) => fields.find((field) => field.name === name)!;
  const [did, kind] = ['It was', 'Kind'].map(findField);
  did.options = did.options!.map((option) => (option === 'Swimming' ? 'Diving' : option));
  kind.options = kind.options!.map((option) => (option === 'Amphibian' ? 'Newt or frog' : option));
  const { contents } = server.state.records.databaseEntries[0];
  // Goes through the records on each call, as a save may have replaced the list of contents.
  const valueOf = ({ id }: { id: number }) =>
    server.state.records.databaseEntries[0].contents.find(({ fieldid }) => fieldid === id)?.value;
  // Longer than anybody may type.
  contents.find(({ fieldid }) => fieldid === findField('Where').id)!.north = 52.516400000000004;
  const save = async (change: (element: HTMLElement) => void) => {
    const { element, shows, press, nav } = await open(server, 'Our finds');
    await shows('newt');
    await nav.push('AddonModDataEditPage' as CorePageName, { ...nav.top()!.params, entryId: 1 });
    await vi.waitFor(() => {
      TestBed.tick();
      expect(element.querySelector('page-addon-mod-data-edit input[type=checkbox]')).toBeTruthy();
    });
    change(element.querySelector('page-addon-mod-data-edit')!);
    press('core.save');
    await vi.waitFor(() => expect(nav.pages()).toHaveLength(1));
  };
  await save((form) => {
    const name = form.querySelector('input')!;
    name.value = 'Old newt';
    // The form hears of typing through this event; setting `value` by code alone would leave the
    // control unchanged.
    name.dispatchEvent(new Event('input'));
  });
  expect([findField('Name'), did, kind].map(valueOf)).toEqual(['Old newt', 'Swimming\nHiding', 'Amphibian']);
  // The first box now stands for "Diving". "Hiding" was ticked before and stays, whereas
  // "Swimming" has no box any more.
  await save((form) => form.querySelector<HTMLElement>('input[type=checkbox]')!.click());
  expect([did, kind].map(valueOf)).toEqual(['Hiding\nDiving', 'Amphibian']);
});

// The waiting entry was written for the fields "Box" and the one with "A bat", but the latter is
// gone from the database and "Height" is new. It may not be sent without the bat, as that text
// would be lost silently. So it is refused, the user opens it, fills the new field and sends it.
test('an entry that waited is completed and sent though its form has other fields since', async () => {
  const { server } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Nest boxes');
  const database = server.state.records.databases.find(({ instance }) => instance === dataid)!;
  const [box, lives] = database.fields;
  const place = { dataid, entryid: -5000, groupid: 1, courseid: BIOLOGY, cmid, name, words: 'Box 4, a bat', known: 0 };
  const fields = [
    { fieldid: box.id, part: '' as const, value: 'Box 4' },
    { fieldid: lives.id, part: '' as const, value: 'A bat' },
  ];
  server.reached = false;
  await sync.submit({ ...place, action: 'add', fields });
  server.reached = true;
  // "Height" is a copy of the first field and so demands a value just as that one does.
  database.fields = [box, { ...box, id: 999, name: 'Height' }];
  database.settings.addtemplate = '[[Box]] [[Height]]';
  for (const entry of server.state.records.databaseEntries) {
    entry.contents = entry.contents.filter(({ fieldid }) => fieldid !== lives.id);
  }
  await sync.syncStored(dataid);
  // What would have no place on the site is not lost there.
  expect(await sync.getRefused(dataid)).toMatchObject([{ text: place.words }]);

  const { element, press } = await open(server, name, 'AddonModDataEditPage', { entryId: -5000 });
  // Waits for the form before each typing, then changes the second input, "Height", and saves. The
  // first keeps "Box 4" from the row that waited.
  const type = async (value: string) => {
    await vi.waitFor(() => {
      TestBed.tick();
      expect(element.querySelectorAll('addon-mod-data-template input')).toHaveLength(2);
    });
    const field = element.querySelectorAll<HTMLInputElement>('addon-mod-data-template input')[1];
    field.value = value;
    field.dispatchEvent(new Event('input'));
    press('core.save');
  };
  await type('');
  await vi.waitFor(() => expect(element.textContent).toContain('Please fill this in.'));
  await type('3 m');
  const added = () => server.state.records.databaseEntries.at(-1)!.contents.map(({ value }) => value);
  await vi.waitFor(() => expect(added()).toEqual(['Box 4', '3 m']));
  expect(await sync.getRefused(dataid)).toEqual([]);
});

// Entry -1000 was begun first and -2000 after it, but -1000 was typed in again at the end. The
// order of the ids would lead to "Toad"; the time of the last typing has to decide.
test('of several entries that were begun the form opens with the one that was typed last', async () => {
  const { server } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const [{ id: fieldid }] = server.state.records.databases[0].fields;
  const place = { dataid, groupid: 0, courseid: BIOLOGY, cmid, name, words: '', known: 0, action: 'add' as const };
  for (const [entryid, value] of [[-1000, 'Frog'] as const, [-2000, 'Toad'] as const, [-1000, 'Tree frog'] as const]) {
    await TestBed.inject(AddonModDataSyncProvider).store.keepDraft({
      ...place,
      entryid,
      fields: [{ fieldid, part: '', value }],
    });
  }
  const { element } = await open(server, 'Our finds', 'AddonModDataEditPage');
  await vi.waitFor(() => {
    TestBed.tick();
    expect(element.querySelector('input')?.value).toBe('Tree frog');
  });
});

// A draft belongs to an entry that has been deleted on the site since. Opening the form must not
// fail for want of the entry, as it is the place where the user finds the text again.
test('what was typed in an entry stands in its form, though the entry is gone since', async () => {
  const { server } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const data = TestBed.inject(AddonModDataProvider);
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const { timemodified: known } = await data.getEntry(dataid, 1);
  const [first, ...others] = TestBed.inject(AddonModDataHelperProvider).readForm(
    await data.getDatabase(BIOLOGY, cmid),
    await data.getFields(dataid),
  );
  const fields = [{ ...first, value: 'Old newt' }, ...others];
  const place = { dataid, entryid: 1, groupid: 0, courseid: BIOLOGY, cmid, name, known };
  await sync.store.keepDraft({ ...place, action: 'edit', fields, words: 'Old newt' });
  server.state.records.databaseEntries.shift();
  // Otherwise the entry read above would be answered from the cache, and nothing would show that
  // it is gone.
  await data.invalidateEntriesData(dataid);
  const { element } = await open(server, name, 'AddonModDataEditPage', { entryId: 1 });
  await vi.waitFor(() => {
    TestBed.tick();
    expect(element.querySelector('input')?.value).toBe('Old newt');
  });
  expect(await sync.getRefused(dataid)).toMatchObject([{ text: 'Old newt', reason: 'This entry is gone.' }]);
});

// Two things lie on the device under the same id: the row that waits to be sent and a newer draft.
// Discarding the first leaves the second as unsent work, and the draft alone must not be sent by a
// later synchronisation.
test('whoever discards a new entry that waits keeps what was typed in it since', async () => {
  const { server, site } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const make = (words: string): AddonModDataOfflineAction => {
    const place = { dataid, entryid: -5000, groupid: 0, courseid: BIOLOGY, cmid, name, known: 0 };
    return { ...place, action: 'add', fields: [], words };
  };
  server.reached = false;
  await sync.submit(make('New newt'));
  await sync.store.keepDraft(make('Newer newt'));
  const [work] = await sync.getUnsent(site.getId());
  await work.discard();
  expect(await sync.getUnsent(site.getId())).toMatchObject([{ text: 'Newer newt' }]);
  server.reached = true;
  await sync.syncAll(site.getId());
  expect(await sync.getStored(dataid)).toEqual([]);
});

// The form is still open when its entry is deleted elsewhere in the app. Saving says clearly that
// the user wants the entry, so a row to add it has to stand again with the same values.
test('whoever saves a new entry after it was deleted under another tab has it again', async () => {
  const { server } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const sync = TestBed.inject(AddonModDataSyncProvider);
  const database = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
  const fields = TestBed.inject(AddonModDataHelperProvider)
    .readForm(database, await TestBed.inject(AddonModDataProvider).getFields(dataid))
    .map((value, index) => (index ? value : { ...value, value: 'New newt' }));
  const place = { dataid, entryid: -5000, groupid: 0, courseid: BIOLOGY, cmid, name, words: 'New newt', known: 0 };
  // "before" loses the calls on their way, so the site has nothing. There are enough of them to
  // keep further tries from sending the row while the test looks at it.
  server.control('drop', { function: 'mod_data_add_entry', when: 'before', times: 20 });
  await sync.submit({ ...place, action: 'add', fields });
  const { element, press } = await open(server, name, 'AddonModDataEditPage', { entryId: -5000 });
  await vi.waitFor(() => {
    TestBed.tick();
    expect(element.querySelector('input')?.value).toBe('New newt');
  });
  await TestBed.inject(AddonModDataEntryChanges).delete(database, -5000);
  expect(await sync.getStored(dataid)).not.toMatchObject([{ action: 'add' }]);
  press('core.save');
  await vi.waitFor(async () => expect(await sync.getStored(dataid)).toMatchObject([{ action: 'add', fields }]));
});

test.each(['deleted', 'discarded'])(
  'a new entry is gone once it was %s, also when only the answer was lost',
  async (how) => {
    const { server, site } = await startApp(FEATURES);
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
    const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
    const [{ id: fieldid }] = server.state.records.databases[0].fields;
    const count = () => server.state.records.databaseEntries.length;
    const before = count();
    const sync = TestBed.inject(AddonModDataSyncProvider);
    const place = { dataid, entryid: -5000, groupid: 0, courseid: BIOLOGY, cmid, name, words: '', known: 0 };
    server.control('drop', { function: 'mod_data_add_entry', when: 'after', times: 20 });
    await sync.submit({ ...place, action: 'add', fields: [{ fieldid, part: '', value: 'New newt' }] });
    // The site has made the entry although the app believes that the call failed.
    expect(count()).toBe(before + 1);
    const { shows, element } = await open(server, 'Our finds');
    await shows(/New newt/);
    // The entry is both on the device and in the list of the site by now, and has to show once.
    expect(element.textContent.match(/New newt/g)).toHaveLength(1);
    server.control('calm', {});
    if (how === 'deleted') {
      const data = await TestBed.inject(AddonModDataProvider).getDatabase(BIOLOGY, cmid);
      await TestBed.inject(AddonModDataEntryChanges).delete(data, -5000);
    } else {
      // Discarding has to do more than drop the row, for the site would keep an entry that nobody
      // wants. The same call sent again tells its id, and then it can be deleted.
      const [work] = await sync.getUnsent(site.getId());
      await work.discard();
    }
    expect(await sync.getUnsent(site.getId())).toEqual([]);
    await sync.syncAll(site.getId());
    // The number of entries is what it was at the start, so the second call did not add another
    // one either.
    expect([count(), await sync.getStored(dataid)]).toEqual([before, []]);
    await shows(/^(?!.*New newt).*Smooth newt/);
  },
);

// Entry 3 was written by somebody else and this user may not approve. Asking for confirmation and
// then refusing would be misleading, so the error has to come before the question. Entry 1 is the
// user's own and does lead to the question.
test('whoever may not change an entry hears so at once from a link that would', async () => {
  const { server, site } = await startApp(FEATURES);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  // A rejected promise is how the dialog reports that the user said no.
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockRejectedValue(undefined);
  const { nav, shows, element } = await open(server, 'Nest boxes');
  const { instance } = findModule(server, 'Our finds');
  // "view?delete=3" becomes ".../mod/data/view.php?d=<instance>&delete=3".
  const follow = (page: string) =>
    TestBed.inject(CoreContentLinksHelperProvider).handleLink(
      `${site.getURL()}/mod/data/${page.replace('?', `.php?d=${instance}&`)}`,
      nav,
    );
  await expect(follow('view?delete=3')).rejects.toMatchObject({ error: 'addon.mod_data.errordeleting' });
  await expect(follow('view?approve=1')).rejects.toMatchObject({ error: 'addon.mod_data.errorapproving' });
  expect(ask).not.toHaveBeenCalled();
  await follow('view?delete=1').catch(() => undefined);
  expect(ask).toHaveBeenCalledOnce();
  await follow('edit?rid=3');
  await shows('addon.mod_data.erroreditingentry');
  expect(element.querySelector('page-addon-mod-data-edit input')).toBeNull();
});

// Others do not see such an entry yet, so its author is told twice: in passing when it is sent,
// and on its page for as long as it waits.
test('whoever adds an entry that has to be approved hears so', async () => {
  const { server } = await startApp(FEATURES);
  const { id: cmid, instance: dataid, name } = findModule(server, 'Our finds');
  const said = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showToast');
  const { databases, databaseEntries } = server.state.records;
  const [{ id: fieldid }] = databases[0].fields;
  const place = { dataid, entryid: -5000, groupid: 0, courseid: BIOLOGY, cmid, name, words: '', known: 0 };
  const fields = [{ fieldid, part: '' as const, value: 'New newt' }];
  await TestBed.inject(AddonModDataSyncProvider).submit({ ...place, action: 'add', fields });
  expect(said).toHaveBeenLastCalledWith('addon.mod_data.entrypendingapproval', true);
  const { id: entryId } = databaseEntries.at(-1)!;
  const { shows } = await open(server, name, 'AddonModDataEntryPage', { entryId });
  await shows('addon.mod_data.entrypendingapproval');
});

// A link can be followed by mistake, so each of the three changes waits for a confirmation that
// names the activity, the entry and its author.
test('a link to approve or delete an entry asks first', async () => {
  const { server, site } = await startApp(FEATURES, { account: DEMO_ACCOUNTS.teacher });
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockReturnValue({ dismiss: () => undefined });
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue();
  const { instance } = findModule(server, 'Our finds');
  const { databaseEntries } = server.state.records;
  const follow = (change: string) =>
    TestBed.inject(CoreContentLinksHelperProvider).handleLink(
      `${site.getURL()}/mod/data/view.php?d=${instance}&${change}`,
    );
  const { timemodified } = databaseEntries[1];
  await follow('approve=2');
  const question = ['Our finds<br>Common frog<br>Samir Haddad', 'addon.mod_data.approve'];
  expect(ask.mock.lastCall!.slice(0, 2)).toEqual(question);
  // Its author has written nothing new.
  expect(databaseEntries[1]).toMatchObject({ approved: true, timemodified });
  await follow('disapprove=2');
  // Approval changes the record in place, so the list taken above still shows it. After the
  // deletion the list is read anew, as the site may have put another in its place.
  expect(databaseEntries[1].approved).toBe(false);
  await follow('delete=2');
  expect(server.state.records.databaseEntries.map(({ id }) => id)).not.toContain(2);
  expect(ask).toHaveBeenCalledTimes(3);
});

// The previous app could keep several rows for one entry. Those for -2 have to become one new
// entry with the name from the edit and the notes from the addition, and for entry 1 the deletion
// wins over the edit. The edit of -2 is listed before its addition, so the result may not depend
// on the order of the rows.
test('entries of the previous app arrive with all that was done to them, also where it kept the values by name', async () => {
  vi.spyOn(LegacyStores.prototype, 'has').mockResolvedValue(false);
  const { server, site } = await startApp(FEATURES);
  const { instance: dataid } = findModule(server, 'Our finds');
  const [name, ...others] = server.state.records.databases[0].fields;
  const notes = others.find(({ type }) => type === 'textarea')!;
  const row = (entryid: number, action: string, fields?: unknown) => ({ dataid, entryid, groupid: 0, action, fields });
  // The list form of a value. The other form is an object with names such as `f_<id>`, and both
  // occur in the rows.
  const value = (fieldid: number, text: string) => ({ fieldid, part: '', value: text });
  const rows = [
    row(-2, 'edit', { [`f_${name.id}`]: 'Older newt' }),
    row(-2, 'add', [value(name.id, 'Old newt'), value(notes.id, 'By the pond.')]),
    row(-1, 'add', { [`f_${name.id}`]: 'Toad' }),
    row(1, 'delete'),
    row(1, 'edit', [value(name.id, 'Frog')]),
  ];
  vi.spyOn(LegacyStores.prototype, 'read').mockResolvedValue(rows);
  vi.spyOn(LegacyStores.prototype, 'clear').mockResolvedValue();
  // Loads the handler that registers the upgrade of this activity; before that its table is not
  // among the migrations.
  await TestBed.inject(CoreFeatureHandlers).ready('CoreUpdateManagerProvider');
  // The brackets reach a private member, which TypeScript allows in this notation.
  const migrations = TestBed.inject(CoreUpdateManagerProvider)['siteTables'];
  const own = migrations.filter(({ newName }) => newName === DATA_ENTRY_TABLE.name);
  await TestBed.inject(CoreLegacyTables).move('', site.getDb(), own);
  await TestBed.inject(AddonModDataSyncProvider).syncStored(dataid);
  const entries = server.state.records.databaseEntries.filter((entry) => entry.instance === dataid);
  const said = entries.map(({ contents }) => contents.map((content) => content.value).join());
  // Sorted, because the order in which the two new entries are sent is not part of what is
  // checked.
  expect(said.slice(-2).toSorted()).toEqual(['Older newt,By the pond.', 'Toad']);
  expect(entries.some(({ id }) => id === 1)).toBe(false);
});
