import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreKeylessFiles } from '@core/sites/keyless-files.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreFormatTextDirective } from './format-text';

let fixture: ComponentFixture<CoreFormatTextDirective>;
let host: HTMLElement;
let givesFiles: boolean;
const rendered = vi.fn();
const measure = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  givesFiles = true;
  // It has to stand before the component renders, since the component makes its observer when it
  // first needs a size.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(callback: () => void) {
        // After this, `measure()` in a test does what the browser does when a size changes. Before
        // an observer exists, the call does nothing.
        measure.mockImplementation(callback);
      }
      observe(): void {
        // Reports later, as the browser does, and not from within `observe`. A text that waits for
        // its size stays hidden until this first report.
        queueMicrotask(measure);
      }
      unobserve(): void {}
      disconnect(): void {}
    },
  );
  const site = {
    getId: () => 'one',
    // Read at the time of the call, so a test may still change the flag after this setup.
    canDownloadFiles: () => givesFiles,
    ownsFile: () => true,
  };
  // The ending shows in the markup which pictures got their address from here.
  const keylessFiles = { find: async (_site: unknown, address: string) => `${address}?keyless` };
  const getCurrentSite = () => undefined;
  const getCurrentSiteId = () => 'one';
  const find = async (_siteId: string, address: string) => address;
  TestBed.configureTestingModule({
    providers: [
      { provide: CoreFilepoolProvider, useValue: { getSrcByUrl: find, getUrlByUrl: find } },
      { provide: CoreKeylessFiles, useValue: keylessFiles },
      { provide: CoreSitesProvider, useValue: { getSite: async () => site, getCurrentSite, getCurrentSiteId } },
    ],
  });
  fixture = TestBed.createComponent(CoreFormatTextDirective);
  fixture.componentInstance.afterRender.subscribe(rendered);
  host = fixture.nativeElement;
});

/**
 * The text must differ from the one before: an equal value does not run the rendering effect
 * again, and the wait for `afterRender` would fail.
 */
async function show(inputs: Record<string, unknown>): Promise<void> {
  rendered.mockClear();
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  await fixture.whenStable();
  await vi.waitFor(() => expect(rendered).toHaveBeenCalledOnce());
  // `afterRender` may come before the first measurement, whose signals still have to reach the
  // classes of the host.
  await fixture.whenStable();
}

test('shows a cleaned text with the pictures of its site, or the plain text', async () => {
  const text = ' <b>Tom &amp; Ann</b><img src="https://a.org/1.png" onerror="alert(1)"> ';
  await show({ text, adaptImg: 'false' });
  expect(host.firstElementChild!.innerHTML).toBe(
    '<b>Tom &amp; Ann</b><img class="core-media-adapt-width core-picture-coming" src="https://a.org/1.png?keyless">',
  );
  expect(host.classList).not.toContain('opacity-hide');

  await show({ text: '&lt;b&gt; is <b>bold</b>', clean: 'true' });
  // Plain text goes in as a text node, so the typed tag stays visible as characters and is escaped
  // here.
  expect(host.firstElementChild!.innerHTML).toBe('&lt;b&gt; is bold');

  await show({ text: undefined });
  expect(host.textContent!.trim()).toBe('');
});

test('a text with frames and pictures that name no protocol keeps its markup', async () => {
  const film = (address: string) => `<iframe src="${address}"></iframe>`;
  const addresses = ['//v.org/1', '/\\\\v.org/1', 'http://[', 'https://v.org/--&gt;', 'https://v.org/%'];
  await show({ text: `<b>Films</b>${addresses.map(film).join('')}<img src="//a.org/1.png">`, adaptImg: 'false' });
  expect(host.querySelector('b')).not.toBeNull();
  expect([...host.querySelectorAll('strong')].map(({ textContent }) => textContent)).toEqual(Array(3).fill('v.org'));
  expect(host.querySelector('img')!.src).toBe(`${location.protocol}//a.org/1.png?keyless`);
});

test('each paragraph and list begins on the side of its own script', async () => {
  await show({
    text: '<p>One</p><ul><li><p>שתיים</p></li></ul><div dir="rtl"><p>3</p></div><section><div>ארבע</div></section>',
  });
  const directions = [...host.querySelectorAll('p, ul, section div')].map((block) => block.getAttribute('dir'));
  // In document order: the paragraph in the list gets nothing of its own as its list has it, and
  // "3" keeps the direction that its div was given.
  expect(directions).toEqual(['auto', 'auto', null, null, 'auto']);
});

test('a line may end between words that an editor has joined, and not within a measure', async () => {
  await show({ text: '<p>Take&nbsp;these&nbsp;boots&nbsp;along</p><p>5&nbsp;km</p>' });
  expect(host.textContent).toContain('Take these boots along5\u00a0km');
});

test('a text shows without the pictures that its site does not give out', async () => {
  givesFiles = false;
  const text = `Map: <img src="https://a.org/pluginfile.php/1/map.png"><img src="https://b.org/1.png">
    <i class="core-image-viewer-icon">of the site</i>`;
  await show({ text, maxHeight: 60 });
  expect(host.classList).not.toContain('opacity-hide');
  expect(host.querySelectorAll('.core-adapted-img-container')).toHaveLength(1);
});

