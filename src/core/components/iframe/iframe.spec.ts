import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { Network } from '@platform/network';
import { MemoryDevice } from '@testing/memory-device';
import { CoreIframeComponent } from './iframe';

const PAGE = 'https://a.example/page';
const LOCAL = `${location.origin}/files/report.html`;

@Component({
  imports: [CoreIframeComponent],
  template: '<core-iframe [src]="src()" [iframeWidth]="width()" (loaded)="loaded($event)" />',
})
class TestPage {
  readonly src = signal('');
  readonly width = signal<number | undefined>(undefined);
  readonly loaded = vi.fn();
}

const online = signal(true);

beforeEach(() => {
  vi.useFakeTimers();
  online.set(true);
  new MemoryDevice().startApp([], {
    configuration: { contenthost: 'https://content.example' },
    providers: [{ provide: Network, useValue: { online } }],
  });
});
afterEach(() => vi.useRealTimers());

function open(src: string, width?: number) {
  const { nativeElement, componentInstance: page } = TestBed.createComponent(TestPage);
  page.src.set(src);
  page.width.set(width);
  TestBed.tick();
  const area: HTMLElement = nativeElement.querySelector('core-iframe');
  return {
    page,
    area,
    frame: () => area.querySelector('.place')?.shadowRoot?.querySelector('iframe') ?? null,
    isLoading: () => (TestBed.tick(), area.querySelector('ion-spinner') !== null),
  };
}

test('a page of the web shows once it has loaded, and tells so each time', () => {
  const { page, area, frame, isLoading } = open(PAGE, 300);
  expect([frame()!.src, area.style.width, area.style.height]).toEqual([PAGE, '300px', '100%']);
  expect(frame()!.getAttribute('sandbox')).not.toContain('allow-top-navigation');
  expect(isLoading()).toBe(true);
  frame()!.dispatchEvent(new Event('load'));
  expect(isLoading()).toBe(false);
  frame()!.dispatchEvent(new Event('load'));
  expect(page.loaded.mock.calls).toEqual([[frame()], [frame()]]);

  const first = frame();
  page.src.set(`${PAGE}/2`);
  expect(isLoading()).toBe(false);
  expect(frame()!.src).toBe(`${PAGE}/2`);
  expect(first!.isConnected).toBe(false);
});

test('a page of the web waits for a network, and stays when that goes', () => {
  online.set(false);
  const { area, frame } = open(PAGE);
  expect([frame(), area.textContent]).toEqual([null, expect.stringContaining('core.networkerrormsg')]);
  online.set(true);
  TestBed.tick();
  const shown = frame();
  expect(shown!.src).toBe(PAGE);
  online.set(false);
  TestBed.tick();
  expect(frame()).toBe(shown);
});

test('a page that fails says so, and one that never loads shows after a while', () => {
  const showErrorModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  const failing = open(PAGE);
  failing.frame()!.dispatchEvent(new Event('error'));
  expect(failing.isLoading()).toBe(false);
  expect(showErrorModal).toHaveBeenCalledWith('core.errorloadingcontent', true);

  const silent = [open(PAGE), open('')];
  vi.advanceTimersByTime(14_999);
  expect(silent.map(({ isLoading }) => isLoading())).toEqual([true, true]);
  vi.advanceTimersByTime(1);
  expect(silent.map(({ isLoading }) => isLoading())).toEqual([false, false]);
});

test('only what surely is a PDF shows without a sandbox, which browsers refuse it', async () => {
  vi.useRealTimers();
  const type = { 'https://a.example/real.pdf': 'application/pdf', 'https://a.example/page.pdf': 'text/html' };
  const answer = async (address: keyof typeof type) => {
    if (!type[address]) {
      throw new TypeError('Failed to fetch');
    }
    return new Response('content', { headers: { 'Content-Type': type[address] } });
  };
  vi.stubGlobal('fetch', vi.fn(answer));
  URL.createObjectURL = () => 'blob:document';
  URL.revokeObjectURL = () => {};
  const show = async (address: string) => {
    const { frame, area } = open(address);
    await vi.waitFor(() => expect(frame()).not.toBeNull());
    TestBed.tick();
    return [frame()!.src, frame()!.hasAttribute('sandbox'), area.querySelector('ion-button') !== null];
  };
  expect(await show('https://a.example/real.pdf')).toEqual(['blob:document', false, false]);
  for (const other of ['https://a.example/page.pdf', 'https://a.example/closed.PDF']) {
    expect(await show(other)).toEqual([other, true, true]);
  }
  vi.unstubAllGlobals();
});

test('a file on this device shows at once, on the content host', () => {
  const { frame, isLoading } = open(LOCAL);
  expect(isLoading()).toBe(false);
  expect(frame()!.src).toMatch(/^https:\/\/content\.example\/host\.html\?key=[\w-]{36}$/);
});

test.each(['javascript:alert(1)', 'data:text/html,x', `${location.origin}/open`, 'page.html', 'http://'])(
  'the address "%s" is never framed',
  (address) => {
    const { frame, area } = open(address);
    expect(frame()).toBeNull();
    expect(area.textContent).toContain('core.errorloadingcontent');
  },
);
