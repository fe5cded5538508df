import { TestBed } from '@angular/core/testing';
import { CoreCourseProvider } from '@core/course/course.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreError } from '@core/services/error';
import { startApp } from '@testing/start-app';
import { CoreCourseContentPrefetchBase } from './content-prefetch-base';

const BIOLOGY = 2;
const SAMPLE_PAGE = 2;

class PackageHandler extends CoreCourseContentPrefetchBase {
  readonly name = 'AddonModSite';
  readonly modName = 'page';
  readonly component = 'AddonModSite';

  protected readonly activities = {
    getRecord: () => Promise.reject(new CoreError('notoffered', 'This type has no records.')),
    invalidateContent: () => Promise.resolve(),
  };

  protected override isPackage(): boolean {
    return true;
  }
}

test('files that refer to each other lie in one folder', async () => {
  const { site } = await startApp([filepoolFeature]);
  const filepool = TestBed.inject(CoreFilepoolProvider);
  const module = await TestBed.inject(CoreCourseProvider).getModule(SAMPLE_PAGE);
  await TestBed.runInInjectionContext(() => new PackageHandler()).prefetch(module, BIOLOGY, true);

  await filepool.getPackageDirUrlByUrl(site.getId(), module.url!);
  const paths = await Promise.all(
    module.contents!.map((file) => filepool.getFilePathByUrl(site.getId(), file.fileurl)),
  );
  const [folder] = paths[0].split('/index.html');
  expect(paths).toEqual(module.contents!.map(({ filename }) => `${folder}/${filename}`));
});
