/*
 * Tests the profile page: changing the picture, users who have left, editing the own profile, and
 * the actions that handlers add. Each test gets a fresh app and page stack; open() pushes a
 * profile and waits until a person or the empty box is shown. The tests then steer the test site
 * with delays, dropped requests and direct changes of its records. They look at the topmost page,
 * as pages pushed earlier stay in the stack.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreWatchedUpload } from '@core/sync/watched-upload.service';
import { LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { letUploadsThrough } from '@testing/uploads';
import { CoreUserPictureSync } from '../picture-sync.service';
import { CoreUserDelegate } from '../user-delegate.service';
import { userFeature } from '../user.feature';
import { CoreUserProvider } from '../user.service';

const HOME = 1;
const BIOLOGY = 2;
const TOM = 6;

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;

beforeEach(async () => {
  app = await startApp([filepoolFeature, userFeature]);
  fixture = TestBed.createComponent(CorePageStack);
});

/**
 * Waits for either outcome, so it serves existing and deleted users alike.
 */
async function open(userId: number, courseId?: number): Promise<void> {
  await fixture.componentInstance.nav.push('CoreUserProfilePage', { userId, courseId });
  await expectShown('.person, core-empty-box');
}

/** The page at the top. */
const page = () => fixture.nativeElement.querySelector('.ion-page:last-of-type');
/**
 * Looks for the page and the element anew at each attempt, since both may be replaced meanwhile.
 * With the default empty text it is enough that the element exists; a missing one yields
 * undefined, which fails and is tried again.
 */
const expectShown = (selector: string, text = '') =>
  vi.waitFor(async () => {
    await fixture.whenStable();
    expect(page()?.querySelector(selector)?.textContent).toContain(text);
  });

// The picture can be changed only on the own profile, outside a course or on the site home, and
// only while the site has not disabled the feature.
test.each([
  { whose: 'own one', userId: LENA, changes: true },
  { whose: 'own one on the site home', userId: LENA, courseId: HOME, changes: true },
  { whose: 'own one in a course', userId: LENA, courseId: BIOLOGY, changes: false },
  { whose: 'own one on a site that allows no pictures', userId: LENA, disabled: true, changes: false },
  { whose: 'one of somebody else', userId: SAMIR, changes: false },
])('the picture can be changed on the $whose: $changes', async ({ userId, courseId, disabled, changes }) => {
  // Comes before the page opens, so that the page is built with this setting.
  app.site.setConfig({ disabledfeatures: disabled ? 'CoreUser_updatePicture' : '' });
  await open(userId, courseId);
  expect(!!page().querySelector('.picture button')).toBe(changes);
});

/** Takes a file of that name as the new picture. */
function change(name: string): void {
  const take = vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile');
  // Serves a single click, so each call of change() decides on its own file. The file is kept by
  // CoreChosenFiles, as the sending works with such entries and not with a plain File.
  take.mockImplementationOnce(async () => TestBed.inject(CoreChosenFiles).keep(new File(['…'], name)));
  page().querySelector('.picture button').click();
}

test('a new picture that does not reach the site, or is refused there, stays until it does', async () => {
  letUploadsThrough();
  await open(LENA);
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  // A text file reaches the site but is refused as a picture, so it stays on the page as refused
  // work.
  change('notes.txt');
  await expectShown('core-refused-work', 'notes.txt');

  // The upload is lost before the site has handled it. The picture is not refused then but waits,
  // and it takes the place of the refused file.
  app.server.control('drop', { address: '/service/upload', when: 'before' });
  change('me.png');
  await expectShown('core-note', 'core.hasdatatosync');
  expect(page().querySelector('core-refused-work')).toBeNull();
  // This time the upload gets through. The site names the picture after the file's type, so me.png
  // turns up as picture.png.
  await TestBed.inject(CoreUserPictureSync).syncAll(app.site.getId());
  await vi.waitFor(() => expect(page().querySelector('.picture img').src).toContain('picture.png'));
  await vi.waitFor(async () => {
    await fixture.whenStable();
    expect(page().querySelector('core-note')).toBeNull();
  });
  // Neither the refusal nor the lost upload may open an error box, as the page itself shows what
  // became of the picture.
  expect(showError).not.toHaveBeenCalled();
});

