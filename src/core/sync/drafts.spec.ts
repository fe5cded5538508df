import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TABS } from '@platform/entrance';
import { TabOwner } from '@platform/tab-owner';
import { startApp } from '@testing/start-app';
import { keepDraft } from './drafts';
import { CoreStoredDrafts } from './stored-drafts.service';
import { syncFeature } from './sync.feature';
import { CoreUnsentList } from './unsent-list.service';

@Component({ template: '' })
class Letter {
  readonly text = signal('');
  readonly draft = keepDraft(
    this.text,
    () => 'letter:5',
    (draft, typedSince) => draft + typedSince,
  );
}

async function openLetter() {
  const fixture = TestBed.createComponent(Letter);
  await fixture.whenStable();
  return fixture;
}

test('what was typed is there again after a restart, until it is sent', async () => {
  const { restart, site } = await startApp([syncFeature]);
  const whenKept = (...texts: string[]) =>
    vi.waitFor(async () => expect(await TestBed.inject(CoreStoredDrafts).find('', site.getId())).toEqual(texts));
  let fixture = await openLetter();
  fixture.componentInstance.text.set('Dear frog');
  fixture.destroy();
  await whenKept('"Dear frog"');
  await restart();
  fixture = await openLetter();
  const { text } = fixture.componentInstance;
  await vi.waitFor(() => expect(text()).toBe('Dear frog'));

  text.set('');
  fixture.destroy();
  await whenKept();
  await restart();
  const again = await openLetter();
  await new Promise((done) => setTimeout(done, 50));
  expect(again.componentInstance.text()).toBe('');
});

test('what is typed before the draft is there comes after it', async () => {
  const { restart, site } = await startApp([syncFeature]);
  const begin = (text: string) => {
    const fixture = TestBed.createComponent(Letter);
    fixture.detectChanges();
    fixture.componentInstance.text.set(text);
    return fixture;
  };
  const find = () => TestBed.inject(CoreStoredDrafts).find('', site.getId());
  begin('Dear ').destroy();
  await vi.waitFor(async () => expect(await find()).toEqual(['"Dear "']));
  await restart();
  const { text } = begin('frog').componentInstance;
  await vi.waitFor(() => expect(text()).toBe('Dear frog'));
  await vi.waitFor(async () => expect(await find()).toEqual(['"Dear frog"']));
});

test('what comes back to a form that has gone stands before what was written since in another one', async () => {
  await startApp([syncFeature]);
  const first = await openLetter();
  first.destroy();
  const { text } = (await openLetter()).componentInstance;
  text.set('frog');
  document.dispatchEvent(new Event('visibilitychange'));
  first.componentInstance.draft.giveBack('green ');
  first.componentInstance.draft.giveBack('Dear ');
  await vi.waitFor(() => expect(text()).toBe('Dear green frog'));
});

test('the same form in another page follows', async () => {
  await startApp([syncFeature]);
  const [first, second] = [await openLetter(), await openLetter()];
  const texts = () => [first, second].map(({ componentInstance }) => componentInstance.text());
  const type = (letter: typeof first, text: string) => {
    letter.componentInstance.text.set(text);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  await vi.waitFor(() => {
    type(first, 'Dear frog');
    expect(texts()).toEqual(['Dear frog', 'Dear frog']);
  });
  type(first, '');
  expect(texts()).toEqual(['', '']);
});

test('a text that is discarded in the list of unsent work leaves its open form', async () => {
  const { site } = await startApp([syncFeature]);
  const { text } = (await openLetter()).componentInstance;
  text.set('Dear newt');
  const list = () => TestBed.inject(CoreUnsentList).read(site.getId());
  await vi.waitFor(async () => expect(await list()).toHaveLength(1));
  await (await list())[0].discard();
  expect(text()).toBe('');
});

test('a text that was sent in the last moment of a page leaves no draft', async () => {
  const { restart, site } = await startApp([syncFeature]);
  const { text } = (await openLetter()).componentInstance;
  text.set('Dear newt');
  document.dispatchEvent(new Event('visibilitychange'));
  text.set('');
  dispatchEvent(new Event('pagehide'));
  await restart();
  expect(await TestBed.inject(CoreStoredDrafts).find('', site.getId())).toEqual([]);
});

test('a text that was still on its way to the device when the app ended is there again', async () => {
  const { restart } = await startApp([syncFeature]);
  const { text } = (await openLetter()).componentInstance;
  const save = vi.spyOn(TestBed.inject(CoreStoredDrafts), 'save').mockReturnValue(new Promise(() => undefined));
  text.set('Dear toad');
  await vi.waitFor(() => expect(save).toHaveBeenCalled());
  dispatchEvent(new Event('pagehide'));
  await restart();
  const again = await openLetter();
  await vi.waitFor(() => expect(again.componentInstance.text()).toBe('Dear toad'));
});

test('a page that lives on behind another tab leaves no draft when it ends', async () => {
  const { restart } = await startApp([syncFeature]);
  const { text } = (await openLetter()).componentInstance;
  new BroadcastChannel(TABS).postMessage({ type: 'hand over' });
  await vi.waitFor(() => expect(TestBed.inject(TabOwner).state()).toBe('elsewhere'));
  await TestBed.inject(CoreStoredDrafts).save('letter:5', '"Dear newt"');
  text.set('Dear toad');
  dispatchEvent(new Event('pagehide'));
  await restart();
  const again = await openLetter();
  await vi.waitFor(() => expect(again.componentInstance.text()).toBe('Dear newt'));
});

test('a text for which the device has no room outlives a restart, until it is discarded', async () => {
  const { device, restart, site } = await startApp([syncFeature]);
  const find = () => TestBed.inject(CoreStoredDrafts).find('', site.getId());
  const { text } = (await openLetter()).componentInstance;
  device.databases.isFull = true;
  text.set('Dear toad');
  dispatchEvent(new Event('pagehide'));
  await restart();
  const again = (await openLetter()).componentInstance;
  await vi.waitFor(() => expect(again.text()).toBe('Dear toad'));
  device.databases.isFull = false;
  await restart();
  expect(await find()).toEqual(['"Dear toad"']);
  await TestBed.inject(CoreStoredDrafts).delete('letter:5', site.getId());
  await restart();
  expect(await find()).toEqual([]);
});

test('the key in a pasted address goes neither to the device nor to the site', async () => {
  const { server, site } = await startApp([syncFeature]);
  const address = `${server.address}/pluginfile.php/1/core_admin/logo/1/logo.png`;
  const text = `Look: ${site.fixPluginfileURL(address)}`;
  expect(text).toContain('?key=');
  const drafts = TestBed.inject(CoreStoredDrafts);
  await drafts.save('message', JSON.stringify({ text }));
  expect(await drafts.read('message')).toBe(JSON.stringify({ text: `Look: ${address}` }));
  await site.write('core_message_add_message', { touserid: 1, text }, { callid: 'one' });
  expect(server.control('calls', { function: 'core_message_add_message' })).toMatchObject([
    { args: { text: `Look: ${address}` } },
  ]);
});
