/*
 * Checks that a second tap on a course's download button asks nothing while the first is pending,
 * and that a refusal brings the earlier icon back.
 */
import { TestBed } from '@angular/core/testing';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { startApp } from '@testing/start-app';
import { CoreCourseDownloadControl } from './course-download-control';
import { courseFeature } from './course.feature';

const BIOLOGY = 2;

test('the user is asked once, however often he taps until the question comes', async () => {
  const showConfirm = vi.fn(async () => {
    throw new CoreError('cancelled', '');
  });
  const dialogs = { showConfirm, showErrorModalDefault: vi.fn() };
  await startApp([courseFeature], { providers: [{ provide: CoreDomUtilsProvider, useValue: dialogs }] });
  // The control calls inject in its field initialisers and constructor, so it can only be made
  // inside an injection context.
  const control = TestBed.runInInjectionContext(() => new CoreCourseDownloadControl(() => ({ id: BIOLOGY })));
  await control.readStatus();
  expect(control.data().icon).toBe('cloud-download');

  // Neither call is awaited before the other starts: the second must already find the spinner, at
  // which prefetch returns without asking.
  const taps = [control.prefetch(), control.prefetch()];
  expect(control.data().icon).toBe('spinner');
  await Promise.all(taps);
  expect(showConfirm).toHaveBeenCalledOnce();
  expect(control.data().icon).toBe('cloud-download');
});
