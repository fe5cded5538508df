import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { startApp } from '@testing/start-app';
import { urlFeature } from './url.feature';
import { AddonModUrlProvider } from './url.service';

const BIOLOGY = 2;
const ADDRESS = 'https://frogs.example/count';

test.each(['known to the site', 'unknown to the site'])('a link shows where it leads, its record %s', async (known) => {
  const { server, site } = await startApp([urlFeature, courseFeature]);
  server.control('offer', { function: 'mod_url_get_urls_by_courses', on: known === 'known to the site' });
  await TestBed.inject(CoreSitesProvider).updateSiteInfo(site.getId());
  const { id } = server.state.records.modules.find(({ modname }) => modname === 'url')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModUrlIndexPage', { module, courseId: BIOLOGY });
  for (const text of [ADDRESS, 'Send in what you found.']) {
    await vi.waitFor(() => expect(fixture.nativeElement.textContent).toContain(text));
  }
});

test('an address that no browser opens is told, and does not count as seen', async () => {
  const { server } = await startApp([urlFeature, courseFeature]);
  const { id } = server.state.records.modules.find(({ modname }) => modname === 'url')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const told = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  await TestBed.inject(AddonModUrlProvider).open('ftp://frogs.example', module, BIOLOGY);
  expect(told).toHaveBeenCalledOnce();
  expect(server.control('calls', { function: 'mod_url_log_view' })).toEqual([]);
});
