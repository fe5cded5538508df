/*
 * Tests what plug-ins bring to courses, in a running app with a server that the tests steer. One
 * test takes an activity from not downloaded, through a restart without connection, to stale; one
 * installs and removes the plug-ins under an open page; one lets their content fail. Pages are
 * shown in a `CorePageStack`, and `vi.waitFor` repeats the checks, because what a page shows
 * arrives some time after it was opened.
 */
import { TestBed } from '@angular/core/testing';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreConstants } from '@core/services/constants';
import { CoreEventsProvider } from '@core/services/events.service';
import { startApp } from '@testing/start-app';
import { sitePluginsFeature } from '../siteplugins.feature';

const RAVI = { username: 'ravi', password: 'ravi-learns' };
const { DOWNLOADED, NOT_ON_DEVICE, STALE } = CoreConstants;

// The compiler and all that templates may use.
beforeAll(() => import('@core/components/compile-html/compiler'), 60_000);

test('an activity that the app does not know shows and is downloaded like its own', async () => {
  const { server, restart } = await startApp([sitePluginsFeature, courseFeature, filepoolFeature], { account: RAVI });
  const { id, courseid } = server.state.records.modules.find(({ modname }) => modname === 'toolguide')!;
  // Looks the service up at each call, so that after `restart()` no instance from before it is
  // asked.
  const read = () => TestBed.inject(CoreCourseProvider).getModule(id, courseid);
  const delegate = () => TestBed.inject(CoreCourseModulePrefetchDelegate);
  const status = async () => delegate().getModuleStatus(await read(), courseid);
  expect(await status()).toBe(NOT_ON_DEVICE);
  await delegate().prefetchModule(await read(), courseid, true);
  expect(await status()).toBe(DOWNLOADED);

  // Up to where `reached` is set back, the module, its page and its picture have to come from the
  // device.
  server.reached = false;
  await restart();
  const module = await read();
  const modules = TestBed.inject(CoreCourseModuleDelegate);
  // The handler of the type must be there before `displayDataFor` is asked for the action of its
  // row.
  await modules.whenTypesLoaded([module]);
  expect(await TestBed.inject(CoreContentLinksDelegate).getActionsFor(module.url!)).toHaveLength(1);
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  const page = fixture.nativeElement as HTMLElement;
  // Goes the way of a tap on the row: the action pushes the page of the activity. It ignores the
  // event, so undefined will do.
  await modules.displayDataFor(module, courseid, 0).action!(undefined, nav, module, courseid);
  await vi.waitFor(() => expect(page.textContent).toContain('Bring the guide down'));
  await vi.waitFor(() => expect(page.querySelector('img')?.src).toMatch(/goggles\.svg$/));
  // The picture bears the name of the plug-in's file but not the address of the server, so it is
  // the copy kept on the device.
  expect(page.querySelector('img')?.src).not.toContain(server.address);
  // What this button opens must have been downloaded too, since the server is still out of reach.
  page.querySelector<HTMLElement>('button.core-row')!.click();
  await vi.waitFor(() => expect(page.textContent).toContain('The blade snaps'));

  server.reached = true;
  // 60 past the present time of the server, so that the change is later than the download made
  // above.
  server.control('write', { record: 'modules', id, values: { timemodified: server.state.now() + 60 } });
  // Makes the delegate look for changes again; a status found earlier could still say
  // `DOWNLOADED`.
  await delegate().invalidateModules([], courseid);
  expect(await status()).toBe(STALE);
});

test('what a course has of plug-ins comes and goes with them while it is open', async () => {
  const { server, site } = await startApp([sitePluginsFeature, courseFeature, filepoolFeature], { account: RAVI });
  const { courses, plugins } = server.state.records;
  // Changing the records is not enough: the event is what makes the app read the list of plug-ins
  // anew.
  const install = (installed: boolean) => {
    plugins.forEach((plugin) => (plugin.installed = installed));
    TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED, {}, site.getId());
  };
  install(false);
  const fixture = TestBed.createComponent(CorePageStack);
  const page = fixture.nativeElement as HTMLElement;
  const { id } = courses.find(({ format }) => format === 'workbench')!;
  await fixture.componentInstance.nav.setRoot('CoreCourseSectionPage', { course: { id } });
  // One trace for each thing that a plug-in can add to this course. Compared as one object, a
  // failure shows which of the three is wrong.
  const find = () => ({
    tab: page.textContent.includes('Machines'),
    row: page.querySelector('.toolguide-row') !== null,
    format: page.textContent.includes('Ear muffs'),
  });
  // Waits for text that needs no plug-in. Without this the three absences checked next would also
  // hold on a page that is still empty.
  await vi.waitFor(() => expect(page.textContent).toContain('The band saw'));
  expect(find()).toEqual({ tab: false, row: false, format: false });
  install(true);
  await vi.waitFor(() => expect(find()).toEqual({ tab: true, row: true, format: true }));
  install(false);
  await vi.waitFor(() => expect(find()).toEqual({ tab: false, row: false, format: false }));

  const { id: moduleid } = server.state.records.modules.find(({ modname }) => modname === 'toolguide')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(moduleid, id);
  // The plug-ins are away at this point, so the page has to start with the notice for unsupported
  // modules and change in place, without being opened again.
  await fixture.componentInstance.nav.setRoot('CoreSitePluginsModuleIndexPage', { module, courseId: id });
  await vi.waitFor(() => expect(page.querySelector('core-course-unsupported-module')).not.toBeNull());
  install(true);
  await vi.waitFor(() => expect(page.textContent).toContain('Bring the guide down'));
  install(false);
  await vi.waitFor(() => expect(page.querySelector('core-course-unsupported-module')).not.toBeNull());
});

test('a course whose format fails shows in the usual way', async () => {
  const { server } = await startApp([sitePluginsFeature, courseFeature, filepoolFeature], { account: RAVI });
  // Fails the next 100 calls and not just the first, so that a second attempt gets no content
  // either.
  server.control('fail', { function: 'core_plugin_get_content', times: 100 });
  const fixture = TestBed.createComponent(CorePageStack);
  const page = fixture.nativeElement as HTMLElement;
  const { id } = server.state.records.courses.find(({ format }) => format === 'workbench')!;
  await fixture.componentInstance.nav.setRoot('CoreCourseSectionPage', { course: { id } });
  // The row is made from the plug-in's display data and the name of the module, not from content
  // that fails here. Its presence proves that the course is drawn before the absence of the format
  // is checked.
  await vi.waitFor(() => expect(page.querySelector('.toolguide-row')).not.toBeNull());
  expect(page.textContent).not.toContain('Ear muffs');
});
