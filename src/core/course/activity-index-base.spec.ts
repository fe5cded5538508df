import { Component, inject, signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSiteClient } from '@core/sites/site-client.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { Network } from '@platform/network';
import { Windows } from '@platform/windows';
import { stayAway } from '@testing/absence';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { TICK, Wishes, wishFeature } from '@testing/wishes';
import { CoreCourseActivityIndexBase } from './activity-index-base';
import { CoreCourseProvider } from './course.service';
import { CoreCourseModuleMenuComponent } from './module/module-menu';
import { CoreCourseModuleDelegate } from './module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from './prefetch-delegate.service';

const BIOLOGY = 2;
const FROGS = 4;

@Component({
  selector: 'addon-mod-wish-index',
  imports: [CoreCourseModuleMenuComponent],
  template: '<core-course-module-menu [activity]="this" /><p>{{ state() }}</p>',
})
class WishIndexComponent extends CoreCourseActivityIndexBase {
  readonly component = 'AddonModWish';
  protected readonly syncService = inject(Wishes);
  readonly state = signal<number | undefined>(undefined);
  readonly seen = vi.fn(async () => {});
  /** As far as the user has read a list. */
  readonly pages = signal(0);

  protected async fetchContent(refresh: boolean): Promise<void> {
    this.pages.update((pages) => (refresh ? 1 : pages || 1));
    const statuses = await this.courseProvider.getCompletionStatuses(this.courseId());
    this.state.set(statuses.get(this.module().id)?.state);
  }

  protected override logView(): Promise<void> {
    return this.seen();
  }

  protected invalidateContent(): Promise<void> {
    return this.courseProvider.invalidateCompletion(this.courseId());
  }

  protected getSyncId(): number {
    return this.module().id;
  }

  wish(): Promise<void> {
    return this.send(() => this.syncService.submit({ cmid: this.module().id, done: true }), 'core.error');
  }
}

let server: TestSite;
let fixture: ComponentFixture<CorePageStack>;
let index: WishIndexComponent;
const online = signal(true);
const showErrorModal = vi.fn();
const showErrorModalDefault = vi.fn();
const dismiss = vi.fn();
const showModalLoading = () => ({ dismiss });

beforeEach(async () => {
  vi.resetAllMocks();
  online.set(true);
  const providers = [
    { provide: Network, useValue: { online, limited: signal(false) } },
    {
      provide: CoreDomUtilsProvider,
      useValue: { showErrorModal, showErrorModalDefault, showModalLoading, showToast: vi.fn() },
    },
  ];
  const pages = { WishPage: async () => WishIndexComponent };
  ({ server } = await startApp([wishFeature, { pages }], { providers }));
});

async function open(): Promise<void> {
  fixture = TestBed.createComponent(CorePageStack);
  const module = { id: FROGS, name: 'Frogs', modname: 'choice', instance: 1, visible: 1 };
  await fixture.componentInstance.nav.setRoot('WishPage', { module, courseId: BIOLOGY });
  await fixture.whenStable();
  index = fixture.debugElement.query(
    ({ componentInstance }) => componentInstance instanceof WishIndexComponent,
  ).componentInstance;
  await vi.waitFor(() => expect(index.loaded()).toBe(true));
}

/** The site is silent until it may answer. The app believes that many seconds pass meanwhile. */
function delaySite(): { answer(): void } {
  const client = TestBed.inject(CoreSiteClient);
  const call = client.call.bind(client) as (...args: unknown[]) => Promise<never>;
  let answer = () => {};
  const answered = new Promise<void>((resolve) => (answer = resolve));
  vi.spyOn(client, 'call').mockImplementation((...args) => answered.then(() => call(...args)));
  onTestFinished(() => void vi.restoreAllMocks());
  const later = setTimeout;
  vi.spyOn(window, 'setTimeout').mockImplementation(((run: () => void, time = 0, ...args: []) =>
    later(run, time / 100, ...args)) as typeof setTimeout);
  return { answer };
}

/** Keeps a wish on the device. */
async function wish(): Promise<void> {
  server.reached = false;
  await TestBed.inject(Wishes).submit({ cmid: FROGS, done: true });
  server.reached = true;
}

test('what waits on the device is sent when the activity opens', async () => {
  await wish();
  await open();
  expect([index.state(), index.hasOffline()]).toEqual([1, false]);
});

test('on a slow network the activity shows before that has left, and again once it has', async () => {
  await open();
  await wish();
  const { answer } = delaySite();
  await open();
  expect([index.state(), index.hasOffline()]).toEqual([0, true]);
  answer();
  await vi.waitFor(() => expect([index.state(), index.hasOffline()]).toEqual([1, false]));
});

test('whoever was on the site finds here what they have changed there', async () => {
  await open();
  vi.spyOn(TestBed.inject(Windows), 'open').mockResolvedValue({ closed: Promise.resolve(), close: () => undefined });
  const site = await TestBed.inject(CoreSitesProvider).getSite();
  server.control('act', { userid: site.getUserId(), function: TICK, args: { cmid: FROGS, completed: 1 } });
  site.privateToken = '';
  await site.openInBrowserWithAutoLoginIfSameSite(site.getURL());
  await vi.waitFor(() => expect(index.state()).toBe(1));
});

