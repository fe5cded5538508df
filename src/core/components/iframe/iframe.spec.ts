import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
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

/**
 * Shared by the tests, so it is set back before each of them.
 */
const online = signal(true);

beforeEach(() => {
  // Comes before any component is made, so that the timers of the component run on the fake clock.
  vi.useFakeTimers();
  online.set(true);
  new MemoryDevice().startApp([], {
    configuration: { contenthost: 'https://content.example/' },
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
    // Looked up anew at each call, because another address brings another frame. It stands in a
    // shadow root, which a query from outside does not enter.
    frame: () => area.querySelector('.place')?.shadowRoot?.querySelector('iframe') ?? null,
    // Ticks first, so that the answer fits the latest events and signals.
    isLoading: () => (TestBed.tick(), area.querySelector('ion-spinner') !== null),
  };
}

test('a page of the web shows once it has loaded, and tells so each time', () => {
  const { page, area, frame, isLoading } = open(PAGE, 300);
  // The width of 300 becomes "300px", while the height, which is not given, fills the area.
  expect([frame()!.src, area.style.width, area.style.height]).toEqual([PAGE, '300px', '100%']);
  expect(frame()!.getAttribute('sandbox')).not.toContain('allow-top-navigation');
  expect(isLoading()).toBe(true);
  frame()!.dispatchEvent(new Event('load'));
  expect(isLoading()).toBe(false);
  frame()!.dispatchEvent(new Event('load'));
  expect(page.loaded.mock.calls).toEqual([[frame()], [frame()]]);

  const first = frame();
  page.src.set(`${PAGE}/2`);
  // This call also ticks, which brings in the new frame that the next lines look at. No spinner
  // comes back for the second address.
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
  // Compares the element itself: a new frame with the same address would fail here.
  expect(frame()).toBe(shown);
});

test('a page that fails says so, and one that never loads shows after a while', () => {
  const showErrorModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue();
  const failing = open(PAGE);
  failing.frame()!.dispatchEvent(new Event('error'));
  expect(failing.isLoading()).toBe(false);
  expect(showErrorModal).toHaveBeenCalledWith('core.errorloadingcontent', true);

  // Both open at the same moment of the fake clock, so they wait together: still loading after
  // 14,999 ms, done at 15,000. An empty address waits just as long.
  const silent = [open(PAGE), open('')];
  vi.advanceTimersByTime(14_999);
  expect(silent.map(({ isLoading }) => isLoading())).toEqual([true, true]);
  vi.advanceTimersByTime(1);
  expect(silent.map(({ isLoading }) => isLoading())).toEqual([false, false]);
});

test('a document shows in no frame, and opens beside the app', () => {
  const openLink = vi.spyOn(TestBed.inject(CoreLinkOpener), 'open').mockResolvedValue(true);
  const { page, area, frame } = open(PAGE);
  // The name shown is the last part of the path, decoded and without the query:
  // "The%20river.PDF?key=1" gives "The river.PDF". The ending counts in capitals, too.
  page.src.set('https://a.example/The%20river.PDF?key=1');
  TestBed.tick();
  expect([frame(), area.querySelector('core-empty-box')!.textContent]).toEqual([
    null,
    expect.stringContaining('The river.PDF'),
  ]);
  area.querySelector('ion-button')!.click();
  expect(openLink).toHaveBeenCalledWith(page.src(), { autoLogin: true });
  page.src.set(PAGE);
  TestBed.tick();
  expect(frame()!.src).toBe(PAGE);
});

test('a file on this device shows at once, on the content host', () => {
  const { frame, isLoading } = open(LOCAL);
  expect(isLoading()).toBe(false);
  // The frame gets a page of the configured content host instead of the file's own address. The
  // key is checked by its form only.
  expect(frame()!.src).toMatch(/^https:\/\/content\.example\/host\.html\?key=alone-[\w-]{36}$/);
});

test.each(['javascript:alert(1)', 'data:text/html,x', `${location.origin}/open`, 'page.html', 'http://'])(
  'the address "%s" is never framed',
  (address) => {
    const { frame, area } = open(address);
    expect(frame()).toBeNull();
    expect(area.textContent).toContain('core.errorloadingcontent');
  },
);
