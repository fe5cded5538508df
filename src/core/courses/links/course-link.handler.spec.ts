import { TestBed } from '@angular/core/testing';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { startApp } from '@testing/start-app';
import { CoreCoursesCourseLinkHandler } from './course-link.handler';

const CHEMISTRY = 6;

test('a course opens as soon as the user has joined it', async () => {
  const goInSite = vi.fn();
  const showErrorModal = vi.fn();
  const providers = [
    { provide: CoreContentLinksHelperProvider, useValue: { goInSite } },
    { provide: CoreDomUtilsProvider, useValue: { showErrorModal } },
  ];
  const { server, site } = await startApp([], { providers });
  const handler = TestBed.runInInjectionContext(() => new CoreCoursesCourseLinkHandler());
  const [{ action }] = handler.getActions([], '', { id: String(CHEMISTRY), section: '0', sectionid: 'x' });

  await action(site.getId());
  expect(showErrorModal).toHaveBeenCalledWith('core.courses.notenroled');
  expect(goInSite).not.toHaveBeenCalled();

  const [{ id: instanceid, password }] = server.state.records.entrances;
  const args = { courseid: CHEMISTRY, instanceid, password };
  server.control('act', { userid: site.getUserId(), function: 'core_course_add_enrolment', args });
  await action(site.getId());
  const params = { course: { id: CHEMISTRY }, sectionId: null, sectionNumber: 0 };
  expect(goInSite).toHaveBeenCalledWith(undefined, 'CoreCourseSectionPage', params, site.getId());
});
