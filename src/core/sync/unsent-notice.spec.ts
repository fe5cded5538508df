import { TestBed } from '@angular/core/testing';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { startApp } from '@testing/start-app';
import { syncFeature } from './sync.feature';
import { CoreUnsentList } from './unsent-list.service';
import { CoreUnsentNotice } from './unsent-notice.service';

test('whoever logs out while the notice looks for unsent work leaves no error behind', async () => {
  const errors: unknown[] = [];
  const note = (error: unknown) => errors.push(error);
  process.on('unhandledRejection', note);
  await startApp([syncFeature]);
  const menu = { name: 'CoreMainMenuPage', stack: { innermost: () => ({ canGoBack: () => false }) } };
  vi.spyOn(TestBed.inject(CoreNavigation), 'rootStack').mockReturnValue({ top: () => menu } as never);
  const list = TestBed.inject(CoreUnsentList);
  const find = list.read.bind(list);
  const read = vi.spyOn(list, 'read').mockImplementation(async (siteId) => {
    await TestBed.inject(CoreSitesProvider).deleteSite(siteId);
    return find(siteId);
  });
  TestBed.inject(CoreUnsentNotice).listen();
  TestBed.tick();
  await Promise.allSettled([read.mock.results[0].value]);
  await new Promise((resolve) => setTimeout(resolve));
  process.off('unhandledRejection', note);
  expect(errors).toEqual([]);
});