test('a picture that was chosen while another one is on its way does not wait for that to be kept', async () => {
  letUploadsThrough();
  // Leaves the first upload under way long enough for the second picture to be chosen.
  app.server.control('delay', { address: '/service/upload', milliseconds: 700 });
  const sync = TestBed.inject(CoreUserPictureSync);
  // Hides the outer function of this name. It sends straight through CoreWatchedUpload, without
  // the page, and returns the promise of the sending.
  const change = (name: string) => {
    const picture = TestBed.inject(CoreChosenFiles).keep(new File([name], name));
    return TestBed.inject(CoreWatchedUpload).send(sync, { userid: LENA, files: [picture] }, picture, app.site.getId());
  };
  // The array has to match in length too, so this also proves that the newer picture has replaced
  // the older row and does not stand beside it.
  const keeps = async (name: string) => expect(await sync.getStored(LENA)).toMatchObject([{ files: [{ name }] }]);
  const sent = vi.fn();
  const changes = [change('one.png').finally(sent)];
  await vi.waitFor(() => keeps('one.png'));
  changes.push(change('two.gif'));
  await vi.waitFor(() => keeps('two.gif'));
  // The second picture is already stored while the first one is still being sent, so its user
  // loses nothing if the app ends now.
  expect(sent).not.toHaveBeenCalled();
  await Promise.all(changes);
  // The ids count from 1 and the array from 0, hence the - 1. The ending gif shows that the
  // picture chosen last has won.
  expect(app.server.state.records.accounts[LENA - 1].pictureurl).toContain('picture.gif');
  expect(await sync.getStored(LENA)).toEqual([]);
});

test('a picture that has waited replaces no newer one of another device unless its user wants that', async () => {
  letUploadsThrough();
  await open(LENA);
  // The lost upload leaves me.png waiting, together with the address of the picture that was shown
  // at the time.
  app.server.control('drop', { address: '/service/upload', when: 'before' });
  change('me.png');
  await expectShown('core-note', 'core.hasdatatosync');
  const account = app.server.state.records.accounts[LENA - 1];
  // Now the site's address differs from the one that the waiting picture was meant to replace. The
  // sync must therefore refuse it and show both pictures: newer.png as the current one and me.png
  // as refused.
  account.pictureurl = `${app.server.address}/theme/newer.png`;
  await TestBed.inject(CoreUserPictureSync).syncAll(app.site.getId());
  await expectShown('core-refused-work', 'me.png');
  await vi.waitFor(() => expect(page().querySelector('.picture img').src).toContain('newer.png'));
  const refused = () => page().querySelector('core-refused-work core-format-text img');
  await vi.waitFor(() => expect(refused()?.src).toContain('me.png'));
  // The button is the user's consent; after it the waiting picture replaces the newer one.
  page().querySelector('core-refused-work ion-button').click();
  await vi.waitFor(() => expect(account.pictureurl).toContain('picture.png'));
});

test('somebody who has left is named as such, without an error', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault');
  // Tom has left before the test begins, so the device never held his profile. Samir, below, is
  // the case in which it did.
  await open(TOM);
  await expectShown('core-empty-box', 'core.userdeleted');
  // The device does not know yet that Samir has left, too.
  await TestBed.inject(CoreUserProvider).getProfile(SAMIR);
  app.server.state.records.accounts[SAMIR - 1].deleted = true;
  await open(SAMIR);
  await expectShown('core-empty-box', 'core.userdeleted');
  expect(showError).not.toHaveBeenCalled();
});

