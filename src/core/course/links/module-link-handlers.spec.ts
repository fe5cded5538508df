import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreCourseHelperProvider } from '../course-helper.service';
import { CoreModuleGradeLinkHandlerBase } from './module-grade-link-handler';
import { CoreModuleIndexLinkHandlerBase } from './module-index-link-handler';

const ADDRESS = 'https://school.example/mod/book';
const navigateToModule = vi.fn();
const openInBrowserWithAutoLoginIfSameSite = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  TestBed.overrideProvider(CoreCourseHelperProvider, { useValue: { navigateToModule } });
  TestBed.overrideProvider(CoreDomUtilsProvider, { useValue: { showModalLoading: () => ({ dismiss: () => {} }) } });
  TestBed.overrideProvider(CoreSitesProvider, {
    useValue: { getSite: async () => ({ getUserId: () => 3, openInBrowserWithAutoLoginIfSameSite }) },
  });
});

async function follow(handlerType: 'view' | 'grade', query: string, courseId?: number): Promise<void> {
  const handler = runInInjectionContext(TestBed.inject(Injector), () =>
    handlerType === 'view'
      ? new CoreModuleIndexLinkHandlerBase('AddonModBook', 'book')
      : new CoreModuleGradeLinkHandlerBase('AddonModBook', 'book'),
  );
  const url = `${ADDRESS}/${handlerType}.php?${query}`;
  expect(url).toMatch(handler.pattern);
  expect(handler.featureName).toBe('CoreCourseModuleDelegate_AddonModBook');
  const params: CoreUrlParams = Object.fromEntries(new URLSearchParams(query));
  const [action, ...others] = await handler.getActions(['one'], url, params, courseId);
  expect(others).toEqual([]);
  await action.action('one');
}

test.each([
  ['view', 'id=12', undefined, [12, 'one', undefined]],
  ['view', 'lang=en&id=12&courseid=3', undefined, [12, 'one', 3]],
  ['view', 'id=12&cid=4', undefined, [12, 'one', 4]],
  ['view', 'id=12&cid=4', 5, [12, 'one', 5]],
  ['grade', 'id=12', undefined, [12, 'one', undefined]],
  ['grade', 'id=12&userid=3', 5, [12, 'one', 5]],
] as const)('a link to the %s page with "%s" opens the activity', async (type, query, courseId, opened) => {
  await follow(type, query, courseId);
  await vi.waitFor(() => expect(navigateToModule).toHaveBeenCalledExactlyOnceWith(...opened));
});

test('the grade of another user opens in the browser', async () => {
  await follow('grade', 'id=12&userid=4');
  await vi.waitFor(() => expect(openInBrowserWithAutoLoginIfSameSite).toHaveBeenCalledOnce());
  expect(navigateToModule).not.toHaveBeenCalled();
});

test.each(['view.php?id=x', 'viewXphp?id=12', 'index.php?id=12'])('"%s" is no such link', (page) => {
  const { pattern } = TestBed.runInInjectionContext(() => new CoreModuleIndexLinkHandlerBase('AddonModBook', 'book'));
  expect(`${ADDRESS}/${page}`).not.toMatch(pattern);
});