test('a picture that is wider than the page opens full screen, by the address that the site gave', async () => {
  const view = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'viewImage').mockResolvedValue();
  // One pixel decides: 301 is wider than this page, 300 just fits.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(300);
  const text = `<img src="https://a.org/a.png?b=1&amp;c" width="301" alt="Map" class="velt_image_button_right">
    <img src="https://a.org/small.png" width="300">`;
  await show({ text, component: 'mod_page', componentId: 7 });
  const [wide, narrow] = host.querySelectorAll<HTMLElement>('.core-image-viewer-icon');
  expect([wide.hidden, narrow.hidden]).toEqual([false, true]);
  expect(wide.parentElement!.classList).toContain('velt_image_button_right');
  wide.click();
  // The entity is decoded and the keyless ending is absent: the viewer gets the address from the
  // text, not the one in `src`.
  expect(view).toHaveBeenCalledExactlyOnceWith('https://a.org/a.png?b=1&c', 'Map', 'mod_page', 7);
});

test('a slow text does not come over a newer one, and a failure leaves the plain text', async () => {
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  const format = vi.spyOn(TestBed.inject(CoreTextUtilsProvider), 'formatContents');
  const slow = TestBed.inject(CoreUtilsProvider).promiseDefer<DocumentFragment>();
  // The first text waits for `slow`, the second fails at once and falls back to its words without
  // tags.
  format.mockReturnValueOnce(slow.promise).mockRejectedValueOnce(new Error('not loaded'));

  fixture.componentRef.setInput('text', 'old');
  // Lets the old text take the first prepared answer. Without this wait only the new text would be
  // formatted, and it would get the pending one.
  await fixture.whenStable();
  await show({ text: '<b>new</b><script>alert(1)</script>' });
  expect(errors).toHaveBeenCalledOnce();
  slow.resolve(document.createRange().createContextualFragment('old'));
  await slow.promise;
  await fixture.whenStable();
  expect(host.textContent!.trim()).toBe('new');
  // The late answer is dropped by its `isWanted` check, so it neither replaces the text nor emits
  // again.
  expect(rendered).toHaveBeenCalledOnce();
});

test('a high text is shortened until it is tapped', async () => {
  let height = 0;
  vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockImplementation(() => height);
  const isShortened = async () => {
    await fixture.whenStable();
    return host.classList.contains('core-shortened') && host.textContent!.includes('core.showmore');
  };
  await show({ text: ' ', maxHeight: '60' });
  expect(await isShortened(), 'without a text').toBe(false);
  await show({ text: 'One <a>two</a>', maxHeight: '60' });
  // A height of 0 with content counts as infinite, so a long text does not flash up in full before
  // it is measured.
  expect(await isShortened(), 'not measured yet').toBe(true);
  height = 60;
  measure();
  expect(await isShortened(), 'as high as allowed').toBe(false);
  // The limit itself is still allowed: 60 is not higher than 60, but 61 is.
  height = 61;
  measure();
  expect(await isShortened(), 'higher').toBe(true);
  expect(host.style.maxHeight).toBe('60px');

  const outside = vi.fn();
  host.parentElement!.addEventListener('click', outside);
  host.querySelector('button')!.click();
  expect(await isShortened(), 'unfolded').toBe(false);
  // Without an `href` it is no link to follow, so the tap folds the text like one on plain words.
  host.querySelector('a')!.click();
  expect(await isShortened(), 'folded again').toBe(true);
  // The component stops the taps it uses, so a row or card around it does not react as well.
  expect(outside).not.toHaveBeenCalled();
});

test('a tap opens the whole text over the screen when the page wants it, and always for what is to be used', async () => {
  const expand = vi.spyOn(TestBed.inject(CoreTextUtilsProvider), 'expandText').mockResolvedValue();
  vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockReturnValue(100);
  const text = '<p>One</p><audio></audio>';
  await show({ text, maxHeight: 60 });
  // `fullOnClick` is not set here: a control opens the whole text by itself, as the first tap on
  // it would otherwise just unfold.
  host.querySelector('audio')!.click();
  expect(expand).toHaveBeenCalledExactlyOnceWith('core.description', text, undefined, undefined);
  // The added space makes this a new value, so it is rendered again. It is trimmed before it is
  // handed on, hence the same `text` below.
  await show({ text: `${text} `, fullOnClick: 'true', fullTitle: 'All' });
  host.querySelector('p')!.click();
  expect(expand).toHaveBeenLastCalledWith('All', text, undefined, undefined);
});

test('a long text is cleaned once, however often it is drawn, folded and measured', async () => {
  const format = vi.spyOn(TestBed.inject(CoreTextUtilsProvider), 'formatContents');
  const text = `<p>${'A word. '.repeat(250)}</p>`.repeat(100);
  await show({ text, maxHeight: 60 });
  for (const maxHeight of [70, 80, 0]) {
    // The effect that formats depends on the text alone, so a new limit leads to measuring and
    // drawing but not to another cleaning. The last value, 0, lifts the limit.
    fixture.componentRef.setInput('maxHeight', maxHeight);
    fixture.changeDetectorRef.markForCheck();
    measure();
    await fixture.whenStable();
  }
  expect(format).toHaveBeenCalledOnce();
});
