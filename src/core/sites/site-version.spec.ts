/*
 * Checks how versions and releases are judged, with cases just beside the limits.
 */
import type { SiteInfo } from '@contract/site';
import { isReleaseFrom, judgeVersion } from './site-version';

// 2016052299.05 loses its fraction and is then one short of 2016052300, hence 0.
test.each<[Partial<SiteInfo> | undefined, number]>([
  [{ version: '2016052300' }, 1],
  [{ version: '2016052299.05' }, 0],
  [{ version: '2012120299' }, -1],
  [{ release: '3.1.2 (Build: 1)' }, 1],
  [{ release: '2.9+' }, 0],
  [{ release: '1.9' }, -1],
  [{}, -1],
  [undefined, -1],
])('judges %o as %i', (info, result) => {
  expect(judgeVersion(info)).toBe(result);
});

// 3.3.10 passes because 10 is compared with 4 as a number, not as text.
test.each([
  ['3.3.3', false],
  ['3.3.4 (Build: 1)', true],
  ['3.3.10', true],
  ['3.2.9', false],
  ['3.4', true],
  ['3.10.1', true],
  ['', false],
])('whether "%s" has what came with 3.3.4 and 3.4: %s', (release, expected) => {
  expect(isReleaseFrom({ release } as SiteInfo, ['3.3.4', '3.4'])).toBe(expected);
});