test('a list stays as far as it was read when newer answers come', async () => {
  await open();
  index.pages.set(3);
  await (await TestBed.inject(CoreSitesProvider).getSite()).write(TICK, { cmid: FROGS, completed: 1 });
  await TestBed.inject(CoreCourseProvider).invalidateCompletion(BIOLOGY);
  const { answer } = delaySite();
  await index.loadContent();
  expect(index.state()).toBe(0);
  answer();
  await vi.waitFor(() => expect(index.state()).toBe(1));
  expect(index.pages()).toBe(3);
});

test('without a connection it waits, and is sent when the user asks for it', async () => {
  await open();
  await wish();
  server.reached = false;
  await index.doRefresh(undefined, undefined, true);
  expect([index.state(), index.hasOffline()]).toEqual([0, true]);
  expect(showErrorModalDefault).toHaveBeenCalledOnce();

  server.reached = true;
  const done = vi.fn();
  await index.doRefresh(undefined, done, true);
  expect([index.state(), index.hasOffline()]).toEqual([1, false]);
  expect(done).toHaveBeenCalledOnce();
});

test('what the user sends shows at once, and a refusal shows what the site has now', async () => {
  await open();
  server.control('fail', { function: TICK, error: 'Too late.' });
  const [{ id: userid }] = server.control('accounts', {}).filter(({ username }) => username === 'lena');
  server.state.records.completions.push({ moduleid: FROGS, userid, state: 2, time: 1 });
  await index.wish();
  expect([index.state(), index.hasOffline()]).toEqual([2, false]);
  expect(showErrorModalDefault).toHaveBeenCalledOnce();

  server.reached = false;
  await index.wish();
  expect(index.hasOffline()).toBe(true);
  expect(dismiss).toHaveBeenCalledTimes(2);
});

test('work that was sent in the background shows, that of another activity changes nothing', async () => {
  await open();
  const events = TestBed.inject(CoreEventsProvider);
  const sites = TestBed.inject(CoreSitesProvider);
  await (await sites.getSite()).write(TICK, { cmid: FROGS, completed: 1 });
  const content = document.createElement('ion-content');
  const scrollToTop = (content.scrollToTop = vi.fn());
  content.append(fixture.nativeElement);

  events.trigger(Wishes.AUTO_SYNCED, { id: 99 });
  expect(index.loaded()).toBe(true);
  events.trigger(Wishes.AUTO_SYNCED, { id: FROGS });
  expect(index.loaded()).toBe(false);
  await vi.waitFor(() => expect(index.loaded()).toBe(true));
  expect(index.state()).toBe(1);
  expect(scrollToTop).toHaveBeenCalledOnce();
});

test('work that was not accepted comes into sight, once', async () => {
  await open();
  const content = document.createElement('ion-content');
  const scrollToTop = (content.scrollToTop = vi.fn());
  content.append(fixture.nativeElement);
  await TestBed.inject(Wishes).keepRefused({ cmid: FROGS, done: true }, new CoreError('refused', 'Too late.'));
  await index.loadContent();
  await index.loadContent();
  expect(index.refusedWork()).toHaveLength(1);
  expect(scrollToTop).toHaveBeenCalledOnce();
});

test('a download asks the site anew, also for an activity without files', async () => {
  const invalidateContent = vi.fn(async () => {});
  const type = { name: 'AddonModWish', modName: 'choice', isEnabled: () => true };
  TestBed.inject(CoreCourseModuleDelegate).registerHandler({ ...type, getData: vi.fn(), getMainComponent: vi.fn() });
  TestBed.inject(CoreCourseModulePrefetchDelegate).registerHandler({
    ...type,
    component: 'AddonModWish',
    updatesNames: /configuration/,
    getFiles: async () => [],
    prefetch: async () => {},
    invalidateContent,
  });
  await open();
  await index.prefetch();
  expect(invalidateContent).toHaveBeenCalledOnce();
});

test('what the site refuses is told once', async () => {
  await wish();
  server.control('fail', { function: TICK, error: 'Too late.' });
  await open();
  await vi.waitFor(() => expect(showErrorModal).toHaveBeenCalledOnce());
  expect(showErrorModal.mock.calls[0][0]).toContain('core.workrefused');
  await index.doRefresh();
  expect(showErrorModal).toHaveBeenCalledOnce();
});

test('a failed reading leaves the page usable, and a dialog tells it only over content', async () => {
  server.control('fail', { function: 'core_completion_get_statuses' });
  await open();
  expect(index.reading.failure()).toBeDefined();
  await index.doRefresh();
  expect([index.state(), index.reading.failure()]).toEqual([0, undefined]);

  server.control('fail', { function: 'core_completion_get_statuses' });
  await index.doRefresh();
  expect(showErrorModalDefault).toHaveBeenCalledOnce();
});

test('who leaves before the content comes has not seen it', async () => {
  server.control('fail', { function: 'core_completion_get_statuses' });
  await open();
  const reading = index.doRefresh();
  fixture.destroy();
  await reading;
  expect(index.seen).not.toHaveBeenCalled();
});

test('whoever comes back the next day sees the activity as it is by now, and in the same place', async () => {
  await open();
  index.pages.set(3);
  const site = await TestBed.inject(CoreSitesProvider).getSite();
  await site.write(TICK, { cmid: FROGS, completed: 1 });
  stayAway(12 * 60);
  await vi.waitFor(() => expect(index.state()).toBe(1));
  expect(index.pages()).toBe(3);
});

test('what waits has left before the activity is read anew', async () => {
  await open();
  await wish();
  await index.loadContent();
  expect([index.state(), index.hasOffline()]).toEqual([0, true]);
  stayAway(12 * 60);
  await vi.waitFor(() => expect([index.state(), index.hasOffline()]).toEqual([1, false]));
});
