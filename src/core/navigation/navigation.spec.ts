import { Component, input, inject } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CoreNavController } from './nav-controller';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreNavigation } from './navigation.service';
import { CorePage, whenPageShows } from './page';
import { type CorePageParams, CorePageRegistry } from './page-registry';
import { CorePageStack } from './page-stack';

let seen: string[];
let mayLeave: boolean;

/** Tells of itself in `seen`. */
@Component({ selector: 'core-text-page', template: '{{ text() }}' })
class TextPage {
  readonly text = input('');

  constructor() {
    const { name } = inject(CorePage);
    whenPageShows(
      () => seen.push(`${name} shows`),
      () => seen.push(`${name} leaves`),
    );
  }
}

@Component({ selector: 'core-form-page', template: 'a form' })
class FormPage {
  constructor() {
    inject(CorePage).checkBeforeLeaving(() => mayLeave);
  }
}

@Component({ selector: 'core-buttons-page', template: '<button>First</button><button id="opener">Opens</button>' })
class ButtonsPage {}

/** Holds a stack of its own, as a tab does. */
@Component({ selector: 'core-menu-page', imports: [CorePageStack], template: '<core-page-stack root="First" />' })
class MenuPage {}

let fixture: ComponentFixture<CorePageStack>;
let nav: CoreNavController;

beforeEach(async () => {
  seen = [];
  mayLeave = true;
  TestBed.inject(CorePageRegistry).register({
    First: async () => TextPage,
    Second: async () => TextPage,
    Form: async () => FormPage,
    Menu: async () => MenuPage,
    Buttons: async () => ButtonsPage,
    Slow: () => new Promise((resolve) => setTimeout(() => resolve(TextPage), 50)),
  });
  fixture = TestBed.createComponent(CorePageStack);
  ({ nav } = fixture.componentInstance);
  await nav.setRoot('First', { text: 'one', unknown: 'dropped' });
  await fixture.whenStable();
});

const texts = () => nav.pages().map(({ name }) => name);

test('begins to read what a page shows before the page is there, and hands it over once', async () => {
  let load!: (page: typeof TextPage) => void;
  const read = vi.fn(async ({ text }: CorePageParams) => `read for ${text}`);
  TestBed.inject(CorePageRegistry).register(
    { Reading: () => new Promise((resolve) => (load = resolve)) },
    { Reading: async () => read },
  );
  const opening = nav.push('Reading', { text: 'two' });
  await vi.waitFor(() => expect(read).toHaveBeenCalledOnce());
  expect(texts()).toEqual(['First']);
  load(TextPage);
  await opening;
  expect(await nav.top()!.takeReading()).toBe('read for two');
  expect(nav.top()!.takeReading()).toBeUndefined();
});

test('what was read for a page before it opened is read once, and anew the next time', async () => {
  const read = vi.fn(async () => 'read early');
  const registry = TestBed.inject(CorePageRegistry);
  registry.register({ Next: async () => TextPage }, { Next: async () => read });
  await registry.prepare('Next');
  await nav.setRoot('Next');
  expect(await nav.top()!.takeReading()).toBe('read early');
  expect(read).toHaveBeenCalledTimes(1);
  await nav.setRoot('Next');
  await nav.top()!.takeReading();
  expect(read).toHaveBeenCalledTimes(2);

  // Somebody else has signed in before it opened.
  await registry.prepare('Next');
  TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.LOGIN);
  await nav.setRoot('Next');
  await nav.top()!.takeReading();
  expect(read).toHaveBeenCalledTimes(4);
});

test('a page opens though what it reads first cannot be had', async () => {
  const read = () => Promise.reject(new Error('no network'));
  TestBed.inject(CorePageRegistry).register({ Next: async () => TextPage }, { Next: async () => read });
  await nav.push('Next');
  expect(texts()).toEqual(['First', 'Next']);
  await expect(nav.top()!.takeReading()).rejects.toThrow('no network');
});

test('what a tap may open next is loaded once, before the tap', async () => {
  const load = vi.fn(async () => TextPage);
  const loadReading = vi.fn(async () => async () => 'read');
  const registry = TestBed.inject(CorePageRegistry);
  registry.register({ Next: load }, { Next: loadReading });
  TestBed.inject(CoreInitDelegate).firstPageShown(0);
  await registry.expect('Next');
  await nav.push('Next');
  expect(await nav.top()!.takeReading()).toBe('read');
  expect(load).toHaveBeenCalledTimes(1);
  expect(loadReading).toHaveBeenCalledTimes(1);
});

test('opens pages with their parameters, goes back, and tells them when they come and go', async () => {
  expect(fixture.nativeElement.textContent).toContain('one');
  await nav.push('Second', { text: 'two' });
  await fixture.whenStable();
  await nav.pop();
  await fixture.whenStable();
  expect(texts()).toEqual(['First']);
  expect(seen).toEqual(['First shows', 'First leaves', 'Second shows', 'Second leaves', 'First shows']);
  expect(await nav.pop()).toBe(false);
});

test('opens a page once for whoever is there already', async () => {
  await nav.pushOnce('Second', { text: 'two' });
  await nav.pushOnce('Second', { text: 'two' });
  expect(texts()).toEqual(['First', 'Second']);
  await nav.pushOnce('Second', { text: 'three' });
  expect(texts()).toEqual(['First', 'Second', 'Second']);
});

test('asks a page before leaving it, and lets one go that has done its work', async () => {
  await nav.push('Form');
  await fixture.whenStable();
  mayLeave = false;
  expect(await nav.pop()).toBe(false);
  expect(texts()).toEqual(['First', 'Form']);
  await nav.remove(nav.top()!);
  expect(texts()).toEqual(['First']);
});

