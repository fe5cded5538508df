/*
 * Tests the form in which users edit their own profile, from typing to what the test site holds
 * afterwards. Before each test the app starts, the account gets known values and open() shows the
 * form. The tests then type, change the account behind the form's back, submit, and compare the
 * server's records, the stored draft and the messages. The helpers work on the shared element,
 * which open() sets anew, so they act on the form opened last.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreModal } from '@core/navigation/modal';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import type { CoreSite } from '@core/sites/site';
import { CoreStoredDrafts } from '@core/sync/stored-drafts.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { MemoryDevice } from '@testing/memory-device';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { userFeature } from './user.feature';
import { CoreUserProvider } from './user.service';

const LENA = 3;

let server: TestSite;
let site: CoreSite;
let restart: () => Promise<CoreSite>;
let device: MemoryDevice;
let stack: ComponentFixture<CorePageStack>;
let element: HTMLElement;
let showAlert: ReturnType<typeof vi.spyOn>;
/**
 * Takes the place of the modal's close, so a call tells that the form is done. It is one mock for
 * all tests and must be cleared before each, or a call from an earlier test would end the waiting
 * too soon.
 */
const close = vi.fn();

/**
 * Looks the record up at each call and returns the server's own object. Assigning to it changes
 * the site directly, as another device would.
 */
const account = () => server.state.records.accounts.find(({ id }) => id === LENA)!;
const type = (name: string, value: string) => {
  // Setting a value from code fires no event, so the input event is sent by hand for the form to
  // notice the change.
  const field = element.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  field.value = value;
  field.dispatchEvent(new Event('input'));
  TestBed.tick();
};
const submit = () => element.querySelector<HTMLElement>('form > ion-button')!.click();

/**
 * Replaces the loading box and the alert before the page exists, so that nothing waits for a user
 * to dismiss them. A second call builds a new page stack and points stack, element and showAlert
 * at it.
 */
async function open(): Promise<void> {
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(domUtils, 'showModalLoading').mockReturnValue({ dismiss: () => {} });
  showAlert = vi.spyOn(domUtils, 'showAlert').mockResolvedValue();
  stack = TestBed.createComponent(CorePageStack);
  const user = await TestBed.inject(CoreUserProvider).getProfile(LENA);
  await stack.componentInstance.nav.setRoot('EditprofilePage', { user });
  element = stack.nativeElement;
  TestBed.tick();
}

beforeEach(async () => {
  close.mockClear();
  ({ server, site, restart, device } = await startApp([userFeature], {
    providers: [{ provide: CoreModal, useValue: { close } }],
  }));
  // Set before the form opens, so these are the values it starts from. The tests rely on the order
  // of the custom fields: the phone number is the one at index 0.
  Object.assign(account(), {
    city: 'Bath',
    customfields: [
      { type: 'text', shortname: 'Contact', name: 'Contact Number', value: '0912', description: '' },
      { type: 'text', shortname: 'Address', name: 'Address', value: '1 Hill Road', description: '' },
    ],
  });
  await open();
});

test('a new name and phone number reach the site and the app, and what others changed meanwhile stays', async () => {
  type('lastname', 'Diallo');
  type('phone', '0913');
  // Happens after the form has read Bath and the old address. If the form sent every field, it
  // would write those back, and the expectation of Wells below would fail.
  Object.assign(account(), { city: 'Wells', email: 'lena@pond.example' });
  submit();
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(account()).toMatchObject({
    firstname: 'Lena',
    lastname: 'Diallo',
    city: 'Wells',
    email: 'lena@pond.example',
    customfields: [{ value: '0913' }, { value: '1 Hill Road' }],
  });
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(site.getInfo()?.fullname).toBe('Lena Diallo'));
});

// The last column is the number of updates that the site refuses, and also tells whether a draft
// must remain. With 0 the number becomes 0913 and the draft goes; with 1 it stays 0912 and the
// draft is kept.
test.each([
  ['taken', '0913', 0],
  ['refused', '0912', 1],
])('what is %s of one account changes no other one, and is not told there', async (_, phone, times) => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  const findDraft = () => TestBed.inject(CoreStoredDrafts).read('profile', site.getId());
  type('phone', '0913');
  // Makes the form store its draft now. The test waits for it, as the check at the end would
  // otherwise prove nothing about a draft being removed or kept.
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(async () => expect(await findDraft()).toBeDefined());
  // Slow reading of the profile keeps the submission under way while the page is destroyed and the
  // teacher signs in.
  server.control('delay', { function: 'core_user_get_profile', milliseconds: 500 });
  if (times) {
    server.control('fail', { function: 'core_user_update_profile', times });
  }
  submit();
  stack.destroy();
  const teacher = await signIn(server, DEMO_ACCOUNTS.teacher);
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  expect(account().customfields[0].value).toBe(phone);
  await vi.waitFor(async () => expect(Boolean(await findDraft())).toBe(times > 0));
  // The teacher's own fields must not have received the number that was typed for the other
  // account.
  const { customfields } = server.state.records.accounts.find(({ id }) => id === teacher.getUserId())!;
  expect(customfields.filter(({ value }) => value === '0913')).toEqual([]);
  // The teacher sees just one error, of the kind 'cancelled', and no alert with the outcome of the
  // other account.
  expect(showError.mock.lastCall![0]).toMatchObject({ kind: 'cancelled' });
  expect(showAlert).not.toHaveBeenCalled();
});

