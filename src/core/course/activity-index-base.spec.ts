import { Component, Injectable, inject, signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSyncServiceBase } from '@core/sync/sync-base';
import { Network } from '@platform/network';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { CoreCourseActivityIndexBase } from './activity-index-base';
import { CoreCourseModuleMenuComponent } from './module/module-menu';
import { CoreCourseModulePrefetchDelegate } from './prefetch-delegate.service';

const SYNCED = 'wish_synced';
const TICK = 'core_completion_update_activity_completion_status_manually';
const BIOLOGY = 2;
const FROGS = 4;

/** An activity in which the user wishes to be done, on the device first. */
@Injectable({ providedIn: 'root' })
class Wishes extends CoreSyncServiceBase {
  readonly stored = signal<readonly number[]>([]);

  constructor() {
    super('Wish', 'core.mod_choice');
  }

  send(cmid: number): Promise<boolean> {
    return this.syncItem(cmid, async (siteId) => {
      const site = await this.sites.getSite(siteId);
      const isWaiting = this.stored().includes(cmid);
      try {
        await (isWaiting && site.write(TICK, { cmid, completed: 1 }));
      } catch (error) {
        if (!(error instanceof CoreError && error.kind === 'refused')) {
          throw error;
        }
        await this.keepWarning(cmid, this.getDeletedWarning('Frogs', error), '', siteId);
      }
      this.stored.set([]);
      return isWaiting;
    });
  }
}

@Component({
  selector: 'addon-mod-wish-index',
  imports: [CoreCourseModuleMenuComponent],
  template: '<core-course-module-menu [activity]="this" /><p>{{ state() }}</p>',
})
class WishIndexComponent extends CoreCourseActivityIndexBase<boolean, { cmid: number }> {
  readonly component = 'AddonModWish';
  protected readonly moduleType = 'choice';
  protected readonly syncEventName = SYNCED;
  readonly state = signal<number | undefined>(undefined);
  readonly seen = vi.fn(async () => {});
  private readonly wishes = inject(Wishes);

  protected async fetchContent(_refresh: boolean, sync: boolean, showErrors: boolean): Promise<void> {
    if (sync && (await this.syncActivity(showErrors))) {
      await this.invalidateContent();
    }
    const statuses = await this.courseProvider.getCompletionStatuses(this.courseId());
    this.state.set(statuses.get(this.module().id)?.state);
    this.hasOffline.set(this.wishes.stored().length > 0);
  }

  protected override logView(): Promise<void> {
    return this.seen();
  }

  protected invalidateContent(): Promise<void> {
    return this.courseProvider.invalidateCompletion(this.courseId());
  }

  protected sync(): Promise<boolean> {
    return this.wishes.send(this.module().id);
  }

  protected hasSyncSucceed(isSent: boolean): boolean {
    return isSent;
  }

  protected isRefreshSyncNeeded({ cmid }: { cmid: number }): boolean {
    return cmid === this.module().id;
  }

  protected showSyncWarnings(): Promise<void> {
    return this.wishes.showWarnings(this.module().id);
  }
}

let server: TestSite;
let fixture: ComponentFixture<CorePageStack>;
let index: WishIndexComponent;
const online = signal(true);
const showErrorModal = vi.fn();
const showErrorModalDefault = vi.fn();

beforeEach(async () => {
  vi.resetAllMocks();
  online.set(true);
  const providers = [
    { provide: Network, useValue: { online, limited: signal(false) } },
    { provide: CoreDomUtilsProvider, useValue: { showErrorModal, showErrorModalDefault } },
  ];
  ({ server } = await startApp([{ pages: { WishPage: async () => WishIndexComponent } }], { providers }));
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

const wish = () => TestBed.inject(Wishes).stored.set([FROGS]);

test('what waits on the device is sent when the activity opens', async () => {
  wish();
  await open();
  expect([index.state(), index.hasOffline()]).toEqual([1, false]);
});

test('without a connection it waits, and is sent when the user asks for it', async () => {
  await open();
  wish();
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

test('work that was sent in the background shows, that of another activity changes nothing', async () => {
  await open();
  const events = TestBed.inject(CoreEventsProvider);
  const sites = TestBed.inject(CoreSitesProvider);
  await (await sites.getSite()).write(TICK, { cmid: FROGS, completed: 1 });
  const content = document.createElement('ion-content');
  const scrollToTop = (content.scrollToTop = vi.fn());
  content.append(fixture.nativeElement);

  events.trigger(SYNCED, { cmid: 99 });
  expect(index.loaded()).toBe(true);
  events.trigger(SYNCED, { cmid: FROGS });
  expect(index.loaded()).toBe(false);
  await vi.waitFor(() => expect(index.loaded()).toBe(true));
  expect(index.state()).toBe(1);
  expect(scrollToTop).toHaveBeenCalledOnce();
});

test('a download asks the site anew, also for an activity without files', async () => {
  const invalidateContent = vi.fn(async () => {});
  TestBed.inject(CoreCourseModulePrefetchDelegate).registerHandler({
    name: 'AddonModWish',
    modName: 'choice',
    component: 'AddonModWish',
    updatesNames: /configuration/,
    isEnabled: () => true,
    getFiles: async () => [],
    prefetch: async () => {},
    invalidateContent,
  });
  await open();
  await index.prefetch();
  expect(invalidateContent).toHaveBeenCalledOnce();
});

test('what the site refuses is told once', async () => {
  wish();
  server.control('fail', { function: TICK, error: 'Too late.' });
  await open();
  await vi.waitFor(() => expect(showErrorModal).toHaveBeenCalledOnce());
  expect(showErrorModal.mock.calls[0][0]).toContain('core.warningofflinedatadeleted');
  await index.doRefresh();
  expect(showErrorModal).toHaveBeenCalledOnce();
});

test('a failed reading leaves the page usable', async () => {
  server.control('fail', { function: 'core_completion_get_statuses' });
  await open();
  expect(showErrorModalDefault).toHaveBeenCalledOnce();
  await index.doRefresh();
  expect(index.state()).toBe(0);
});

test('who leaves before the content comes has not seen it', async () => {
  server.control('fail', { function: 'core_completion_get_statuses' });
  await open();
  const reading = index.doRefresh();
  fixture.destroy();
  await reading;
  expect(index.seen).not.toHaveBeenCalled();
});
