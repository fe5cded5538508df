import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { pushNotificationsFeature } from '@addon/pushnotifications/pushnotifications.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { syncFeature } from '@core/sync/sync.feature';
import { Device } from '@platform/device';
import { CHLOE, LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { notificationsFeature } from '../notifications.feature';

const phone = { provide: Device, useValue: { isMobile: true, isWide: () => false } };

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;
/** The end of the list comes into sight. */
let reachEnd: () => void;

beforeEach(async () => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void) {
        reachEnd = () => tell([{ isIntersecting: true }]);
      }
      observe(): void {}
      disconnect(): void {}
    },
  );
  app = await startApp([filepoolFeature, notificationsFeature, pushNotificationsFeature, syncFeature], {
    configuration: { app_id: 'org.quorvel.app', appname: 'Quorvel' },
    providers: [phone],
  });
});

const soon = (check: () => void) => vi.waitFor(check);
const shown = () => [...(fixture.nativeElement as HTMLElement).querySelectorAll('article')].map(readText);
const own = () => app.server.state.records.notifications.filter(({ userid }) => userid === LENA);
const unread = () => own().filter(({ timeread }) => !timeread);

async function openList(): Promise<void> {
  fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonNotificationsListPage');
  await soon(() => expect(shown()).not.toEqual([]));
}

/** The site tells it to all who are in the course. */
function write(subject: string): void {
  const { instance: forumid } = app.server.state.records.modules.find(({ name }) => name === 'Pond diary')!;
  const written = { groupid: 1, subject, message: '<p>At six.</p>', options: { discussionsubscribe: true } };
  app.server.control('act', { userid: CHLOE, function: 'mod_forum_add_discussion', args: { forumid, ...written } });
}

test('news is read once, and only when somebody sees it', async () => {
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await soon(() => expect(app.server.state.records.devices).toHaveLength(1));
  await openList();
  await soon(() => expect(unread()).toHaveLength(25));

  const counters = TestBed.inject(CoreUnreadCounters);
  write('Two herons');
  await soon(() => expect(shown()[0]).toContain('Two herons'));
  await soon(() => expect(unread()).toHaveLength(6));
  await soon(() => expect(counters.count(app.site.getId())).toBe(6));
  expect([shown()[0], unread().length]).toEqual([expect.stringContaining('Two herons'), 6]);

  const { nav } = fixture.componentInstance;
  await nav.push('AddonNotificationsSettingsPage');
  write('An owl');
  await soon(() => expect(counters.count(app.site.getId())).toBe(7));
  expect(unread()).toHaveLength(7);
  await nav.pop();
  await soon(() => expect(shown()[0]).toContain('An owl'));
  await soon(() => expect(unread()).toEqual([]));
});

test('a list that began without a network goes on with what the site has', async () => {
  await openList();
  await soon(() => expect(unread()).toHaveLength(25));
  const before = shown();
  app.server.reached = false;
  await app.restart();
  await openList();
  expect(shown()).toEqual(before);

  app.server.reached = true;
  await vi.waitFor(() => {
    reachEnd();
    expect(shown()).toHaveLength(own().length);
  });
});

function readText({ textContent }: Element): string {
  return textContent!.trim();
}
