import { TestBed } from '@angular/core/testing';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { CoreCourseHelperProvider } from './course-helper.service';
import { CoreCourseProvider } from './course.service';

const BIOLOGY = 2;
const SAMPLE_PAGE = 2;

let server: TestSite;

beforeEach(async () => {
  ({ server } = await startApp([filepoolFeature]));
});

test('without a connection a file opens as it was before the site changed it', async () => {
  const module = await TestBed.inject(CoreCourseProvider).getModule(SAMPLE_PAGE);
  const { contents = [] } = module;
  const helper = TestBed.inject(CoreCourseHelperProvider);
  const open = (files = contents) =>
    helper.downloadModuleWithMainFileIfNeeded(module, BIOLOGY, 'AddonModResource', files);
  server.reached = false;
  await expect(open()).rejects.toMatchObject({ kind: 'unreachable' });
  server.reached = true;
  const before = await open();
  expect(before.path).not.toBe(contents[0].fileurl);

  server.reached = false;
  const changed = contents.map((file) => ({ ...file, timemodified: file.timemodified + 60 }));
  expect(await open(changed)).toEqual(before);
});
