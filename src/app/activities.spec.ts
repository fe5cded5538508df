import { TestBed } from '@angular/core/testing';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreConstants } from '@core/services/constants';
import { signIn } from '@testing/sign-in';
import { startApp } from '@testing/start-app';
import { existsSync, readFileSync } from 'node:fs';
import { FEATURES } from './features';

const TEXTS = JSON.parse(readFileSync('src/assets/lang/en.json', 'utf8'));
/** They consist of files and texts, which every site gives. */
const SHOWN_EVERYWHERE = ['folder', 'label', 'page', 'resource', 'url'];

const ROW = /^row_/;
const kinds = FEATURES.flatMap(({ handlers }) => Object.keys(handlers ?? {}))
  .filter((topic) => ROW.test(topic))
  .map((topic) => topic.replace(ROW, ''));

test('every kind of activity has a picture and a name', async () => {
  await startApp([]);
  const course = TestBed.inject(CoreCourseProvider);
  const missing = kinds.flatMap((kind) => {
    const picture = `assets/img/mod/${kind}.svg`;
    const parts = {
      [`src/${picture}`]: existsSync(`src/${picture}`),
      [`"${kind}" among the TYPES of course.service.ts`]: course.getModuleIconSrc(kind) === picture,
      [`the text "core.mod_${kind}"`]: `core.mod_${kind}` in TEXTS,
    };
    return Object.keys(parts).filter((part) => !parts[part]);
  });
  expect(missing, 'what a kind of activity lacks').toEqual([]);
});

test('an activity that its site cannot show to the app says so', async () => {
  const { server } = await startApp(FEATURES);
  const offered = server.state.offered().filter((name) => name.startsWith('mod_'));
  offered.forEach((name) => server.state.switchedOff.add(name));
  await signIn(server);
  const course = TestBed.inject(CoreCourseProvider);
  const delegate = TestBed.inject(CoreCourseModuleDelegate);
  const { id, courseid } = server.state.records.modules.find(({ modname }) => modname === 'workshop')!;
  const workshop = await course.getModule(id, courseid);
  const modules = kinds.map((modname) => ({ ...workshop, modname }));
  await delegate.whenTypesLoaded(modules);
  const shown = modules.filter((module) => delegate.isSupported(module)).map(({ modname }) => modname);
  expect(shown.sort()).toEqual(SHOWN_EVERYWHERE);
  // The download of its course would fail each time.
  const status = await TestBed.inject(CoreCourseModulePrefetchDelegate).getModuleStatus(workshop, courseid);
  expect(status).toBe(CoreConstants.NO_DOWNLOAD);

  const { componentInstance, nativeElement } = TestBed.createComponent(CorePageStack);
  await delegate.displayDataFor(workshop, courseid, 0).action!(undefined, componentInstance.nav, workshop, courseid);
  const reason = 'core.course.activitynotyetviewablesiteupgradeneeded';
  await vi.waitFor(() => expect(nativeElement.textContent).toContain(reason));
});