test('asks the pages below the top one, too, when all of them go', async () => {
  await nav.push('Menu');
  await fixture.whenStable();
  const inner = nav.innermost();
  await inner.push('Form');
  await inner.push('Second');
  await nav.push('First');
  await fixture.whenStable();
  mayLeave = false;
  expect(await nav.canLeave()).toBe(false);
  expect(await nav.pop()).toBe(true);
  expect(await inner.pop()).toBe(true);
  expect(await nav.pop()).toBe(false);
  mayLeave = true;
  expect(await nav.canLeave()).toBe(true);
});

test('a page that loads slowly does not come over one that was asked for later', async () => {
  await Promise.all([nav.push('Slow'), nav.push('Second')]);
  expect(texts()).toEqual(['First', 'Second']);
});

test('opens nothing more for a page that the user has left', async () => {
  await nav.push('Second');
  const loading = nav.push('Slow');
  await nav.pop();
  await loading;
  expect(texts()).toEqual(['First']);

  await nav.push('Second');
  const handed = nav.top()!.injector.get(CoreNavController);
  await handed.push('First');
  expect(texts()).toEqual(['First', 'Second', 'First']);
  await handed.push('Form');
  expect(await handed.pop()).toBe(false);
  expect(texts()).toEqual(['First', 'Second', 'First']);
});

test('asks a page once, however often the user taps to leave it', async () => {
  await nav.push('Second');
  await nav.push('Form');
  await fixture.whenStable();
  await Promise.all([nav.pop(), nav.pop()]);
  expect(texts()).toEqual(['First', 'Second']);
});

test('gives the focus back to what opened a page', async () => {
  document.body.append(fixture.nativeElement);
  await nav.push('Buttons');
  await fixture.whenStable();
  const button = fixture.nativeElement.querySelector('#opener') as HTMLElement;
  button.focus();
  await nav.push('Second');
  await fixture.whenStable();
  expect(document.activeElement).not.toBe(button);
  await nav.pop();
  await fixture.whenStable();
  expect(document.activeElement).toBe(button);
});

test('goes back in the innermost stack first', async () => {
  await nav.push('Menu');
  await fixture.whenStable();
  const inner = nav.innermost();
  expect(inner).not.toBe(nav);
  await inner.push('Second');
  await fixture.whenStable();
  expect(await nav.goBack()).toBe(true);
  expect(inner.pages()).toHaveLength(1);
  expect(await nav.goBack()).toBe(true);
  expect(texts()).toEqual(['First']);
  expect(await nav.goBack()).toBe(false);
});

test("the browser's back button works on once a frame was on other pages, when WebKit tells an old state", async () => {
  TestBed.inject(CoreNavigation).setRootStack(nav);
  await nav.push('Second');
  const pushState = vi.spyOn(history, 'pushState');
  const stands = vi.spyOn(history, 'state', 'get').mockReturnValue('page above');
  dispatchEvent(new PopStateEvent('popstate', { state: null }));
  await vi.waitFor(() => expect(texts()).toEqual(['First']));
  // The next one has something to take away, too.
  await vi.waitFor(() => expect(pushState).toHaveBeenCalledOnce());
  stands.mockRestore();
});

test('leads back to pages that were open before a reload', async () => {
  nav.earlier.set([{ name: 'Second', params: { text: 'two' } }]);
  mayLeave = false;
  await nav.setRoot('Form');
  await fixture.whenStable();
  expect([nav.canGoBack(), await nav.pop()]).toEqual([true, false]);
  mayLeave = true;
  expect(await nav.goBack()).toBe(true);
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent).toContain('two');
  expect([nav.canGoBack(), await nav.pop()]).toEqual([false, false]);
});

test('a page that gives way to one below it leaves that alone, also after a reload', async () => {
  nav.earlier.set([{ name: 'First', params: {} }]);
  await nav.setRoot('Form');
  const form = nav.top()!;
  await nav.push('Second');
  await nav.push('Form');
  await nav.top()!.giveWayTo(form);
  expect([nav.pages(), nav.earlier().length]).toEqual([[form], 1]);
});

test('a page inside a stack that is not shown is not visible', async () => {
  await nav.push('Menu');
  await fixture.whenStable();
  const inner = nav.innermost();
  const page = inner.top()!;
  expect(page.visible()).toBe(true);
  inner.active.set(false);
  expect(page.visible()).toBe(false);
});

test('what pages still wait for, or ask, covers nothing that takes their place; a notice stays', async () => {
  const dismiss = vi.fn();
  const open = (name: string, ...buttons: object[]) => {
    const dialog = Object.assign(document.createElement(name), { buttons, dismiss: () => dismiss(name) });
    document.body.append(dialog);
    onTestFinished(() => dialog.remove());
  };
  open('ion-loading');
  open('ion-alert', { text: 'Cancel', role: 'cancel' });
  open('ion-alert', { text: 'OK' });
  open('ion-action-sheet');
  const navigation = TestBed.inject(CoreNavigation);
  navigation.setRootStack(nav);
  await nav.push('Form');
  await fixture.whenStable();
  mayLeave = false;
  expect([await navigation.leaveAll(), dismiss.mock.calls]).toEqual([false, []]);
  mayLeave = true;
  expect([await navigation.leaveAll(), dismiss.mock.calls]).toEqual([
    true,
    [['ion-loading'], ['ion-alert'], ['ion-action-sheet']],
  ]);
});