test('the own profile can be changed again while what was changed is still being read', async () => {
  await open(LENA);
  // Takes the place of the form: it changes the city on the site and closes at once, as if the
  // user had saved.
  const openModal = vi.spyOn(TestBed.inject(CoreNavigation), 'openModal').mockImplementation(async () => {
    app.server.control('write', { record: 'accounts', id: LENA, values: { city: 'York' } });
    return undefined;
  });
  // Keeps the reading that follows the first edit unfinished when the second click comes.
  app.server.control('delay', { function: 'core_user_get_profile', milliseconds: 100 });
  const edit = () => page().querySelector('header div:last-child ion-button').click();
  edit();
  await vi.waitFor(() => expect(openModal).toHaveBeenCalledOnce());
  // Lets the page go on after the modal has closed and begin to read, before the second click.
  await new Promise((resolve) => setTimeout(resolve));
  edit();
  await vi.waitFor(() => expect(openModal).toHaveBeenCalledTimes(2));
  // The second form gets the new city, so it must have waited for the running reading and not
  // taken the profile from before.
  expect(openModal.mock.lastCall![1]).toMatchObject({ user: { city: 'York' } });
});

test('what another page has read of the user shows here, too', async () => {
  await open(SAMIR);
  // Marta's profile is the template for both events, so only the event's userId tells whom each
  // one is about.
  const user = await TestBed.inject(CoreUserProvider).getProfile(MARTA);
  const refresh = (userId: unknown, fullname: string) =>
    TestBed.inject(CoreEventsProvider).trigger(
      CoreUserProvider.PROFILE_REFRESHED,
      { userId: userId as number, user: { ...user, fullname, city: 'Oslo' } },
      app.site.getId(),
    );
  // The id comes as text here and must still match the page's numeric one.
  refresh(`${SAMIR}`, 'Samir H.');
  // Sent last on purpose: if the page took events about others, the name would now be Marta L. and
  // the next check would fail.
  refresh(MARTA, 'Marta L.');
  await expectShown('h2', 'Samir H.');
  await expectShown('p', 'Oslo, United Kingdom');
});

test('what can be done with a user stands on the profile, and follows its feature', async () => {
  // Title and spinner are signals, so the handler can change them while the profile is shown.
  const title = signal('Add');
  const spinner = signal(false);
  const delegate = TestBed.inject(CoreUserDelegate);
  const getDisplayData = () => ({ icon: signal(''), title, class: signal('first'), spinner, action: () => {} });
  const isEnabled = () => true;
  const handler = { name: 'add', priority: 1, isEnabled, getDisplayData };
  // With the type 'action' the handler appears as a button, here for Samir only. The next one has
  // no type and appears as a row for everybody.
  delegate.registerHandler({ ...handler, type: 'action', isEnabledForUser: ({ id }) => id === SAMIR });
  delegate.registerHandler({ ...handler, name: 'more', isEnabledForUser: () => true });
  // A handler whose check fails must not keep the others from being shown. The warning that this
  // may log is silenced below.
  delegate.registerHandler({ ...handler, name: 'broken', isEnabledForUser: () => Promise.reject(new Error()) });
  vi.spyOn(console, 'warn').mockReturnValue();

  await open(SAMIR);
  await expectShown('ion-button.first', 'Add');
  await expectShown('.core-row.first', 'Add');
  title.set('Remove');
  spinner.set(true);
  await expectShown('ion-button.first', 'Remove');
  expect(page().querySelector('ion-button.first ion-spinner')).toBeTruthy();

  // The row is there for Marta as well, but the button is not, since each handler is asked about
  // the user of the page.
  await open(MARTA);
  await expectShown('.core-row.first');
  expect(page().querySelector('ion-button.first')).toBeNull();
  // Back on Samir's page, the button must still be there: opening Marta's profile has not changed
  // what was found for him.
  await fixture.componentInstance.nav.pop();
  await expectShown('h2', 'Samir');
  await expectShown('ion-button.first');
});
