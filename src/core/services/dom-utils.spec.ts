import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular/provide';
import { DeviceError } from '@platform/device-error';
import { CoreDomUtilsProvider } from './dom-utils.service';
import { CoreError } from './error';
import { CoreToast } from './toast.service';

let domUtils: CoreDomUtilsProvider;

// It brings the screen framework's dialogs, which takes its time on a busy machine.
beforeAll(() => import('./dialogs.service'));

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ animated: false, innerHTMLTemplatesEnabled: true })],
  });
  domUtils = TestBed.inject(CoreDomUtilsProvider);
  document.body.innerHTML = '<ion-app></ion-app>';
});

const dialogs = () => [...document.querySelectorAll<HTMLElement>(':is(ion-alert, ion-loading):not(.overlay-hidden)')];

async function waitForDialog(): Promise<HTMLElement> {
  return vi.waitFor(() => {
    const [dialog] = dialogs();
    expect(dialog?.textContent).toBeTruthy();
    return dialog;
  });
}

async function press(text: string): Promise<void> {
  const dialog = await waitForDialog();
  const button = [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === text);
  button!.click();
  await vi.waitFor(() => expect(dialogs()).toEqual([]));
}

test.each([
  ['a text', 'Too late', 'Too late'],
  ['an error of the app', new CoreError('refused', 'Too <b>late</b>'), 'Too <b>late</b>'],
  ['a record with a message', { error: '', message: 'Too late\nReally' }, 'Too late<br>Really'],
  ['markup with a script', { error: '<img src="x" onerror="alert(1)">' }, '<img src="x">'],
  ['no drawing that stands in it as data', 'Too <img src="data:image/SVG+xml,a">late', 'Too late'],
  ['a problem of the device', new DeviceError('storagefull'), 'core.storagefull'],
  ['an error without text', new CoreError('local', ''), 'Default'],
  ['nothing that only developers understand', new TypeError('x is not a function'), 'Default'],
  ['nothing', null, 'Default'],
])('the error dialog shows %s', async (_, error, shown) => {
  const closed = domUtils.showErrorModalDefault(error, 'Default');
  const dialog = await waitForDialog();
  expect(dialog.querySelector('.alert-message')!.innerHTML).toBe(shown);
  await press('core.ok');
  await closed;
});

test('the same error is shown once, and one of which the user knows not at all', async () => {
  for (const kind of ['cancelled', 'session', 'policy'] as const) {
    await domUtils.showErrorModal(new CoreError(kind, 'Known'));
  }
  const both = [domUtils.showErrorModal('Too late'), domUtils.showErrorModalDefault(new Error('Too late'), '')];
  await waitForDialog();
  expect(dialogs()).toHaveLength(1);
  await press('core.ok');
  await Promise.all(both);

  void domUtils.showErrorModal('Too late', false, 50);
  await waitForDialog();
  await vi.waitFor(() => expect(dialogs()).toEqual([]));
});

test('a question that is declined fails as cancelled', async () => {
  const accepted = domUtils.showConfirm('Delete?', 'Account', 'Delete');
  await press('Delete');
  await accepted;
  // A month, which is longer than browsers can wait.
  const declined = domUtils.showConfirm('Delete?', undefined, undefined, { closeAfter: 30 * 24 * 60 * 60 * 1000 });
  await waitForDialog();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(dialogs()).toHaveLength(1);
  await Promise.all([press('core.cancel'), expect(declined).rejects.toMatchObject({ kind: 'cancelled' })]);

  const leaving = domUtils.confirmLeaving();
  const buttons = [...(await waitForDialog()).querySelectorAll('button')];
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['core.stay', 'core.leave']);
  await press('core.stay');
  expect(await leaving).toBe(false);
});

test('the loading indicator goes when it is dismissed, at whatever moment', async () => {
  const early = domUtils.showModalLoading();
  early.dismiss();
  const loading = domUtils.showModalLoading('core.sending', true);
  expect((await waitForDialog()).textContent).toBe('core.sending');
  expect(dialogs()).toHaveLength(1);
  loading.dismiss();
  loading.dismiss();
  await vi.waitFor(() => expect(document.querySelector('ion-loading')).toBeNull());
});

