/*
 * Runs the course link handler with a mocked links helper, so that what is observed is the page
 * name and the parameters handed to `goInSite`. One course is opened both before and after the
 * user is enrolled in it, which shows that a new enrolment is noticed.
 */
import { TestBed } from '@angular/core/testing';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { startApp } from '@testing/start-app';
import { CoreCoursesCourseLinkHandler } from './course-link.handler';

const [CHEMISTRY, CHESS] = [6, 8];

test('a course opens for those who are in it and for guests, others see what it offers', async () => {
  const goInSite = vi.fn();
  const openWhenFound = (_siteId: string, _error: string, open: () => Promise<unknown>) => open();
  const { server, site } = await startApp([], {
    providers: [{ provide: CoreContentLinksHelperProvider, useValue: { goInSite, openWhenFound } }],
  });
  const handler = TestBed.runInInjectionContext(() => new CoreCoursesCourseLinkHandler());
  const open = async (id: number) => {
    // "0" has to survive as the section number 0, while "x" is no number and has to end as null.
    const [{ action }] = handler.getActions([], '', { id: String(id), section: '0', sectionid: 'x' });
    await action(site.getId());
    return goInSite.mock.lastCall![1];
  };
  expect(await open(CHESS)).toBe('CoreCourseSectionPage');
  expect(await open(CHEMISTRY)).toBe('CoreCoursesCoursePreviewPage');

  // The enrolment is made on the server alone, so the handler must read the list again to find it.
  server.control('add', {
    record: 'enrolments',
    values: { courseid: CHEMISTRY, userid: site.getUserId(), role: 'student' },
  });
  expect(await open(CHEMISTRY)).toBe('CoreCourseSectionPage');
  const params = { course: { id: CHEMISTRY }, sectionId: null, sectionNumber: 0 };
  expect(goInSite).toHaveBeenLastCalledWith(undefined, 'CoreCourseSectionPage', params, site.getId());
});
