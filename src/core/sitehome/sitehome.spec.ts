import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CoreRefresherComponent } from '@core/components/refresher';
import { courseFeature } from '@core/course/course.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { type TestApp, startApp } from '@testing/start-app';
import { siteHomeFeature } from './sitehome.feature';

const NEWS = 'School news';
const OTHER = 'When is what open?';
const WELCOME = 'A small school on a hill';
const FORUMS = 'mod_forum_get_forums_by_courses';

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;

async function open(settings: { frontpageloggedin?: string; numsections?: string }): Promise<void> {
  app = await startApp([siteHomeFeature, courseFeature], { configuration: { carousel: [] } });
  const { instance } = app.server.state.records.modules.find(({ name }) => name === NEWS)!;
  app.server.control('answer', { function: FORUMS, answer: { forums: [{ id: instance, type: 'news' }] }, times: 9 });
  app.site.setConfig({ disabledfeatures: '', ...settings });
  fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('CoreSiteHomeIndexPage');
}

/** The texts in the order in which they stand on the page. */
function order(): readonly string[] {
  const shown: string = fixture.nativeElement.querySelector('core-loading .core-column')?.textContent ?? '';
  const texts = ['availablecourses', 'categories', 'mycourses', 'searchcourses'].map((key) => `core.courses.${key}`);
  return [...texts, NEWS, OTHER, WELCOME, 'core.course.nocontentavailable']
    .flatMap((text) => [...shown.matchAll(RegExp(text.replace('?', '\\?'), 'g'))])
    .sort((one, other) => one.index - other.index)
    .map(([text]) => text);
}

test.each([
  {
    about: 'each item once, in the order of the site, and the news not twice',
    settings: { frontpageloggedin: '6, 2,4,0,0', numsections: '1' },
    shown: [WELCOME, 'core.courses.availablecourses', 'core.courses.categories', NEWS, OTHER],
  },
  {
    about: 'the last section is no main part where the site has none',
    settings: { frontpageloggedin: '1,3,7,5', numsections: '0' },
    shown: ['core.courses.searchcourses', 'core.courses.mycourses', WELCOME],
  },
  { about: 'a site that configures nothing', settings: {}, shown: [WELCOME] },
])('the front page of the site: $about', async ({ settings, shown }) => {
  await open(settings);
  await vi.waitFor(async () => {
    await fixture.whenStable();
    expect(order()).toEqual(shown);
  });
});

test('the news can be ticked there', async () => {
  await open({ frontpageloggedin: '0' });
  const { modules } = app.server.state.records;
  modules.find(({ name }) => name === NEWS)!.tracking = 1;
  const tick = () => fixture.nativeElement.querySelector('core-sitehome-news core-course-module-completion img');
  await vi.waitFor(() => expect(tick()?.src).toContain('manual-n'));
  tick().click();
  await vi.waitFor(() => expect(tick()?.src).toContain('manual-y'));
});

test('what a pull has brought of the front page is there after the next start', async () => {
  await open({ frontpageloggedin: '7' });
  await vi.waitFor(() => expect(order()).toContain('core.courses.searchcourses'));
  app.server.control('configure', { name: 'frontpageloggedin', value: '6' });
  const refresher = fixture.debugElement.query(By.directive(CoreRefresherComponent));
  await new Promise<void>((complete) => refresher.triggerEventHandler('pulled', { complete }));
  const site = await app.restart();
  expect(site.getStoredConfig('frontpageloggedin')).toBe('6');
});
