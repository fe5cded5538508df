/*
 * Tests books from the file map of the service up to the index page on a page stack, against a
 * test server whose records, failures and delays each test sets. The first test feeds the service
 * plain objects; the others start the course and file features too and work with the biology
 * course. Setting `server.reached` to false cuts the network, so whatever is read after that has
 * to come from the device.
 */
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreCourseUpdates } from '@core/course/course-updates.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { startApp } from '@testing/start-app';
import { bookFeature } from './book.feature';
import { AddonModBookProvider } from './book.service';
import { AddonModBookIndexComponent } from './index/index';

const BIOLOGY = 2;

test('the files of a chapter are known by the paths that its text has for them', async () => {
  await startApp([bookFeature]);
  // Chapter 5 has its text in `/5/index.html`. The `index.html` in `/5/sub/` is an ordinary file,
  // because the folder after the id is not empty, and gets the path `sub/index.html`. `/stray.png`
  // has no number as its first folder and is left out.
  const files = [
    ['/5/', 'index.html'],
    ['/5/', 'pic a.png'],
    ['/5/sub/', 'index.html'],
    ['/5/images/', 'b.png'],
    ['/', 'stray.png'],
    ['/12/', 'c.png'],
  ].map(([filepath, filename]) => ({
    filepath,
    filename,
    filesize: 1,
    timemodified: 1,
    mimetype: '',
    fileurl: filepath + filename,
  }));
  const books = TestBed.inject(AddonModBookProvider);
  const map = books.getContentsMap(files);
  expect([...map.keys()]).toEqual(['5', '12']);
  expect(map.get('5')!.index).toBe(files[0]);
  expect(Object.fromEntries(map.get('5')!.paths)).toEqual({
    'pic a.png': '/5/pic a.png',
    'sub/index.html': '/5/sub/index.html',
    'images/b.png': '/5/images/b.png',
  });
  expect(books.getContentsMap().size).toBe(0);
  // Chapter 12 is in the map through its picture but has no `index.html`, so reading it fails just
  // as an unknown id would.
  await expect(books.getChapterContent(map, '12', 1)).rejects.toMatchObject({ errorcode: 'notfound' });
});

test('a course with a book counts as downloaded once the chapters are known, also of a book that is new', async () => {
  const { server } = await startApp([bookFeature, courseFeature, filepoolFeature]);
  const books = TestBed.inject(AddonModBookProvider);
  const book = server.state.records.modules.find(({ name }) => name === 'Who eats whom')!;
  book.visible = 0;
  // Read while hidden, the book is missing from the course's list. The download further down
  // therefore has to get a list that knows it.
  await expect(books.getRecord(BIOLOGY, book.id)).rejects.toMatchObject({ errorcode: 'notfound' });
  book.visible = 1;

  const download = () => TestBed.inject(CoreCourseHelperProvider).prefetchCourse({ id: BIOLOGY });
  // The high count makes repeated calls fail as well. Without the record the chapters would be
  // unknown offline, so the whole download has to fail with the site's own error.
  server.control('fail', { function: 'mod_book_get_books_by_courses', error: 'Not now.', times: 100 });
  await expect(download()).rejects.toMatchObject({ error: 'Not now.' });
  server.control('calm', {});
  await download();
  // From here the chapters can come from nowhere but the download.
  server.reached = false;
  expect(await books.getRecord(BIOLOGY, book.id)).toMatchObject({ chapters: expect.any(Array) });
});