test('a device that is full does not spoil what the site has taken', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  type('lastname', 'Diallo');
  // The device fills up only after the typing, so what fails is storing during the submission,
  // while the site still accepts the new name.
  device.databases.isFull = true;
  submit();
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(showError).not.toHaveBeenCalled();
});

test('what the site has taken is no draft any more, though the app ends before its user has read so', async () => {
  // A promise that never settles stands for an alert that nobody has closed. The draft has to go
  // without waiting for it.
  showAlert.mockReturnValue(new Promise(() => {}));
  type('phone', '0913');
  submit();
  await vi.waitFor(() => expect(showAlert).toHaveBeenCalled());
  await vi.waitFor(async () => expect(await TestBed.inject(CoreStoredDrafts).read('profile')).toBeUndefined());
});

test('what another device has changed meanwhile is seen before it is replaced', async () => {
  const hint = () => element.querySelector('.core-hint');
  const users = TestBed.inject(CoreUserProvider);
  const old = await users.getProfile(LENA);
  let arrive!: () => void;
  const late = new Promise<typeof old>((resolve) => (arrive = () => resolve(old)));
  // What the form reads at first takes longer than what it reads afterwards.
  vi.spyOn(users, 'getProfile').mockResolvedValueOnce(old).mockReturnValueOnce(late);
  // open() itself uses the first mocked answer. The form's own reading gets the second one, which
  // stays pending until arrive() is called.
  await open();
  type('phone', '0913');
  // The form began with 0912, its user typed 0913 and the site now has 0999. The first submission
  // must therefore show the hint and leave 0999 in place.
  account().customfields[0].value = '0999';
  submit();
  await vi.waitFor(() => {
    TestBed.tick();
    expect(hint()).not.toBeNull();
  });
  expect(account().customfields[0].value).toBe('0999');
  // The late answer still says 0912. It must not take away the hint that came from the newer
  // value.
  arrive();
  await stack.whenStable();
  expect(hint()).not.toBeNull();
  // The user has now seen the other value, so submitting again replaces 0999 with 0913.
  submit();
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(account().customfields[0].value).toBe('0913');
});

test('a value that the site has lost meanwhile keeps nobody from sending a new one', async () => {
  type('phone', '0913');
  // The site's value differs from the 0912 that the form read, but it is empty, so there is
  // nothing to show and one submission is enough.
  account().customfields[0].value = '';
  submit();
  await vi.waitFor(() => expect(close).toHaveBeenCalled());
  expect(account().customfields[0].value).toBe('0913');
});

test('what the site does not take, or does not get, stays in the form', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  // The site answers this with a message, which arrives as an alert. The unreachable site below is
  // reported through showErrorModal instead.
  type('email', 'nowhere');
  submit();
  await vi.waitFor(() => expect(showAlert).toHaveBeenCalledWith('', 'This is no e-mail address.'));
  type('email', 'lena@home.example');
  server.reached = false;
  submit();
  await vi.waitFor(() => expect(showError).toHaveBeenCalled());
  expect(close).not.toHaveBeenCalled();
  expect(element.querySelector<HTMLInputElement>('[name=email]')!.value).toBe('lena@home.example');
});

test('the form begins with what the site has, and what was typed over something older stands beside it', async () => {
  const field = (name: string) => element.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  type('phone', '0913');
  type('email', 'lena@home.example');
  // Typing the old address again leaves no change of the user's own, so the site's newer address
  // may appear after the restart.
  type('email', account().email);
  await restart();
  Object.assign(account(), { firstname: 'Leni', email: 'lena@pond.example' });
  account().customfields[0].value = '0999';
  await open();
  await vi.waitFor(() => expect(field('phone').value).toBe('0913'));
  await vi.waitFor(() =>
    expect([field('firstname').value, field('email').value]).toEqual(['Leni', 'lena@pond.example']),
  );
  // Only the phone number was typed over something older: 0913 over 0912, while the site has 0999.
  // The first name was not touched and the address was typed back, so neither gets a hint.
  expect(element.querySelectorAll('.core-hint')).toHaveLength(1);
});
