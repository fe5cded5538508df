/*
 * Opens the imscp page in a started app whose first package is rewritten, then steps through it
 * with the outer buttons of the navigation bar. The address in the frame after each press shows
 * whether the order of the pages holds, forwards and then backwards.
 */
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { startApp } from '@testing/start-app';
import { imscpFeature } from './imscp.feature';

const KNOTS = 'https://ropes.example/knots';

test('a package that names a page twice, leads to the web and has headings is read to its end, and back', async () => {
  const { server } = await startApp([courseFeature, filepoolFeature, imscpFeature]);
  const { modules, packages } = server.state.records;
  const { id, courseid } = modules.find(({ modname }) => modname === 'imscp')!;
  // Two addresses come twice with another page in between, so a step that went by address alone
  // could land on the wrong neighbour: after the second /start.html comes KNOTS, not /why.html.
  const pages = ['/start.html', '/why.html', '/start.html', KNOTS, '/corner/make.html', KNOTS];
  const items = pages.map((page) => ({ href: page.replace(/^\//, ''), title: page, level: 0 }));
  // An entry with an empty href goes before each page, so six of the twelve entries have to be
  // passed over.
  packages[0].items = items.flatMap((item) => [{ href: '', title: 'Heading', level: 0 }, item]);
  const fixture = TestBed.createComponent(CorePageStack);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await fixture.componentInstance.nav.setRoot('AddonModImscpIndexPage', { module, courseId: courseid });
  const readPage = () => {
    const frame = fixture.debugElement.query(By.directive(CoreIframeComponent));
    return (frame?.componentInstance as CoreIframeComponent | undefined)?.src();
  };
  const shows = (page: string) => vi.waitFor(() => expect(readPage()).toMatch(new RegExp(`${page}$`)), 3000);
  const press = (place: 'first' | 'last') =>
    fixture.nativeElement.querySelector(`core-navigation-bar div:${place}-child > ion-button`).click();

  await shows(pages[0]);
  for (const page of pages.slice(1)) {
    press('last');
    await shows(page);
  }
  // The blank that sets the second naming of a page apart must not show in its address.
  expect(readPage()).toBe(KNOTS);
  // The last page is showing already, so the way back begins at /corner/make.html.
  for (const page of pages.slice(0, -1).reverse()) {
    press('first');
    await shows(page);
  }
});