test('what opens before the loading indicator is made lies above it', async () => {
  document.body.insertAdjacentHTML('beforeend', '<ion-app></ion-app>');
  const app = document.querySelector('ion-app')!;
  onTestFinished(() => app.remove());
  const loading = domUtils.showModalLoading();
  const modal = app.appendChild(document.createElement('ion-modal'));
  await waitForDialog();
  expect(modal.previousElementSibling?.localName).toBe('ion-loading');
  loading.dismiss();
  await vi.waitFor(() => expect(app.childNodes).toHaveLength(1));
});

test('a short line goes by itself, and not with the one before it', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { shown } = TestBed.inject(CoreToast);
  domUtils.showToast('core.saved', true);
  vi.advanceTimersByTime(2000);
  domUtils.showToast('Posted <b>twice</b>');
  vi.advanceTimersByTime(2000);
  expect(shown().map(({ text }) => text)).toEqual(['Posted twice']);
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([]);
});

test('a field that gets the focus before the loading indicator is gone keeps it', async () => {
  document.body.insertAdjacentHTML('beforeend', '<input />');
  const field = document.querySelector('input')!;
  const loading = domUtils.showModalLoading();
  await waitForDialog();
  field.focus();
  loading.dismiss();
  await vi.waitFor(() => expect(document.querySelector('ion-loading')).toBeNull());
  expect(document.activeElement).toBe(field);
});

test('what was scrolled to stays in sight while texts above it come, until the user does something', () => {
  const grown: (() => void)[] = [];
  const disconnect = vi.fn();
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(private readonly tell: () => void) {}
      observe = () => void grown.push(this.tell);
      disconnect = disconnect;
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  document.body.innerHTML = '<form><p>Late</p><article></article></form>';
  const question = Object.assign(document.querySelector('article')!, { scrollIntoView: vi.fn() });
  domUtils.scrollToElementBySelector(document.body, 'article');
  grown.forEach((tell) => tell());
  expect(question.scrollIntoView).toHaveBeenCalledTimes(2);
  expect(disconnect).not.toHaveBeenCalled();
  dispatchEvent(new Event('wheel'));
  expect(disconnect).toHaveBeenCalledOnce();
});

test('helpers for elements', () => {
  document.body.innerHTML = '<div><form class="ng-invalid"><input class="ng-invalid" /></form></div>';
  const input = Object.assign(document.querySelector('input')!, { scrollIntoView: vi.fn() });
  expect(domUtils.scrollToInputError(document.body)).toBe(true);
  expect(input.scrollIntoView).toHaveBeenCalledOnce();
  expect(input.matches(':focus')).toBe(true);
  expect(domUtils.scrollToElementBySelector(document.body, '#q1')).toBe(false);
  expect(domUtils.removeElementFromHtml('a<i class="help">b</i> <b>c</b>', '.help')).toBe('a <b>c</b>');
  const sizes = [12, '12', 0, '50%', undefined];
  expect(sizes.map((size) => domUtils.formatPixelsSize(size))).toEqual(['12px', '12px', '0px', '50%', '']);
});

test('a form gives the values of its named fields', () => {
  const form = Object.assign(document.createElement('form'), {
    innerHTML: `<input name="a" value="1"><input type="checkbox" name="b" value="x"><textarea name="c">C</textarea>
      <input type="radio" name="d" value="1"><input type="radio" name="d" value="2" checked><input value="unnamed">
      <select name="e"><option value="5" selected>Five</option></select><button name="f">Send</button>`,
  });
  expect(domUtils.getDataFromForm(form)).toEqual({ a: '1', b: false, c: 'C', d: '2', e: '5' });
});

test('finds the files of the site in a text, each once, and gives paths their addresses', () => {
  const file = 'https://a.org/pluginfile.php/1/x/y/0/two%20words.png';
  const html = `<img src="${file}"><a href="${file}">a</a><a href="https://a.org/mod/x">b</a><img src="two.png"><img src="//a.org/pluginfile.php/1.png">`;
  expect(domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(html)).toEqual([
    { fileurl: file, filename: 'two words.png', filepath: '/' },
    { fileurl: `${location.protocol}//a.org/pluginfile.php/1.png`, filename: '1.png', filepath: '/' },
  ]);

  const paths = new Map([['images/two words.png', file]]);
  const chapter = '<img src="images/two%20words.png"><a href="./images/two words.png#a">a</a><a href="other">b</a>';
  expect(domUtils.restoreSourcesInHtml(chapter, paths)).toBe(
    `<img src="${file}"><a href="${file}#a">a</a><a href="other">b</a>`,
  );
});
