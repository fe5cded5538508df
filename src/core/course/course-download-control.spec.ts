import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { MemoryDevice } from '@testing/memory-device';
import { signIn } from '@testing/sign-in';
import { openTestSite } from '@testing/test-site';
import { CoreCourseDownloadControl } from './course-download-control';
import { courseFeature } from './course.feature';

const BIOLOGY = 2;

test('the user is asked once, however often he taps until the question comes', async () => {
  const showConfirm = vi.fn(async () => {
    throw new CoreError('cancelled', '');
  });
  const server = openTestSite();
  new MemoryDevice().startApp({}, [
    { provide: CoreDomUtilsProvider, useValue: { showConfirm, showErrorModalDefault: vi.fn() } },
  ]);
  TestBed.inject(CoreSitesProvider).createTablesFromSchema(courseFeature.siteTables!);
  await signIn(server);
  const control = TestBed.runInInjectionContext(() => new CoreCourseDownloadControl(() => ({ id: BIOLOGY })));
  await control.readStatus();
  expect(control.data().icon).toBe('cloud-download');

  const taps = [control.prefetch(), control.prefetch()];
  expect(control.data().icon).toBe('spinner');
  await Promise.all(taps);
  expect(showConfirm).toHaveBeenCalledOnce();
  expect(control.data().icon).toBe('cloud-download');
});
