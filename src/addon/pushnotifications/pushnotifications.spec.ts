import { TestBed } from '@angular/core/testing';
import { notificationsFeature } from '@addon/notifications/notifications.feature';
import { createSiteId } from '@core/sites/site-id';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUnreadCounters } from '@core/sites/unread-counters.service';
import { syncFeature } from '@core/sync/sync.feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { Device } from '@platform/device';
import { CHLOE, LENA } from '@site/seed/course-plans';
import { type TestApp, startApp } from '@testing/start-app';
import { type AddonPushNotificationData, AddonPushNotificationsDelegate } from './pushnotifications-delegate.service';
import { pushNotificationsFeature } from './pushnotifications.feature';
import { AddonPushNotificationsProvider } from './pushnotifications.service';

const configuration = { app_id: 'org.quorvel.app', appname: 'Quorvel' };
const phone = { provide: Device, useValue: { isMobile: true, isWide: () => false } };
const [TITLE, MESSAGE] = ['Two herons', '<p>At six.</p>'];

let app: TestApp;
let received: AddonPushNotificationData[];

beforeEach(async () => {
  app = await startApp([notificationsFeature, pushNotificationsFeature, syncFeature], {
    configuration,
    providers: [phone],
  });
  received = [];
  TestBed.inject(AddonPushNotificationsDelegate)
    .on('receive')
    .subscribe((data) => received.push(data));
  TestBed.inject(CoreInitDelegate).firstPageShown();
  await vi.waitFor(() => expect(app.server.state.records.devices).toHaveLength(1));
});

test('a phone hears of news by the account that they are for, and from no other site', async () => {
  const push = { userid: LENA, title: TITLE, message: MESSAGE, notif: 1 } as const;
  const other = { siteurl: 'https://other.example', username: 'lena' };
  await TestBed.inject(CoreSitesProvider).addSite('other', other.siteurl, 'token', {
    ...app.site.getInfo()!,
    ...other,
  });
  app.server.control('push', { ...push, site: await createSiteId(other.siteurl, other.username) });
  app.server.control('push', push);
  await vi.waitFor(() => expect(received).toHaveLength(1));
  expect(received[0]).toMatchObject({ site: app.site.getId(), title: TITLE, message: MESSAGE, notif: 1 });

  const counters = TestBed.inject(CoreUnreadCounters);
  await vi.waitFor(() => expect(counters.count(app.site.getId(), 'AddonNotifications')).toBe(45));
  const { instance: forumid } = app.server.state.records.modules.find(({ name }) => name === 'Pond diary')!;
  const written = { groupid: 1, subject: TITLE, message: MESSAGE, options: { discussionsubscribe: true } };
  app.server.control('act', { userid: CHLOE, function: 'mod_forum_add_discussion', args: { forumid, ...written } });
  await vi.waitFor(() => expect(counters.count(app.site.getId())).toBe(46));
});

test('a deleted account leaves no counter, and the site forgets the device', async () => {
  const { records } = app.server.state;
  const siteId = app.site.getId();
  await TestBed.inject(AddonPushNotificationsProvider).updateAddonCounter('AddonNotifications', 3, siteId);
  await TestBed.inject(CoreSitesProvider).deleteSite(siteId);
  // The one needs the other.
  await vi.waitFor(() => expect(records).toMatchObject({ devices: [], tokens: [] }));
  // The site may answer only now.
  await TestBed.inject(AddonPushNotificationsProvider).updateAddonCounter('AddonNotifications', 3, siteId);
  expect(await TestBed.inject(AddonPushNotificationsProvider).getSiteCounter(siteId)).toBe(0);
});