test('a chapter that cannot be read leaves the others, and of several choices the last one shows', async () => {
  const { server } = await startApp([bookFeature, courseFeature, filepoolFeature]);
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  const { id } = server.state.records.modules.find(({ name }) => name === 'Who eats whom')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const [first, second] = module.contents!.filter(({ filename }) => filename === 'index.html');
  const addressOf = ({ fileurl }: { fileurl: string }) => new URL(fileurl).pathname;
  // The first chapter fails, and the second answers after 300 milliseconds, which is late enough
  // for the user to have moved on to the third.
  server.control('fail', { address: addressOf(first), error: 'Not for you.', times: 100 });
  server.control('delay', { address: addressOf(second), milliseconds: 300 });

  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModBookIndexPage', { module, courseId: BIOLOGY });
  const element: HTMLElement = fixture.nativeElement;
  const shows = (text: string) => vi.waitFor(() => expect(element.textContent).toContain(text));
  // Takes the first button of the bar's last group, which leads to the next chapter.
  const next = () => element.querySelector<HTMLElement>('core-navigation-bar div:last-child > ion-button')!.click();
  await shows('Not for you.');
  // A chapter whose text could not be read must not be logged as seen.
  expect(server.state.records.views).toEqual([]);
  next();
  // Brings the bar up to date between the clicks, so that the second click goes on from the second
  // chapter and not again from the first.
  TestBed.tick();
  next();
  await shows('How to count water fleas');
  // Outlasts the delay of 300 milliseconds. By now the second chapter's late answer has come, and
  // it must not have replaced the third.
  await new Promise((resolve) => setTimeout(resolve, 400));
  await shows('How to count water fleas');
});

test('a book that its teacher has just changed is no older than the change once it was opened, or read again', async () => {
  const { server, site } = await startApp([bookFeature, courseFeature, filepoolFeature]);
  const book = server.state.records.modules.find(({ name }) => name === 'Who eats whom')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(book.id);
  const expectNew = () =>
    vi.waitFor(async () => {
      // Repeated on each try, so that the status is not judged by updates that were read before.
      await TestBed.inject(CoreCourseUpdates).invalidate(BIOLOGY, site.getId());
      const status = await TestBed.inject(CoreCourseModulePrefetchDelegate).getModuleStatus(module, BIOLOGY);
      expect(status).toBe(CoreConstants.DOWNLOADED);
    });
  // The change lies one second before opening, so the copy that is fetched on opening must count
  // as the newer one.
  book.timemodified = server.state.now() - 1;
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModBookIndexPage', { module, courseId: BIOLOGY });
  await expectNew();

  // Sites tell time in seconds.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  // A second has passed since the copy was fetched, so this change has a later time than that
  // copy. It takes the refresh to make the book count as downloaded again.
  book.timemodified = server.state.now();
  const index = fixture.debugElement.query(By.directive(AddonModBookIndexComponent));
  await (index.componentInstance as AddonModBookIndexComponent).doRefresh();
  await expectNew();
});

test('a downloaded book is read without a network, from where the user left it', async () => {
  const features = [bookFeature, courseFeature, filepoolFeature];
  const { server, restart } = await startApp(features);
  const { id } = server.state.records.modules.find(({ name }) => name === 'Who eats whom')!;
  const open = async () => {
    const module = await TestBed.inject(CoreCourseProvider).getModule(id);
    const fixture = TestBed.createComponent(CorePageStack);
    await fixture.componentInstance.nav.setRoot('AddonModBookIndexPage', { module, courseId: BIOLOGY });
    const element: HTMLElement = fixture.nativeElement;
    const shows = (text: string) => vi.waitFor(() => expect(element.textContent).toContain(text));
    const buttons = (place: 'first' | 'last') => [
      ...element.querySelectorAll<HTMLElement>(`core-navigation-bar div:${place}-child > ion-button`),
    ];
    return { shows, buttons, element };
  };
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, BIOLOGY, true);
  // Opened before the network goes, so that there is a place in the book to come back to.
  const first = await open();
  await first.shows('Scoop up a glass');
  // The first chapter has nothing before it, and two buttons lead on from it. The first of these
  // goes to the next chapter.
  expect([first.buttons('first').length, first.buttons('last').length]).toEqual([0, 2]);
  first.buttons('last')[0].click();
  await first.shows('Water fleas are not fleas');

  const views = () => server.state.records.views.map(({ args }) => args);
  // Both chapters are logged, in the order of reading, under the book's instance id and not the
  // module's id.
  await vi.waitFor(() => expect(views()).toEqual([1, 2].map((chapterid) => ({ bookid: module.instance, chapterid }))));

  // Cut before the restart, so that the new start cannot fetch anything either.
  server.reached = false;
  await restart();
  const second = await open();
  // The second chapter shows without a click, which proves that the place was kept across the
  // restart.
  await second.shows('Water fleas are not fleas');
  second.buttons('first')[0].click();
  await second.shows('Scoop up a glass');
  await vi.waitFor(() => expect(second.element.querySelector('img')!.src).toContain('/files/'));
});
